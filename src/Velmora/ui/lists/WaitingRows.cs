namespace Velmora;

/// <summary>
/// Placeholders while a list is loading: blinking rows, or light bulbs. They appear after a short delay, so that a quick answer shows
/// none.
/// </summary>
public sealed class WaitingRows : Component
{
    private const float Rows = 3,
        Gap = 12,
        Between = 16;
    private const double Hold = 0.15,
        FadeIn = 0.3,
        Breath = 2;

    private OpacityGroup _group = null!;
    private float _minAlpha = 1,
        _maxAlpha = 1;
    private double _shown;

    /// <param name="rowHeight">Height of the rows; 0 for light bulbs.</param>
    /// <param name="columns">Number of cells side by side.</param>
    public static Node On(Node place, float rowHeight, int columns = 1)
    {
        var node = place.Fill("Waiting");
        var waiting = node.Add<WaitingRows>();
        var size = place.Box.Size;
        if (rowHeight <= 0)
        {
            node.Put("Bulbs", 0, size.Y / 2 - 30, size.X, 60).AddLoading();
            return node;
        }
        (waiting._minAlpha, waiting._maxAlpha) = (0.5f, 0.8f);
        var margin = ListFoot.Margin(size.X);
        var step = (size.X - 2 * margin + Between) / columns;
        for (var i = 0; i < Rows * columns; i++)
            Sketch(node.AddRow("Row", margin + i % columns * step, i / columns * (rowHeight + Gap), step - Between, rowHeight));
        return node;
    }

    /// <summary>The outlines of an entry: a face with two lines of text beside it, or below it in a cell.</summary>
    private static void Sketch(Node row)
    {
        var (width, height) = (row.Box.Size.X, row.Box.Size.Y);
        var isCell = height > width * 0.5f;
        var face = isCell ? MathF.Min(width, height) * 0.48f : MathF.Min(height * 0.62f, 96);
        var bar = Math.Clamp(height * 0.14f, 12, 22);
        if (isCell)
        {
            var top = (height - face - 3 * bar) / 2;
            Shape((width - face) / 2, top, face, face);
            Shape(width * 0.28f, top + face + 2 * bar, width * 0.44f, bar);
            return;
        }
        var words = face + 40;
        Shape(20, (height - face) / 2, face, face);
        Shape(words, height / 2 - bar * 1.4f, (width - words) * 0.42f, bar);
        Shape(words, height / 2 + bar * 0.4f, (width - words) * 0.64f, bar);

        void Shape(float x, float y, float wide, float high) =>
            row.Put("Shape", x, y, wide, high).AddBox(new BoxStyle { Fill = Look.Mist.WithAlpha(0.2f), Corner = high / 2 });
    }

    protected override void OnCreate() => _group = Node.Add<OpacityGroup>();

    protected override void OnShow()
    {
        _shown = App.Clock.RawTime;
        _group.Alpha = 0;
    }

    protected override void OnFrame()
    {
        var time = App.Clock.RawTime - _shown - Hold;
        var swing = (1 - Math.Cos(time / Breath * Math.Tau)) / 2;
        _group.Alpha = (float)(Math.Clamp(time / FadeIn, 0, 1) * (_maxAlpha + (_minAlpha - _maxAlpha) * swing));
    }
}
