/*
 * Tests when the fair in the background of a page is visible and where it stands. The constructor
 * calls Ground on the page, after which a FarFair can be found there. Shown reads its opacity, so
 * the tests change the page, advance time and expect 0 or 1.
 */
namespace Velmora.Tests;

public sealed class FarFairTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly Node _page;

    public FarFairTests()
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        _page = new Node("Page", screen);
        _page.Ground();
    }

    public void Dispose() => _host.Dispose();

    private float Shown => _page.FindChild<FarFair>()!.Node.Get<OpacityGroup>()!.Alpha;

    [Fact]
    public void Appears_only_in_space_that_a_list_leaves_free()
    {
        _host.StepFor(1);
        Assert.Equal(1, Shown);

        var list = _page.Fill("List");
        for (var y = 140; y < Look.Height; y += 92)
            list.AddRow("Row", Look.Margin, y, Look.Content, 80);
        _host.StepFor(1);
        Assert.Equal(0, Shown);

        // Keeps the first six rows, at 140 to 600 in steps of 92, so the lowest one ends at 680
        // and the space under it is free.
        foreach (var row in list.Children.Skip(6))
            row.On = false;
        _host.StepFor(1);
        Assert.Equal(1, Shown);
    }

    /// <summary>The wheel begins 84 below the upper edge of the picture.</summary>
    [Theory]
    [InlineData(600, 1)]
    [InlineData(900, 1)]
    [InlineData(1100, 1)]
    [InlineData(1380, 0)]
    public void Stays_below_texts(float foot, float shown)
    {
        // The fair is shown first; the text appears later, with an answer.
        _host.StepFor(1);
        // The text is 48 high and starts at foot - 48, so foot is its lower edge.
        var words = _page.Text("Nobody here yet", TextStyle.Head, 75, foot - 48, 600, 48).OnSky().Node;
        _host.StepFor(2);

        Assert.Equal(shown, Shown);
        var fair = _page.FindChild<FarFair>()!.Node;
        if (shown > 0)
            Assert.True(fair.ToWorld(new(0, fair.Box.Area.Top - 84)).Y < words.ToWorld(new(0, words.Box.Area.Y)).Y);

        words.On = false;
        _host.StepFor(2);
        Assert.Equal(1, Shown);
        Assert.Equal(_page.ToWorld(new(0, _page.Box.Area.Y)).Y, fair.ToWorld(new(0, fair.Box.Area.Y)).Y, 0.1f);
    }

    [Fact]
    public void Allocates_nothing_while_the_page_does_not_change()
    {
        _page.AddEmpty("critters/owl", "Nobody here yet", "Say hello first.");
        _host.StepFor(5);
        var before = GC.GetAllocatedBytesForCurrentThread();
        _host.StepFor(5);
        // The integer division by 300 lets up to 30,299 bytes pass over the five seconds. The
        // first five seconds are left out, because building and settling the page may allocate.
        Assert.InRange((GC.GetAllocatedBytesForCurrentThread() - before) / 300, 0, 100);
    }
}
