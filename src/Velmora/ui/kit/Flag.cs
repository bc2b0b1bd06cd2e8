/*
 * Paints flags from short text recipes. The content's text is split once, on first use, into a
 * list of words for each country code, and setting Country asks for a repaint. Paint then scales
 * the canvas to an area 3 by 2, clips it to a rounded cloth and draws word after word, so later
 * words cover earlier ones. Stripes and Piece turn a word into shapes through the small drawing
 * methods below them. All share one paint, which must be set to fill again after any stroke.
 */
using System.Globalization;
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// A country's flag in the game's style, drawn from one line of the content's "flags". Its parts are painted one over the other on an
/// area 3 wide and 2 high: stripes (h, v), hoist triangle (t), crosses (+, x, n), disc and lower half disc (o, q), star (*), crescent
/// ((), leaf (l), rectangle (f), polygon (p), and the union flag whole or in the corner (U, u).
/// </summary>
public sealed class Flag : PaintedGraphic
{
    private const float Width = 3,
        Height = 2,
        Corner = 0.22f;

    /// <summary>
    /// A line such as "fr v:bwr" becomes the key "fr" with the single word "v:bwr". Codes must be
    /// in lower case, because Country lowers what it looks up, and must not repeat, because
    /// ToDictionary throws on a second one. Words are parted by exactly one space, and lines end in
    /// a bare newline, since a carriage return would stay on the last word.
    /// </summary>
    private static readonly Lazy<Dictionary<string, string[]>> Flags = new(() =>
        (App.Content.Text("flags") ?? "")
            .Split('\n', StringSplitOptions.RemoveEmptyEntries)
            .Select(line => line.Split(' '))
            .ToDictionary(words => words[0], words => words[1..])
    );

    /// <summary>
    /// Pairs of x and y for the right half, with y growing downwards, beginning at the tip (0, -1).
    /// The case 'l' draws it a second time mirrored.
    /// </summary>
    private static readonly float[] Leaf =
    [
        0,
        -1,
        0.2f,
        -0.6f,
        0.45f,
        -0.72f,
        0.36f,
        -0.2f,
        0.66f,
        -0.5f,
        0.75f,
        -0.32f,
        1,
        -0.36f,
        0.85f,
        0,
        1,
        0.12f,
        0.5f,
        0.5f,
        0.56f,
        0.66f,
        0.07f,
        0.58f,
        0.07f,
        1,
    ];

    private string _country = "";

    public Flag() => Hits = false;

    /// <summary>Two-letter codes in lower case of all countries with a flag, in order.</summary>
    public static IReadOnlyCollection<string> Countries => Flags.Value.Keys;

    /// <summary>Two-letter code. Without a flag for it, nothing is shown.</summary>
    public string Country
    {
        get => _country;
        set
        {
            _country = value.ToLowerInvariant();
            Repaint();
        }
    }

    /// <summary>
    /// Type and code together name the picture; the code is the only state of the instance that
    /// Paint reads.
    /// </summary>
    protected override object Look => (typeof(Flag), _country);

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        if (!Flags.Value.TryGetValue(_country, out var words))
            return;
        canvas.Save();
        // From here on everything is measured in flag units. A box of 90 by 60 gives 30 both ways;
        // a box that is not 3 to 2 stretches the flag.
        canvas.Scale(width / Width, height / Height);
        using var cloth = new SKRoundRect(new SKRect(0, 0, Width, Height), Corner);
        canvas.ClipRoundRect(cloth, SKClipOperation.Intersect, true);
        using var paint = new SKPaint { IsAntialias = true };
        foreach (var word in words)
        {
            // A word is a kind, one character that is not read, and a colour letter, with more
            // letters or numbers after it. At least three characters are needed, even for the
            // union flag, which sets its own colours.
            paint.Color = Tone(word[2]);
            if (word[0] is 'h' or 'v')
                Stripes(canvas, paint, word[2..], word[0] == 'v');
            else
                Piece(canvas, paint, word[0], word[2..]);
        }
        // The edge line lies over all parts. The clip still holds, so only the inner half of its
        // width shows: 0.03 units, or 0.9 on a flag 90 wide.
        paint.IsStroke = true;
        paint.StrokeWidth = 0.06f;
        paint.Color = new SKColor(23, 26, 69, 60);
        canvas.DrawRoundRect(cloth, paint);
        canvas.Restore();
    }

    /// <summary>
    /// Stripes share the area equally, and a repeated letter makes a wider one: "ryyr" gives a
    /// middle twice as high as each edge. For "bwr" upright, blue covers 0 to 3, white 1 to 3 and
    /// red 2 to 3.
    /// </summary>
    private static void Stripes(SKCanvas canvas, SKPaint paint, string colors, bool upright)
    {
        for (var i = 0; i < colors.Length; i++)
        {
            paint.Color = Tone(colors[i]);
            // Each stripe is drawn to the end of the flag, so that no gap shows between two.
            var from = (float)i / colors.Length;
            canvas.DrawRect(upright ? new SKRect(from * Width, 0, Width, Height) : new SKRect(0, from * Height, Width, Height), paint);
        }
    }

    private static void Piece(SKCanvas canvas, SKPaint paint, char kind, string word)
    {
        // The word begins with its colour, so "r0,0,1,2" gives the numbers 0, 0, 1, 2. One or two
        // characters are colours only and give no numbers. The invariant culture keeps the decimal
        // point the same on every device.
        var at = word.Length > 2 ? Array.ConvertAll(word[1..].Split(','), number => float.Parse(number, CultureInfo.InvariantCulture)) : [];
        switch (kind)
        {
            case 'f':
                canvas.DrawRect(at[0], at[1], at[2], at[3], paint);
                break;
            case 'p':
                Polygon(canvas, paint, at);
                break;
            case 't':
                Polygon(canvas, paint, [0, 0, 1.25f, 1, 0, 2]);
                break;
            case 'o':
                canvas.DrawCircle(at[0], at[1], at[2], paint);
                break;
            case 'q':
                // Skia counts angles clockwise from the right, so 0 to 180 is the lower half.
                canvas.DrawArc(new SKRect(at[0] - at[2], at[1] - at[2], at[0] + at[2], at[1] + at[2]), 0, 180, true, paint);
                break;
            case '*':
                Star(canvas, paint, at[0], at[1], at[2]);
                break;
            case '(':
                Crescent(canvas, paint, at[0], at[1], at[2]);
                break;
            case '+':
                Cross(canvas, paint, 1.5f, 0.4f);
                break;
            case 'x':
                Diagonals(canvas, paint, Width, 0.36f);
                break;
            case 'n':
                // The upright stands left of the middle. With a second colour, a bar of 0.24 is
                // laid on one of 0.52, which leaves a border of 0.14 on each side.
                Cross(canvas, paint, 1.05f, word.Length > 1 ? 0.52f : 0.38f);
                if (word.Length == 1)
                    break;
                paint.Color = Tone(word[1]);
                Cross(canvas, paint, 1.05f, 0.24f);
                break;
            case 'l':
                canvas.Save();
                canvas.Translate(at[0], at[1]);
                canvas.Scale(at[2]);
                Polygon(canvas, paint, Leaf);
                // Mirrors x around the leaf's middle, because the canvas was moved there before.
                canvas.Scale(-1, 1);
                Polygon(canvas, paint, Leaf);
                canvas.Restore();
                break;
            case 'U' or 'u':
                canvas.Save();
                if (kind == 'u')
                    canvas.Scale(0.5f);
                // Set after the scaling, so for 'u' it bounds the corner of 1.5 by 1. Without it
                // the ends of the thick diagonals would spill onto the rest of the flag.
                canvas.ClipRect(new SKRect(0, 0, Width, Height));
                Union(canvas, paint);
                canvas.Restore();
                break;
        }
    }

    /// <summary>
    /// The order makes the borders: each red band lies on a wider white one, and the upright cross
    /// covers the diagonals. The cross keeps 0.13 of white on each side of its red.
    /// </summary>
    private static void Union(SKCanvas canvas, SKPaint paint)
    {
        paint.Color = Tone('n');
        canvas.DrawRect(0, 0, Width, Height, paint);
        paint.Color = Tone('w');
        Diagonals(canvas, paint, Width, 0.4f);
        paint.Color = Tone('r');
        Diagonals(canvas, paint, Width, 0.14f);
        paint.Color = Tone('w');
        Cross(canvas, paint, 1.5f, 0.66f);
        paint.Color = Tone('r');
        Cross(canvas, paint, 1.5f, 0.4f);
    }

    /// <summary>
    /// x is the middle of the upright bar; the level bar is always centred on the height. With x
    /// 1.5 and a thickness of 0.4 they cover 1.3 to 1.7 and 0.8 to 1.2.
    /// </summary>
    private static void Cross(SKCanvas canvas, SKPaint paint, float x, float thick)
    {
        canvas.DrawRect(x - thick / 2, 0, thick, Height, paint);
        canvas.DrawRect(0, (Height - thick) / 2, Width, thick, paint);
    }

    private static void Diagonals(SKCanvas canvas, SKPaint paint, float width, float thick)
    {
        paint.IsStroke = true;
        paint.StrokeWidth = thick;
        canvas.DrawLine(0, 0, width, Height, paint);
        canvas.DrawLine(0, Height, width, 0, paint);
        // The paint is shared, and the next shape would be drawn as an outline if this stayed on.
        paint.IsStroke = false;
    }

    /// <summary>
    /// Takes x and y in turn and joins the last point to the first.
    /// </summary>
    private static void Polygon(SKCanvas canvas, SKPaint paint, float[] at)
    {
        using var path = new SKPathBuilder();
        path.AddPoly(Enumerable.Range(0, at.Length / 2).Select(i => new SKPoint(at[2 * i], at[2 * i + 1])).ToArray(), close: true);
        using var outline = path.Detach();
        canvas.DrawPath(outline, paint);
    }

    /// <summary>
    /// Ten corners, 36 degrees apart, alternate between the full radius and 0.42 of it. The first
    /// points straight up, because y grows downwards and the cosine is subtracted.
    /// </summary>
    private static void Star(SKCanvas canvas, SKPaint paint, float x, float y, float radius)
    {
        var corners = new float[20];
        for (var i = 0; i < 10; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.PI / 5);
            var reach = i % 2 == 0 ? radius : radius * 0.42f;
            (corners[2 * i], corners[2 * i + 1]) = (x + sin * reach, y - cos * reach);
        }
        Polygon(canvas, paint, corners);
    }

    // It opens to the right.
    private static void Crescent(SKCanvas canvas, SKPaint paint, float x, float y, float radius)
    {
        using var hole = new SKPathBuilder();
        hole.AddCircle(x + radius * 0.32f, y, radius * 0.8f);
        using var outline = hole.Detach();
        canvas.Save();
        // The hole is cut from the clip and not painted over, so whatever lies behind shows
        // through. It reaches from -0.48 to 1.12 of the radius, past the disc's right edge, which
        // leaves a sickle 0.52 thick at the left.
        canvas.ClipPath(outline, SKClipOperation.Difference, true);
        canvas.DrawCircle(x, y, radius, paint);
        canvas.Restore();
    }

    /// <summary>
    /// Any letter without a colour of its own gives the near-black, so an unknown one raises no
    /// error.
    /// </summary>
    private static SKColor Tone(char letter) =>
        letter switch
        {
            'r' => new(0xDF, 0x2F, 0x3F),
            'w' => new(0xFF, 0xFF, 0xFF),
            'b' => new(0x23, 0x57, 0xB5),
            'n' => new(0x1C, 0x2C, 0x78),
            's' => new(0x62, 0xB8, 0xEC),
            'g' => new(0x1F, 0x95, 0x54),
            'y' => new(0xFF, 0xD0, 0x3B),
            'o' => new(0xF5, 0x8E, 0x2B),
            'm' => new(0x8C, 0x23, 0x43),
            _ => new(0x20, 0x22, 0x2E),
        };
}
