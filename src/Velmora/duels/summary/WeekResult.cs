namespace Velmora;

/// <summary>How a week of a duel ended, as it stands in the chat of its two players.</summary>
public readonly record struct WeekResult(string OneId, string OneScore, string OtherId, string OtherScore)
{
    /// <summary>Others may write anything: what is missing stays empty.</summary>
    public static WeekResult Read(string text)
    {
        var fields = text.Trim().Split(':');
        string Field(int index) => index < fields.Length ? fields[index] : "";
        return new(Field(0), Field(1), Field(2), Field(3));
    }

    /// <summary>The same with that player first.</summary>
    public WeekResult SeenBy(string playerId) => playerId == OneId ? this : new(OtherId, OtherScore, OneId, OneScore);

    /// <summary>Above 0 when the first player has won; 0 for a draw, and while the scores make no sense.</summary>
    public int Winner => int.TryParse(OneScore, out var one) && int.TryParse(OtherScore, out var other) ? one.CompareTo(other) : 0;
}
