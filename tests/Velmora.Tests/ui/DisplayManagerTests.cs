using System.Numerics;

namespace Velmora.Tests;

public class DisplayManagerTests : TestApp
{
    private readonly Scope _main;
    private readonly DisplayManager _screens;
    private readonly List<string> _presented = [];

    public DisplayManagerTests()
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        var canvases = new MainCanvases(screen.Fill("PanelCanvas"), screen.Fill("NavCanvas"), screen.Fill("PopupCanvas"));
        _main = new Scope(null, CorvantaFrameworkInstaller.InstallBindings, AppInstaller.InstallBindings, bindings =>
        {
            bindings.Instance(Stub.Of<ILocalUser>(("iq", 3), ("sessionCount", 2)));
            bindings.Instance(Stub.Of<IService>());
            bindings.Instance(Stub.Of<IConnectionManager>());
            bindings.Instance(Stub.Of<IAds>());
            bindings.Instance(Stub.Of<IAttribution>());
            bindings.Instance(Folders);
            bindings.Instance(new WebClient());
            bindings.Instance<IPreferences>(Prefs);
            MainInstaller.InstallBindings(bindings, canvases);
            foreach (var type in new[] { typeof(FirstPanel), typeof(SecondPanel), typeof(BarePanel) })
            {
                Templates.Register(type.Name, () => Page(type));
                typeof(Bindings).GetMethod(nameof(Bindings.FromTemplate))!.MakeGenericMethod(type).Invoke(bindings, [type.Name, null]);
            }
            Templates.Register(nameof(Dialog), BuildDialog);
            bindings.FromTemplate<Dialog>(nameof(Dialog));
            Templates.Register(nameof(Stacked), () => Stack(BuildDialog()));
            bindings.FromTemplate<Stacked>(nameof(Stacked));
        });
        _screens = _main.Get<DisplayManager>();
        _main.Signals.Subscribe<PanelWasPresentedSignal>(signal => _presented.Add(signal.panel.GetType().Name));
    }

    public override void Dispose()
    {
        _main.Dispose();
        base.Dispose();
    }

    public class FirstPanel : AppPanel;
    public sealed class SecondPanel : AppPanel;

    public sealed class BarePanel : AppPanel
    {
        public override bool wantsNavBar => false;
        public override bool wantsTopBar => false;
    }

    public class Dialog : Popup;
    public sealed class Stacked : Dialog;

    private static Node Page(Type type)
    {
        var page = new Node(type.Name);
        page.Box.Stretch();
        page.Add<Box>();
        page.Add((Component)Activator.CreateInstance(type)!);
        return page;
    }

    private static Node BuildDialog()
    {
        var root = PopupFrame.Build(300, out var card);
        root.Add<Dialog>()._dismissButton = PopupFrame.AddClose(card);
        return root;
    }

    private static Node Stack(Node root)
    {
        var close = root.Get<Dialog>()!._dismissButton;
        root.Get<Dialog>()!.Destroy();
        var popup = root.Add<Stacked>();
        popup._dismissButton = close;
        popup._openType = Popup.OpenType.Push;
        return root;
    }

    private void OnlyVisible<T>() where T : AppPanel
    {
        Host.StepFor(1);
        Assert.IsType<T>(_screens.CurrentPanel);
        var shown = App.Scenes.All<AppPanel>();
        Assert.Equal(_screens.CurrentPanel, Assert.Single(shown));
        Assert.Equal(Vector2.Zero, _screens.CurrentPanel!.gameObject.Position);
        var bar = _main.Get<BottomNavBar>().Node;
        Assert.Equal(_screens.CurrentPanel.wantsNavBar, bar.On);
        if (bar.On) Assert.Equal(0, bar.Position.X);
    }

    [Fact]
    public void Panels_slide_in_and_the_way_back_leads_home()
    {
        _screens.SetRootPanelGeneric<FirstPanel>();
        OnlyVisible<FirstPanel>();
        _screens.PushGeneric<BarePanel>();
        Host.Step(3);
        Assert.Equal(2, App.Scenes.All<AppPanel>().Count);
        OnlyVisible<BarePanel>();
        _screens.Pop();
        Assert.True(_screens.CurrentPanel!.isOpenedFromBack);
        OnlyVisible<FirstPanel>();
        _screens.Pop();
        OnlyVisible<AsyncGamesPanel>();
        Assert.Equal(["FirstPanel", "BarePanel", "FirstPanel", "AsyncGamesPanel"], _presented);
    }

    [Fact]
    public void Fast_pushes_and_pops_never_leave_a_blank_screen()
    {
        _screens.SetRootPanelGeneric<FirstPanel>();
        var random = new Random(5);
        for (var i = 0; i < 200; i++)
        {
            switch (random.Next(5))
            {
                case 0: _screens.PushGeneric<SecondPanel>(); break;
                case 1: _screens.PushGeneric<BarePanel>(); break;
                case 2: _screens.SwapGeneric<FirstPanel>(); break;
                case 3: _screens.SetRootPanelGeneric<SecondPanel>(); break;
                default: _screens.Pop(); break;
            }
            if (random.Next(4) == 0) _screens.OpenPopup<Dialog>();
            if (random.Next(4) == 0) _screens.OpenPopup<Stacked>();
            Host.Step(random.Next(12));
        }
        while (_screens.CurrentPopup != null)
        {
            _screens.CurrentPopup.Close();
            Host.StepFor(0.6);
        }
        Host.StepFor(2);
        Assert.Equal(_screens.CurrentPanel, Assert.Single(App.Scenes.All<AppPanel>()));
        Assert.Equal(Vector2.Zero, _screens.CurrentPanel!.gameObject.Position);
        Assert.Empty(App.Scenes.All<Popup>());
        Assert.Equal(_screens.CurrentPanel.wantsNavBar, _main.Get<BottomNavBar>().Node.On);
    }

    [Fact]
    public void The_back_key_closes_every_open_popup_and_none_stays_to_swallow_taps()
    {
        _screens.SetRootPanelGeneric<FirstPanel>();
        _screens.OpenPopup<Dialog>();
        _screens.OpenPopup<Stacked>();
        Host.StepFor(0.6);
        Assert.Equal(2, App.Scenes.All<Popup>().Count);
        Host.Press(Key.Escape);
        Host.StepFor(1);
        Assert.Empty(App.Scenes.All<Popup>());
        Assert.Null(_screens.CurrentPopup);
    }

    [Fact]
    public void A_popup_opened_again_while_it_closes_stays()
    {
        _screens.SetRootPanelGeneric<FirstPanel>();
        var popup = _screens.OpenPopup<Dialog>();
        Host.StepFor(0.6);
        var closed = false;
        popup.Close(true, () => closed = true);
        Host.StepFor(0.1);
        _screens.OpenPopup<Dialog>();
        Host.StepFor(1);
        Assert.False(closed);
        Assert.True(popup.Node.OnInTree);
        Assert.Equal((1f, 1f), (popup.alpha, popup._chrome.Node.Scale.X));
    }

    [Fact]
    public void Questions_answer_exactly_once_also_when_a_panel_change_closes_them()
    {
        _screens.SetRootPanelGeneric<FirstPanel>();
        var answers = new List<int>();
        QueryAlertPopup? open = null;
        _main.Signals.Fire(new QueryAlertSignal("Sure?", "Yes", "", answers.Add, popup => open = popup));
        Host.StepFor(0.6);
        var button = open!.Node.AllBelow<Slab>().Single(slab => slab.Text == "Yes");
        Host.Press(Key.Escape);
        Host.StepFor(0.6);
        Assert.Empty(answers);
        Host.Tap(button.Node);
        Host.StepFor(0.6);
        Assert.Equal([0], answers);
        Assert.False(open.Exists());

        _main.Signals.Fire(new QueryAlertSignal("Again?", "Yes", "No", answers.Add));
        Host.StepFor(0.6);
        _screens.PushGeneric<SecondPanel>();
        OnlyVisible<SecondPanel>();
        Host.StepFor(0.6);
        Assert.Equal([0, -1], answers);

        var closed = 0;
        _main.Signals.Fire(new AlertSignal("Saved", () => closed++).SetTimer(2));
        Host.StepFor(1.9);
        Assert.Equal(0, closed);
        Host.StepFor(0.7);
        Assert.Equal(1, closed);
    }
}
