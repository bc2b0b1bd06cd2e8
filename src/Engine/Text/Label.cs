using System.Numerics;
using SkiaSharp;

namespace Engine;

public enum Align
{
    Start,
    Middle,
    End,
}

/// <summary>Sprites that the markup's sprite tag shows, by number.</summary>
public static class InlineSprites
{
    public static List<string> Keys { get; } = [];

    /// <summary>The number of the sprite that stands for a letter or an emoji that no font has; below 0 the font's own sign does.</summary>
    public static int Unknown { get; set; } = -1;
}

/// <summary>A piece of text. Laid out once for its words and width, then only drawn.</summary>
public class Label : Graphic, IPreferSize
{
    private static readonly SKPaint Ink = new() { IsAntialias = true };
    private static readonly SKPaint Whole = new();

    private string _text = "";
    private TextLayout? _layout;
    private float _layoutWidth,
        _layoutHeight,
        _fitted;

    public Label() => Hits = false;

    public virtual string Text
    {
        get => _text;
        set => ChangeLayout(ref _text, value ?? "");
    }

    /// <summary>Whether tags are read. Off for everything that people typed.</summary>
    public bool Rich
    {
        get;
        set => ChangeLayout(ref field, value);
    }
    public Face Face
    {
        get;
        set => ChangeLayout(ref field, value);
    }
    public float Size
    {
        get;
        set => ChangeLayout(ref field, value);
    } = 24;

    /// <summary>Above 0 the text shrinks down to this size until it fits its rectangle.</summary>
    public float SmallestSize
    {
        get;
        set => ChangeLayout(ref field, value);
    }

    /// <summary>The size in which the text now stands in its rectangle.</summary>
    public float FittedSize
    {
        get
        {
            var size = Node.Box.Size;
            Current(size.X, size.Y);
            return _fitted;
        }
    }

    /// <summary>Whether the whole text finds room in its rectangle, shrunk if need be.</summary>
    public bool HasRoom => Node.Box.Size is var size && Fits(FittedSize, size.X, size.Y);

    /// <summary>Distance of the baselines as a factor on the size.</summary>
    public float LineHeight
    {
        get;
        set => ChangeLayout(ref field, value);
    } = 1.36f;
    public bool Wrap
    {
        get;
        set => ChangeLayout(ref field, value);
    } = true;
    public int MaxLines
    {
        get;
        set => ChangeLayout(ref field, value);
    }

    /// <summary>Ends of texts that stay in sight: what does not fit is left out before them.</summary>
    public static IReadOnlyList<string> KeptEnds { get; set; } = [];

    /// <summary>What does not fit ends with "…".</summary>
    public bool Ellipsis
    {
        get;
        set => ChangeLayout(ref field, value);
    }

    public Align Across
    {
        get;
        set => ChangeLayout(ref field, value);
    }
    public Align Down
    {
        get;
        set => Change(ref field, value);
    } = Align.Middle;

    /// <summary>Characters shown, the others keep their room; below 0 all.</summary>
    public int VisibleChars
    {
        get;
        set => Change(ref field, value);
    } = -1;

    /// <summary>A hard second print of the text, offset downwards.</summary>
    public Shadow? Under
    {
        get;
        set => Change(ref field, value);
    }
    public float Outline
    {
        get;
        set => Change(ref field, value);
    }
    public Rgba OutlineColor
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Characters without the markup.</summary>
    public int CharCount => Current().Characters;

    /// <summary>The words without the markup.</summary>
    public string PlainText => Rich ? string.Concat(Markup.Read(_text, Size).Select(span => span.Text)) : _text;

    /// <summary>Room the text takes when it may be this wide: exactly what the drawn label takes.</summary>
    public Vector2 Measure(float maxWidth = float.PositiveInfinity) => Lay(Size, Wrap ? maxWidth : float.PositiveInfinity).Size;

    float IPreferSize.Preferred(int axis) => axis == 0 ? MathF.Ceiling(Measure().X) : Measure(Node.Box.CurrentSize.X + 0.5f).Y;

    /// <summary>The text as markup that shows it literally.</summary>
    public static string Literal(string text) => text.Replace("<", "<\u200B");

    /// <summary>A name that keeps its own direction, and leaves the sentence around it in its order.</summary>
    public static string Name(string name) => Directions.Enclose(name);

    public override float Overflow => Size;
    protected override bool TellsChanges => true;

    /// <summary>Sets a value that the places of the letters depend on.</summary>
    private void ChangeLayout<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _layout = null;
        Touch();
        if (Node?.Rect != null)
            LayoutSystem.MarkDirty(Node);
    }

    private TextLayout Lay(float size, float width)
    {
        var limited = Ellipsis || Wrap;
        return TextLayout.Make(
            new(_text, Rich, Face, size, LineHeight, Wrap || !limited ? width : float.PositiveInfinity, MaxLines, false)
        );
    }

    private TextLayout Current() => Current(Node.Box.CurrentSize.X, Node.Box.CurrentSize.Y);

    private TextLayout Current(float width, float height)
    {
        if (_layout != null && width == _layoutWidth && height == _layoutHeight)
            return _layout;
        (_layoutWidth, _layoutHeight) = (width, height);
        _fitted = Size;
        if (SmallestSize > 0)
        {
            while (_fitted > SmallestSize && !Fits(_fitted, width, height))
                _fitted = MathF.Max(SmallestSize, _fitted - MathF.Max(1, _fitted * 0.04f));
        }

        _layout = Print(_text, width);
        var lineHeight = _fitted * LineHeight;
        if (Wrap && SmallestSize > 0 && MaxLines == 0 && _layout.Size.Y > height + lineHeight / 2)
        {
            // Too long even in the smallest letters: it ends with the last line that has room.
            var lines = Math.Max(1, (int)((height + _fitted * 0.3f) / lineHeight));
            _layout = TextLayout.Make(new(_text, Rich, Face, _fitted, LineHeight, width, lines, true));
        }
        if (Wrap && Across == Align.Middle && _layout is { Cut: false, SplitsWord: false, Lines.Count: > 1 and < 5 })
            _layout = Balanced(_layout);
        if (Ellipsis && !Rich && _layout.Cut && KeptEnds.FirstOrDefault(_text.EndsWith) is { } end)
            _layout = BeforeEnd(end) ?? _layout;
        return _layout;

        // Centred lines of like length: no word is left alone in the last one.
        TextLayout Balanced(TextLayout best)
        {
            for (var (least, most) = (best.Size.X / best.Lines.Count, best.Size.X); most - least > _fitted / 2; )
            {
                var middle = (least + most) / 2;
                var tried = Print(_text, middle);
                if (tried.Cut || tried.SplitsWord || tried.Lines.Count > best.Lines.Count || tried.Size.X > middle + TextLayout.Tolerance)
                    least = middle;
                else
                    (best, most) = (tried, middle);
            }
            return best;
        }

        TextLayout Print(string text, float room) =>
            TextLayout.Make(
                new(text, Rich, Face, _fitted, LineHeight, Wrap || Ellipsis ? room : float.PositiveInfinity, Wrap ? MaxLines : 1, Ellipsis)
            );

        TextLayout? BeforeEnd(string kept)
        {
            TextLayout? best = null;
            for (var (least, most) = (1, _text.Length - kept.Length - 1); least <= most; )
            {
                var middle = (least + most) / 2;
                var tried = Print(_text[..middle].TrimEnd() + "…" + kept, width);
                if (tried.Cut)
                    most = middle - 1;
                else
                    (best, least) = (tried, middle + 1);
            }
            return best;
        }
    }

    private bool Fits(float size, float width, float height)
    {
        var layout = TextLayout.Make(new(_text, Rich, Face, size, LineHeight, Wrap ? width : float.PositiveInfinity, 0, false));
        return layout.Size.X <= width + 0.5f
            && layout.Size.Y <= height + 0.5f + (layout.Lines.Count == 1 ? size * 0.3f : 0)
            && (MaxLines == 0 || layout.Lines.Count <= MaxLines)
            && !layout.SplitsWord;
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_text.Length == 0)
            return;
        var layout = Current(width, height);
        var top = Shift(Down, height - layout.Size.Y);
        // What stands behind the letters fades with them.
        var (behind, color) = (alpha * MathF.Min(1, Color.A), Color);
        var melts = Outline > 0 && behind < 0.99f;
        if (melts)
        {
            // As one picture, or its layers are seen through each other.
            var left = Shift(Across, width - layout.Size.X);
            var reach = Outline + (Under?.Y ?? 0) + _fitted / 2;
            Whole.Color = SKColors.White.WithAlpha((byte)(behind * 255 + 0.5f));
            canvas.SaveLayer(new SKRect(left - reach, top - reach, left + layout.Size.X + reach, top + layout.Size.Y + reach), Whole);
            (alpha, behind, color) = (1, 1, Color.WithAlpha(1));
        }
        if (Outline > 0)
        {
            Ink.Style = SKPaintStyle.StrokeAndFill;
            Ink.StrokeWidth = Outline * 2;
            Ink.StrokeJoin = SKStrokeJoin.Round;
        }
        if (Under is { } under)
            Print(canvas, layout, width, top + under.Y, behind, under.Color, false);
        if (Outline > 0)
        {
            Ink.Style = SKPaintStyle.Stroke;
            Print(canvas, layout, width, top, behind, OutlineColor, false);
            Ink.Style = SKPaintStyle.Fill;
        }
        Print(canvas, layout, width, top, alpha, color, true);
        if (melts)
            canvas.Restore();
    }

    private void Print(SKCanvas canvas, TextLayout layout, float width, float top, float alpha, Rgba color, bool tagColors)
    {
        foreach (var line in layout.Lines)
        {
            var left = Shift(Across, width - line.Width);
            foreach (var run in line.Runs)
            {
                var tone = tagColors && run.Look.Color is { } own ? own.WithAlpha(own.A * color.A) : color;
                Ink.Color = tone.ToSkColor(alpha * run.Look.Alpha);
                var x = left + run.X;
                var y = top + line.Baseline - run.Look.Rise * _fitted;
                if (run.Sprite >= 0)
                {
                    if (VisibleChars < 0 || run.First < VisibleChars)
                        DrawSprite(canvas, run, x, y, alpha);
                    continue;
                }
                var count = run.Glyphs.Length;
                if (VisibleChars >= 0)
                {
                    while (count > 0 && run.Characters[count - 1] >= VisibleChars)
                        count--;
                }

                if (count > 0 && run.BlobGlyphs != count)
                {
                    using var builder = new SKTextBlobBuilder();
                    builder.AddPositionedRun(run.Glyphs.AsSpan(0, count), run.Font, run.Places.AsSpan(0, count));
                    run.Blob = builder.Build();
                    run.BlobGlyphs = count;
                }
                if (count > 0)
                    canvas.DrawText(run.Blob!, x, y, Ink);
                // Strokes side by side overlap a little, so that no seam shows.
                if (run.Look.Underline && (count > 0 || run.IsSpace))
                    canvas.DrawRect(x, y + run.Font.Size * 0.12f, run.Width + 1, MathF.Max(1.5f, run.Font.Size * 0.06f), Ink);
            }
        }
    }

    private static void DrawSprite(SKCanvas canvas, TextLayout.Run run, float x, float y, float alpha)
    {
        if (run.Sprite >= InlineSprites.Keys.Count || Sprites.Get(InlineSprites.Keys[run.Sprite]) is not { } sprite)
            return;
        var side = run.Width;
        sprite.Draw(canvas, new SKRect(x, y - side * 0.84f, x + side, y + side * 0.16f), ref run.Picture, alpha, Rgba.White);
    }

    private static float Shift(Align align, float room) =>
        align switch
        {
            Align.Start => 0,
            Align.Middle => room / 2,
            _ => room,
        };

    /// <summary>The link under a point in the node's own coordinates, or none.</summary>
    public string? LinkAt(Vector2 local)
    {
        var area = Node.Box.Area;
        var layout = Current(area.Width, area.Height);
        var x = local.X - area.X;
        var y = area.Top - local.Y - Shift(Down, area.Height - layout.Size.Y);
        foreach (var line in layout.Lines)
        {
            foreach (var run in line.Runs)
            {
                var left = Shift(Across, area.Width - line.Width) + run.X;
                if (
                    run.Look.Link != null
                    && x >= left
                    && x <= left + run.Width
                    && MathF.Abs(y - line.Baseline + run.Font.Size * 0.35f) <= run.Font.Size * 0.8f
                )
                {
                    return run.Look.Link;
                }
            }
        }

        return null;
    }

    // ---- for editing; all places are seen from the rectangle's upper left corner, y downwards

    /// <summary>Room of the spaces at the text's end, which <see cref="Measure"/> leaves out.</summary>
    public float TrailingSpace => Current().Lines[^1].Trailing;

    /// <summary>Where the caret stands before a character.</summary>
    public (float X, float Top, float Height) CaretAt(int character)
    {
        var (layout, area, top) = Laid();
        var line = layout.Lines[^1];
        for (var i = layout.Lines.Count - 1; i > 0 && layout.Lines[i].First > character; i--)
            line = layout.Lines[i - 1];
        return (
            Shift(Across, area.Width - line.Width) + line.CaretAt(Math.Min(character, line.Last)),
            top + LineTop(line),
            _fitted * LineHeight
        );
    }

    /// <summary>The character before which a caret set at this point stands.</summary>
    public int CharacterAt(Vector2 point)
    {
        var (layout, area, top) = Laid();
        var index = layout.Lines.Count - 1;
        while (index > 0 && point.Y < top + LineTop(layout.Lines[index]))
            index--;
        var line = layout.Lines[index];
        // The place behind a wrapped line's last space is the start of the next one.
        var last = index + 1 < layout.Lines.Count && layout.Lines[index + 1].First == line.Last ? line.Last - 1 : line.Last;
        var x = point.X - Shift(Across, area.Width - line.Width);
        var best = line.First;
        for (var i = line.First + 1; i <= last; i++)
        {
            if (MathF.Abs(line.CaretAt(i) - x) < MathF.Abs(line.CaretAt(best) - x))
                best = i;
        }

        return best;
    }

    /// <summary>The strips that a range of characters covers: one for each line, more where words of both directions stand.</summary>
    public IEnumerable<SKRect> Strips(int from, int to)
    {
        var (layout, area, top) = Laid();
        foreach (var line in layout.Lines)
        {
            if (line.Last < from || line.First >= to)
                continue;
            var left = Shift(Across, area.Width - line.Width);
            var y = top + LineTop(line);
            foreach (var (start, end) in line.Covered(from, to, _fitted * 0.25f))
                yield return new(left + start, y, left + end, y + _fitted * LineHeight);
        }
    }

    private (TextLayout, Area, float Top) Laid()
    {
        var area = Node.Box.Area;
        var layout = Current(area.Width, area.Height);
        return (layout, area, Shift(Down, area.Height - layout.Size.Y));
    }

    private float LineTop(TextLayout.Line line) => line.Baseline - _fitted * (1.069f + (LineHeight - 1.362f) / 2);
}
