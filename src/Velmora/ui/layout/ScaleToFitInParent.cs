/*
 * Sizes a node through its scale: OnShow fits it at once, and OnFrame fits it again when the
 * parent's size differs from the one Fit stored last.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Scales its node until it fits or covers the parent, and aligns it to a corner or edge of the parent.</summary>
public sealed class ScaleToFitInParent : Component
{
    public enum AspectMode
    {
        MatchParentHeight,
        MatchParentWidth,
        FitInParent,
        EnvelopeParent,
    }

    private Vector2 _lastParentSize;

    public Corner Alignment { get; set; } = Corner.Middle;
    public AspectMode Mode { get; set; } = AspectMode.FitInParent;

    protected override void OnShow() => Fit();

    protected override void OnFrame()
    {
        if (Node.Parent?.Rect is { } parent && parent.Size != _lastParentSize)
            Fit();
    }

    private void Fit()
    {
        if (Node.Parent?.Rect is not { } parent)
            return;
        var box = Node.Box;
        var (size, room) = (box.Size, _lastParentSize = parent.Size);
        // Reads the corner as a cell of a grid, three to a row from the top: 5 gives (1, 0.5), the
        // middle of the right edge.
        box.AnchorMin = box.AnchorMax = new((int)Alignment % 3 * 0.5f, 1 - (int)Alignment / 3 * 0.5f);
        // Avoids dividing by zero below.
        if (size.X == 0 || size.Y == 0)
            size = room;
        box.Size = size;
        // A 400 x 400 node in 1200 x 800 gets (3, 2): FitInParent takes 2, EnvelopeParent 3.
        var share = room / size;
        Node.Scale = new(
            Mode switch
            {
                AspectMode.MatchParentHeight => share.Y,
                AspectMode.MatchParentWidth => share.X,
                AspectMode.FitInParent => MathF.Min(share.X, share.Y),
                _ => MathF.Max(share.X, share.Y),
            }
        );
    }
}
