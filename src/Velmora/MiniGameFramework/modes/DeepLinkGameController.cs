namespace Velmora;

/// <summary>Plays the game from the link that a new player has opened. It is part of the introduction to the app.</summary>
[Screen("Main")]
public sealed class DeepLinkGameController : PassingGameController
{
    public override string AnalyticsName => "DeepLinkGameController";

    /// <summary>Points of the last round.</summary>
    public int Points { get; private set; }

    protected override void RunMiniGame(GameRound round, bool execute)
    {
        Points = 0;
        View.BackButton.Node.On = true;
        base.RunMiniGame(round, execute);
    }

    /// <summary>Leaving counts as finishing the round.</summary>
    protected override void OnClick_Back()
    {
        if (MgController != null)
            RoundComplete(true);
        else
            base.OnClick_Back();
    }

    /// <summary>Skips the result and its sound, so that the introduction continues at once.</summary>
    protected override bool ProcessRoundComplete(GameRound round)
    {
        if (!base.ProcessRoundComplete(round))
            return false;
        RoundHasEnded = true;
        ConcludeMiniGame();
        return false;
    }

    protected override void ConcludeMiniGame()
    {
        // Read the points first, because leaving removes the game.
        Points = MgController?.ScoreEarned ?? 0;
        Leave(animate: false);
        base.ConcludeMiniGame();
    }

    [Template]
    private static Node Build() => AppGameControllerView.Build<DeepLinkGameController>();
}
