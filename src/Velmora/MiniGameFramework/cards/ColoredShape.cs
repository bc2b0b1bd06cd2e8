namespace Velmora;

/// <summary>A shape whose graphics all have the same colour.</summary>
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

/// <summary>Template keys of the shapes that a game can use.</summary>
public sealed record ColoredShapeDatabase(IReadOnlyList<string> coloredShapes);

/// <summary>Copies the colour of one graphic to another in every frame.</summary>
public sealed class ColorSync : Component
{
    /// <summary>The graphic to copy from. By default the nearest one among the parents.</summary>
    public Graphic? Source { get; set; }

    /// <summary>The graphic to colour. By default the one on the same node.</summary>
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
