using System.Globalization;
using System.Numerics;
using System.Text;
using HarfBuzzSharp;
using SkiaSharp;
using SkiaSharp.HarfBuzz;

namespace Engine;

/// <summary>All inputs of a text layout.</summary>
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

/// <summary>A text in lines of positioned glyphs, which can be drawn any number of times.</summary>
internal sealed class TextLayout
{
    /// <summary>
    /// Glyphs with one look, or the spaces after a word. Positions are relative to the left end of the line and its baseline.
    /// </summary>
    internal sealed class Run
    {
        public required TextLook Look;
        public required SKFont Font;
        public required ushort[] Glyphs;
        public required SKPoint[] Places;
        public required int[] Characters;
        public required float Width;

        /// <summary>Range of the run's characters. <c>End</c> is the first character after it.</summary>
        public required int First,
            End;

        /// <summary>Nesting level of the reading direction; see <see cref="Directions"/>.</summary>
        public byte Level;
        public bool Leftwards => Level % 2 > 0;
        public bool IsSpace => Glyphs.Length == 0 && Sprite < 0;
        public float X;
        public int Sprite = -1;
        public SpriteImage Picture;
        public SKTextBlob? Blob;
        public int BlobGlyphs = -1;

        /// <summary>Position of a caret in front of the character, from the left end of the run.</summary>
        public float CaretAt(int character)
        {
            var (from, to) = ((At: First, X: Leftwards ? Width : 0), (At: End, X: Leftwards ? 0 : Width));
            for (var read = 0; read < Characters.Length; read++)
            {
                var edge = Edge(read);
                if (edge.At > character)
                {
                    to = edge;
                    break;
                }
                if (edge.At > from.At)
                    from = edge;
            }
            // Spaces and ligatures have no edges of their own, so they divide the width between two edges equally.
            var part = to.At > from.At ? (float)(Math.Min(character, to.At) - from.At) / (to.At - from.At) : 0;
            return from.X + (to.X - from.X) * part;
        }

        /// <summary>Index of the character in front of which the run must be cut to fit into this width.</summary>
        public int Fitting(float room)
        {
            var end = First;
            for (var read = 0; read < Characters.Length; read++)
            {
                var (at, x) = Edge(read);
                if ((Leftwards ? Width - x : x) > room)
                    break;
                end = at;
            }
            return end;
        }

        // The edge of a glyph where reading starts, by its index in reading order.
        private (int At, float X) Edge(int read)
        {
            var glyph = Leftwards ? Characters.Length - 1 - read : read;
            return (
                Characters[glyph],
                !Leftwards ? Places[glyph].X
                : read == 0 ? Width
                : Places[glyph + 1].X
            );
        }

        /// <summary>A copy of the run that ends in front of this character.</summary>
        public Run Before(int end)
        {
            var count = Characters.Count(character => character < end);
            var kept = Leftwards ? ^count.. : ..count;
            var edge = CaretAt(end);
            var shift = Leftwards ? edge : 0;
            return new()
            {
                Look = Look,
                Font = Font,
                Glyphs = Glyphs[kept],
                Places = Array.ConvertAll(Places[kept], place => new SKPoint(place.X - shift, place.Y)),
                Characters = Characters[kept],
                First = First,
                End = end,
                Width = Leftwards ? Width - edge : edge,
                X = X,
                Level = Level,
            };
        }
    }

    internal sealed class Line
    {
        public readonly List<Run> Runs = [];
        public float Width;
        public float Baseline;

        /// <summary>
        /// Range of the line's characters. <c>Last</c> is the start of the next line, a line break or the end of the text.
        /// </summary>
        public int First,
            Last;

        /// <summary>Width of the spaces at the end, which <see cref="Width"/> does not include.</summary>
        public float Trailing;

        /// <summary>Position of a caret in front of the character, from the left end of the line.</summary>
        public float CaretAt(int character)
        {
            foreach (var run in Runs)
            {
                if (character < run.End)
                    return run.X + run.CaretAt(character);
            }
            return Runs.Count > 0 ? Runs[^1].X + Runs[^1].CaretAt(character) : 0;
        }

        /// <summary>
        /// Left and right ends of the areas that a range of characters covers. A selected line break adds a short piece after
        /// the line.
        /// </summary>
        public List<(float Left, float Right)> Covered(int from, int to, float lineBreak)
        {
            var strips = new List<(float Left, float Right)>();
            foreach (var run in Runs.Where(run => run.First < to && run.End > from))
                Add(run.X + run.CaretAt(Math.Max(from, run.First)), run.X + run.CaretAt(Math.Min(to, run.End)));
            if (to > Last)
                Add(CaretAt(Last), CaretAt(Last) + (Runs is [.., { Leftwards: true }] ? -lineBreak : lineBreak));
            return strips;

            void Add(float start, float end)
            {
                var (left, right) = (MathF.Min(start, end), MathF.Max(start, end));
                if (strips is [.., var last] && left <= last.Right + 0.01f && right >= last.Left - 0.01f)
                    strips[^1] = (MathF.Min(left, last.Left), MathF.Max(right, last.Right));
                else
                    strips.Add((left, right));
            }
        }
    }

    private sealed record Shaped(ushort[] Glyphs, SKPoint[] Places, int[] Clusters, float Width);

    // The memory of a cached word depends on its letters, plus an overhead that equals 20 letters. Players may write words with
    // thousands of letters, so the sum is limited.
    private const int ShapeSize = 64,
        MaxLettersShaped = 500_000,
        LettersForWord = 20,
        MinAhead = 64;
    private static readonly Dictionary<(SKTypeface, string, bool Leftwards), Shaped> Shapes = [];
    private static int _lettersShaped;
    private static readonly Dictionary<SKTypeface, (SKShaper Shaper, SKFont Font)> Shapers = [];
    private static readonly Dictionary<(SKTypeface, float), SKFont> FontsBySize = [];

    /// <summary>
    /// Maximum distance of a glyph from its line. Stacked accents, and scripts in which each letter shifts the next, could
    /// otherwise cover the names and pictures of other players.
    /// </summary>
    private const float MaxOffset = ShapeSize / 2f;

    /// <summary>
    /// Units by which a text may be wider than its space and still fit. Measuring, wrapping and cutting must all use it.
    /// </summary>
    internal const float Tolerance = 0.5f;

    // Height of the fonts above and below the baseline, in em.
    private const float Ascent = 1.069f,
        Descent = 0.293f;

    public readonly List<Line> Lines = [];
    public Vector2 Size;
    public int Characters;
    public bool Cut;

    /// <summary>Whether a word is wider than its space and continues in the next line.</summary>
    public bool SplitsWord;

    public static TextLayout Make(in TextRequest request)
    {
        var layout = new TextLayout();
        var whole = request.Text.Replace("\r\n", "\n");
        var spans = request.Rich ? Markup.Read(whole, request.Size) : Markup.Plain(whole);
        var levels = Directions.Levels(request.Rich ? string.Concat(spans.Select(span => span.Sprite < 0 ? span.Text : "\uFFFC")) : whole);
        // A single line is cut at any character, not between words.
        var breaker = new LineBreaker(
            layout.Lines,
            request is { MaxLines: 1, Ellipsis: true } ? float.PositiveInfinity : request.MaxWidth + Tolerance,
            splits: !request.Rich
        );
        var position = 0;
        foreach (var span in spans)
        {
            var size = request.Size * span.Look.Size;
            var plain = FontFor(Fonts.Get(request.Face), size);
            if (span.Gap != 0)
            {
                breaker.Add(Bare(span.Gap * request.Size, 0));
            }
            else if (span.Sprite >= 0)
            {
                if (breaker.FollowsLetter)
                    breaker.Add(Bare(size * 0.2f, 0));
                breaker.Add(Bare(size * 1.15f, 1, span.Sprite));
            }
            else
            {
                foreach (var word in Words(span.Text))
                {
                    if (word == "\n")
                    {
                        breaker.EndLine(position++);
                        continue;
                    }
                    var letters = word.TrimEnd(' ');
                    foreach (
                        var (text, typeface) in Stretches(
                            letters,
                            FaceOf(request.Face, span.Look),
                            levels.AsSpan(levels == null ? 0 : position)
                        )
                    )
                    {
                        if (typeface != null)
                        {
                            AddWord(text, typeface);
                            continue;
                        }
                        breaker.Add(Bare(size * 1.15f, text.Length, InlineSprites.Unknown));
                        AllowBreak();
                    }
                    if (letters.Length < word.Length)
                    {
                        var space =
                            span.Look.Mono > 0
                                ? span.Look.Mono * request.Size
                                : FontFor(FaceOf(request.Face, span.Look), size).MeasureText(" ");
                        breaker.Add(Bare(space * (word.Length - letters.Length), word.Length - letters.Length));
                    }
                    if (letters.Length < word.Length || IsWide(word[^1]))
                        AllowBreak();

                    // Splits a word that is wider than a line. Players may write words with thousands of letters, so each line
                    // shapes only as many letters as it may need.
                    void AddWord(string word, SKTypeface typeface)
                    {
                        for (int from = 0, ahead = word.Length; from < word.Length; )
                        {
                            var rest = word.Substring(from, Math.Min(ahead, word.Length - from));
                            var run = Shape(rest, typeface, size, span.Look, Level(), ref position);
                            var cut = run.Fitting(breaker.MaxWidth) - run.First;
                            if (cut == 0)
                                cut = FirstLetter(rest, typeface, size, breaker.MaxWidth);
                            var fits = run.Width <= breaker.MaxWidth || cut >= rest.Length || span.Look.NoBreak;
                            if (fits && from + rest.Length < word.Length)
                            {
                                (position, ahead) = (run.First, ahead * 2);
                                continue;
                            }
                            if (!fits)
                            {
                                position = run.First;
                                layout.SplitsWord = true;
                                run = Shape(rest[..cut], typeface, size, span.Look, Level(), ref position);
                                ahead = Math.Max(4 * cut, MinAhead);
                            }
                            breaker.Add(run);
                            if (!fits)
                                breaker.AllowBreak();
                            from += run.End - run.First;
                        }
                    }
                }
            }

            // Makes a run without glyphs: a sprite or a gap.
            Run Bare(float width, int characters, int sprite = -1) =>
                new()
                {
                    Look = span.Look,
                    Font = plain,
                    Glyphs = [],
                    Places = [],
                    Characters = [],
                    Level = Level(),
                    First = position,
                    End = position += characters,
                    Width = width,
                    Sprite = sprite,
                };

            void AllowBreak()
            {
                if (!span.Look.NoBreak)
                    breaker.AllowBreak();
            }
        }
        breaker.EndLine(position);
        layout.SplitsWord |= breaker.SplitsWord;
        layout.Characters = position;
        layout.Finish(request);
        return layout;

        byte Level() => levels is { Length: > 0 } ? levels[Math.Min(position, levels.Length - 1)] : (byte)0;
    }

    /// <summary>Puts runs side by side and starts a new line before a word that does not fit.</summary>
    /// <param name="splits">
    /// Whether a line may also break inside a word of several runs. Set for players' texts, which must stay inside their
    /// bubble. Not set for our own markup, where an amount and its coin stay together.
    /// </param>
    private sealed class LineBreaker(List<Line> lines, float maxWidth, bool splits)
    {
        private Line _line = new();
        private int _wordStart;

        public float MaxWidth => maxWidth;

        /// <summary>Whether the last run has letters, so that a sprite needs a gap before it.</summary>
        public bool FollowsLetter => _line.Runs is [.., { Sprite: < 0, IsSpace: false }];

        /// <summary>Whether a word of letters and emoji was wider than the line.</summary>
        public bool SplitsWord { get; private set; }

        public void Add(Run run)
        {
            if (splits && !run.IsSpace && _wordStart == 0 && _line.Width > 0 && _line.Width + run.Width > maxWidth + 0.01f)
            {
                SplitsWord = true;
                AllowBreak();
            }
            if (!run.IsSpace && _wordStart > 0 && _line.Width + _line.Trailing + run.Width > maxWidth + 0.01f)
            {
                // Runs that are joined to this one without a space move to the next line too.
                var word = _line.Runs[_wordStart..];
                _line.Runs.RemoveRange(_wordStart, word.Count);
                var last = _line.Runs.FindLast(before => !before.IsSpace)!;
                (_line.Width, _line.Trailing) = (last.X + last.Width, 0);
                // Spaces between two lines have no width.
                foreach (var space in _line.Runs.Where(space => space.X >= _line.Width))
                    (space.X, space.Width) = (_line.Width, 0);
                var first = (word.Count > 0 ? word[0] : run).First;
                End(first, first);
                word.ForEach(Put);
            }
            Put(run);
        }

        public void AllowBreak()
        {
            if (_line.Width > 0)
                _wordStart = _line.Runs.Count;
        }

        /// <summary>Ends the line at a line break or at the end of the text.</summary>
        public void EndLine(int character) => End(character, character + 1);

        private void End(int last, int next)
        {
            _line.Last = last;
            lines.Add(_line);
            _line = new() { First = next };
            _wordStart = 0;
        }

        private void Put(Run run)
        {
            run.X = _line.Width + _line.Trailing;
            if (run.IsSpace)
                _line.Trailing += run.Width;
            else
                (_line.Width, _line.Trailing) = (run.X + run.Width, 0);
            _line.Runs.Add(run);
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
            Turn(line.Runs);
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

    // Mirrors the parts that are read from right to left, then mirrors the parts nested in them back.
    private static void Turn(List<Run> runs)
    {
        for (var level = runs.Count > 0 ? runs.Max(run => run.Level) : 0; level > 0; level--)
        {
            for (var i = 0; i < runs.Count; i++)
            {
                var stretch = runs.Skip(i).TakeWhile(run => run.Level >= level).ToList();
                if (stretch.Count == 0)
                    continue;
                var edges = stretch.Min(run => run.X) + stretch.Max(run => run.X + run.Width);
                foreach (var run in stretch)
                    run.X = edges - run.X - run.Width;
                i += stretch.Count;
            }
        }
    }

    private static void Shorten(Line line, in TextRequest request)
    {
        var cut = line.Runs.Count > 0 ? line.Runs[^1] : null;
        var position = line.Last;
        var dots = Shape("…", Fonts.Get(request.Face), request.Size, cut?.Look ?? new(), 0, ref position);
        var room = request.MaxWidth - dots.Width;
        while (line.Runs is [.., var last] && (last.IsSpace || last.X + last.Width > room))
        {
            line.Runs.RemoveAt(line.Runs.Count - 1);
            cut = last;
            var end = last.Fitting(room - last.X);
            if (end == last.First)
                continue;
            line.Runs.Add(last.Before(end));
            break;
        }
        // The dots follow the reading direction of the word that was cut.
        dots.Level = cut?.Level ?? 0;
        dots.X = line.Runs is [.., var kept] ? kept.X + kept.Width : 0;
        line.Runs.Add(dots);
        (line.Width, line.Trailing) = (dots.X + dots.Width, 0);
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

    /// <summary>
    /// Splits a text into words with the spaces after them. A line break gives "\n". Each ideograph is a word of its own.
    /// </summary>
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

    /// <summary>
    /// Splits a text into parts with one font and one reading direction. The font is null for letters and emoji that no font
    /// has.
    /// </summary>
    private static List<(string Text, SKTypeface? Face)> Stretches(string text, SKTypeface wanted, ReadOnlySpan<byte> levels)
    {
        var stretches = new List<(string, SKTypeface?)>();
        var (start, at, joined) = (0, 0, false);
        SKTypeface? current = null;
        foreach (var rune in text.EnumerateRunes())
        {
            // Joiners, variation selectors and skin tones stay with the character that they change.
            var joins = rune.Value is 0x200D or 0xFE0F or 0xFE0E or >= 0x1F3FB and <= 0x1F3FF || Directions.Encloses(rune);
            joins = at > 0 && (joins || (current == null && (joined || !IsSeen(rune))));
            var face = joins ? current : Fonts.For(rune, wanted) ?? (InlineSprites.Unknown >= 0 && IsSeen(rune) ? null : wanted);
            if (at > 0 && !joins && (face == null || face != current || (levels.Length > 0 && levels[at] != levels[start])))
            {
                stretches.Add((text[start..at], current));
                start = at;
            }
            (current, joined) = (face, rune.Value == 0x200D);
            at += rune.Utf16SequenceLength;
        }
        if (text.Length > 0)
            stretches.Add((text[start..], current));
        return stretches;
    }

    /// <summary>
    /// Whether the character is visible by itself. Accents belong to the letter before them, and control characters are
    /// invisible.
    /// </summary>
    private static bool IsSeen(Rune rune) =>
        Rune.GetUnicodeCategory(rune)
            is not (
                UnicodeCategory.NonSpacingMark
                or UnicodeCategory.SpacingCombiningMark
                or UnicodeCategory.EnclosingMark
                or UnicodeCategory.Format
                or UnicodeCategory.Control
                or UnicodeCategory.SpaceSeparator
                or UnicodeCategory.LineSeparator
                or UnicodeCategory.ParagraphSeparator
            );

    /// <summary>
    /// Length of the first letter. A player may combine hundreds of characters into one letter, which is then cut to the
    /// available space.
    /// </summary>
    private static int FirstLetter(string text, SKTypeface typeface, float size, float room)
    {
        var length = StringInfo.GetNextTextElementLength(text);
        while (length > 2 && ShapeOf(text[..length], typeface, false).Width * size / ShapeSize > MathF.Max(room, 2 * size))
            length = length / 2 + (char.IsLowSurrogate(text[length / 2]) ? 1 : 0);
        return length;
    }

    private static Shaped ShapeOf(string text, SKTypeface typeface, bool leftwards)
    {
        var key = (typeface, text, leftwards);
        if (Shapes.TryGetValue(key, out var shaped))
            return shaped;
        if (_lettersShaped > MaxLettersShaped)
        {
            Shapes.Clear();
            _lettersShaped = 0;
        }
        _lettersShaped += text.Length + LettersForWord;
        return Shapes[key] = ShapeNow(text, typeface, leftwards);
    }

    private static Run Shape(string text, SKTypeface typeface, float size, TextLook look, byte level, ref int position)
    {
        var shaped = ShapeOf(text, typeface, level % 2 > 0);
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
        return new Run
        {
            First = position,
            End = position += text.Length,
            Level = level,
            Look = look,
            Font = FontFor(typeface, size),
            Glyphs = shaped.Glyphs,
            Places = places,
            Characters = characters,
            Width = mono > 0 ? mono * count : shaped.Width * factor,
        };
    }

    private static Shaped ShapeNow(string text, SKTypeface typeface, bool leftwards)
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

        using var buffer = new HarfBuzzSharp.Buffer { Direction = leftwards ? Direction.RightToLeft : Direction.LeftToRight };
        buffer.AddUtf16(text);
        buffer.GuessSegmentProperties();
        var result = tools.Shaper.Shape(buffer, tools.Font);
        var width = MathF.Max(0, result.Width);
        return new(
            Array.ConvertAll(result.Codepoints, c => (ushort)c),
            Array.ConvertAll(
                result.Points,
                place => new SKPoint(Math.Clamp(place.X, -MaxOffset, width + MaxOffset), Math.Clamp(place.Y, -MaxOffset, MaxOffset))
            ),
            Array.ConvertAll(result.Clusters, c => (int)c),
            width
        );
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
