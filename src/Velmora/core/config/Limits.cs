namespace Velmora;

/// <summary>How long players' texts may be. The game and its server both read it here.</summary>
/// <param name="Typed">Letters that the game lets somebody type.</param>
/// <param name="Taken">Letters that the server takes: some names are made by the game, or came with an older one.</param>
internal readonly record struct Limits(int Typed, int Taken)
{
    public static readonly Limits PlayerName = new(30, 50);
    public static readonly Limits GameTitle = new(40, 60);
    public static readonly Limits GameDescription = new(300, 500);
    public static readonly Limits Comment = new(500, 500);
    public static readonly Limits ChatMessage = new(1000, 2000);

    /// <summary>Why somebody was blocked.</summary>
    public static readonly Limits Reason = new(500, 2000);
}
