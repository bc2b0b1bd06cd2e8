using System.Numerics;
using SkiaSharp;

namespace Engine;

public enum Align
{
    Start,
    Middle,
    End,
}

/// <summary>Sprites for the markup's sprite tag, which refers to them by their index.</summary>
public static class InlineSprites
{
    public static List<string> Keys { get; } = [];

    /// <summary>
    /// Index of the sprite for characters that no font has. Negative: the font's own sign for a missing character is shown.
    /// </summary>
    public static int Unknown { get; set; } = -1;
}

/// <summary>Shows a text. The layout is computed once for the text and its width.</summary>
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

    /// <summary>Whether markup tags are interpreted. Must be off for everything that players have typed.</summary>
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

    /// <summary>Minimum font size. The text shrinks down to it until it fits. 0 never shrinks.</summary>
    public float SmallestSize
    {
        get;
        set => ChangeLayout(ref field, value);
    }

    /// <summary>The font size after shrinking.</summary>
    public float FittedSize
    {
        get
        {
            var size = Node.Box.Size;
            Current(size.X, size.Y);
            return _fitted;
        }
    }

    /// <summary>Whether the whole text fits into its rectangle, after shrinking if necessary.</summary>
    public bool HasRoom => Node.Box.Size is var size && Fits(FittedSize, size.X, size.Y);

    /// <summary>Distance between baselines as a multiple of the font size.</summary>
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

    /// <summary>Endings that stay visible when a text is shortened. The text before them is cut off instead.</summary>
    public static IReadOnlyList<string> KeptEnds { get; set; } = [];

    /// <summary>Whether a text that does not fit ends with "…".</summary>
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

    /// <summary>Number of visible characters. The others keep their space. Negative shows all.</summary>
    public int VisibleChars
    {
        get;
        set => Change(ref field, value);
    } = -1;

    /// <summary>A hard shadow: a second copy of the text, moved downwards. Null for none.</summary>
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

    /// <summary>Number of characters without markup.</summary>
    public int CharCount => Current().Characters;

    /// <summary>The text without markup.</summary>
    public string PlainText => Rich ? string.Concat(Markup.Read(_text, Size).Select(span => span.Text)) : _text;

    /// <summary>The size of the text for this maximum width. The drawn label takes exactly this size.</summary>
    public Vector2 Measure(float maxWidth = float.PositiveInfinity) => Lay(Size, Wrap ? maxWidth : float.PositiveInfinity).Size;

    float IPreferSize.Preferred(int axis) => axis == 0 ? MathF.Ceiling(Measure().X) : Measure(Node.Box.CurrentSize.X + 0.5f).Y;

    /// <summary>Escapes a text so that its tags are shown instead of interpreted.</summary>
    public static string Literal(string text) => text.Replace("<", "<\u200B");

    /// <summary>
    /// Prepares a player's name for use in a sentence. A name with another reading direction then keeps the words around it in
    /// order.
    /// </summary>
    public static string Name(string name) => Directions.Enclose(name);

    public override float Overflow => Size;
    protected override bool TellsChanges => true;

    /// <summary>Sets a field that affects the layout of the text.</summary>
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
            // Too long even at the smallest size: end with the last line that fits.
            var lines = Math.Max(1, (int)((height + _fitted * 0.3f) / lineHeight));
            _layout = TextLayout.Make(new(_text, Rich, Face, _fitted, LineHeight, width, lines, true));
        }
        if (Wrap && Across == Align.Middle && _layout is { Cut: false, SplitsWord: false, Lines.Count: > 1 and < 5 })
            _layout = Balanced(_layout);
        if (Ellipsis && !Rich && _layout.Cut && KeptEnds.FirstOrDefault(_text.EndsWith) is { } end)
            _layout = BeforeEnd(end) ?? _layout;
        return _layout;

        // Centred lines get similar lengths, so that no single word is left in the last line.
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
        // Shadow and outline fade together with the letters.
        var (behind, color) = (alpha * MathF.Min(1, Color.A), Color);
        var melts = Outline > 0 && behind < 0.99f;
        if (melts)
        {
            // Draw a transparent outlined text as one picture, or its layers would show through each other.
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
                // Underlines of neighbouring parts overlap a little, so that no gap is visible.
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

    /// <summary>The link at a point in the node's own coordinates, or null.</summary>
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

    // ---- for editing. All positions are relative to the rectangle's upper left corner, with y downwards.

    /// <summary>Width of the spaces at the end of the text, which <see cref="Measure"/> does not include.</summary>
    public float TrailingSpace => Current().Lines[^1].Trailing;

    /// <summary>Position of the caret in front of a character.</summary>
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

    /// <summary>Index of the character in front of which a caret at this point would be.</summary>
    public int CharacterAt(Vector2 point)
    {
        var (layout, area, top) = Laid();
        var index = layout.Lines.Count - 1;
        while (index > 0 && point.Y < top + LineTop(layout.Lines[index]))
            index--;
        var line = layout.Lines[index];
        // After the last space of a wrapped line, the caret belongs to the start of the next line.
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

    /// <summary>
    /// The rectangles that cover a range of characters: one per line, or more where both reading directions are mixed.
    /// </summary>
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
