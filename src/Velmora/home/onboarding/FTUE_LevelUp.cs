namespace Velmora;

/// <summary>The first levels lead from a game's page home, where duels wait. In a duel the way leads on anyhow.</summary>
public sealed class FTUE_LevelUp : BaseConditionalOverlay
{
    private const int KnowsTheWay = 3;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    // Ranks below the popup that it lies in: a popup asks nobody from its own rank on.
    public FTUE_LevelUp() => overlayType = OverlayTypes.FTUE_Explore;

    public override bool shouldShow => base.shouldShow && _localUser.iq < KnowsTheWay;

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
