using System.Globalization;
using System.Numerics;
using System.Text;
using HarfBuzzSharp;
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
    /// <summary>A row of glyphs of one look, or the spaces behind a word; places are seen from the line's left end and baseline.</summary>
    internal sealed class Run
    {
        public required TextLook Look;
        public required SKFont Font;
        public required ushort[] Glyphs;
        public required SKPoint[] Places;
        public required int[] Characters;
        public required float Width;

        /// <summary>The characters of the run; the last one is the one behind it.</summary>
        public required int First,
            End;

        /// <summary>How deep it stands among words of the other direction; see <see cref="Directions"/>.</summary>
        public byte Level;
        public bool Leftwards => Level % 2 > 0;
        public bool IsSpace => Glyphs.Length == 0 && Sprite < 0;
        public float X;
        public int Sprite = -1;
        public SpriteImage Picture;
        public SKTextBlob? Blob;
        public int BlobGlyphs = -1;

        /// <summary>Where a caret before the character stands, from the run's left end.</summary>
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
            // Spaces and joined letters share the room between two edges.
            var part = to.At > from.At ? (float)(Math.Min(character, to.At) - from.At) / (to.At - from.At) : 0;
            return from.X + (to.X - from.X) * part;
        }

        /// <summary>The character before which the run is cut, so that it fits the room.</summary>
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

        // The side on which the reader meets a glyph, in the order of reading.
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

        /// <summary>The run without the characters from this one on.</summary>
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

        /// <summary>The characters of the line; the last one is where the next line, a break or the text's end begins.</summary>
        public int First,
            Last;

        /// <summary>Room of the spaces at the end, which the width leaves out.</summary>
        public float Trailing;

        /// <summary>Where a caret before the character stands, from the line's left end.</summary>
        public float CaretAt(int character)
        {
            foreach (var run in Runs)
            {
                if (character < run.End)
                    return run.X + run.CaretAt(character);
            }
            return Runs.Count > 0 ? Runs[^1].X + Runs[^1].CaretAt(character) : 0;
        }

        /// <summary>Left and right ends of what a range of characters covers. A covered break shows as a little more than the line.</summary>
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

    // A word takes as much memory as its letters, and as some more for itself. Somebody may write one of thousands, again and again.
    private const int ShapeSize = 64,
        MaxLettersShaped = 500_000,
        LettersForWord = 20,
        MinAhead = 64;
    private static readonly Dictionary<(SKTypeface, string, bool Leftwards), Shaped> Shapes = [];
    private static int _lettersShaped;
    private static readonly Dictionary<SKTypeface, (SKShaper Shaper, SKFont Font)> Shapers = [];
    private static readonly Dictionary<(SKTypeface, float), SKFont> FontsBySize = [];

    /// <summary>
    /// So far a letter may stand from its line. Signs pile up on one another, and in some scripts each letter leads on from the one before, up,
    /// down or back: a name or two of them would cover the names and faces of others.
    /// </summary>
    private const float Stray = ShapeSize / 2f;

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
        var whole = request.Text.Replace("\r\n", "\n");
        var spans = request.Rich ? Markup.Read(whole, request.Size) : Markup.Plain(whole);
        var levels = Directions.Levels(request.Rich ? string.Concat(spans.Select(span => span.Sprite < 0 ? span.Text : "\uFFFC")) : whole);
        // A single line is cut where the room ends, not between words.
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

                    // A word wider than the whole line is cut where the line ends. Somebody may write one of thousands of letters, each as wide
                    // as a line: for the next line no more is shaped than may stand there.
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

            // A sprite, or a gap.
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

    /// <summary>Puts runs side by side and begins a new line before the word that no longer fits.</summary>
    /// <param name="splits">What players write stays in its bubble; our own markup keeps an amount and its coin together.</param>
    private sealed class LineBreaker(List<Line> lines, float maxWidth, bool splits)
    {
        private Line _line = new();
        private int _wordStart;

        public float MaxWidth => maxWidth;

        /// <summary>What comes next would stick to the letter before it.</summary>
        public bool FollowsLetter => _line.Runs is [.., { Sprite: < 0, IsSpace: false }];

        /// <summary>A word of letters and emojis was wider than the line.</summary>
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
                // What is glued to this run without a space goes along.
                var word = _line.Runs[_wordStart..];
                _line.Runs.RemoveRange(_wordStart, word.Count);
                var last = _line.Runs.FindLast(before => !before.IsSpace)!;
                (_line.Width, _line.Trailing) = (last.X + last.Width, 0);
                // Spaces between two lines take no room.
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

        /// <summary>Ends the line at a character: a break, or the text's end.</summary>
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

    // What is read from right to left is mirrored, and what stands within it in the other direction is mirrored back.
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
        // The dots stand where the word was cut.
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
    /// The text in stretches that one face can show in one direction; without a face stands a letter or an emoji that none has.
    /// </summary>
    private static List<(string Text, SKTypeface? Face)> Stretches(string text, SKTypeface wanted, ReadOnlySpan<byte> levels)
    {
        var stretches = new List<(string, SKTypeface?)>();
        var (start, at, joined) = (0, 0, false);
        SKTypeface? current = null;
        foreach (var rune in text.EnumerateRunes())
        {
            // Joiners, variation marks and shades of skin stay with what they join.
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

    /// <summary>Marks belong to the letter before them, and what steers the text is never seen.</summary>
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

    /// <summary>How long the first letter is. Somebody may join hundreds into one: of those, as many as have room.</summary>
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
                place => new SKPoint(Math.Clamp(place.X, -Stray, width + Stray), Math.Clamp(place.Y, -Stray, Stray))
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
