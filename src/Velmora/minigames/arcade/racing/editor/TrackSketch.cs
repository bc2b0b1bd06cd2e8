using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>The path of a track as a drawing over the road: its line, its nodes, and the handle at its end that draws on.</summary>
public sealed class TrackSketch : Graphic
{
    private const float LineWidth = 66,
        NodeSide = 130,
        HandleSide = 380,
        Rim = 34;

    /// <summary>The car at the start stays free.</summary>
    private const float StartRoom = 270;

    private static readonly Rgba _defaultColor = Look.Mint,
        _overpassColor = Look.Violet;
    private static readonly SKPaint Paint = new() { IsAntialias = true, StrokeCap = SKStrokeCap.Round };

    private IReadOnlyList<TrackNode> _nodes = [];
    private (Vector2 End, Rgba Color)? _draft;

    public override float Overflow => -1;
    protected override bool TellsChanges => true;

    /// <summary>Nothing for a track that is not selected.</summary>
    public void Show(IReadOnlyList<TrackNode> nodes) => Change(ref _nodes, [.. nodes]);

    /// <summary>The next step, as far as the finger has drawn it; none when it has been lifted.</summary>
    public void RenderDraftLine(Vector2 end, Rgba color) => Change(ref _draft, (end, color));

    public void HideDraftLine() => Change(ref _draft, null);

    /// <summary>The round about the end of the path.</summary>
    public override bool Contains(Vector2 local) =>
        _nodes.Count > 0 && Vector2.Distance(local, _nodes[^1].position) < RacetrackWorkspaceItem.EndReach;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_nodes.Count == 0)
            return;
        canvas.Save();
        canvas.Scale(1, -1);
        for (var i = 1; i < _nodes.Count; i++)
        {
            var (from, to) = (_nodes[i - 1].position, _nodes[i].position);
            Line(i > 1 ? from : from + Vector2.Normalize(to - from) * StartRoom, to, Look.Cream, alpha * 0.85f);
        }
        if (_draft is { } draft)
            Line(_nodes[^1].position, draft.End, draft.Color, alpha);
        for (var i = 1; i < _nodes.Count - 1; i++)
        {
            var (place, color) = (_nodes[i].position, _nodes[i].layer > 0 ? _overpassColor : _defaultColor);
            Disc(place, NodeSide, color, alpha);
        }
        Handle(_draft?.End ?? _nodes[^1].position, alpha);
        canvas.Restore();

        void Line(Vector2 from, Vector2 to, Rgba color, float strength)
        {
            (Paint.Color, Paint.StrokeWidth) = (color.ToSkColor(strength), LineWidth);
            canvas.DrawLine(from.X, from.Y, to.X, to.Y, Paint);
        }

        void Disc(Vector2 place, float side, Rgba color, float strength)
        {
            Paint.Color = Look.Cream.ToSkColor(strength);
            canvas.DrawCircle(place.X, place.Y, side / 2 + Rim, Paint);
            Paint.Color = color.ToSkColor(strength);
            canvas.DrawCircle(place.X, place.Y, side / 2, Paint);
        }

        // An arrow in the way that the path goes.
        void Handle(Vector2 place, float strength)
        {
            Disc(place, HandleSide, Look.Gold, strength);
            var way = _nodes.Count > 1 ? Vector2.Normalize(_nodes[^1].position - _nodes[^2].position) : Vector2.UnitY;
            var aside = Heading.Aside(way);
            var tip = place + way * 100;
            (Paint.Color, Paint.StrokeWidth) = (Look.Ink.ToSkColor(strength), 50);
            foreach (var end in (ReadOnlySpan<Vector2>)[place - way * 100, tip + (aside - way) * 85, tip - (aside + way) * 85])
                canvas.DrawLine(tip.X, tip.Y, end.X, end.Y, Paint);
        }
    }
}

/// <summary>The roads of a track take touches, the grass between them does not.</summary>
public sealed class TrackTouch : Graphic
{
    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha) { }

    public override bool Contains(Vector2 local)
    {
        foreach (var tile in Node.Get<Racetrack>()!.SpawnedTiles)
        {
            if (tile.Carries(local, 0))
                return true;
        }

        return false;
    }
}
