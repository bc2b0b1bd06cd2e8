namespace Velmora;

/// <summary>Gives the weekday at one time and asks for the weekday at another.</summary>
/// <param name="span">Number of consecutive days from which the days of a question are drawn.</param>
public sealed class DayQuestions(int span, ISeededRandom random)
{
    public static readonly string[] days = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];

    /// <param name="Correct">Index of the right day in `days`.</param>
    /// <param name="Days">The given day, the asked day and today, in order of time. The solution shows them.</param>
    public sealed record Question(string Text, int Correct, IReadOnlyList<(string When, int Day)> Days);

    public Question Next()
    {
        var start = random.Range(0, days.Length);
        var pool = random.RandomizeList(Enumerable.Range(start, span));
        var (reference, asked) = (pool[0], pool[1]);
        var today = pool[random.Range(0, span)];
        return new(
            $"{Premise(reference - today, days[reference % days.Length])},\n{Ask(asked - today)}?",
            asked % days.Length,
            [.. new SortedSet<int> { reference, asked, today }.Select(day => (When(day - today), day % days.Length))]
        );
    }

    private static string When(int away) =>
        away switch
        {
            < -1 => $"{-away} days ago",
            -1 => "Yesterday",
            0 => "Today",
            1 => "Tomorrow",
            _ => $"In {away} days",
        };

    private static string Premise(int away, string day) =>
        away switch
        {
            < -1 => $"If {-away} days ago was {day}",
            -1 => $"If yesterday was {day}",
            0 => $"If today is {day}",
            1 => $"If tomorrow is {day}",
            _ => $"If {away} days from now is {day}",
        };

    private static string Ask(int away) =>
        away switch
        {
            < -1 => $"what day was it {-away} days ago",
            -1 => "what day was it yesterday",
            0 => "what day is it today",
            1 => "what day will it be tomorrow",
            _ => $"what day will it be in {away} days",
        };
}
