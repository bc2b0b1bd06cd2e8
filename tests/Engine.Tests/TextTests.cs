/*
 * Tests how Label and TextLayout turn text into lines: which tags disappear, where lines break,
 * when text shrinks or is cut, how scripts of both directions are ordered, and what replaces
 * missing letters. Make builds a small label that the tests adjust, while tests of single runs and
 * glyphs call TextLayout.Make directly. Fonts differ between systems, so many checks use ranges or
 * compare two measurements instead of fixed sizes.
 */
using System.Numerics;
using System.Text.RegularExpressions;

namespace Engine.Tests;

public sealed class TextTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    private static Label Make(string text, bool rich = true)
    {
        var label = new Node("label").Add<Label>();
        label.Node.Box.Size = new(300, 100);
        label.Rich = rich;
        label.Text = text;
        return label;
    }

    /// <summary>
    /// A known tag disappears even without its partner, whether it opens or closes. Anything else
    /// in angle brackets stays as it was typed.
    /// </summary>
    [Theory]
    [InlineData("<b>bold</b> and <COLOR=red>red</color>", "bold and red")]
    [InlineData("a </b>closer without opener", "a closer without opener")]
    [InlineData("1 < 2 <unknown> x", "1 < 2 <unknown> x")]
    [InlineData("<size=24>big<size=50%>half", "bighalf")]
    [InlineData("<#FF0>yellow <#0F0>green", "yellow green")]
    public void Only_valid_tags_are_removed_from_the_text(string text, string shown)
    {
        var label = Make(text);
        Assert.Equal(shown, label.PlainText);
        Assert.Equal(shown.Length, label.CharCount);
    }

    [Fact]
    public void Typed_text_is_never_markup()
    {
        Assert.Equal("<b>x", Make("<b>x", rich: false).PlainText);
        Assert.Contains("<", Make("Hello " + Label.Literal("<b>x")).PlainText);
    }

    [Fact]
    public void Lines_break_between_words_and_respect_the_maximum_width()
    {
        var label = Make("several words that go on for a while, glu<b>ed</b>together and averyveryverylongwordwithoutaspaceinit");
        var one = label.Measure();
        var narrow = label.Measure(200);
        // The 0.1 allows for rounding. The height shows that the text really took at least four
        // lines.
        Assert.True(narrow.X <= 200.1f && narrow.Y >= one.Y * 4);
        // 180 letters of two directions without a space must break inside the word, and the widest
        // line must still use most of the 200.
        Assert.InRange(Make(string.Concat(Enumerable.Repeat("ha\u05D0", 60)), rich: false).Measure(200).X, 150, 200.1f);
        // A carriage return with a line feed is one break. Counted as two, it would give three
        // lines.
        Assert.Equal(one.Y * 2, Make("two\r\nlines").Measure().Y, 2);
        Assert.InRange(Make(new string('\u05D0', 90)).Measure(200).X, 150, 200.1f);
        var spaced = Make("<mspace=1em>iii").Measure();
        // Three letters of 1em each make 72, as the label's size is 24 unless it is set.
        Assert.Equal(72, spaced.X, 1);
    }

    [Fact]
    public void The_cache_of_long_words_is_limited()
    {
        var label = Make("");
        // Loads what is created on first use, so that it does not count as growth.
        label.Measure();
        var before = GC.GetTotalMemory(forceFullCollection: true);
        for (var i = 0; i < 1500; i++)
        {
            // The number makes each word a new one for the cache. The letters of all 1500 words
            // alone take 6 MB, without any data from shaping.
            label.Text = $"{i}{new string('w', 2000)}";
            label.Measure();
        }
        // The difference may be negative, because the collection can also free older memory.
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, 20_000_000);
    }

    /// <summary>Shaping the whole rest of the word again for each line would take seconds.</summary>
    [Fact]
    public void A_word_split_into_thousands_of_lines_uses_little_memory()
    {
        var label = Make(new string('W', 2000), rich: false);
        var before = GC.GetAllocatedBytesForCurrentThread();
        // Only one W fits into a width of 24, so the height divided by that of a single line gives
        // one line per letter.
        var lines = label.Measure(24).Y / label.Measure().Y;
        Assert.Equal(2000, lines, 0.5);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 20_000_000);
    }

    [Fact]
    public void Centred_lines_have_similar_lengths()
    {
        var label = Make("An idea, a fault, a kind word: we read everything.");
        label.Node.Box.Size = new(500, 100);
        var full = Widths();
        label.Across = Align.Middle;
        var even = Widths();
        Assert.Equal(full.Length, even.Length);
        // At first the last line is less than half as long as the first. When centred, the
        // shortest line reaches over 70% of the longest, with the same number of lines.
        Assert.True(full[^1] < full[0] * 0.5f && even.Min() > even.Max() * 0.7f);

        float[] Widths() => [.. label.Strips(0, label.CharCount).Select(strip => strip.Width)];
    }

    [Fact]
    public void Text_shrinks_before_a_word_is_split()
    {
        var label = Make("Boardwalk Eight?");
        label.Node.Box.Size = new(224, 300);
        (label.Size, label.SmallestSize) = (60, 20);
        var word = Make("Boardwalk");
        // Measures the longest word alone at the size the label has chosen. It must fit into 224
        // in one piece, and the 190 shows that the text did not shrink much more than needed.
        word.Size = label.FittedSize;
        Assert.InRange(word.Measure().X, 190, 224);
    }

    [Fact]
    public void Text_too_long_at_its_smallest_size_is_cut()
    {
        var label = Make(new('W', 300), rich: false);
        label.Node.Box.Size = new(224, 90);
        (label.Size, label.SmallestSize, label.Down) = (60, 20, Align.Start);
        Assert.False(label.HasRoom);
        // The upper bound lets the last line pass the box of 90 slightly. The lower one fails if
        // the text is cut long before the box is full.
        Assert.InRange(label.Strips(0, label.CharCount).Max(strip => strip.Bottom), 50, 95);
        label.Text = "Boardwalk";
        Assert.True(label.HasRoom);
    }

    [Fact]
    public void A_link_is_found_under_its_words_only()
    {
        var label = Make("read the <link=\"terms\">terms</link>");
        label.Down = Align.Start;
        var end = label.Measure().X;
        var area = label.Node.Box.Area;
        // The text starts at the left edge, so 10 before its end lies in the last word. The second
        // check, 10 after the start, hits "read".
        Assert.Equal("terms", label.LinkAt(new Vector2(area.X + end - 10, area.Top - 16)));
        Assert.Null(label.LinkAt(new Vector2(area.X + 10, area.Top - 16)));
    }

    [Fact]
    public void Words_that_stay_together_keep_their_spaces_on_the_next_line()
    {
        var together = Make("one two three").Measure().X;
        var label = Make("a few words before <nobr>one two three</nobr>");
        Assert.Equal(2, label.Measure(together + 100).Y / label.Measure().Y, 2);
        label.Text = "xxxxxxxxxxxx <nobr>one two three</nobr>";
        // The group moves to the second line as a whole. Its width equals that of the same words
        // alone only if both inner spaces are kept.
        Assert.Equal(together, label.Measure(together + 1).X, 1);
    }

    // The expected text is in visual order from left to right. Brackets are not mirrored here, because the font does that.
    [Theory]
    [InlineData("See \u05D0\u05D1 \u05D2\u05D3! end", "See \u05D3\u05D2 \u05D1\u05D0! end")]
    [InlineData("\u05D0\u05D1 \u05D2\u05D3!", "!\u05D3\u05D2 \u05D1\u05D0")]
    [InlineData("\u0645\u0646 12:30 \u062A.", ".\u062A 12:30 \u0646\u0645")]
    [InlineData("\u05D0\u05D1 <b>Ring</b> Gate 66, \u05D2\u05D3?", "?\u05D3\u05D2 ,Ring Gate 66 \u05D1\u05D0")]
    [InlineData("\u05D0\u05D1 12 34 (Ring Gate)", ")Ring Gate( 34 12 \u05D1\u05D0")]
    [InlineData("{\u05D0\u05D1 12} plays 3 rounds!", "12 \u05D1\u05D0 plays 3 rounds!")]
    [InlineData("\u05D0 ([Ring] \u05D1) \u05D2", "\u05D2 )\u05D1 ]Ring[( \u05D0")]
    [InlineData("\u05D0 {Ring 5 \u05D1\u05D2} \u05D3", "\u05D3 Ring 5 \u05D2\u05D1 \u05D0")]
    public void Words_follow_the_reading_direction_of_their_script(string text, string seen)
    {
        // Braces mark a player's name.
        var label = Make(Regex.Replace(text, "{(.*)}", name => Label.Name(name.Groups[1].Value)));
        // Wide enough for a single line. With several lines, sorting by horizontal place would mix
        // their letters.
        label.Node.Box.Size = new(1000, 100);
        var plain = label.PlainText;
        // Sorts the letters by the middle of their strips, which gives their order on the screen
        // from left to right.
        var places = Enumerable.Range(0, plain.Length).OrderBy(i => label.Strips(i, i + 1).First().MidX);
        Assert.Equal(
            seen,
            string.Concat(places.Select(i => plain[i]).Where(letter => !char.IsControl(letter) && letter is not ('\u2068' or '\u2069')))
        );
    }

    [Theory]
    [InlineData("by @WWWWWWWWWWWWWWWWWWWWWW")]
    [InlineData("\u5C0F\u718A\u732B\u5927\u738B\u4ECA\u5929\u8981\u8D62\u6240\u6709\u7684\u6BD4\u8D5B\u554A\u554A")]
    [InlineData(
        "\u05D0\u05D1\u05D2\u05D3\u05D4\u05D5\u05D6\u05D7\u05D8\u05D9\u05DB\u05DC\u05DE\u05E0\u05E1\u05E2\u05E4\u05E6\u05E7\u05E8\u05E9\u05EA"
    )]
    public void A_cut_line_fills_its_width_and_keeps_its_first_letters(string text)
    {
        var line = TextLayout.Make(new(text, false, Face.Medium, 24, 1.3f, 200, 1, true)).Lines[0];
        Assert.InRange(line.Width, 170, 200);
        Assert.Equal(line.Width, line.Runs.Max(run => run.X + run.Width), 1);
        // Leaves out the last run, which ends the cut line. The others must start at letter 0 and
        // cover the text without a gap, so their lengths add up to the end of the last one.
        var kept = line.Runs.SkipLast(1).ToList();
        Assert.Equal((0, text[..kept[^1].End].Length), (kept[0].First, kept.Sum(run => run.End - run.First)));
        // Hebrew runs to the left, so its line ends at 0. In the other texts the last run stands
        // further right.
        Assert.Equal(text[0] == '\u05D0', line.Runs[^1].X == 0);
    }

    /// <summary>Otherwise they would cover the texts of other players.</summary>
    [Fact]
    public void Stacked_accents_stay_near_their_line()
    {
        var run = TextLayout.Make(new("a" + new string('\u0301', 40), false, Face.Medium, 24, 1.3f, 200, 0, false)).Lines[0].Runs[0];
        // Y grows downwards, so the smallest one belongs to the highest glyph. Forty accents may
        // rise by 12 at most.
        Assert.InRange(-run.Places.Min(place => place.Y), 6, 12);
    }

    [Fact]
    public void Endlessly_joined_letters_wrap_to_the_next_line()
    {
        Assert.SkipWhen(Fonts.For(new(0x1109), Fonts.Get(Face.Medium)) is null, "This system has no font with \u1109");
        var lines = TextLayout.Make(new(new('\u1109', 300), false, Face.Medium, 24, 1.3f, 200, 0, false)).Lines;
        Assert.All(lines, line => Assert.InRange(line.Width, 10, 200.5f));
        // One glyph for each letter: none may be lost or doubled where a line breaks.
        Assert.Equal(300, lines.Sum(line => line.Runs.Sum(run => run.Glyphs.Length)));
    }

    [Fact]
    public void A_letter_missing_in_all_fonts_is_shown_as_a_sprite()
    {
        (var before, InlineSprites.Unknown) = (InlineSprites.Unknown, 7);
        var runs = TextLayout.Make(new("a\U0001E2C0\U0001E2C1\u0301", false, Face.Medium, 24, 1.3f, 1000, 0, false)).Lines[0].Runs;
        // The value is shared, so it is put back before the assertion, which could throw.
        InlineSprites.Unknown = before;
        // A run of ordinary glyphs has the sprite -1. The accent joins the missing letter before
        // it, so four characters give three runs.
        Assert.Equal([-1, 7, 7], runs.Select(run => run.Sprite));
    }

    /// <summary>Searching all system fonts for each of them would take too long.</summary>
    [Fact]
    public void Thousands_of_missing_letters_do_not_hide_others()
    {
        using var host = new AppHost();
        var ours = Fonts.Get(Face.Medium);
        SkiaSharp.SKTypeface? For(int letter) => Fonts.For(new(letter), ours);
        Assert.SkipWhen(For(0x2550) is null, "This system has no font with ═");
        Assert.All(Enumerable.Range(0xF0000, 5000), letter => Assert.Null(For(letter)));
        // Not the letter of the check above, whose answer could have been remembered. After the
        // step, a third one is asked for the same reason.
        Assert.NotNull(For(0x2551));
        host.Step();
        Assert.NotNull(For(0x2552));
    }
}
