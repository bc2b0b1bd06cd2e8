using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Far shore of the pond, where a friend waits for the hero. It moves with the field.</summary>
public sealed class HopShore : Component
{
    /// <summary>Rows of the shore. It can fill everything ahead of the hero.</summary>
    private const int Deep = HopField.Rows - HopField.HeroRow - 1;
    private const float Friend = 170,
        Parasol = 250,
        Ball = 90;

    /// <summary>Position of the friend, which leaves room for the hero.</summary>
    private static readonly Vector2 Aside = new(80, 52);

    private Vector2 _cell;
    private Node _friend = null!,
        _place = null!;

    /// <param name="cell">Size of a tile.</param>
    public static HopShore On(Node field, Vector2 cell)
    {
        var node = field.PutMiddle("Shore", default, HopField.Columns * cell.X, Deep * cell.Y);
        node.Add<LayoutElement>().Ignore = true;
        node.Add<Sand>().Wave = cell.X;
        var shore = node.Add<HopShore>();
        shore._cell = cell;
        shore._place = node.PutMiddle("Place", default, 0);
        shore._place.PutMiddle("Cabins", new(0, 485), 650, 250).Picture("hop/cabins");
        shore._place.PutMiddle("Parasol", new(180, 130), Parasol).Picture("hop/parasol");
        shore._place.PutMiddle("Ball", new(-215, 20), Ball).Picture("toys/ball");
        shore._friend = shore._place.PutMiddle("Friend", Aside, Friend).Fill("Standing");
        shore._friend.Picture("hop/friend");
        return shore;
    }

    /// <param name="rows">Hops to the last leaf.</param>
    /// <param name="columns">Columns to the last leaf.</param>
    public void Lie(int rows, int columns)
    {
        var first = HopField.HeroRow + rows + 1;
        Node.On = first < HopField.Rows;
        Node.Position = new(0, (first + (Deep - HopField.Rows) / 2f) * _cell.Y);
        _place.Position = new Vector2(columns, (1 - Deep) / 2f) * _cell;
    }

    /// <summary>Offset from the last leaf to the friend's side.</summary>
    public Vector2 Landing => new(-Aside.X, _cell.Y);

    public void Cheer()
    {
        for (var i = 0; i < 3; i++)
            _friend.Hop(40, 0.3f, 0.32f * i);
    }

    /// <summary>
    /// Sand with a wet edge and foam. Each wave is as wide as a tile, so that the field can jump back by a tile unnoticed.
    /// </summary>
    private sealed class Sand : PaintedGraphic
    {
        private const float High = 16;
        private static readonly (Rgba Color, float Up)[] Edges =
        [
            (Rgba.White.WithAlpha(0.85f), -14),
            ("#E8B86A", 6),
            ("#FFDF9E", 30),
            ("#FFE9BC", 420),
            ("#FFDF9E", 760),
        ];

        public Sand() => Hits = false;

        public float Wave { get; set; }
        public override float Overflow => 2 * High;
        protected override object Look => (typeof(Sand), Wave);
        protected override bool PaintsApart => true;

        protected override void Paint(SKCanvas canvas, float width, float height)
        {
            using var paint = new SKPaint { IsAntialias = true };
            foreach (var (color, up) in Edges)
            {
                using var edge = new SKPathBuilder();
                edge.MoveTo(0, 0);
                edge.LineTo(0, height - up);
                for (var x = 0f; x < width - 1; x += Wave)
                    edge.CubicTo(x + Wave / 3, height - up + High, x + 2 * Wave / 3, height - up - High, x + Wave, height - up);
                edge.LineTo(width, 0);
                using var path = edge.Detach();
                paint.Color = color.ToSkColor();
                canvas.DrawPath(path, paint);
            }
        }
    }
}
