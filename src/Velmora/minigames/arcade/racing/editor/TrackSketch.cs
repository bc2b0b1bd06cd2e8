/*
 * Draws the editor's picture of the track path and decides which touches belong to the track. The
 * sketch keeps its own copy of the nodes plus an optional draft step, and the editor item replaces
 * them through Show, RenderDraftLine and HideDraftLine. Draw then paints lines first, discs next
 * and the handle last, so that the handle stays on top. The second graphic paints nothing and only
 * answers touch tests from the tiles of the track.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Sketch of the track's path over the road: a line, its nodes, and the handle at its end.</summary>
public sealed class TrackSketch : Graphic
{
    private const float LineWidth = 66,
        NodeSide = 130,
        HandleSide = 380,
        Rim = 34;

    /// <summary>Leaves room for the car at the start.</summary>
    private const float StartRoom = 270;

    private static readonly Rgba _defaultColor = Look.Mint,
        _overpassColor = Look.Violet;
    /// <summary>
    /// Shared by all sketches, so every helper sets the colour it needs before drawing, and those
    /// that draw lines also set the stroke width.
    /// </summary>
    private static readonly SKPaint Paint = new() { IsAntialias = true, StrokeCap = SKStrokeCap.Round };

    /// <summary>
    /// A copy made by Show. Later changes to the track's own list appear only after the next call
    /// of Show.
    /// </summary>
    private IReadOnlyList<TrackNode> _nodes = [];
    /// <summary>
    /// Null while no step is being drawn.
    /// </summary>
    private (Vector2 End, Rgba Color)? _draft;

    public override float Overflow => -1;
    protected override bool TellsChanges => true;

    /// <summary>Path to show, or empty while the track is not selected.</summary>
    public void Show(IReadOnlyList<TrackNode> nodes) => Change(ref _nodes, [.. nodes]);

    /// <summary>Shows the next step up to the finger.</summary>
    public void RenderDraftLine(Vector2 end, Rgba color) => Change(ref _draft, (end, color));

    public void HideDraftLine() => Change(ref _draft, null);

    /// <summary>The touch area is a circle around the end of the path.</summary>
    public override bool Contains(Vector2 local) =>
        _nodes.Count > 0 && Vector2.Distance(local, _nodes[^1].position) < RacetrackWorkspaceItem.EndReach;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_nodes.Count == 0)
            return;
        canvas.Save();
        // Node positions count upwards but the canvas counts downwards, so the y axis is flipped
        // for everything up to Restore.
        canvas.Scale(1, -1);
        for (var i = 1; i < _nodes.Count; i++)
        {
            var (from, to) = (_nodes[i - 1].position, _nodes[i].position);
            // Only the first line is shortened. From (0, 0) to (0, 1000) it starts at (0, 270).
            // The two nodes must differ, because a zero vector cannot be normalized.
            Line(i > 1 ? from : from + Vector2.Normalize(to - from) * StartRoom, to, Look.Cream, alpha * 0.85f);
        }
        if (_draft is { } draft)
            Line(_nodes[^1].position, draft.End, draft.Color, alpha);
        // The first node gets no disc, and the last one is covered by the handle. With two nodes
        // or fewer, nothing is drawn here.
        for (var i = 1; i < _nodes.Count - 1; i++)
        {
            var (place, color) = (_nodes[i].position, _nodes[i].layer > 0 ? _overpassColor : _defaultColor);
            Disc(place, NodeSide, color, alpha);
        }
        // The handle follows the draft, while the touch area in Contains stays around the last
        // real node.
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
            // The larger cream disc goes first and leaves a rim. For a node the radii are 99 and
            // 65, for the handle 224 and 190.
            canvas.DrawCircle(place.X, place.Y, side / 2 + Rim, Paint);
            Paint.Color = color.ToSkColor(strength);
            canvas.DrawCircle(place.X, place.Y, side / 2, Paint);
        }

        // Arrow in the direction of the path.
        void Handle(Vector2 place, float strength)
        {
            Disc(place, HandleSide, Look.Gold, strength);
            // The arrow keeps the direction of the last finished step, even during a draft. A
            // single node has no step, so the arrow points up.
            var direction = _nodes.Count > 1 ? Vector2.Normalize(_nodes[^1].position - _nodes[^2].position) : Vector2.UnitY;
            var aside = Heading.Aside(direction);
            var tip = place + direction * 100;
            (Paint.Color, Paint.StrokeWidth) = (Look.Ink.ToSkColor(strength), 50);
            // Three strokes leave the tip: a shaft of 200 through the middle of the handle, and
            // two barbs that each go 85 back and 85 to one side.
            foreach (
                var end in (ReadOnlySpan<Vector2>)[place - direction * 100, tip + (aside - direction) * 85, tip - (aside + direction) * 85]
            )
            {
                canvas.DrawLine(tip.X, tip.Y, end.X, end.Y, Paint);
            }
        }
    }
}

/// <summary>Lets the road take touches, but not the ground around it.</summary>
public sealed class TrackTouch : Graphic
{
    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha) { }

    public override bool Contains(Vector2 local)
    {
        // Reads the current tiles on each call, so nothing has to be updated after the road is
        // rebuilt. The Racetrack must be on the same node. Without tiles no touch is taken.
        foreach (var tile in Node.Get<Racetrack>()!.SpawnedTiles)
        {
            if (tile.Carries(local, 0))
                return true;
        }

        return false;
    }
}
