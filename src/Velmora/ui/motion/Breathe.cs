namespace Velmora;

/// <summary>Scales its node up and down without end, or makes the graphics on it blink.</summary>
public sealed class Breathe : Component
{
    private const float Dim = 0.2f;

    private List<Graphic> _graphics = [];

    public float amplitude { get; set; } = 0.2f;
    public bool zoom { get; set; } = true;
    public bool blink { get; set; }

    protected override void OnStart() => _graphics = [.. Node.Components.OfType<Graphic>()];

    protected override void OnFrame()
    {
        var time = App.Clock.Time;
        if (zoom)
            Node.Scale = new(1 + amplitude * (float)Math.Abs(Math.Sin(2 * time)));
        if (!blink)
            return;
        foreach (var graphic in _graphics)
            graphic.Color = graphic.Color.WithAlpha(time % 1 > 0.5 ? 1 : Dim);
    }
}
