/*
 * Runs the daily reward calendar from loading to claiming. OnShow requests the entries and Init
 * spreads them over the tiles. A button then leads through OnClaimReward and ProcessReward, with a
 * video in between if chosen, to ClaimReward, and a granted claim is animated before the popup
 * closes. _collected picks the tile to claim and _processingClaim blocks a second claim meanwhile.
 * Whatever must wait for the home screen is left in _atHome, which OnCloseComplete runs.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The weekly calendar of daily rewards. One day can be claimed; a video doubles it.</summary>
[Screen("Popups")]
public sealed class DailyRewardsPopup : ConditionalPopup
{
    private const float ItemTime = 1.5f,
        ShrinkTime = 1,
        CloseAfter = 2.25f;

    [Inject]
    private readonly LoginRewardManager _loginRewardManager = null!;

    [Inject]
    private readonly AdManager _adManager = null!;

    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly DecorationsManager _decorations = null!;

    /// <summary>
    /// In calendar order, with the wide last day at the end. Init pairs them with the entries by
    /// position.
    /// </summary>
    private readonly List<DailyRewardWidget> _fixedWeeklyWidgets = [];
    private RaisedButton _watchAdButton = null!,
        _claimWithoutAdButton = null!;
    private Node? _confetti;
    private CurrencyBar.DisplayRequest? _currencyBarDisplayRequest;
    /// <summary>
    /// The number of claimed days is also the index of the next tile: with two claimed, index 2 is
    /// the third day.
    /// </summary>
    private int _collected;
    private bool _processingClaim,
        _failed;

    // Runs after the popup has returned to the home screen. A message shown earlier would be closed on the way.
    private Action? _atHome;

    public DailyRewardsPopup() => overlayType = OverlayTypes.DailyBonusCalendar_panel;

    /// <summary>
    /// _failed stays set until a later claim succeeds, which keeps the popup from opening by itself
    /// until then.
    /// </summary>
    public override bool shouldShow =>
        base.shouldShow
        // Without a connection it would fail and reopen again and again. The home screen still offers it.
        && !_failed
        && _adManager.isRewardedVideoAvailable
        && _localUser.iq >= _config.iqToUnlockDailyRewards
        && _loginRewardManager.PendingLoginReward;

    public DailyRewardWidget? NextWidgetThatWouldBeCollected => _fixedWeeklyWidgets.ElementAtOrDefault(_collected);

    protected override void OnStart()
    {
        base.OnStart();
        _watchAdButton.Clicked += () => OnClaimReward(true);
        _claimWithoutAdButton.Clicked += () => OnClaimReward(false);
    }

    protected override void OnShow()
    {
        base.OnShow();
        // An earlier claim may have left the buttons locked, for example when the popup was hidden
        // before the reply came.
        Processing = false;
        _loginRewardManager.GetLoginRewardDetails(LoginRewardManager.Weekly, Init);
        _currencyBarDisplayRequest = _currencyBar.Value.RequestDisplayCurrencyBar(Node, false);
        _confetti = Confetti.Throw(Node, 70);
        _soundManager.PlayOneShot("chest");
    }

    protected override void OnHide()
    {
        base.OnHide();
        _confetti?.Destroy();
        _currencyBar.Value.RemoveRequest(_currencyBarDisplayRequest);
    }

    private bool Processing
    {
        set
        {
            _processingClaim = value;
            _watchAdButton.Interactable = _claimWithoutAdButton.Interactable = !value;
        }
    }

    public void Init(List<LoginRewardManager.LoginRewardEntry>? entries)
    {
        // Without entries the tiles stay as they are, and a claim finds no open day unless an
        // earlier load left one.
        if (entries == null)
            return;
        // The last day is not counted, so the index goes no higher than the last tile. With seven
        // entries, both six and seven claimed days give 6.
        _collected = entries.SkipLast(1).Count(day => day.state == LoginRewardManager.LoginRewardEntryState.claimed);
        foreach (var (tile, day) in _fixedWeeklyWidgets.Zip(entries))
            tile.Init(day);
        // The open day is larger than its place.
        NextWidgetThatWouldBeCollected?.ComeToFront();
    }

    public void OnClaimReward(bool withVideo)
    {
        if (_processingClaim)
            return;
        Processing = true;
        ProcessReward(withVideo);
    }

    public void ProcessReward(bool withVideo)
    {
        // With no tile, no entry yet or a day that cannot be claimed, there is nothing to grant
        // and the popup just closes.
        if (NextWidgetThatWouldBeCollected is not { RewardEntry.canClaim: true } tile)
            Close();
        else if (withVideo)
            WatchVideo(tile);
        else
            ClaimReward(false, tile);
    }

    /// <summary>
    /// The callback's number has three outcomes: below 0 unlocks the buttons, 0 claims the plain
    /// reward, and above 0 claims it doubled.
    /// </summary>
    private void WatchVideo(DailyRewardWidget tile) =>
        _loginRewardManager.ShowLoginRewardBonusAd(
            LoginRewardManager.Weekly,
            watched =>
            {
                // The server did not reply. The player can try again, or claim the day without a video.
                if (watched < 0)
                    Processing = false;
                else
                    ClaimReward(watched > 0, tile);
            }
        );

    // Claims the reward. It is animated only after the server has granted it.
    private void ClaimReward(bool withVideo, DailyRewardWidget tile)
    {
        var day = tile.RewardEntry!;
        var button = withVideo ? _watchAdButton : _claimWithoutAdButton;
        button.Busy = true;
        // Filled by the error callback at the end of the call. The message reads it only when
        // _atHome runs, after the popup has closed.
        Error? why = null;
        _loginRewardManager.ClaimLoginReward(
            LoginRewardManager.Weekly,
            day,
            withVideo,
            (granted, _) =>
            {
                // The reply can come after the popup is destroyed or hidden. A destroyed one is
                // left alone; a hidden one still records the result and frees its button, but
                // skips the animation.
                if (!this.Exists())
                    return;
                _failed = !granted;
                button.Busy = false;
                // OnShow may have unlocked the buttons during the wait, so they are locked again
                // for the animation.
                Processing = true;
                if (!Node.OnInTree)
                    return;
                if (!granted)
                {
                    Log.Error("Failed to claim login reward");
                    _atHome = () =>
                        _signalBus.TellWhyNot(
                            why,
                            "Your reward could not be claimed.\nPlease try again later.",
                            safe: Refusals.RewardIsSafe
                        );
                    Close();
                    return;
                }
                _collected++;
                // The extra reward is merged into the day's own, so both fly together and a video
                // doubles both. It is then cleared so that it does not count twice.
                var reward = day.reward ?? new();
                reward.CombineRewards(day.vipReward);
                day.vipReward?.ClearRewards();
                Run(AnimateReward(tile, reward, withVideo));
            },
            reason => why = reason
        );
    }

    private IEnumerator<Wait> AnimateReward(DailyRewardWidget tile, RewardConfig reward, bool doubleRewards)
    {
        Cover(tile, true);
        _soundManager.PlayOneShot("reward");
        // After a video, 50 coins fly as 100. KeepItems is called on the reward itself, not on the
        // result of Times.
        reward.Times(doubleRewards ? 2 : 1).Fly(_signalBus, tile.Node);
        reward.KeepItems(_localUser);
        // A game or a decoration is handed over by shrinking the whole tile. The wait of 1.5
        // seconds outlasts the shrinking, which takes 1.
        if (!string.IsNullOrEmpty(reward.minigame) || !string.IsNullOrEmpty(reward.decoration))
        {
            tile.ComeToFront();
            tile.Node.ScaleTo(0, ShrinkTime).Ease(Ease.InBack);
            yield return Wait.Seconds(ItemTime);
        }
        if (tile.RewardEntry!.needsTutorial)
            _signalBus.Fire(new CurrencyToolTipSignal { CurrencyType = FirstOf(reward) });
        Cover(tile, false);
        // Besides redrawing the day, Init brings a shrunken tile back to full size.
        tile.Init(tile.RewardEntry);
        yield return Wait.Seconds(CloseAfter);
        // Sets the field and not the property, so the buttons stay disabled while the popup
        // closes.
        _processingClaim = false;
        _atHome = () => OfferToWear(reward.decoration);
        Close();
    }

    /// <summary>
    /// Does nothing if the reward held no known decoration, so it can be queued after every claim.
    /// </summary>
    private void OfferToWear(string? key)
    {
        if (_decorations.GetDecoration(key) is not { } look)
            return;
        _signalBus.Fire(
            new ConfirmationPopupSignal(
                look.name,
                "Your new look! How does it suit you?",
                "Try it on",
                "Later",
                () => _displayManager.PushGeneric<DecorationEditorPanel>(completion: editor => editor?.OnDecorationClicked(look))
            )
        );
    }

    private void Cover(DailyRewardWidget except, bool animating)
    {
        foreach (var tile in _fixedWeeklyWidgets.Where(tile => tile != except))
            tile.ToggleUIDuringClaimAnimation(animating);
    }

    /// <summary>
    /// The first match wins: 10 coins and 2 gems give Coins. A reward with none of the three, such
    /// as XP alone, gives ERROR.
    /// </summary>
    private static Wallet.CurrencyType FirstOf(RewardConfig reward) =>
        reward switch
        {
            { coins: >= 1 } => Wallet.CurrencyType.Coins,
            { gems: >= 1 } => Wallet.CurrencyType.Gems,
            { replays: >= 1 } => Wallet.CurrencyType.ReplayToken,
            _ => Wallet.CurrencyType.ERROR,
        };

    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        // Deactivate the popup first, because the home screen may open it again at once.
        Node.On = false;
        _displayManager.GoHome();
        (_displayManager.CurrentPanel as AppPanel)?.PresentOverlaysAndPopups();
        // The action is taken out before it runs, so it runs once and cannot wipe out one that is
        // set meanwhile.
        var atHome = _atHome;
        _atHome = null;
        atHome?.Invoke();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<DailyRewardsPopup>(1124, out var card, Look.Gold);
        card.Box.Place = new(0, -130);
        var light = popup.Node.Put("Light", -25, -140, 800, 800);
        var lamp = light.Add<Lamp>();
        (lamp.Tone, lamp.Strength) = ("#FFD9A0", 0.2f);
        light.Index = 1;
        card.Sprite("icons/chest-gold", 200, -190, 250, 250);
        card.Text("Daily rewards", TextStyle.Title.At(64), 40, 90, 570, 70, Align.Middle);
        var week = card.Put("Week", 32, 182, 586, 652);
        // Three columns and two rows: tile 4 is in column 1 of row 1, at 201, 218. The wide day
        // follows below at 440.
        for (var i = 0; i < 6; i++)
            popup._fixedWeeklyWidgets.Add(DailyRewardWidget.On(week.Put("Day", i % 3 * 201, i / 3 * 218, 184, 204)));
        popup._fixedWeeklyWidgets.Add(DailyRewardWidget.OnLast(week.Put("Day", 0, 440, 586, 212)));
        popup._watchAdButton = card.AddButton("Double it", ButtonKind.Primary, 32, 868, 586, 96, MaterialIconKind.PlayBox);
        popup._claimWithoutAdButton = card.AddButton("Claim", ButtonKind.Secondary, 32, 988, 586, 88);
        return popup.Node;
    }
}
