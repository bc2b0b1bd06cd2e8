namespace Velmora;

/// <summary>The game that a link led a new player to, on the way through the first steps.</summary>
[Screen("Main")]
public sealed class DeepLinkGameController : PassingGameController
{
    public override string AnalyticsName => "DeepLinkGameController";

    /// <summary>Of the last round, for whoever started it.</summary>
    public int Points { get; private set; }

    protected override void RunMiniGame(GameRound round, bool execute)
    {
        Points = 0;
        View.BackButton.Node.On = true;
        base.RunMiniGame(round, execute);
    }

    /// <summary>Leaving is as good as playing to the end.</summary>
    protected override void OnClick_Back()
    {
        if (MgController != null)
            RoundComplete(true);
        else
            base.OnClick_Back();
    }

    /// <summary>The first steps go on at once, without sound or result.</summary>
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
        // Leaving puts the game away.
        Points = MgController?.ScoreEarned ?? 0;
        Leave(animate: false);
        base.ConcludeMiniGame();
    }

    [Template]
    private static Node Build() => AppGameControllerView.Build<DeepLinkGameController>();
}
