using System.Numerics;

namespace Velmora;

/// <summary>Three lines behind a sliding tile.</summary>
public sealed class SlideStreaks : Component
{
    private const float Between = 52,
        Thick = 10,
        Longest = 84,
        Away = 14;
    private static readonly BoxStyle Line = new() { Fill = Rgba.White.WithAlpha(0.45f), Corner = Thick / 2 };

    private OpacityGroup _group = null!;

    public static SlideStreaks New(Node box)
    {
        var node = new Node("Streaks", box) { On = false };
        node.Box.Size = Vector2.Zero;
        var streaks = node.Add<SlideStreaks>();
        streaks._group = node.Add<OpacityGroup>();
        for (var i = -1; i <= 1; i++)
        {
            var length = i == 0 ? Longest : Longest * 0.62f;
            node.Put("Line", 0, i * Between - Thick / 2, length, Thick).AddBox(Line).Hits = false;
        }

        return streaks;
    }

    /// <param name="direction">Direction in which the tile slides.</param>
    /// <param name="delay">Seconds before the tile starts, because it waits for the tiles in front of it.</param>
    public void Follow(Node tile, Vector2 direction, float seconds, float delay)
    {
        Tweens.KillAll(Node);
        Tweens.Kill(_group);
        Node.SetParent(tile, Keep.Local);
        Node.Index = 0;
        Node.On = true;
        // The lines grow with the distance that the tile has moved.
        var size = tile.Box.Size.X / 230;
        Node.ScaleTo(new Vector2(size), seconds / 2).From(new(0, size)).Delay(delay);
        Node.Angle = MathF.Atan2(direction.Y, direction.X) * 180 / MathF.PI + 180;
        Node.Box.Place = -Vector2.Normalize(direction) * (tile.Box.Size.X / 2 + Away * size);
        _group.Alpha = 1;
        _group.FadeTo(0, seconds - delay).Delay(delay).Ease(Ease.InCubic).OnEnd(() => Node.On = false);
    }
}
