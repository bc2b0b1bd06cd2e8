namespace Velmora;

/// <summary>Celebrates a new level: what it gives, and what the next ones will open.</summary>
[Screen("Popups")]
public sealed class LevelUpPopup : ConditionalPopup
{
    private const string LastLevelUp = "LastLevelUp";
    private const float DescriptionTime = 1, CloseAfter = 2, AwardTime = 1.5f;

    [Inject] private readonly ILocalUser _localUser = null!;
    [Inject] private readonly IIQXPManager _iqXpManager = null!;
    [Inject(Optional = true)] private readonly ISoundManager? _soundManager = null;

    private readonly Stack<IQXP> _nextRewardsCache = new();
    private Label _levelLabel = null!,
        _rewardTitleLabel = null!,
        _withIt = null!,
        _rewardDescriptionLabel = null!,
        _nextFeatureTitle = null!,
        _nextFeatureLevel = null!;
    private RewardDisplayWidget _rewardDisplayWidget = null!;
    private SpritePicture _nextFeatureImage = null!;
    private Node _nextFeaturePopup = null!;
    private Slab _claimButton = null!;
    private Action? _onTap;
    private int maxUnlockLevel;

    public LevelUpPopup() => overlayType = OverlayTypes.Popup_LevelUp;

    public RewardConfig Reward { get; private set; } = new();

    public override bool shouldShow => (rootPanel == null || base.shouldShow) && _localUser.newIQ;

    protected override void OnStart()
    {
        base.OnStart();
        _claimButton.Clicked += () => _onTap?.Invoke();
    }

    protected override void OnShow()
    {
        var level = _localUser.iq;
        VelmoraPrefs.Store.Set(LastLevelUp, level);
        if (maxUnlockLevel == 0) CacheNextFeatures(level);
        _levelLabel.Text = $"{level}";
        Reward = _iqXpManager.IQXPForIQ(level - 1).reward ?? new();
        _rewardDisplayWidget.reward = Reward;
        var feature = _rewardDisplayWidget.RewardedFeature ?? FeatureAssets.Of(Reward.feature);
        _rewardTitleLabel.Text = feature != null ? feature.Title + " Unlocked!" : "Your Rewards";
        _rewardDescriptionLabel.Node.On = feature != null;
        _rewardDescriptionLabel.Text = feature?.Description ?? "";
        _withIt.Text = feature != null ? Named(Reward) : "";
        Tweens.Kill(_rewardDescriptionLabel);
        _rewardDescriptionLabel.Color = Look.Mist.WithAlpha(0);
        _rewardDescriptionLabel.FadeTo(1, DescriptionTime).Delay(DescriptionTime);
        _onTap = feature == null && level < maxUnlockLevel ? () => Run(CheckForNextFeature()) : OnClick_Claim;
        _claimButton.Node.On = _claimButton.Interactable = true;
        _claimButton.Text = "Claim";
        _nextFeaturePopup.On = false;
        _rewardDisplayWidget.Node.On = true;
        // Above the dimmed page, behind the card.
        Confetti.Throw(Node, 60).Index = 1;
        App.Timers.After(1, () => _soundManager?.PlayOneShot("levelUp")).In(UntilHidden);
    }

    /// <summary>The currencies that come with a feature; alone they are the reward that shows.</summary>
    private static string Named(RewardConfig reward) => string.Join("   ", new[]
    {
        reward.coins > 0 ? $"+{reward.coins}{Wallet.Coins.TextSprite}" : "",
        reward.gems > 0 ? $"+{reward.gems}{Wallet.Gems.TextSprite}" : "",
    }.Where(part => part.Length > 0));

    // From the last level down, so that the next one to come lies on top.
    private void CacheNextFeatures(int level)
    {
        var table = _iqXpManager.IQXPs ?? [];
        for (var i = table.Length - 1; i >= level - 1; i--)
        {
            if (table[i].reward is { feature: not FeatureUnlock.None })
            {
                _nextRewardsCache.Push(table[i]);
                maxUnlockLevel = Math.Max(maxUnlockLevel, table[i].iq);
            }
        }
    }

    public void OnClick_Claim()
    {
        _onTap = null;
        _claimButton.Node.On = false;
        if (AnimateReward()) App.Timers.After(CloseAfter, () => Close()).In(UntilHidden);
        else Close();
    }

    private bool AnimateReward()
    {
        var from = _rewardDisplayWidget.Node;
        if (Reward.coins > 0) _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Coins, Reward.coins, from, true));
        if (Reward.gems > 0) _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Gems, Reward.gems, from, true));
        return Reward.coins > 0 || Reward.gems > 0;
    }

    public IEnumerator<Wait> CheckForNextFeature()
    {
        _onTap = null;
        _claimButton.Interactable = false;
        AnimateReward();
        yield return Wait.Seconds(AwardTime);
        while (_nextRewardsCache.TryPeek(out var passed) && passed.iq <= _localUser.iq) _nextRewardsCache.Pop();
        if (_nextRewardsCache.TryPeek(out var next) && FeatureAssets.Of(next.reward!.feature) is { } feature)
        {
            _nextFeatureTitle.Text = feature.Title;
            _nextFeatureLevel.Text = $"Level {next.iq}";
            _nextFeatureImage.Key = feature.Pictures[0];
            _rewardDisplayWidget.Node.On = false;
            _rewardTitleLabel.Text = "Coming next";
            _nextFeaturePopup.On = true;
            _nextFeaturePopup.Scale = new(0.5f);
            _nextFeaturePopup.ScaleTo(1, animDuration).Ease(Ease.OutBack);
        }
        _claimButton.Text = "Keep playing";
        _onTap = () => Close();
        yield return Wait.Seconds(1);
        _claimButton.Interactable = true;
    }

    [Template("Injected/Panels/Popups/LevelUpPopup")]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LevelUpPopup>(976, out var card, Look.Gold);
        card.Text("Level up", TextStyle.Title, 40, 92, 570, 66, Align.Middle);
        var sign = card.Put("Sign", 125, 176, 400, 244);
        sign.Add<ScoreSign>();
        popup._levelLabel = sign.Text("", TextStyle.Board.At(150), 40, 32, 320, 172, Align.Middle).Tone(Look.Gold).Shrink(60);
        popup._rewardTitleLabel = card.Text("", TextStyle.Head, 40, 444, 570, 54, Align.Middle).Shrink(28);
        popup._rewardDisplayWidget = RewardDisplayWidget.On(card.Put("Reward", 40, 512, 570, 260));
        popup._rewardDescriptionLabel = card.Text("", TextStyle.Body, 60, 704, 530, 72, Align.Middle);

        popup._withIt = card.Text("", TextStyle.BigNumber, 40, 772, 570, 56, Align.Middle).Tone(Look.Gold);
        popup._withIt.Rich = true;

        var next = popup._nextFeaturePopup = card.Put("Next", 125, 512, 400, 270);
        next.Put("Light", 75, -20, 250, 250).Add<Lamp>().Strength = 0.25f;
        popup._nextFeatureImage = next.Sprite("icons/lock", 125, 20, 150, 150);
        popup._nextFeatureTitle = next.Text("", TextStyle.Head, 0, 176, 400, 48, Align.Middle).Shrink(26);
        popup._nextFeatureLevel = next.Text("", TextStyle.Strong, 0, 226, 400, 36, Align.Middle).Tone(Look.Gold);
        next.On = false;
        new Node("Guide", popup.Node) { On = false }.Add<FTUE_LevelUp>();

        popup._claimButton = card.AddSlab("Claim", SlabKind.Primary, 48, 836, 554, 96);
        return popup.Node;
    }
}
