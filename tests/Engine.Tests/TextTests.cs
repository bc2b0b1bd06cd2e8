using System.Numerics;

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

    [Theory]
    [InlineData("<b>bold</b> and <COLOR=red>red</color>", "bold and red")]
    [InlineData("a </b>closer without opener", "a closer without opener")]
    [InlineData("1 < 2 <unknown> x", "1 < 2 <unknown> x")]
    [InlineData("<size=24>big<size=50%>half", "bighalf")]
    [InlineData("<#FF0>yellow <#0F0>green", "yellow green")]
    public void Tags_vanish_and_everything_else_stays(string text, string shown)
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
    public void Lines_break_between_words_and_never_get_wider_than_asked()
    {
        var label = Make("several words that go on for a while, glu<b>ed</b>together and averyveryverylongwordwithoutaspaceinit");
        var one = label.Measure();
        var narrow = label.Measure(200);
        Assert.True(narrow.X <= 200.1f && narrow.Y >= one.Y * 4);
        Assert.Equal(one.Y * 2, Make("two\r\nlines").Measure().Y, 2);
        var spaced = Make("<mspace=1em>iii").Measure();
        Assert.Equal(72, spaced.X, 1);
    }

    [Fact]
    public void Centred_text_leaves_no_word_alone_in_the_last_line()
    {
        var label = Make("An idea, a fault, a kind word: we read everything.");
        label.Node.Box.Size = new(500, 100);
        var full = Widths();
        label.Across = Align.Middle;
        var even = Widths();
        Assert.Equal(full.Length, even.Length);
        Assert.True(full[^1] < full[0] * 0.5f && even.Min() > even.Max() * 0.7f);

        float[] Widths() => [.. label.Strips(0, label.CharCount).Select(strip => strip.Width)];
    }

    [Fact]
    public void Letters_shrink_before_a_word_is_split()
    {
        var label = Make("Boardwalk Eight?");
        label.Node.Box.Size = new(224, 300);
        (label.Size, label.SmallestSize) = (60, 20);
        var word = Make("Boardwalk");
        word.Size = label.FittedSize;
        Assert.InRange(word.Measure().X, 190, 224);
    }

    [Fact]
    public void A_link_is_found_under_its_words_only()
    {
        var label = Make("read the <link=\"terms\">terms</link>");
        label.Down = Align.Start;
        var end = label.Measure().X;
        var area = label.Node.Box.Area;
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
        Assert.Equal(together, label.Measure(together + 1).X, 1);
    }

    [Fact]
    public void The_first_word_of_a_leftward_script_stands_at_the_right()
    {
        var label = Make("See \u05E9\u05DC\u05D5\u05DD \u05D1 end");
        var layout = TextLayout.Make(new(label.Text, false, Face.Medium, 24, 1.3f, 1000, 0, false));
        var runs = layout.Lines[0].Runs;
        Assert.Equal([0, 2, 1, 3], Enumerable.Range(0, 4).OrderBy(i => runs[i].X));
        Assert.True(runs[1].X + runs[1].Width < runs[3].X);
    }
}
