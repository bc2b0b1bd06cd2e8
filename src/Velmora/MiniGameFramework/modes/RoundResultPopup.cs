namespace Velmora;

/// <summary>The result of a practice round: the game, the score, a comment and the earned XP.</summary>
public abstract class RoundResultPopup : ConditionalPopup
{
    private const float CloseAfter = 2,
        CountTime = 1.2f,
        FadeTime = 0.25f;

    [Inject]
    protected readonly ILocalUser _localUser = null!;

    private MiniGameStoreWidget minigameWG = null!;
    private Label soloScore = null!,
        scoreMessage = null!,
        _title = null!;
    private OpacityGroup _buttons = null!;
    private Node? _confetti;

    protected Label xpLBL { get; private set; } = null!;
    protected int _xpAwarded { get; set; }
    protected int RoundsPlayed => _localUser.basicMinigameStats.allTime.roundCount;

    /// <summary>
    /// Shows the result without sending it. The buttons appear only after the score animation, so that the player does not tap
    /// them by accident.
    /// </summary>
    public virtual void Show(GameRound round)
    {
        _xpAwarded = round.xpEarned;
        if (round.minigameDetails is { } details)
            minigameWG.SetData(details);
        var (right, of) = round.achieved;
        _title.Text = of > 0 ? $"{round.title}: {right} of {of} {round.achievedWhat}" : round.title;
        var best = _localUser.GetPlayerMinigameInfo(round.minigameKey ?? "")?.bestScore ?? 0;
        var isBest = round.userScore > 0 && round.userScore >= best;
        scoreMessage.Text = Word(round, isBest);
        soloScore.Color = isBest ? Look.Gold : Look.Cream;
        soloScore.CountTo(0, round.userScore, CountTime);
        Rest(CountTime);
        _buttons.FadeIn(FadeTime, delay: CountTime);
        ShowXp();
        if (!isBest || !round.WentWell)
            return;
        _confetti = Confetti.Throw(Node);
    }

    /// <summary>The comment on the result. A best score is always mentioned. Otherwise, only a good round gets praise.</summary>
    private static string Word(GameRound round, bool isBest) =>
        isBest ? (round.isFirstScore ? "Your first score!" : "Your best yet!")
        : round.WentWell ? "Well played!"
        : round.userScore > 0 ? "Getting there"
        : "Have another go";

    protected void ShowXp() => xpLBL.Text = _xpAwarded > 0 ? $"{_xpAwarded:N0}{Wallet.Xp.TextSprite}" : "";

    /// <summary>Lets the XP fly to the counter and closes the popup.</summary>
    protected void AwardXp()
    {
        if (_xpAwarded < 1)
        {
            HandleDismiss();
            return;
        }
        var amount = _xpAwarded;
        Frames.Next(() => _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Xp, amount, xpLBL.Node, true)));
        CallLater(HandleDismiss, CloseAfter);
    }

    protected override void ResetVisuals()
    {
        base.ResetVisuals();
        minigameWG.Reset();
        soloScore.Text = "";
        _xpAwarded = 0;
        _confetti?.Destroy();
        _confetti = null;
    }

    /// <summary>Builds the card without its buttons. <c>height</c> is the space for them.</summary>
    protected static T Build<T>(float height, out Node buttons)
        where T : RoundResultPopup, new()
    {
        const float buttonsTop = 664;
        var popup = PopupFrame.Build<T>(buttonsTop + height + PopupFrame.Edge, out var card, Look.Gold);
        card.Box.Place += new System.Numerics.Vector2(0, -75);
        var picture = card.Put("Game", 220, -146, 210, 210);
        picture.Angle = 4;
        popup.minigameWG = MiniGameStoreWidget.On(picture);
        popup.scoreMessage = card.Text("", TextStyle.Title, 40, 116, 570, 74, Align.Middle).Shrink(40);
        popup._title = card.Text("", TextStyle.Body, 40, 188, 570, 38, Align.Middle).Tone(Look.Mist).OneLine();
        var sign = card.Put("Sign", 48, 252, 554, 244);
        ScoreSign.On(sign);
        popup.soloScore = sign.Text("0", TextStyle.Board, 40, 24, 474, 172, Align.Middle).Shrink(60);
        popup.soloScore.Wrap = false;
        popup.xpLBL = card.Text("", TextStyle.Hero.At(84), 48, 520, 554, 120, Align.Middle);
        popup.xpLBL.Rich = true;
        buttons = card.Put("Buttons", 48, buttonsTop, 554, height);
        popup._buttons = buttons.Add<OpacityGroup>();
        return popup;
    }
}
