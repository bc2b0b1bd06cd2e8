using System.Numerics;
using System.Reflection;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Something that is drawn in its node's rectangle. The canvas starts at the upper left corner with y downwards, so that
/// drawing code can use "x, y, width, height".
/// </summary>
public abstract class Graphic : Component
{
    private static readonly Dictionary<Type, bool> Telling = [];

    /// <summary>Multiplied with the colours of the drawing. Values above 1 make it brighter.</summary>
    public Rgba Color
    {
        get;
        set => Change(ref field, value);
    } = Rgba.White;

    /// <summary>Drawing order inside a <see cref="SortingGroup"/>. Higher ones are drawn on top.</summary>
    public int Order { get; set; }

    /// <summary>Whether it receives pointer events, also when it is transparent.</summary>
    public bool Hits { get; set; } = true;

    /// <summary>Draws into (0, 0)-(width, height). <paramref name="alpha"/> includes the opacity of all parent groups.</summary>
    public abstract void Draw(SKCanvas canvas, float width, float height, float alpha);

    /// <summary>Distance that the drawing reaches beyond the rectangle, for example by shadows.</summary>
    public virtual float Overflow => 0;

    /// <summary>
    /// Whether every visible change goes through <see cref="Change"/> or <see cref="Touch"/>. Then the graphic is not drawn
    /// again while it looks the same. A subclass that overrides <see cref="Draw"/> has to override this too.
    /// </summary>
    protected virtual bool TellsChanges => false;

    /// <summary>Counts the visible changes.</summary>
    internal int Looks { get; private set; }

    internal bool Tells => TellsChanges && DrawsAsTold(GetType());

    protected void Touch() => Looks++;

    /// <summary>Sets a field that affects the look.</summary>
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

    /// <summary>Whether a point in the node's own coordinates is a hit. By default the whole rectangle is.</summary>
    public virtual bool Contains(Vector2 local) => Node.Rect?.Area.Contains(local) ?? false;
}

/// <summary>
/// Gives a node its own place in the drawing and hit order, instead of its place in the tree. Masks of its parents do not apply
/// to it, but their opacity does.
/// </summary>
public sealed class CanvasLayer : Component
{
    public int Order { get; set; }

    protected override void OnShow() => App.Host.Layers.Add(this);

    protected override void OnHide() => App.Host.Layers.Remove(this);
}

/// <summary>Opacity and input of a whole subtree.</summary>
public sealed class OpacityGroup : Component
{
    public float Alpha { get; set; } = 1;
    public bool Interactable { get; set; } = true;
    public bool BlocksHits { get; set; } = true;
}

/// <summary>Shows the subtree only inside the node's rectangle, with round corners or any outline.</summary>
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

    /// <summary>Returns an outline for a width and height, in units with y downwards. Null to use <see cref="Corner"/>.</summary>
    public Func<float, float, SKPath>? Outline
    {
        get => _path.Make;
        set
        {
            _path.Make = value;
            Looks++;
        }
    }

    /// <summary>Counts the visible changes.</summary>
    internal int Looks { get; private set; }

    /// <summary>Call when <see cref="Outline"/> would return a different path for the same size.</summary>
    public void Redraw()
    {
        _path.Forget();
        Looks++;
    }

    /// <summary>Whether a point in the node's own coordinates is visible and so can be touched.</summary>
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

/// <summary>Caches an outline until its size changes.</summary>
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
