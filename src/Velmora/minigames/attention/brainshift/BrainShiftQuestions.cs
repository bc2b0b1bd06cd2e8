namespace Velmora;

/// <summary>Cards with a letter and a digit. The question is about one of them: is the letter a vowel, or is the digit even?</summary>
public sealed class BrainShiftQuestions(ISeededRandom random)
{
    internal const string Vowels = "AEIOU",
        EvenDigits = "2468";

    // Without Y, which some players take for a vowel.
    private const string Letters = "ABCDEFGHIJKLMNOPQRSTUVWXZ",
        Digits = "123456789";

    /// <param name="ByLetter">True: the question is about the letter. False: about the digit.</param>
    /// <param name="Card">Both characters, in any order.</param>
    public readonly record struct Question(bool ByLetter, string Card, bool Yes);

    public Question Next()
    {
        var byLetter = random.Range(0, 2) == 1;
        var digit = Digits[random.Range(0, Digits.Length)];
        var letter = Letters[random.Range(0, Letters.Length)];
        var card = random.Range(0, 2) == 0 ? $"{letter}{digit}" : $"{digit}{letter}";
        return new(byLetter, card, byLetter ? Vowels.Contains(letter) : EvenDigits.Contains(digit));
    }
}
