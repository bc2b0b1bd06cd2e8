using System.Numerics;

namespace Velmora;

/// <summary>Scales a popup down on a screen that is wider than its design, and optionally up on a taller one.</summary>
public sealed class PopupScaler : Component
{
    private const float Tall = 16f / 9;

    private float _lastReferenceAspectRatio;

    /// <summary>Range of height divided by width in which the popup keeps its size.</summary>
    public float MinAspectRatio { get; set; } = Tall;
    public bool UseMaxAspectRatio { get; set; }
    public float MaxAspectRatio { get; set; } = Tall;

    /// <summary>Checks the reference in every frame.</summary>
    public bool AutoUpdate { get; set; }

    /// <summary>The node that the popup must fit; null for the screen.</summary>
    public Node? ReferenceRect { get; set; }

    /// <summary>Margins that stay free at any scale; null keeps the popup's own size.</summary>
    public float? HorizontalMargin { get; set; }
    public float? VerticalMargin { get; set; }

    protected override void OnShow() => ForceUpdate();

    protected override void OnFrame()
    {
        if (AutoUpdate && ReadAspectRatio())
            Apply();
    }

    public void ForceUpdate()
    {
        ReadAspectRatio();
        Apply();
    }

    private bool ReadAspectRatio()
    {
        var size = ReferenceRect?.Box.Size ?? new Vector2(Renderer.Width, Renderer.Height);
        var (before, now) = (_lastReferenceAspectRatio, size.X > 0 ? size.Y / size.X : MinAspectRatio);
        _lastReferenceAspectRatio = now;
        return MathF.Abs(now - before) > 1e-5f;
    }

    private void Apply()
    {
        var ratio = _lastReferenceAspectRatio;
        var scale =
            ratio < MinAspectRatio ? ratio / MinAspectRatio
            : UseMaxAspectRatio && ratio > MaxAspectRatio ? ratio / MaxAspectRatio
            : 1;
        Node.Scale = new(scale);
        if (scale <= 0 || Node.Parent?.Rect is not { } parent)
            return;
        var grow = Node.Box.Grow;
        if (HorizontalMargin is { } across)
            grow.X = (parent.Size.X - across) / scale;
        if (VerticalMargin is { } down)
            grow.Y = (parent.Size.Y - down) / scale;
        Node.Box.Grow = grow;
    }
}
