namespace Velmora;

/// <summary>A small popup with the result of a practice round. It pays the XP and closes by itself.</summary>
[Screen("Practice")]
public sealed class SoloPlayScoreToaster : Popup
{
    private const float _autoCloseTime = 2;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private MiniGameStoreWidget minigameWG = null!;
    private Label SoloScoreText = null!,
        xpLBL = null!;

    /// <summary>
    /// Shows the result and submits the score. Not for rounds of <see cref="SoloModeGameController"/>, which submits the score itself.
    /// </summary>
    public async void SetMinigameResult(string key, int scoreEarned, XPReceipt xpReceipt, string roundId)
    {
        var xp = xpReceipt.totalXpCredited;
        Show(await _miniGameManager.GetMinigameDetails(key), scoreEarned, xp);
        _miniGameManager.SubmitPractice(_localUser, key, scoreEarned, roundId, () => OnPracticeSubmitted(xp));
        SetTimer(_autoCloseTime);
    }

    /// <summary>Shows the result without sending it.</summary>
    public void Show(MinigameDetails? details, int score, int xp)
    {
        if (details is not null)
            minigameWG.SetData(details);
        xpLBL.Text = xp > 0 ? $"+{xp:N0}{Wallet.Xp.TextSprite}" : "";
        SoloScoreText.Text = VelmoraPrefs.FormatScoreForDisplay(score);
    }

    // The server may answer after the popup has closed. The XP are paid anyway.
    private void OnPracticeSubmitted(int xp)
    {
        if (xp > 0)
            _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Xp, xp, xpLBL.Node, true));
    }

    protected override void ResetVisuals()
    {
        base.ResetVisuals();
        minigameWG.Reset();
        SoloScoreText.Text = xpLBL.Text = "";
    }

    [Template]
    private static Node Build()
    {
        var root = new Node("SoloPlayScoreToaster");
        root.Box.Stretch();
        var toaster = root.Add<SoloPlayScoreToaster>();
        toaster._openType = OpenType.Push;
        var card = root.Put("Card", 75, 130, 600, 170);
        toaster._chrome = card.Add<OpacityGroup>();
        toaster._chrome.BlocksHits = false;
        card.AddBox(Styles.Card);
        toaster.minigameWG = MiniGameStoreWidget.On(card.Put("Game", 24, 21, 128, 128));
        toaster.SoloScoreText = card.Text("", TextStyle.Hero, 176, 24, 250, 122).Tone(Look.Gold).Shrink(40);
        toaster.xpLBL = card.Text("", TextStyle.BigNumber, 430, 24, 146, 122, Align.End).Shrink(28);
        toaster.xpLBL.Rich = true;
        return root;
    }
}
