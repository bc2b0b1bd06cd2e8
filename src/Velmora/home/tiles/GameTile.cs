namespace Velmora;

/// <summary>The game as it is, where its options are not the player's to choose.</summary>
public sealed class GameTile : MiniGameWidget
{
    protected override bool ShowsOptions => false;
}
