namespace Velmora;

/// <summary>A tile without the sign for options, for places where the player cannot change them.</summary>
public sealed class GameTile : MiniGameWidget
{
    protected override bool ShowsOptions => false;
}
