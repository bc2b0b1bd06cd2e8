namespace Velmora;

/// <summary>Tiles of games that move from right to left. The middle one is the largest.</summary>
public sealed class GameReel : Component
{
    private const int Tiles = 4;
    private const float Step = 335,
        Shrink = 0.29f,
        Tilt = 7,
        Fade = 0.55f;

    private readonly DuelGameWidget[] _tiles = new DuelGameWidget[Tiles];
    private readonly OpacityGroup[] _groups = new OpacityGroup[Tiles];
    private float _position;
    private int _goal;

    /// <summary>Moves the tile of that game to the middle.</summary>
    /// <param name="last">The reel stops here, with an overshoot.</param>
    public void Next(string key, float seconds, bool last = false)
    {
        Tweens.Complete(this);
        _goal++;
        _tiles[_goal % Tiles].Show(key);
        TweenExtensions.Value(this, () => _position, SetPosition, _goal, seconds).Ease(last ? Ease.OutBack : Ease.Linear);
    }

    private void SetPosition(float position)
    {
        _position = position;
        for (var i = 0; i < Tiles; i++)
        {
            // Distance from the middle in tiles, the shorter way round the ring.
            var away = i - position;
            away -= MathF.Round(away / Tiles) * Tiles;
            var node = _tiles[i].Node;
            var near = MathF.Min(MathF.Abs(away), 1);
            node.Box.Place = new(away * Step, 0);
            node.Scale = new(1 - Shrink * near);
            node.Angle = -Tilt * Math.Clamp(away, -1, 1);
            _groups[i].Alpha = 1 - Fade * near;
        }
    }

    public static GameReel On(Node node)
    {
        var reel = node.Add<GameReel>();
        var side = node.Box.Size.Y;
        for (var i = 0; i < Tiles; i++)
        {
            var tile = new Node("Game", node);
            tile.Box.Size = new(side, side);
            reel._tiles[i] = DuelGameWidget.On(tile, null);
            reel._groups[i] = tile.Add<OpacityGroup>();
        }
        reel.SetPosition(0);
        return reel;
    }
}
