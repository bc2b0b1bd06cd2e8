/*
 * Tests the popups: when the rating request is due, how stacked popups dim and freeze the page,
 * what the support mail contains, and where taps, Enter and typed text go. Bind replaces the link
 * opener with one that records addresses in _opened, which the rating and mail tests read. Popups
 * move only while the host is stepped, so most checks follow a wait that lets an opening or
 * closing finish.
 */
namespace Velmora.Tests;

public class AppPopupTests : StageTests
{
    /// <summary>
    /// In seconds, while the code under test takes milliseconds. The factor 1000L must be a long
    /// because the product exceeds the range of int. The final digit 0 matters for the rating
    /// cases.
    /// </summary>
    private const int Now = 1_772_366_400;

    private readonly List<string> _opened = [];

    protected override void Bind(Bindings bindings)
    {
        (Player.name, Player.iq, Player.pvpId) = ("Blue & <Fox>", 3, "ab1cd");
        Player.promptRateEligible.Returns(true);
        var account = Substitute.For<IConnectionManager>();
        account.emailAddress.Returns("mei@example.com");
        bindings.Instance(account);
        bindings.Instance(Substitute.For<IIQXPManager>());
        bindings.Instance<ILinks>(
            new Links(
                "",
                address =>
                {
                    _opened.Add(address);
                    return true;
                }
            )
        );
    }

    /// <summary>
    /// Finds the button by the name of its node. Single makes the test fail if no button or more
    /// than one has that name.
    /// </summary>
    private void Press(Node below, string text) =>
        Host.Tap(below.FindChildren<ClickReaction>().Single(button => button.Node.Name == text).Node);

    /// <summary>
    /// The last digit of next counts the requests so far. Now ends in 0, so Now - 8 ends in 2 and a
    /// third request is due, while Now - 7 ends in 3 and none is, though both times have passed.
    /// Now + 1 still lies ahead, and with 0 only the time since the start decides, between 89 and
    /// 91 seconds.
    /// </summary>
    [Theory]
    [InlineData(0, 91, true)]
    [InlineData(0, 89, false)]
    [InlineData(Now - 8, 91, true)]
    [InlineData(Now - 7, 91, false)]
    [InlineData(Now + 1, 91, false)]
    [InlineData(RateUsPopup.Never, 91, false)]
    public void The_rating_popup_is_shown_at_most_three_times_and_not_too_early(int next, int secondsFromStart, bool due) =>
        Assert.Equal(due, RateUsPopup.Due(next, secondsFromStart * 1000L, Now * 1000L));

    [Fact]
    public void Players_who_tap_rate_are_never_asked_again()
    {
        var panel = (AppPanel)Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        // The clock must be set before Display, which derives the next time from it.
        Main.Get<Config>().serverTime = Now * 1000L;
        var popup = Screens.FindPanel<RateUsPopup>();
        popup.rootPanel = panel;
        popup.Display(true);
        // Dividing and multiplying by 10 clears the last digit, 172800 seconds are two days, and
        // the final 1 records the first request.
        Assert.Equal(Now / 10 * 10 + 172801, popup.NextAskTime);
        Host.StepFor(0.6);
        Press(popup.Node, "Rate us");
        // Tapping overwrites the time that Display has just stored.
        Assert.Equal(RateUsPopup.Never, popup.NextAskTime);
        Assert.Equal(HardConfig.Current.storePage, Assert.Single(_opened));
        Host.StepFor(0.6);
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void Several_open_popups_dim_the_page_once()
    {
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        var below = Screens.OpenPopup<FAQPopup>();
        // The first popup stays open underneath, so two dimmers exist and only the upper one may
        // be on.
        var above = Screens.OpenAbove<ContactUsPopup>();
        Host.StepFor(0.6);
        Assert.Equal((false, true), (Dims(below), Dims(above)));
        above.Close();
        Host.StepFor(0.6);
        Assert.True(Dims(below));
        // An alert is destroyed when it closes.
        var note = Screens.OpenAlert("Hello");
        Host.StepFor(0.6);
        note.Close();
        Host.StepFor(0.6);
        // Dimming must return to the lower popup even if the upper one no longer exists.
        Assert.True(Dims(below));

        static bool Dims(Popup popup) => popup.Node.Children.Single(part => part.Name == "Dimmer").OnInTree;
    }

    [Fact]
    public void The_page_behind_a_popup_is_not_animated()
    {
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        var watch = new ScreenWatch();
        Assert.True(Moves());
        Screens.OpenPopup<RateUsPopup>();
        Host.StepFor(1);
        Assert.False(Moves());
        Screens.CurrentPopup!.Close();
        Host.StepFor(1);
        Assert.True(Moves());

        // Steps 120 frames, skips the first 21 and reports movement if more than 10 of the other
        // 99 differ. A few late redraws therefore do not count as animation.
        bool Moves()
        {
            var frames = 0;
            for (var i = 0; i < 120; i++)
            {
                Host.Step();
                // Elements that have just stopped moving are redrawn for some frames.
                frames += i > 20 && !watch.Changes(750, 1540, 1).IsEmpty ? 1 : 0;
            }
            return frames > 10;
        }
    }

    [Fact]
    public void A_support_mail_contains_the_escaped_player_details()
    {
        Press(Screens.OpenPopup<ContactUsPopup>(animate: false).Node, "Write a mail");
        var mail = new Uri(Assert.Single(_opened));
        Assert.Equal("mailto", mail.Scheme);
        // The player name contains an ampersand. Unescaped, it would split the query into a third
        // part.
        Assert.Equal(2, mail.Query.Split('&').Length);
        // The body is cut out first and unescaped afterwards, so characters in the name cannot
        // disturb the split.
        var body = Uri.UnescapeDataString(mail.Query.Split("body=")[1]);
        Assert.StartsWith("\n\n\n\n\n\nName : Blue & <Fox>\nPlayer ID : ", body);
        // The id was given as "ab1cd" and must appear in capitals.
        Assert.Contains("\nZingGames ID : AB1CD\nEmail : mei@example.com\n", body);
        Assert.EndsWith("\nPlatform : Android\n", body);
    }

    [Fact]
    public void The_menu_slides_in_each_time_and_opens_other_screens()
    {
        var roof = Main.Get<MainCanvases>().PanelCanvas.Put("Roof", 0, 0, Look.Width, Look.RoofHeight);
        var button = SlidingMenuPopup.AddButton(roof);
        Main.Inject(roof);
        // The second round shows that the menu starts from outside again after it has been hidden
        // by another screen.
        for (var i = 0; i < 2; i++)
        {
            Host.Step();
            Host.Tap(button);
            var menu = Assert.IsType<SlidingMenuPopup>(Screens.CurrentPopup);
            var paper = menu.Node.Find("Chrome/Menu")!;
            // No time has been stepped since the tap, so the menu must still be far to the left.
            Assert.True(paper.Box.Place.X < -300);
            Host.StepFor(0.6);
            Assert.Equal(0, paper.Box.Place.X, 0.01f);
            Press(menu.Node, "Settings");
            Host.StepFor(0.6);
            var settings = Assert.IsType<SettingsPopup>(Screens.CurrentPopup);
            Assert.False(menu.Node.On);
            var music = settings.Node.FindChildren<Toggle>()[1];
            Assert.Equal(VelmoraPrefs.EnableMusic, music.IsOn);
            Host.Tap(music.Node);
            // Music has to be on at the start: the first round switches it off and the second on
            // again, which leaves the preference as it was.
            Assert.Equal(i == 1, VelmoraPrefs.EnableMusic);
            settings.Close(false);
        }
    }

    [Fact]
    public void A_tap_outside_a_popup_closes_it_only_if_its_close_button_is_enabled()
    {
        var settings = Screens.OpenPopup<SettingsPopup>();
        Host.StepFor(0.6);
        // A small node outside the popup's frame serves as the target for taps beside it.
        var beside = settings.Node.Put("Beside", 10, 1400, 20, 20);
        settings._dismissButton!.Node.On = false;
        Host.Tap(beside);
        Host.StepFor(0.6);
        Assert.True(settings.Node.On);
        settings._dismissButton.Node.On = true;
        // A tap within the frame must not close the popup even though the close button is enabled
        // again.
        Host.Tap(settings._chrome.Node.Put("Inside", 20, 20, 20, 20));
        Host.StepFor(0.6);
        Assert.True(settings.Node.On);
        Host.Tap(beside);
        Host.StepFor(0.6);
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void A_double_tap_does_not_close_the_popup_that_its_first_tap_opened()
    {
        var settings = Screens.OpenPopup<SettingsPopup>();
        // After only 0.2 seconds the popup is too new to accept a tap outside; the test above
        // waits 0.6.
        Host.StepFor(0.2);
        Host.Tap(settings.Node.Put("Beside", 10, 1400, 20, 20));
        Host.StepFor(0.6);
        Assert.Same(settings, Screens.CurrentPopup);
    }

    [Fact]
    public void Enter_presses_the_only_answer_unless_it_is_destructive()
    {
        var answers = new List<int>();
        // An empty second text makes an alert with one answer. The callback receives the index of
        // the answer, here 0.
        Signals.Fire(new QueryAlertSignal("A new week has begun.", "Go on", "", answers.Add));
        Host.StepFor(1);
        Host.Press(Key.Enter);
        Host.StepFor(1);
        Assert.Equal([0], answers);

        Signals.Fire(new QueryAlertSignal("All will be lost.", "Delete", "", answers.Add, popup => popup.Warn()));
        // This alert lies above the destructive one. The first Enter meets two answers and does
        // nothing, "That" adds 1, and the second Enter meets the warning and does nothing either.
        Signals.Fire(new QueryAlertSignal("This or that?", "This", "That", answers.Add));
        Host.StepFor(1);
        Host.Press(Key.Enter);
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, "That");
        Host.StepFor(1);
        Host.Press(Key.Enter);
        Host.StepFor(1);
        Assert.Equal([0, 1], answers);

        Screens.OpenPopup<BotsNoChatPopup>();
        Host.StepFor(1);
        Host.Press(Key.Enter);
        Host.StepFor(1);
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void Text_typed_while_a_popup_is_open_does_not_reach_the_page_behind()
    {
        var page = Screens.SetRootPanelGeneric<GuestDetailsPanel>(animate: false);
        // The field takes the focus without a tap, but needs a step to do so before text is typed.
        Host.Step();
        var name = page.Node.FindChild<InputBox>()!.Field;
        Host.Type("Mei");
        Host.Step();
        var answers = new List<int>();
        Signals.Fire(new QueryAlertSignal("A new week has begun.", "Go on", "", answers.Add));
        Host.StepFor(1);
        Host.Type("x");
        // The same key would confirm this alert if no text were being typed, so the empty list
        // shows that Enter was held back too.
        Host.Press(Key.Enter);
        Host.StepFor(1);
        Assert.Equal("Mei", name.Text);
        Assert.Empty(answers);
    }

    [Fact]
    public void Typing_continues_behind_a_notice_that_closes_automatically()
    {
        var page = Screens.SetRootPanelGeneric<GuestDetailsPanel>(animate: false);
        Host.Step();
        var name = page.Node.FindChild<InputBox>()!.Field;
        Host.Type("Me");
        // The notice lasts two seconds, so the letter typed after one second arrives while it is
        // still open.
        Signals.Fire(new AlertSignal("Nudged!").SetTimer(2));
        Host.StepFor(1);
        Host.Type("i");
        Host.Step();
        Assert.Equal("Mei", name.Text);
        // While "Loading" is shown, typing is ignored.
        Host.StepFor(2);
        Signals.ShowLoading();
        Host.StepFor(1);
        Host.Type("x");
        Host.Step();
        Assert.Equal("Mei", name.Text);
    }
}
