/*
 * Covers a page with an introduction card that returns on each visit until its start button is
 * pressed or the player reaches level 10. Showing the widget connects the button and hiding it
 * disconnects it. A press counts the key, gives up the overlay slot, fades the card out, hides the
 * node and lets the root panel present what comes next.
 */
namespace Velmora;

/// <summary>
/// Introduces a screen on the first visits, until the player presses its start button. Experienced players never see it.
/// </summary>
public class LandingPageWidget : BaseConditionalOverlay
{
    private const int ExperiencedLevel = 10;
    private const float FadeTime = 0.25f;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    public OpacityGroup _canvasGroup { get; set; } = null!;
    public ClickReaction _startButton { get; set; } = null!;
    /// <summary>
    /// When empty, the parent node's name is used. "Tournaments" gives "LandingPage - Tournaments",
    /// the counter that FTUE_Tournaments reads.
    /// </summary>
    public string prefsKeyOverride { get; set; } = "";

    /// <summary>Preference key that counts how often the player has pressed the start button.</summary>
    public virtual string key => "LandingPage - " + (prefsKeyOverride.Length > 0 ? prefsKeyOverride : Node.Parent?.Name);

    public override bool shouldShow => base.shouldShow && FirstTime && _localUser.iq < ExperiencedLevel;

    /// <summary>
    /// Below level 10 this passes increment: false, so checking shouldShow repeatedly does not use
    /// up the introduction.
    /// </summary>
    public bool FirstTime => VelmoraPrefs.IsFirstTimeFor(key, increment: _localUser.iq >= ExperiencedLevel);

    public LandingPageWidget() => overlayType = OverlayTypes.Popup_LandingPage;

    public override OverlayTypes Display(bool visible)
    {
        // The fade after a press ends at 0, so without this a later display would be invisible.
        _canvasGroup.Alpha = 1;
        return base.Display(visible);
    }

    protected override void OnShow() => _startButton.Clicked += HandleStartButton;

    protected override void OnHide()
    {
        _startButton.Clicked -= HandleStartButton;
        base.OnHide();
    }

    protected virtual void HandleStartButton()
    {
        // The result is ignored; the call is made to count the press, which turns FirstTime false.
        VelmoraPrefs.IsFirstTimeFor(key);
        // Clears the slot only while this overlay still holds it, so that another overlay's entry
        // is kept.
        if (rootPanel?.currentOverlay == overlayType)
            rootPanel.currentOverlay = OverlayTypes.none;
        _canvasGroup
            .FadeTo(0, FadeTime)
            .OnEnd(() =>
            {
                // The node goes off before the root panel looks for the next overlay or popup, so
                // this card is no longer in the way.
                Node.On = false;
                rootPanel?.PresentOverlaysAndPopups();
            });
    }

    /// <summary>Builds a card over the whole page. The key identifies the page in the preferences.</summary>
    public static LandingPageWidget On(Node page, string key, string picture, string title, string line)
    {
        var node = page.Fill("Landing");
        var landing = node.Add<LandingPageWidget>();
        landing.prefsKeyOverride = key;
        landing._canvasGroup = node.Add<OpacityGroup>();
        node.Add<CanvasLayer>().Order = 4;
        node.Fill("Dimmer").AddBox(Styles.Dimmer);
        var card = new Node("Card", node);
        card.Box.Size = new(650, 700);
        card.AddBox(Styles.Popup);
        card.Put("Light", 125, 10, 400, 400).Add<Lamp>().Strength = 0.3f;
        card.Sprite(picture, 205, 60, 240, 240);
        card.Text(title, TextStyle.Title, 40, 340, 570, 74, Align.Middle).Shrink(40);
        card.Text(line, TextStyle.Body.At(27), 60, 424, 530, 110, Align.Middle).Tone(Look.Mist).FromTop();
        landing._startButton = card.AddButton("Let's go", ButtonKind.Primary, 48, 568, 554, 88).Click;
        node.On = false;
        return landing;
    }
}
