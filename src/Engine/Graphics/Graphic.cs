using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Something drawn on its node's rectangle. The canvas stands at the rectangle's upper left corner with y downwards,
/// so drawing code works in plain "x, y, width, height" units.
/// </summary>
public abstract class Graphic : Component
{
    /// <summary>Multiplied with what is drawn; may exceed 1 for tints.</summary>
    public Rgba Color { get; set; } = Rgba.White;

    /// <summary>Takes pointer events (also at alpha 0).</summary>
    public bool Hits { get; set; } = true;

    /// <summary>Draws into (0, 0)-(width, height). The opacity of the groups above is already in <paramref name="alpha"/>.</summary>
    public abstract void Draw(SKCanvas canvas, float width, float height, float alpha);

    /// <summary>How far the drawing reaches beyond the rectangle (shadows, glows).</summary>
    public virtual float Overflow => 0;

    /// <summary>Whether a point in the node's own coordinates counts as a hit; the rectangle by default.</summary>
    public virtual bool Contains(Vector2 local) => Node.Rect?.Area.Contains(local) ?? false;
}

/// <summary>
/// Gives a node its own place in the drawing and hit order; without one a node is drawn where it stands in the tree.
/// Such a node leaves the masks above it but keeps their opacity.
/// </summary>
public sealed class CanvasLayer : Component
{
    public int Order { get; set; }

    protected override void OnShow() => App.Host.Layers.Add(this);
    protected override void OnHide() => App.Host.Layers.Remove(this);
}

/// <summary>Opacity and touchability of a whole subtree; the three are separate values.</summary>
public sealed class OpacityGroup : Component
{
    public float Alpha { get; set; } = 1;
    public bool Interactable { get; set; } = true;
    public bool BlocksHits { get; set; } = true;
}

/// <summary>Shows the subtree only inside the node's rectangle, rounded or of any outline.</summary>
public sealed class Mask : Component
{
    public float Corner { get; set; }

    /// <summary>An outline in the rectangle's own units, y downwards, for the given size; it wins over the corner.</summary>
    public Func<float, float, SKPath>? Outline { get; set; }

    /// <summary>Whether a point in the node's own coordinates can be seen, and so be touched.</summary>
    public bool Shows(Vector2 local)
    {
        if (Node.Rect?.Area is not { } area) return true;
        if (!area.Contains(local)) return false;
        if (Outline == null) return true;
        using var path = Outline(area.Width, area.Height);
        return path.Contains(local.X - area.X, area.Top - local.Y);
    }
}
