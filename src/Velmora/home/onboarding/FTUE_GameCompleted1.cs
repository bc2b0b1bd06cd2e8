namespace Velmora;

/// <summary>After the very first round: shows its result, then a new level if there is one.</summary>
public sealed class FTUE_GameCompleted1 : BaseConditionalOverlay
{
    private const float ResetAfter = 2;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    public FTUE_GameCompleted1() => overlayType = OverlayTypes.FTUE_GameCompleted1;

    private GameDetailsPanel? Page => rootPanel as GameDetailsPanel;

    /// <summary>The page can be opened without a round, so check for one.</summary>
    public override bool shouldShow =>
        base.shouldShow && _localUser.basicMinigameStats.allTime.roundCount == 1 && Page is { GameRound: not null };

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        if (Page?.TakeRound() is not { } round)
            return;
        Page.ShowConditionalPopup<SoloGameXpPopup>(popup => popup.SetMinigameResult(round, () => CallLater(Finish, ResetAfter)));
        ClientAnalytics.SendFtueEvent("Game Completed 1", round.minigameKey);
    }

    private void Finish()
    {
        if (!Node.On)
            return;
        Node.On = false;
        Page?.Celebrate<LevelUpPopup>();
    }
}
