namespace Velmora;

/// <summary>The result of a week of a duel, as sent in the players' chat.</summary>
public readonly record struct WeekResult(string OneId, string OneScore, string OtherId, string OtherScore)
{
    /// <summary>Missing fields become empty, because players can send any text.</summary>
    public static WeekResult Read(string text)
    {
        var fields = text.Trim().Split(':');
        string Field(int index) => index < fields.Length ? fields[index] : "";
        return new(Field(0), Field(1), Field(2), Field(3));
    }

    /// <summary>The same result with that player first.</summary>
    public WeekResult SeenBy(string playerId) => playerId == OneId ? this : new(OtherId, OtherScore, OneId, OneScore);

    /// <summary>Above 0 when the first player has won, below 0 when the other has; 0 for a draw or unreadable scores.</summary>
    public int Winner => int.TryParse(OneScore, out var one) && int.TryParse(OtherScore, out var other) ? one.CompareTo(other) : 0;
}
