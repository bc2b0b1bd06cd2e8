namespace Velmora;

/// <summary>Graphics that share one colour.</summary>
public sealed class ColoredShape : Component
{
    private Rgba _color = Rgba.White;

    public Graphic[] ColoredGraphics { get; set; } = [];

    public Rgba Color
    {
        get => _color;
        set
        {
            if (_color == value)
                return;
            _color = value;
            Refresh();
        }
    }

    public void Refresh()
    {
        foreach (var graphic in ColoredGraphics)
            graphic.Color = _color;
    }
}

/// <summary>The shapes that a game chooses from, by the keys of their templates.</summary>
public sealed record ColoredShapeDatabase(IReadOnlyList<string> coloredShapes);

/// <summary>Gives its graphic the colour of another one, whenever that changes.</summary>
public sealed class ColorSync : Component
{
    /// <summary>The nearest graphic above, unless another is named.</summary>
    public Graphic? Source { get; set; }

    /// <summary>The graphic beside it, unless another is named.</summary>
    public Graphic? Target { get; set; }

    protected override void OnCreate()
    {
        Target ??= Node.Get<Graphic>();
        Source ??= Node.FindParent<Graphic>(withSelf: false);
    }

    protected override void OnShow() => OnFrame();

    protected override void OnFrame()
    {
        if (Source.Exists() && Target.Exists())
            Target.Color = Source.Color;
    }
}
