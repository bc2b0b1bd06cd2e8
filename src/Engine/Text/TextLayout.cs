using System.Numerics;
using System.Text;
using SkiaSharp;
using SkiaSharp.HarfBuzz;

namespace Engine;

/// <summary>Everything a piece of text is set by.</summary>
internal readonly record struct TextRequest(
    string Text,
    bool Rich,
    Face Face,
    float Size,
    float LineHeight,
    float MaxWidth,
    int MaxLines,
    bool Ellipsis
);

/// <summary>Text broken into lines of shaped glyphs, ready to be drawn any number of times.</summary>
internal sealed class TextLayout
{
    /// <summary>A row of glyphs of one look; places are seen from the line's start and baseline.</summary>
    internal sealed class Run
    {
        public required TextLook Look;
        public required SKFont Font;
        public required ushort[] Glyphs;
        public required SKPoint[] Places;
        public required int[] Characters;
        public required float Width;

        /// <summary>The character behind the run.</summary>
        public int End;
        public int First => Characters.Length > 0 ? Math.Min(Characters[0], Characters[^1]) : End;

        /// <summary>Written from right to left, as in Hebrew or Arabic.</summary>
        public bool Leftwards;
        public float X;
        public int Sprite = -1;
        public SpriteImage Picture;
        public SKTextBlob? Blob;
        public int BlobGlyphs = -1;
    }

    internal sealed class Line
    {
        public readonly List<Run> Runs = [];
        public float Width;
        public float Baseline;

        /// <summary>The characters of the line; the last one is where the next line, a break or the text's end begins.</summary>
        public int First,
            Last;

        /// <summary>Room of the spaces at the end, which the width leaves out.</summary>
        public float Trailing;

        /// <summary>Where a caret before the character stands, from the line's start.</summary>
        public float CaretAt(int character)
        {
            int from = First,
                to = Last;
            float left = 0,
                right = Width + Trailing;
            foreach (var run in Runs)
            {
                for (var i = 0; i < run.Characters.Length; i++)
                {
                    if (!Narrow(run.Characters[i], run.X + (i < run.Places.Length ? run.Places[i].X : 0)))
                        return Between();
                }

                if (run.Characters.Length > 0 && !Narrow(run.End, run.X + run.Width))
                    return Between();
            }
            return Between();

            bool Narrow(int at, float x)
            {
                if (at <= character)
                    (from, left) = (at, x);
                else
                    (to, right) = (at, x);
                return at <= character;
            }

            // Spaces and joined letters share the room between two glyphs.
            float Between() => to > from ? left + (right - left) * (character - from) / (to - from) : left;
        }
    }

    private sealed record Shaped(ushort[] Glyphs, SKPoint[] Places, int[] Clusters, float Width, bool Leftwards);

    private const int ShapeSize = 64,
        MostShapes = 20000;
    private static readonly Dictionary<(SKTypeface, string), Shaped> Shapes = [];
    private static readonly Dictionary<SKTypeface, (SKShaper Shaper, SKFont Font)> Shapers = [];
    private static readonly Dictionary<(SKTypeface, float), SKFont> FontsBySize = [];

    /// <summary>Half a unit more than the room counts as fitting, for whoever measures and whoever breaks and cuts alike.</summary>
    internal const float Tolerance = 0.5f;

    // The faces sit between these lines, in em.
    private const float Ascent = 1.069f,
        Descent = 0.293f;

    public readonly List<Line> Lines = [];
    public Vector2 Size;
    public int Characters;
    public bool Cut;

    /// <summary>A word is wider than the room and goes on in the next line.</summary>
    public bool SplitsWord;

    public static TextLayout Make(in TextRequest request)
    {
        var layout = new TextLayout();
        var spans = request.Rich ? Markup.Read(request.Text, request.Size) : Markup.Plain(request.Text);
        var breaker = new LineBreaker(layout.Lines, request.MaxWidth + Tolerance);
        var position = 0;
        foreach (var span in spans)
        {
            var size = request.Size * span.Look.Size;
            if (span.Gap != 0)
            {
                breaker.Space(span.Gap * request.Size, mayBreak: false);
            }
            else if (span.Sprite >= 0)
            {
                if (breaker.FollowsLetter)
                    breaker.Space(size * 0.2f, mayBreak: false);
                breaker.Add(
                    new Run
                    {
                        Look = span.Look,
                        Font = FontFor(Fonts.Get(request.Face), size),
                        Glyphs = [],
                        Places = [],
                        Characters = [position++],
                        End = position,
                        Width = size * 1.15f,
                        Sprite = span.Sprite,
                    }
                );
            }
            else
            {
                var plain = FontFor(Fonts.Get(request.Face), size);
                foreach (var word in Words(span.Text))
                {
                    if (word == "\n")
                    {
                        breaker.EndLine(position++);
                        continue;
                    }
                    var letters = word.TrimEnd(' ');
                    foreach (var (text, typeface) in ByFace(letters, FaceOf(request.Face, span.Look)))
                    {
                        if (typeface != null)
                            AddWord(text, typeface);
                        else
                            AddSign(text);
                    }
                    if (letters.Length == word.Length && !IsWide(word[^1]))
                        continue;
                    var space =
                        span.Look.Mono > 0
                            ? span.Look.Mono * request.Size
                            : FontFor(FaceOf(request.Face, span.Look), size).MeasureText(" ");
                    breaker.Space(space * (word.Length - letters.Length), mayBreak: !span.Look.NoBreak);
                    position += word.Length - letters.Length;

                    void AddSign(string emoji)
                    {
                        var first = position;
                        position += emoji.Length;
                        breaker.Add(
                            new Run
                            {
                                Look = span.Look,
                                Font = plain,
                                Glyphs = [],
                                Places = [],
                                Characters = [first],
                                End = position,
                                Width = size * 1.15f,
                                Sprite = InlineSprites.UnknownEmoji,
                            }
                        );
                        breaker.Space(0, mayBreak: !span.Look.NoBreak);
                    }

                    // A word wider than the whole line is cut where the line ends.
                    void AddWord(string text, SKTypeface typeface)
                    {
                        var run = Shape(text, typeface, size, span.Look, ref position);
                        if (run.Width <= breaker.MaxWidth || text.Length < 2 || span.Look.NoBreak)
                        {
                            breaker.Add(run);
                            return;
                        }
                        position -= text.Length;
                        var fitting = Math.Clamp(run.Places.Count(place => place.X < breaker.MaxWidth * 0.92f), 1, text.Length - 1);
                        var cut = Math.Clamp(run.Characters[Math.Min(fitting, run.Characters.Length - 1)] - position, 1, text.Length - 1);
                        if (char.IsLowSurrogate(text[cut]))
                            cut++;
                        if (cut >= text.Length)
                        {
                            position += text.Length;
                            breaker.Add(run);
                            return;
                        }
                        layout.SplitsWord = true;
                        breaker.Add(Shape(text[..cut], typeface, size, span.Look, ref position));
                        breaker.Space(0, mayBreak: true);
                        AddWord(text[cut..], typeface);
                    }
                }
            }
        }
        breaker.EndLine(position);
        layout.Characters = position;
        layout.Finish(request);
        return layout;
    }

    /// <summary>Puts runs side by side and begins a new line before the word that no longer fits.</summary>
    private sealed class LineBreaker(List<Line> lines, float maxWidth)
    {
        private Line _line = new();
        private float _space;
        private int _wordStart;

        public float MaxWidth => maxWidth;

        /// <summary>What comes next would stick to the letter before it.</summary>
        public bool FollowsLetter => _space == 0 && _line.Runs is [.., { Sprite: < 0 }];

        public void Add(Run run)
        {
            if (_line.Width + _space + run.Width > maxWidth + 0.01f && _wordStart > 0)
            {
                // What is glued to this run without a space goes along.
                var word = _line.Runs.GetRange(_wordStart, _line.Runs.Count - _wordStart);
                _line.Runs.RemoveRange(_wordStart, word.Count);
                _line.Width = _line.Runs[^1].X + _line.Runs[^1].Width;
                var first = (word.Count > 0 ? word[0] : run).First;
                _line.Trailing = word.Count > 0 ? word[0].X - _line.Width : _space;
                _line.Last = first;
                lines.Add(_line);
                _line = new Line { First = first };
                _wordStart = 0;
                var start = word.Count > 0 ? word[0].X : 0;
                foreach (var glued in word)
                {
                    glued.X -= start;
                    _line.Runs.Add(glued);
                    _line.Width = glued.X + glued.Width;
                }
                if (word.Count == 0)
                    _space = 0;
            }
            run.X = _line.Width + _space;
            _line.Width = run.X + run.Width;
            _space = 0;
            _line.Runs.Add(run);
        }

        public void Space(float width, bool mayBreak)
        {
            _space += width;
            if (mayBreak)
                _wordStart = _line.Runs.Count;
        }

        /// <summary>Ends the line at a character: a break, or the text's end.</summary>
        public void EndLine(int character)
        {
            _line.Last = character;
            _line.Trailing = _space;
            lines.Add(_line);
            _line = new Line { First = character + 1 };
            _space = 0;
            _wordStart = 0;
        }
    }

    private static bool IsWide(char c) => c is >= '\u2E80' and < '\uD800';

    private void Finish(in TextRequest request)
    {
        var lineHeight = request.Size * request.LineHeight;
        if (request.MaxLines > 0 && Lines.Count > request.MaxLines)
        {
            Lines.RemoveRange(request.MaxLines, Lines.Count - request.MaxLines);
            Cut = true;
        }
        if (request.Ellipsis && Lines.Count > 0 && (Cut || Lines[^1].Width > request.MaxWidth + Tolerance))
        {
            Cut = true;
            Shorten(Lines[^1], request);
        }
        var y = 0f;
        var width = 0f;
        foreach (var line in Lines)
        {
            TurnLeftwards(line.Runs);
            var tallest = lineHeight;
            foreach (var run in line.Runs)
                tallest = MathF.Max(tallest, run.Font.Size * request.LineHeight);
            var size = tallest / request.LineHeight;
            line.Baseline = y + (tallest - (Ascent + Descent) * size) / 2 + Ascent * size;
            y += tallest;
            width = MathF.Max(width, line.Width);
        }
        Size = new(width, y);
    }

    // Neighbouring words of a script that runs leftwards change places, so that the first one stands at the right.
    private static void TurnLeftwards(List<Run> runs)
    {
        for (var i = 0; i < runs.Count; i++)
        {
            if (!runs[i].Leftwards)
                continue;
            var last = i;
            while (last + 1 < runs.Count && runs[last + 1].Leftwards)
                last++;
            var (left, right) = (runs[i].X, runs[last].X + runs[last].Width);
            for (; i <= last; i++)
                runs[i].X = left + right - runs[i].X - runs[i].Width;
        }
    }

    private static bool RunsLeftwards(string text)
    {
        foreach (var c in text)
        {
            if (char.IsLetter(c))
                return c is >= '\u0590' and <= '\u08FF' or >= '\uFB1D' and <= '\uFDFF' or >= '\uFE70' and <= '\uFEFF';
        }

        return false;
    }

    private static void Shorten(Line line, in TextRequest request)
    {
        var typeface = Fonts.Get(request.Face);
        var position = 0;
        var dots = Shape("…", typeface, request.Size, line.Runs.Count > 0 ? line.Runs[^1].Look : new TextLook(), ref position);
        var room = request.MaxWidth - dots.Width;
        while (line.Runs.Count > 0)
        {
            var last = line.Runs[^1];
            if (last.X + last.Width <= room)
                break;
            var keep = last.Glyphs.Length;
            while (keep > 0 && last.X + last.Places[keep - 1].X > room - request.Size * 0.3f)
                keep--;
            line.Runs.RemoveAt(line.Runs.Count - 1);
            if (keep == 0)
                continue;
            line.Runs.Add(
                new Run
                {
                    Look = last.Look,
                    Font = last.Font,
                    Glyphs = last.Glyphs[..keep],
                    Places = last.Places[..keep],
                    Characters = last.Characters[..keep],
                    End = last.Characters[keep - 1] + 1,
                    Width = keep < last.Places.Length ? last.Places[keep].X : last.Width,
                    X = last.X,
                    Leftwards = last.Leftwards,
                }
            );
            break;
        }
        dots.X = line.Runs.Count > 0 ? line.Runs[^1].X + line.Runs[^1].Width : 0;
        line.Runs.Add(dots);
        line.Width = dots.X + dots.Width;
    }

    private static SKTypeface FaceOf(Face face, TextLook look) =>
        Fonts.Get(
            !look.Bold
                ? face
                : face switch
                {
                    Face.Medium or Face.SemiBold => Face.Bold,
                    Face.Bold => Face.ExtraBold,
                    Face.CondensedBold => Face.CondensedExtraBold,
                    _ => face,
                }
        );

    /// <summary>Words with the spaces behind them; "\n" stands for a line break. Ideographs are words of their own.</summary>
    private static IEnumerable<string> Words(string text)
    {
        var start = 0;
        for (var i = 0; i < text.Length; i++)
        {
            var c = text[i];
            if (c is '\n' or '\r')
            {
                if (i > start)
                    yield return text[start..i];
                yield return "\n";
                if (c == '\r' && i + 1 < text.Length && text[i + 1] == '\n')
                    i++;
                start = i + 1;
            }
            else if ((c == ' ' || IsWide(c)) && (i + 1 == text.Length || text[i + 1] != ' '))
            {
                yield return text[start..(i + 1)];
                start = i + 1;
            }
        }
        if (start < text.Length)
            yield return text[start..];
    }

    /// <summary>The text in stretches that one face can show; without a face stands an emoji that none has.</summary>
    private static IEnumerable<(string Text, SKTypeface? Face)> ByFace(string text, SKTypeface wanted)
    {
        var (start, at, joined) = (0, 0, false);
        SKTypeface? current = null;
        foreach (var rune in text.EnumerateRunes())
        {
            // Joiners, variation marks and shades of skin stay with what they join.
            var joins = rune.Value is 0x200D or 0xFE0F or 0xFE0E or >= 0x1F3FB and <= 0x1F3FF;
            var face =
                at > 0 && (joins || (joined && current == null)) ? current
                : InlineSprites.UnknownEmoji >= 0 && IsEmoji(rune) && !Fonts.Has(rune, wanted) ? null
                : Fonts.For(rune, wanted);
            if (at > 0 && (face != current || (face == null && !joins && !joined)))
            {
                yield return (text[start..at], current);
                start = at;
            }
            (current, joined) = (face, rune.Value == 0x200D);
            at += rune.Utf16SequenceLength;
        }
        if (text.Length > 0)
            yield return (text[start..], current);
    }

    private static bool IsEmoji(System.Text.Rune rune) => rune.Value is >= 0x1F000 and < 0x20000 or >= 0x2600 and < 0x27C0;

    private static Run Shape(string text, SKTypeface typeface, float size, TextLook look, ref int position)
    {
        var key = (typeface, text);
        if (!Shapes.TryGetValue(key, out var shaped))
        {
            if (Shapes.Count > MostShapes)
                Shapes.Clear();
            Shapes[key] = shaped = ShapeNow(text, typeface);
        }
        var factor = size / ShapeSize;
        var count = shaped.Glyphs.Length;
        var places = new SKPoint[count];
        var characters = new int[count];
        var mono = look.Mono * size / look.Size;
        for (var i = 0; i < count; i++)
        {
            characters[i] = position + shaped.Clusters[i];
            var x = shaped.Places[i].X * factor;
            if (mono > 0)
            {
                var next = i + 1 < count ? shaped.Places[i + 1].X * factor : shaped.Width * factor;
                x = i * mono + (mono - (next - x)) / 2;
            }
            places[i] = new(x, shaped.Places[i].Y * factor);
        }
        position += text.Length;
        return new Run
        {
            End = position,
            Look = look,
            Font = FontFor(typeface, size),
            Glyphs = shaped.Glyphs,
            Places = places,
            Characters = characters,
            Width = mono > 0 ? mono * count : shaped.Width * factor,
            Leftwards = shaped.Leftwards,
        };
    }

    private static Shaped ShapeNow(string text, SKTypeface typeface)
    {
        if (!Shapers.TryGetValue(typeface, out var tools))
        {
            Shapers[typeface] = tools = (
                new SKShaper(typeface),
                new SKFont(typeface, ShapeSize)
                {
                    Subpixel = true,
                    LinearMetrics = true,
                    Hinting = SKFontHinting.None,
                }
            );
        }

        var result = tools.Shaper.Shape(text, tools.Font);
        // The shaper counts bytes; we count characters.
        var clusters = Array.ConvertAll(result.Clusters, c => (int)c);
        if (Encoding.UTF8.GetByteCount(text) != text.Length)
        {
            var bytes = Encoding.UTF8.GetBytes(text);
            clusters = Array.ConvertAll(clusters, at => Encoding.UTF8.GetCharCount(bytes, 0, Math.Min(at, bytes.Length)));
        }
        return new(Array.ConvertAll(result.Codepoints, c => (ushort)c), result.Points, clusters, result.Width, RunsLeftwards(text));
    }

    internal static SKFont FontFor(SKTypeface typeface, float size)
    {
        var key = (typeface, size);
        if (FontsBySize.TryGetValue(key, out var font))
            return font;
        if (FontsBySize.Count > 2000)
            FontsBySize.Clear();
        return FontsBySize[key] = new SKFont(typeface, size)
        {
            Subpixel = true,
            LinearMetrics = true,
            Hinting = SKFontHinting.None,
            Edging = SKFontEdging.Antialias,
        };
    }
}
