/*
 * Tests how panels and popups open, replace each other and close when changes arrive while earlier
 * ones are still in motion. Bind registers small page and popup templates; the tests then drive
 * Screens or fire signals, advance time through Host and inspect the scene. The constructor
 * records the type name of each presented panel in _presented, so the order of presentation can be
 * checked too. OnlyVisible is the shared end check for panels. It advances time itself, so checks
 * on a change still under way must come before it.
 */
using System.Numerics;

namespace Velmora.Tests;

public class DisplayManagerTests : PanelTests
{
    private readonly List<string> _presented = [];

    public DisplayManagerTests() => Main.Signals.Subscribe<PanelWasPresentedSignal>(signal => _presented.Add(signal.panel.GetType().Name));

    protected override void Bind(Bindings bindings)
    {
        // FromTemplate is generic, but the loop has its types only at run time, so the call goes
        // through reflection. The second argument is passed as an explicit null because Invoke
        // needs a value for each parameter. The type name is the key in both calls and must match.
        foreach (var type in new[] { typeof(FirstPanel), typeof(SecondPanel), typeof(BarePanel) })
        {
            Templates.Register(type.Name, () => Page(type));
            typeof(Bindings).GetMethod(nameof(Bindings.FromTemplate))!.MakeGenericMethod(type).Invoke(bindings, [type.Name, null]);
        }
        Templates.Register(nameof(Dialog), () => BuildPopup<Dialog>(Popup.OpenType.Swap));
        bindings.FromTemplate<Dialog>(nameof(Dialog));
        Templates.Register(nameof(Stacked), () => BuildPopup<Stacked>(Popup.OpenType.Push));
        bindings.FromTemplate<Stacked>(nameof(Stacked));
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

    private static Node BuildPopup<T>(Popup.OpenType opens)
        where T : Popup, new()
    {
        var popup = PopupFrame.Build<T>(300, out _);
        popup._openType = opens;
        popup.AddClose();
        return popup.Node;
    }

    [Fact]
    public void Popups_play_a_sound_when_they_open_and_when_the_player_closes_them_but_loading_is_silent()
    {
        var waiting = Screens.OpenLoading();
        Assert.False(Host.Sounds.IsPlaying("popupOpen"));
        waiting.Close();
        var popup = Screens.OpenPopup<Dialog>();
        Assert.True(Host.Sounds.IsPlaying("popupOpen"));
        Host.StepFor(1);
        Host.Tap(popup._dismissButton!.Node);
        Assert.True(Host.Sounds.IsPlaying("popupClose"));
        Assert.False(Host.Sounds.IsPlaying("click"));
    }

    /// <summary>
    /// Advances one second so that a slide can end, then expects exactly one panel in the scene, of
    /// type T and at position zero. An old panel left behind fails Assert.Single. The bar's
    /// position is checked only while the bar is on.
    /// </summary>
    private void OnlyVisible<T>()
        where T : AppPanel
    {
        Host.StepFor(1);
        Assert.IsType<T>(Screens.CurrentPanel);
        var shown = App.Scenes.All<AppPanel>();
        Assert.Equal(Screens.CurrentPanel, Assert.Single(shown));
        Assert.Equal(Vector2.Zero, Screens.CurrentPanel!.gameObject.Position);
        var bar = Main.Get<BottomNavBar>().Node;
        Assert.Equal(Screens.CurrentPanel.wantsNavBar, bar.On);
        if (bar.On)
            Assert.Equal(0, bar.Position.X);
    }

    [Fact]
    public void Panels_slide_in_and_back_returns_to_the_home_screen()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        OnlyVisible<FirstPanel>();
        Screens.PushGeneric<BarePanel>();
        // Three steps are too few for the slide to end, so the old and the new panel are both in
        // the scene.
        Host.Step(3);
        Assert.Equal(2, App.Scenes.All<AppPanel>().Count);
        OnlyVisible<BarePanel>();
        Screens.Pop();
        Assert.True(Screens.CurrentPanel!.isOpenedFromBack);
        OnlyVisible<FirstPanel>();
        // FirstPanel is the root, so this pop has no earlier panel to return to and leads to
        // AsyncGamesPanel.
        Screens.Pop();
        OnlyVisible<AsyncGamesPanel>();
        Assert.Equal(["FirstPanel", "BarePanel", "FirstPanel", "AsyncGamesPanel"], _presented);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(5)]
    [InlineData(19)]
    [InlineData(28)]
    [InlineData(55)]
    public void Fast_pushes_and_pops_never_leave_a_blank_screen(int seed)
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        var random = new Random(seed);
        // Next(12) gives 0 to 11 steps between rounds. With 0 the next change comes without any
        // step in between, and with few it can meet a slide or popup still in motion. The seed
        // makes a failing series repeatable.
        for (var i = 0; i < 200; i++)
        {
            switch (random.Next(5))
            {
                case 0:
                    Screens.PushGeneric<SecondPanel>();
                    break;
                case 1:
                    Screens.PushGeneric<BarePanel>();
                    break;
                case 2:
                    Screens.SwapGeneric<FirstPanel>();
                    break;
                case 3:
                    Screens.SetRootPanelGeneric<SecondPanel>();
                    break;
                default:
                    Screens.Pop();
                    break;
            }
            if (random.Next(4) == 0)
                Screens.OpenPopup<Dialog>();
            if (random.Next(4) == 0)
                Screens.OpenPopup<Stacked>();
            Host.Step(random.Next(12));
        }
        // Panel changes can wait for an open popup, so the popups are closed one by one before the
        // end state is checked. Each gets 0.6 seconds to go before CurrentPopup is read again.
        while (Screens.CurrentPopup != null)
        {
            Screens.CurrentPopup.Close();
            Host.StepFor(0.6);
        }
        Host.StepFor(2);
        Assert.Equal(Screens.CurrentPanel, Assert.Single(App.Scenes.All<AppPanel>()));
        Assert.Equal(Vector2.Zero, Screens.CurrentPanel!.gameObject.Position);
        Assert.Empty(App.Scenes.All<Popup>());
        Assert.Equal(Screens.CurrentPanel.wantsNavBar, Main.Get<BottomNavBar>().Node.On);
    }

    [Fact]
    public void Escape_closes_all_open_popups_and_none_keeps_blocking_taps()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        Screens.OpenPopup<Dialog>();
        Screens.OpenPopup<Stacked>();
        Host.StepFor(0.6);
        Assert.Equal(2, App.Scenes.All<Popup>().Count);
        Host.Press(Key.Escape);
        Host.StepFor(1);
        Assert.Empty(App.Scenes.All<Popup>());
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void A_panel_is_shown_also_if_the_popup_before_it_closes_without_animation()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        OnlyVisible<FirstPanel>();
        var dialog = Screens.OpenPopup<Dialog>();
        Host.StepFor(1);
        Screens.PushGeneric<SecondPanel>();
        // The push is still under way after three steps. Close(false) then ends the dialog without
        // animation, and the new panel must appear all the same.
        Host.Step(3);
        dialog.Close(false);
        OnlyVisible<SecondPanel>();
        Assert.Equal(["FirstPanel", "SecondPanel"], _presented);
    }

    [Fact]
    public void Alerts_that_open_and_close_together_do_not_affect_each_other()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        var closed = 0;
        // The alerts overlap: the first starts to close at 0.6 seconds, the second opens at 0.7,
        // the third opens at 0.8 and starts to close at 0.9. Two callbacks run, and the second
        // alert must end at full alpha and scale although its neighbours were animating.
        var first = Screens.OpenAlert("First", () => closed++);
        Host.StepFor(0.6);
        first.Close();
        Host.StepFor(0.1);
        var second = Screens.OpenAlert("Second", () => closed++);
        Host.StepFor(0.1);
        var third = Screens.OpenAlert("Third", () => closed++);
        Host.StepFor(0.1);
        third.Close();
        Host.StepFor(1);
        Assert.Equal(2, closed);
        Assert.Equal(second, Assert.Single(App.Scenes.All<Popup>()));
        Assert.Equal((1f, 1f), (second.alpha, second._chrome.Node.Scale.X));
    }

    [Fact]
    public void A_popup_reopened_while_it_closes_stays_open()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        var popup = Screens.OpenPopup<Dialog>();
        Host.StepFor(0.6);
        var closed = false;
        popup.Close(true, () => closed = true);
        Host.StepFor(0.1);
        // Opens the same type 0.1 seconds into the closing. The instance held in popup must return
        // to full size, and the callback of the interrupted close must not run.
        Screens.OpenPopup<Dialog>();
        Host.StepFor(1);
        Assert.False(closed);
        Assert.True(popup.Node.OnInTree);
        Assert.Equal((1f, 1f), (popup.alpha, popup._chrome.Node.Scale.X));
    }

    [Fact]
    public void The_player_can_close_an_alert_unless_its_sender_does()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        // The referenceCallback makes the difference: with it Escape leaves the alert open,
        // without it the later alert closes. Close(false) removes the first one, so that the
        // second is tested alone.
        Main.Signals.Fire(new AlertSignal("Working on it", referenceCallback: _ => { }));
        Host.StepFor(0.6);
        Host.Press(Key.Escape);
        Host.StepFor(1);
        Assert.NotNull(Screens.CurrentPopup);
        Screens.CurrentPopup.Close(false);

        Main.Signals.Fire(new AlertSignal("That went wrong"));
        Host.StepFor(0.6);
        Host.Press(Key.Escape);
        Host.StepFor(1);
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void A_panel_change_replaced_by_a_later_one_still_calls_its_callback()
    {
        var done = new List<string>();
        Screens.SetRootPanelGeneric<FirstPanel>(completion: _ => done.Add("first"));
        Host.StepFor(1);
        Screens.PushGeneric<SecondPanel>(completion: _ => done.Add("second"));
        Host.Step(3);
        Screens.PushGeneric<BarePanel>(completion: _ => done.Add("third"));
        OnlyVisible<BarePanel>();
        Assert.Equal(["first", "second", "third"], done);

        // The same while both changes wait for a popup to close.
        Screens.OpenPopup<Dialog>();
        Host.StepFor(1);
        // Pop and push both come while the dialog is in the way. Skip(3) drops the entries from
        // above, and Order sorts the rest, so either callback may run first.
        Screens.Pop(completion: () => done.Add("back"));
        Host.Step();
        Screens.PushGeneric<FirstPanel>(completion: _ => done.Add("on"));
        OnlyVisible<FirstPanel>();
        Assert.Equal(["back", "on"], done.Skip(3).Order());
    }

    [Fact]
    public void A_question_that_is_closing_accepts_no_second_answer()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        var (yes, no) = (0, 0);
        var popup = Screens.OpenConfirmationPopup("Sure?", "It is gone for good.", "Yes", "No", () => yes++, () => no++);
        Host.StepFor(0.6);
        // The buttons are looked up before the first tap, so the later taps go to the same nodes
        // while the popup is closing.
        var slabs = popup.Node.FindChildren<RaisedButton>();
        Host.Tap(slabs.Single(slab => slab.Text == "Yes").Node);
        Host.StepFor(0.3);
        foreach (var slab in slabs.Where(slab => slab.Text is "Yes" or "No"))
            Host.Tap(slab.Node);
        Host.StepFor(1);
        Assert.Equal((1, 0), (yes, no));
    }

    [Fact]
    public void Questions_report_exactly_one_answer_also_if_a_panel_change_closes_them()
    {
        Screens.SetRootPanelGeneric<FirstPanel>();
        var answers = new List<int>();
        QueryAlertPopup? open = null;
        // With an empty second button text, Escape gives no answer and the question stays until
        // Yes is tapped, which reports 0. The later question, closed by a panel change, reports
        // -1.
        Main.Signals.Fire(new QueryAlertSignal("Sure?", "Yes", "", answers.Add, popup => open = popup));
        Host.StepFor(0.6);
        var button = open!.Node.FindChildren<RaisedButton>().Single(slab => slab.Text == "Yes");
        Host.Press(Key.Escape);
        Host.StepFor(0.6);
        Assert.Empty(answers);
        Host.Tap(button.Node);
        Host.StepFor(0.6);
        Assert.Equal([0], answers);
        Assert.False(open.Exists());

        Main.Signals.Fire(new QueryAlertSignal("Again?", "Yes", "No", answers.Add));
        Host.StepFor(0.6);
        Screens.PushGeneric<SecondPanel>();
        OnlyVisible<SecondPanel>();
        Host.StepFor(0.6);
        Assert.Equal([0, -1], answers);

        var closed = 0;
        Main.Signals.Fire(new AlertSignal("Saved", () => closed++).SetTimer(2));
        // The timer is set to 2 seconds: nothing is reported at 1.9, and by 2.6 the callback has
        // run once.
        Host.StepFor(1.9);
        Assert.Equal(0, closed);
        Host.StepFor(0.7);
        Assert.Equal(1, closed);
    }
}
