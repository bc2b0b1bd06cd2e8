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
    public void A_link_is_found_under_its_words_only()
    {
        var label = Make("read the <link=\"terms\">terms</link>");
        label.Down = Align.Start;
        var end = label.Measure().X;
        var area = label.Node.Box.Area;
        Assert.Equal("terms", label.LinkAt(new Vector2(area.X + end - 10, area.Top - 16)));
        Assert.Null(label.LinkAt(new Vector2(area.X + 10, area.Top - 16)));
    }
}
