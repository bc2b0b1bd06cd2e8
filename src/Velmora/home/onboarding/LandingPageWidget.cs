namespace Velmora;

/// <summary>Introduces a screen on the first visits, until its start button is pressed. Experienced players never see it.</summary>
public class LandingPageWidget : BaseConditionalOverlay
{
    private const int KnowsTheApp = 10;
    private const float FadeTime = 0.25f;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    public OpacityGroup _canvasGroup { get; set; } = null!;
    public ClickReaction _startButton { get; set; } = null!;
    public string prefsKeyOverride { get; set; } = "";

    /// <summary>Counts the visits that ended here.</summary>
    public virtual string key => "LandingPage - " + (prefsKeyOverride.Length > 0 ? prefsKeyOverride : Node.Parent?.Name);

    public override bool shouldShow => base.shouldShow && FirstTime && _localUser.iq < KnowsTheApp;

    public bool FirstTime => VelmoraPrefs.IsFirstTimeFor(key, increment: _localUser.iq >= KnowsTheApp);

    public LandingPageWidget() => overlayType = OverlayTypes.Popup_LandingPage;

    public override OverlayTypes Display(bool visible)
    {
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
        VelmoraPrefs.IsFirstTimeFor(key);
        if (rootPanel?.currentOverlay == overlayType)
            rootPanel.currentOverlay = OverlayTypes.none;
        _canvasGroup
            .FadeTo(0, FadeTime)
            .OnEnd(() =>
            {
                Node.On = false;
                rootPanel?.PresentOverlaysAndPopups();
            });
    }
}
