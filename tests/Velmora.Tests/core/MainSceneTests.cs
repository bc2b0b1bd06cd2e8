namespace Velmora.Tests;

public class MainSceneTests : TestApp
{
    [Screen("Test")]
    public sealed class Finished : Component
    {
        public static Node Build()
        {
            var node = new Node("any");
            node.Add<Finished>();
            return node;
        }
    }

    [Screen("Test")]
    public sealed class StillToCome : Component;

    [Screen("Test", OnlyFor = typeof(Asker))]
    public sealed class Reserved : Component;

    public sealed class Asker
    {
        [Inject] public Reserved Screen = null!;
    }

    public sealed class Cell : AbstractInjectableWidget
    {
        public override void Reset() { }

        private static Node Build()
        {
            var node = new Node("any");
            node.Add<Cell>();
            return node;
        }

        [WidgetPool("Test/Cell", 3)]
        public sealed class Factory : WidgetFactory<Cell>;

        [WidgetPool("Test/BigCell")]
        public sealed class BigFactory : WidgetFactory<Cell>;
    }

    [Fact]
    public void Screens_and_pools_are_bound_by_their_marks()
    {
        var canvases = new MainCanvases(new Node("PanelCanvas"), new Node("NavCanvas"), new Node("PopupCanvas"));
        using var main = new Scope(null, bindings => MainInstaller.InstallBindings(bindings, canvases, typeof(MainSceneTests).Assembly));

        Assert.Equal("Finished", main.Get<Finished>().Node.Name);
        Assert.Same(main.Get<Finished>(), main.Get<Finished>());
        Assert.Contains(main.Get<StillToCome>().Node.AllBelow<Label>(), label => label.Text == "This stall opens soon");
        Assert.Throws<InvalidOperationException>(() => main.Get<Reserved>());
        var asker = new Asker();
        main.Inject(asker);
        Assert.NotNull(asker.Screen);

        var (cells, bigCells) = (main.Get<Cell.Factory>(), main.Get<Cell.BigFactory>());
        Assert.Equal((3, 0), (cells.NumInactive, bigCells.NumInactive));
        var cell = cells.Create(canvases.PopupCanvas);
        Assert.True(cell.Node.OnInTree);
        cell.Dispose();
        Assert.False(cell.Node.OnInTree);
        Assert.Equal((3, 0), (cells.NumInactive, bigCells.NumTotal));
    }
}
