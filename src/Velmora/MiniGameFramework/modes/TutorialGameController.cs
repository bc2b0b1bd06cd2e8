namespace Velmora;

/// <summary>A round for learning a game: always the same puzzle, no time limit and a button for the rules.</summary>
[Screen("Main")]
public sealed class TutorialGameController : PassingGameController
{
    public override string AnalyticsName => "TutorialGameController";
    public override bool AllowLoseFocus => true;
    protected override int SurrenderCost => 0;

    protected override void OnCreate()
    {
        base.OnCreate();
        View.BackButton.Node.On = true;
    }

    protected override async Task<GameRound> CreateGameRound(string miniGameKey)
    {
        var round = await base.CreateGameRound(miniGameKey);
        round.mode = MiniGameModes.Tutorial;
        return round;
    }

    protected override bool DisplayIntro(GameRound round) => true;

    protected override void RunMiniGame(GameRound round, bool execute)
    {
        ShowRules(round);
        base.RunMiniGame(round, execute);
        View.Timer.On = false;
    }

    private void ShowRules(GameRound round)
    {
        if (round.minigameDetails is { } details)
            _displayManager.OpenPopup<TutorialPopup>().Init(details);
    }

    protected override void OnClick_Options()
    {
        if (MgController?.currentRound is { } round)
            ShowRules(round);
    }

    /// <summary>Leaving closes the screen without a result.</summary>
    protected override void OnClick_Back() => Leave(animate: true);

    protected override void ConcludeMiniGame()
    {
        Leave(animate: true);
        base.ConcludeMiniGame();
    }

    [Template]
    private static Node Build()
    {
        var node = AppGameControllerView.Build<TutorialGameController>();
        // Put the rules on the right, because the back button is on the left.
        var rules = node.Get<AppGameControllerView>()!.optionsButton.Node;
        rules.At(Look.Width - Look.Margin - 72, 24, 72, 72);
        rules.Get<RaisedButton>()!.Sign!.Kind = Material.Icons.MaterialIconKind.QuestionMark;
        return node;
    }
}
