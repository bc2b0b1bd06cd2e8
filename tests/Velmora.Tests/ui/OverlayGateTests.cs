/*
 * Checks which guiding element a panel shows and when: one overlay at a time, a guided step only
 * after the celebrations, and a landing page only until its button is pressed. Bind registers
 * templates for the small panels declared here, and the tests switch the root panel through
 * Screens and advance time with Host. An overlay is chosen at once but appears only after a while,
 * so the length of each step decides which phase a test sees. Results are read from the On flags
 * of the nodes and from currentOverlay.
 */
namespace Velmora.Tests;

public class OverlayGateTests : PanelTests
{
    public sealed class GuidedPanel : AppPanel;

    public sealed class Plain : AppPanel;

    public sealed class Hint : BaseConditionalOverlay;

    public sealed class Home : AppPanel
    {
        /// <summary>
        /// Opens the inherited CelebrateInTurn to the tests. Each action starts only when the alert
        /// opened by the one before is closed.
        /// </summary>
        public void Welcome(params Action[] celebrations) => CelebrateInTurn(celebrations);
    }

    public sealed class Robot : GuidedStep
    {
        public Robot() => overlayType = OverlayTypes.FTUE_Leagues;

        /// <summary>
        /// Runs in each frame until the step is free to speak. Without the IsSpeaking check, Say
        /// would be called again in each frame of the speech.
        /// </summary>
        protected override void OnFrame()
        {
            if (!IsSpeaking && IsFree)
                Say("This way!", "");
        }

        public static Robot On(Node page) => On<Robot>(page);
    }

    protected override void Bind(Bindings bindings)
    {
        Templates.Register(nameof(Home), () => new Node("Home").Add<Home>().Node);
        bindings.FromTemplate<Home>(nameof(Home));
        Templates.Register(nameof(GuidedPanel), BuildPanel);
        Templates.Register(nameof(Plain), () => new Node("Plain").Add<Plain>().Node);
        bindings.FromTemplate<GuidedPanel>(nameof(GuidedPanel));
        bindings.FromTemplate<Plain>(nameof(Plain));
    }

    // Two hints that hide the same button.
    private static Node BuildPanel()
    {
        var page = new Node("GuidedPanel").Add<GuidedPanel>().Node;
        var button = page.Put("Button", 0, 0, 100, 100);
        // The second type is added first, yet the tests expect FTUE_GameCompleted1 to win, so the
        // order of the children cannot be what decides.
        foreach (var type in new[] { OverlayTypes.FTUE_GameCompleted2, OverlayTypes.FTUE_GameCompleted1 })
        {
            // A hint starts switched off, so one that is On later was switched on by the panel.
            var hint = new Node(type.ToString(), page) { On = false }.Add<Hint>();
            hint.overlayType = type;
            hint._hideElements.Add(button);
        }
        return page;
    }

    /// <summary>
    /// Looks only at direct children; Single throws if the name is missing or occurs twice.
    /// </summary>
    private Node Child(string name) => Screens.FindPanel<GuidedPanel>().Node.Children.Single(child => child.Name == name);

    [Fact]
    public void Only_the_first_overlay_is_shown_and_restores_what_it_hid()
    {
        Screens.SetRootPanelGeneric<GuidedPanel>();
        // The overlay is already chosen and the button already hidden here, while the hint itself
        // is still off. It appears within the next 0.4 seconds.
        Assert.Equal(OverlayTypes.FTUE_GameCompleted1, Screens.CurrentPanel!.currentOverlay);
        Assert.False(Child("Button").On);
        Assert.False(Child("FTUE_GameCompleted1").On);
        Host.StepFor(0.4);
        Assert.True(Child("FTUE_GameCompleted1").On);
        Assert.False(Child("FTUE_GameCompleted2").On);

        // Switching the node off ends the overlay. The panel notices this in a later frame, gives
        // the button back and does not go on to the second hint.
        Child("FTUE_GameCompleted1").On = false;
        Host.StepFor(0.1);
        Assert.Equal(OverlayTypes.none, Screens.CurrentPanel.currentOverlay);
        Assert.True(Child("Button").On);
    }

    [Fact]
    public void The_tutorial_starts_after_the_celebrations_and_is_not_interrupted()
    {
        var home = Screens.FindPanel<Home>();
        var robot = Robot.On(home.Node);
        // The robot was added by hand and not built from a template, so its dependencies must be
        // injected here.
        Main.Inject(robot.Node);
        Screens.SetRootPanel(home, false);
        List<AlertPopup> shown = [];
        void Celebrate() => shown.Add(Screens.OpenAlert("Well done"));

        home.Welcome(Celebrate, Celebrate);
        Host.StepFor(1);
        // Single also proves that the second celebration has not begun while the first alert is
        // open.
        Screens.ClosePopup(shown.Single());
        Host.StepFor(1);
        Assert.Equal(2, shown.Count);
        Assert.False(robot.IsSpeaking);
        Screens.ClosePopup(shown[1]);
        Host.StepFor(1);
        Assert.True(robot.IsSpeaking);

        // The robot is speaking now, so this celebration is held back: the count stays at 2 until
        // HidePanel ends the speech.
        home.Welcome(Celebrate);
        Host.StepFor(1);
        Assert.Equal(2, shown.Count);
        robot.HidePanel();
        Host.StepFor(1);
        Assert.Equal(3, shown.Count);
    }

    [Fact]
    public void Leaving_before_an_overlay_is_shown_restores_hidden_elements()
    {
        Screens.SetRootPanelGeneric<GuidedPanel>();
        // After 0.1 seconds the button is hidden but the hint is not yet visible, so leaving must
        // both cancel the hint and restore the button.
        Host.StepFor(0.1);
        Screens.SetRootPanelGeneric<Plain>(false);
        Host.StepFor(1);
        Assert.False(Child("FTUE_GameCompleted1").On);
        Assert.True(Child("Button").On);
        Assert.Equal(OverlayTypes.none, Screens.FindPanel<GuidedPanel>().currentOverlay);
    }

    [Fact]
    public void Returning_at_once_keeps_the_elements_of_an_overlay_hidden()
    {
        Screens.SetRootPanelGeneric<GuidedPanel>(false);
        Host.StepFor(0.4);
        // Both changes happen without a step between them. The clean-up for leaving must not show
        // the button again after the return has hidden it.
        Screens.SetRootPanelGeneric<Plain>(false);
        Screens.SetRootPanelGeneric<GuidedPanel>(false);
        Host.StepFor(0.4);
        Assert.True(Child("FTUE_GameCompleted1").On);
        Assert.False(Child("Button").On);
        Screens.SetRootPanelGeneric<Plain>(false);
        Host.StepFor(0.1);
        Assert.True(Child("Button").On);
    }

    [Fact]
    public void A_landing_page_is_shown_to_new_players_until_they_press_its_button()
    {
        var panel = Screens.FindPanel<GuidedPanel>();
        // The hints are removed so that no overlay competes with the landing page.
        foreach (var hint in new[] { "FTUE_GameCompleted1", "FTUE_GameCompleted2" })
            Child(hint).Destroy();
        Host.Step();
        var node = panel.Node.Fill("Landing");
        var landing = node.Add<LandingPageWidget>();
        landing._canvasGroup = node.Add<OpacityGroup>();
        landing._startButton = node.AddButton("Start", ButtonKind.Primary, 100, 100, 300).Click;
        node.On = false;
        Main.Inject(node);

        Screens.SetRootPanelGeneric<GuidedPanel>();
        Host.StepFor(0.4);
        Assert.True(node.OnInTree);
        Host.Tap(landing._startButton.Node);
        Host.StepFor(0.4);
        Assert.False(node.On);
        Assert.Equal(1, Prefs.GetInt("LandingPage - GuidedPanel"));
        Show();
        Assert.False(node.On);

        // Without the stored entry the page would count as unseen, but at level 10 it stays hidden
        // and the entry is written without a press.
        Prefs.DeleteAll();
        Level = 10;
        Show();
        Assert.False(node.On);
        Assert.Equal(1, Prefs.GetInt("LandingPage - GuidedPanel"));

        // Leaves the panel and enters it again, because the decision about the landing page is
        // made on entry.
        void Show()
        {
            Screens.SetRootPanelGeneric<Plain>(false);
            Screens.SetRootPanelGeneric<GuidedPanel>(false);
            Host.StepFor(0.4);
        }
    }
}
