namespace Velmora;

/// <summary>Maximum lengths of texts that players write. The game and the server share them.</summary>
/// <param name="Typed">Letters that the player can type.</param>
/// <param name="Taken">
/// Letters that the server accepts. Higher, because the game creates some names itself and older versions allowed more.
/// </param>
internal readonly record struct Limits(int Typed, int Taken)
{
    public static readonly Limits PlayerName = new(30, 50);
    public static readonly Limits GameTitle = new(40, 60);
    public static readonly Limits GameDescription = new(300, 500);
    public static readonly Limits Comment = new(500, 500);
    public static readonly Limits ChatMessage = new(1000, 2000);

    /// <summary>Reason for blocking a player.</summary>
    public static readonly Limits Reason = new(500, 2000);
}
