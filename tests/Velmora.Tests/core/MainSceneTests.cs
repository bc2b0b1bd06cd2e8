/*
 * Checks that screens and widget pools are found by their attributes. The nested types are the
 * material: MainInstaller scans this assembly, registers their templates and binds them in a
 * scope, from which the test then requests them. A second test calls the installer's path check
 * directly.
 */
namespace Velmora.Tests;

public class MainSceneTests : TestApp
{
    /// <summary>
    /// The template has no path of its own. It is registered as "Injected/Panels/Test/Finished",
    /// from the group and the type name, and the built node ends up named "Finished" instead of
    /// "any".
    /// </summary>
    [Screen("Test")]
    public sealed class Finished : Component
    {
        [Template]
        private static Node Build()
        {
            var node = new Node("any");
            node.Add<Finished>();
            return node;
        }
    }

    /// <summary>
    /// Bound for injection into Asker alone; a direct request to the scope throws.
    /// </summary>
    [Screen("Test", OnlyFor = typeof(Asker))]
    public sealed class Reserved : Component
    {
        [Template]
        private static Node Build()
        {
            var node = new Node("any");
            node.Add<Reserved>();
            return node;
        }
    }

    public sealed class Asker
    {
        [Inject]
        public Reserved Screen = null!;
    }

    public sealed class Cell : AbstractInjectableWidget
    {
        public override void Reset() { }

        /// <summary>
        /// One build method serves two paths, so the same widget type can fill two separate pools.
        /// </summary>
        [Template("Injected/Widgets/Test/Cell")]
        [Template("Injected/Widgets/Test/BigCell")]
        private static Node Build()
        {
            var node = new Node("any");
            node.Add<Cell>();
            return node;
        }

        /// <summary>
        /// The number is how many widgets are made in advance. Without it, as in the attribute
        /// below, the pool starts empty.
        /// </summary>
        [WidgetPool("Test/Cell", 3)]
        public sealed class Factory : WidgetFactory<Cell>;

        [WidgetPool("Test/BigCell")]
        public sealed class BigFactory : WidgetFactory<Cell>;
    }

    [Fact]
    public void Screens_and_pools_are_registered_by_their_attributes()
    {
        var canvas = new Node("PanelCanvas");
        var canvases = new MainCanvases(canvas, new Node("NavCanvas"), new Node("PopupCanvas"));
        // Outer scope with the signals and services that are shared app-wide; the main scope is
        // created on top of it.
        using var app = new Scope(
            null,
            bindings =>
            {
                bindings.Signal<PlayAdSignal>();
                bindings.Signal<AdFinishedSignal>();
                bindings.Signal<MiniGameEventSignal>();
                bindings.Signal<ZingwellPauseSignal>();
                bindings.Instance(StandIns.Player());
                bindings.Instance(Substitute.For<ILocalNotifications>());
            }
        );
        using var main = new Scope(app, bindings => MainInstaller.InstallBindings(bindings, canvases, typeof(MainSceneTests).Assembly));

        Assert.Equal("Finished", main.Get<Finished>().Node.Name);
        // A screen is created once per scope, so repeated requests give the same instance.
        Assert.Same(main.Get<Finished>(), main.Get<Finished>());
        Assert.Throws<InvalidOperationException>(() => main.Get<Reserved>());
        var asker = new Asker();
        main.Inject(asker);
        Assert.NotNull(asker.Screen);

        var (cells, bigCells) = (main.Get<Cell.Factory>(), main.Get<Cell.BigFactory>());
        // Three cells wait in the first pool before anything was created, and none in the second.
        Assert.Equal((3, 0), (cells.NumInactive, bigCells.NumInactive));
        var cell = cells.Create(canvas);
        Assert.True(cell.Node.OnInTree);
        // Disposing hands the widget back to its pool instead of destroying it: it leaves the
        // visible tree and the count is three again. The other pool stays empty throughout.
        cell.Dispose();
        Assert.False(cell.Node.OnInTree);
        Assert.Equal((3, 0), (cells.NumInactive, bigCells.NumTotal));
    }

    [Fact]
    public void A_misspelt_template_stops_the_start()
    {
        // Must come first, as Existing checks a path against the registered templates.
        Templates.RegisterAll(typeof(MainSceneTests).Assembly);
        Assert.Equal("Injected/Panels/Test/Finished", MainInstaller.Existing("Injected/Panels/Test/Finished", typeof(Finished)));
        // A wrong path throws during installation and names itself in the message, so the mistake
        // shows before anyone opens the screen.
        var error = Assert.Throws<InvalidOperationException>(() =>
            MainInstaller.Existing("Injected/Panels/Test/Finishd", typeof(Finished))
        );
        Assert.Contains("Finishd", error.Message);
    }
}
