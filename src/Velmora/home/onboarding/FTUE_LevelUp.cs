namespace Velmora;

/// <summary>The first levels lead from a game's page home, where duels wait. In a duel the way leads on anyhow.</summary>
public sealed class FTUE_LevelUp : BaseConditionalOverlay
{
    private const int KnowsTheWay = 3;

    [Inject] private readonly ILocalUser _localUser = null!;

    public FTUE_LevelUp() => overlayType = OverlayTypes.Popup_LevelUp;

    public override bool shouldShow => base.shouldShow && _localUser.iq < KnowsTheWay;

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        ClientAnalytics.SendFtueEvent("Level Up", $"Level {_localUser.iq}");
        if (rootPanel is LevelUpPopup { rootPanel: GameDetailsPanel } popup)
            popup.NotifyOnClose(() => _displayManager.SetRootPanelGeneric<AsyncGamesPanel>());
    }
}
