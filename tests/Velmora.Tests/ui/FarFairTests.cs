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

    private float Shown => _page.Below<FarFair>()!.Node.Get<OpacityGroup>()!.Alpha;

    [Fact]
    public void FillsOnlyWhatAListLeavesFree()
    {
        _host.StepFor(1);
        Assert.Equal(1, Shown);

        var list = _page.Fill("List");
        for (var y = 140; y < Look.Height; y += 92)
            list.AddRow("Row", Look.Margin, y, Look.Content, 80);
        _host.StepFor(1);
        Assert.Equal(0, Shown);

        foreach (var row in list.Children.Skip(6))
            row.On = false;
        _host.StepFor(1);
        Assert.Equal(1, Shown);
    }

    [Fact]
    public void MakesNoGarbageWhileAPageRests()
    {
        _page.AddEmpty("critters/owl", "Nobody here yet", "Say hello first.");
        _host.StepFor(5);
        var before = GC.GetAllocatedBytesForCurrentThread();
        _host.StepFor(5);
        Assert.InRange((GC.GetAllocatedBytesForCurrentThread() - before) / 300, 0, 100);
    }
}
