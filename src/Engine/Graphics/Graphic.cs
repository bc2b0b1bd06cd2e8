using System.Numerics;
using System.Reflection;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Something drawn on its node's rectangle. The canvas stands at the rectangle's upper left corner with y downwards,
/// so drawing code works in plain "x, y, width, height" units.
/// </summary>
public abstract class Graphic : Component
{
    private static readonly Dictionary<Type, bool> Telling = [];

    /// <summary>Multiplied with what is drawn; may exceed 1 for tints.</summary>
    public Rgba Color
    {
        get;
        set => Change(ref field, value);
    } = Rgba.White;

    /// <summary>Place among the graphics of a <see cref="SortingGroup"/>; higher ones are drawn later.</summary>
    public int Order { get; set; }

    /// <summary>Takes pointer events (also at alpha 0).</summary>
    public bool Hits { get; set; } = true;

    /// <summary>Draws into (0, 0)-(width, height). The opacity of the groups above is already in <paramref name="alpha"/>.</summary>
    public abstract void Draw(SKCanvas canvas, float width, float height, float alpha);

    /// <summary>How far the drawing reaches beyond the rectangle (shadows, glows).</summary>
    public virtual float Overflow => 0;

    /// <summary>
    /// True when every change of the looks goes through <see cref="Change"/> or <see cref="Touch"/>, so that the graphic is left
    /// alone while it looks the same. Not inherited by a class that draws in a way of its own.
    /// </summary>
    protected virtual bool TellsChanges => false;

    /// <summary>Grows when the graphic looks different.</summary>
    internal int Looks { get; private set; }

    internal bool Tells => TellsChanges && DrawsAsTold(GetType());

    protected void Touch() => Looks++;

    /// <summary>Sets a value that the looks depend on.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Looks++;
    }

    private static bool DrawsAsTold(Type type)
    {
        if (Telling.TryGetValue(type, out var known))
            return known;
        const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
        var draws = type.GetMethod(nameof(Draw), own, [typeof(SKCanvas), typeof(float), typeof(float), typeof(float)])!.DeclaringType!;
        var tells = type.GetProperty(nameof(TellsChanges), own)!.GetMethod!.DeclaringType!;
        return Telling[type] = draws.IsAssignableFrom(tells);
    }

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
    private OutlineCache _path;
    private SKRoundRect? _round;
    private float _corner;

    public float Corner
    {
        get => _corner;
        set
        {
            _corner = value;
            _round = null;
            Looks++;
        }
    }

    /// <summary>An outline in the rectangle's own units, y downwards, for the given size; it wins over the corner.</summary>
    public Func<float, float, SKPath>? Outline
    {
        get => _path.Make;
        set
        {
            _path.Make = value;
            Looks++;
        }
    }

    /// <summary>Grows when something else is shown or hidden.</summary>
    internal int Looks { get; private set; }

    /// <summary>The outline's function answers differently now.</summary>
    public void Redraw()
    {
        _path.Forget();
        Looks++;
    }

    /// <summary>Whether a point in the node's own coordinates can be seen, and so be touched.</summary>
    public bool Shows(Vector2 local)
    {
        if (Node.Rect?.Area is not { } area)
            return true;
        return area.Contains(local) && (Outline == null || _path.Contains(area, local));
    }

    internal void Clip(SKCanvas canvas, float width, float height)
    {
        if (Outline != null)
        {
            canvas.ClipPath(_path.Get(width, height), antialias: true);
            return;
        }
        var rect = new SKRect(0, 0, width, height);
        if (_corner <= 0)
        {
            canvas.ClipRect(rect);
            return;
        }
        if (_round == null || _round.Rect != rect)
            _round = new SKRoundRect(rect, MathF.Min(_corner, MathF.Min(width, height) / 2));
        canvas.ClipRoundRect(_round, antialias: true);
    }
}

/// <summary>An outline that depends on a size, asked for again only when that changes.</summary>
internal struct OutlineCache
{
    private Func<float, float, SKPath>? _make;
    private SKPath? _path;
    private float _width,
        _height;

    public Func<float, float, SKPath>? Make
    {
        get => _make;
        set
        {
            _make = value;
            _path = null;
        }
    }

    public void Forget() => _path = null;

    public SKPath Get(float width, float height)
    {
        if (_path != null && width == _width && height == _height)
            return _path;
        (_width, _height) = (width, height);
        return _path = _make!(width, height);
    }

    public bool Contains(in Area area, Vector2 local) => Get(area.Width, area.Height).Contains(local.X - area.X, area.Top - local.Y);
}
