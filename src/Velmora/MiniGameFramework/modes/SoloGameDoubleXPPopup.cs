using Material.Icons;

namespace Velmora;

/// <summary>The result of a practice round: the score, whether it is the best, and the XP, which a video doubles.</summary>
[Screen("Practice")]
public sealed class SoloGameDoubleXPPopup : ConditionalPopup
{
    private const int RoundsBefore = 2;
    private const float CloseAfter = 2, CountTime = 1.2f;
    private const string Placement = "soloplay_double";
    private const string ScoreMessage = "Well played!", BestScoreMessage = "Your best yet!";

    [Inject] private readonly MiniGameManager _miniGameManager = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private MiniGameStoreWidget minigameWG = null!;
    private Label soloScore = null!, xpLBL = null!, scoreMessage = null!, _title = null!;
    private Slab doubleXPButton = null!, claimDefaultButton = null!;
    private Node? _confetti;
    private string _roundId = "";
    private int _xpAwarded;
    private bool _answered;

    public SoloGameDoubleXPPopup() => overlayType = OverlayTypes.block;

    /// <summary>The very first rounds end without it.</summary>
    public override bool shouldShow => base.shouldShow && _localUser.basicMinigameStats.allTime.roundCount > RoundsBefore;

    public async void SetMinigameResult(string key, int score, int xpEarned, string roundId)
    {
        _roundId = roundId;
        var best = _localUser.GetPlayerMinigameInfo(key)?.bestScore ?? 0;
        Show(await _miniGameManager.GetMinigameDetails(key), score, xpEarned, score >= best);
        _miniGameManager.SubmitPractice(_localUser, key, score, roundId);
    }

    /// <summary>Fills the popup; nothing is sent.</summary>
    public void Show(MinigameDetails? details, int score, int xpEarned, bool isBest)
    {
        _xpAwarded = xpEarned;
        if (details is not null) minigameWG.SetData(details);
        _title.Text = details?.title ?? "";
        scoreMessage.Text = isBest ? BestScoreMessage : ScoreMessage;
        soloScore.Color = isBest ? Look.Gold : Look.Cream;
        soloScore.CountTo(0, score, CountTime);
        ShowXp();
        if (!isBest) return;
        // Around the card, above the dimmed page.
        _confetti = Confetti.Throw(Node);
        _confetti.Index = 1;
    }

    protected override void ResetVisuals()
    {
        base.ResetVisuals();
        minigameWG.Reset();
        soloScore.Text = "";
        _xpAwarded = 0;
        _answered = false;
        _confetti?.Destroy();
        _confetti = null;
    }

    private void ShowXp() => xpLBL.Text = _xpAwarded > 0 ? $"{_xpAwarded}{Wallet.Xp.TextSprite}" : "";

    protected override void OnStart()
    {
        base.OnStart();
        doubleXPButton.Clicked += () => Once(OnClick_WatchVideoClaim);
        claimDefaultButton.Clicked += () => Once(() => OnPracticeSubmitted(false));
    }

    private void Once(Action answer)
    {
        if (_answered) return;
        _answered = true;
        answer();
    }

    public void OnClick_WatchVideoClaim() => _signalBus.Fire(new RewardedVideoSignal
    {
        from = "DoubleSoloReward",
        placement = Placement,
        adClosedCallback = reward => OnPracticeSubmitted(reward > 0),
    });

    public void OnPracticeSubmitted(bool doubleXP)
    {
        if (_xpAwarded < 1)
        {
            HandleDismiss();
            return;
        }
        if (doubleXP)
        {
            _miniGameManager.DoubleXP(_roundId, Placement);
            _xpAwarded *= 2;
            ShowXp();
            xpLBL.Node.PunchScale(0.3f, 0.5f, 2, 0.5f);
        }
        var amount = _xpAwarded;
        Frames.Next(() => _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Xp, amount, xpLBL.Node, true)));
        CallLater(HandleDismiss, CloseAfter);
    }

    [Template("Injected/Panels/Practice/SoloGameDoubleXPPopup")]
    private static Node Build()
    {
        var popup = PopupFrame.Build<SoloGameDoubleXPPopup>(930, out var card, Look.Gold);
        card.Box.Place += new System.Numerics.Vector2(0, -75);
        var picture = card.Put("Game", 220, -146, 210, 210);
        picture.Angle = 4;
        popup.minigameWG = MiniGameStoreWidget.On(picture);
        popup.scoreMessage = card.Text("", TextStyle.Title, 40, 116, 570, 74, Align.Middle).Shrink(40);
        popup._title = card.Text("", TextStyle.Body, 40, 188, 570, 38, Align.Middle).Tone(Look.Mist).OneLine();
        var sign = card.Put("Sign", 48, 252, 554, 244);
        sign.Add<ScoreSign>().Hits = false;
        popup.soloScore = sign.Text("0", TextStyle.Board, 40, 32, 474, 172, Align.Middle).Shrink(60);
        popup.soloScore.Wrap = false;
        popup.xpLBL = card.Text("", TextStyle.Hero.At(84), 48, 520, 554, 120, Align.Middle);
        popup.xpLBL.Rich = true;
        popup.doubleXPButton = card.AddSlab("Double it", SlabKind.Primary, 48, 664, 554, 96, MaterialIconKind.PlayBox);
        popup.claimDefaultButton = card.AddSlab("Claim", SlabKind.Secondary, 48, 786, 554, 80);
        return popup.Node;
    }
}
