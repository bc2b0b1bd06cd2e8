/*
 * Checks questions about a card with a letter and a digit: the answer is worked out again from the
 * card and compared with the one given.
 */
namespace Games.Tests;

public sealed class BrainShiftTests
{
    [CarefulPlayer("brainshift", 1.2, 3)]
    private static Node Tap(IMiniGameController game) => ((MG_brainShift)game).CorrectButton;

    [SeededPuzzle("brainshift", "True 7P False", "4eb8bf9176df9769")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new BrainShiftQuestions(random);
        return Enumerable.Range(0, 10).Select(_ => questions.Next()).Select(q => $"{q.ByLetter} {q.Card} {q.Yes}");
    }

    [Fact]
    public void The_left_side_asks_for_the_letter_and_the_right_one_for_the_digit()
    {
        var questions = new BrainShiftQuestions(Seeds.Random("cards"));
        for (var i = 0; i < 2000; i++)
        {
            var (byLetter, card, yes) = questions.Next();
            // Single returns the match and fails unless the card has exactly one letter and one
            // digit.
            var (letter, digit) = (Assert.Single(card, char.IsAsciiLetterUpper), Assert.Single(card, char.IsAsciiDigit));
            // The letter question asks for a vowel, the other for an even digit: 7P is false for
            // both.
            Assert.Equal(byLetter ? "AEIOU".Contains(letter) : (digit - '0') % 2 == 0, yes);
            // Y and 0 are kept out.
            Assert.False(letter == 'Y' || digit == '0', card);
        }
    }
}
