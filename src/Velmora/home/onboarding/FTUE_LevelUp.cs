namespace Velmora;

/// <summary>After the first levels: leads from a game's page to the home screen, where duels wait. Other pages need no help.</summary>
public sealed class FTUE_LevelUp : BaseConditionalOverlay
{
    private const int ExperiencedLevel = 3;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    // Must rank before the popup that contains it: a popup only shows overlays of a lower rank.
    public FTUE_LevelUp() => overlayType = OverlayTypes.FTUE_Explore;

    public override bool shouldShow => base.shouldShow && _localUser.iq < ExperiencedLevel;

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        ClientAnalytics.SendFtueEvent("Level Up", $"Level {_localUser.iq}");
        if (rootPanel is not LevelUpPopup { rootPanel: GameDetailsPanel } popup)
            return;
        popup.WayOn = "See who is waiting";
        popup.NotifyOnClose(() => _displayManager.SetRootPanelGeneric<AsyncGamesPanel>());
    }
}
