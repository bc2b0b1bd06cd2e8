/*
 * Draws values as a ring whose slices grow in, with a fading label beside each. Init filters the
 * data, stops if it equals what is shown, and otherwise rebuilds the labels and hands the items to
 * the nested Ring. Ring animates _grown and draws the arcs from it. Both place slices clockwise
 * from the top in item order, so their angles must be kept in step.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>A ring of slices, each with its value and name beside it.</summary>
public sealed class PieChartWidget : Component
{
    public readonly record struct PieChartDataItem(string title, Rgba color, float value);

    private const float Radius = 138, GrowTime = 0.6f;

    private readonly List<Node> _labels = [];
    private PieChartDataItem[] _shown = [];
    private Ring _ring = null!;

    public bool HasSlices => _labels.Count > 0;

    public void Init(IEnumerable<PieChartDataItem> dataItems)
    {
        // Only positive values remain, so the total is above zero whenever there is a slice to
        // divide for.
        var items = dataItems.Where(item => item.value > 0).ToArray();
        // Equal data keeps the labels and does not start the animation again.
        if (items.SequenceEqual(_shown)) return;
        _shown = items;
        _labels.ForEach(label => label.Destroy());
        _labels.Clear();
        _ring.Show(items);
        var (middle, total, done) = (Node.Box.Size / 2, items.Sum(item => item.value), 0f);
        foreach (var item in items)
        {
            // The middle of the slice as an angle from the top, hence sin for x and minus cos for
            // y. With values 1 and 3 the first label sits at 0.5 / 4 of a turn, 45 degrees, and
            // the second at 2.5 / 4, 225 degrees. Labels are 160 wide, so they stand further out
            // sideways than vertically.
            var (sin, cos) = MathF.SinCos((done + item.value / 2) / total * MathF.Tau);
            done += item.value;
            var label = Node.Put(item.title, middle.X + sin * (Radius + 84) - 80, middle.Y - cos * (Radius + 34) - 32, 160, 62);
            label.Text($"{item.value:N0}", TextStyle.Number, 0, 0, 160, 36, Align.Middle);
            label.Text(item.title, TextStyle.Label, 0, 34, 160, 28, Align.Middle).Tone(Look.Mist);
            label.Add<OpacityGroup>().FadeTo(1, GrowTime).From(0);
            _labels.Add(label);
        }
    }

    public static PieChartWidget On(Node node)
    {
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        var chart = node.Add<PieChartWidget>();
        chart._ring = node.Put("Ring", width / 2 - Radius, height / 2 - Radius, 2 * Radius, 2 * Radius).Add<Ring>();
        return chart;
    }

    private sealed class Ring : Graphic
    {
        private const float Gap = 0.02f, Thickness = 0.36f;

        private readonly SKPaint _paint = new() { IsAntialias = true, IsStroke = true };
        private PieChartDataItem[] _items = [];
        private float _total, _grown = 1;

        public Ring() => Hits = false;

        protected override bool TellsChanges => true;

        public void Show(PieChartDataItem[] items)
        {
            (_items, _total) = (items, items.Sum(item => item.value));
            // Runs _grown from 0 to 1, and Draw multiplies both start and length by it, so the
            // ring opens clockwise.
            TweenExtensions.Value(Node, () => _grown, grown => Change(ref _grown, grown), 1, GrowTime).From(0);
            Touch();
        }

        public override void Draw(SKCanvas canvas, float width, float height, float alpha)
        {
            // A stroke is centred on its path, so the oval is inset by half the stroke to stay
            // within the node.
            _paint.StrokeWidth = width / 2 * Thickness;
            var (inset, from) = (_paint.StrokeWidth / 2, 0f);
            var room = new SKRect(inset, inset, width - inset, height - inset);
            foreach (var item in _items)
            {
                var share = item.value / _total;
                _paint.Color = item.color.WithAlpha(alpha).ToSkColor();
                // A whole ring needs no gap.
                var length = _items.Length == 1 ? 1 : MathF.Max(share - Gap, 0.004f);
                // Skia counts angles from the right, so -90 starts at the top. A share of 0.25 is
                // drawn 0.23 long and begins 0.01 late, which centres it in its slot; tiny shares
                // keep at least 0.004.
                canvas.DrawArc(room, -90 + 360 * _grown * (from + Gap / 2), 360 * _grown * length, false, _paint);
                from += share;
            }
        }

        protected override void OnDestroy() => _paint.Dispose();
    }
}
