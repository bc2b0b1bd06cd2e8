/*
 * Shows the outcome of a league week and pays out its reward. Init fills the popup and at once
 * starts Report, which marks the week as viewed and keeps the server's answer in the _granted
 * task. The cards are laid out meanwhile, and only Claim waits for that task, so a slow request
 * never delays the popup itself. Init must run before each showing because it resets _claimed,
 * _reward and _granted, which Claim depends on. Award is shared with the chest popup, so both pick
 * the currency by the same rule.
 */
using System.Globalization;

namespace Velmora;

/// <summary>The result of a finished week: the new division after a promotion, and the reward for the rank.</summary>
[Screen("Leagues")]
public sealed class LeaguesResultRewardPopup : Popup
{
    private const float CloseAfter = 1.25f;

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    private Node _divisionGroup = null!,
        _xpCard = null!,
        _rewardCard = null!,
        _minigameCard = null!;
    private LeagueLampWidget _previousLeagueLamp = null!,
        _currentLeagueLampWidget = null!,
        _futureLeagueLampWidget = null!;
    private Label _title = null!,
        _divisionLabel = null!,
        _xpLabel = null!,
        _amountLabel = null!;
    private SpritePicture _rewardPicture = null!;
    private MiniGameWidget _minigameWidget = null!;
    private Avatar _playerWidget = null!;
    private RaisedButton _claimButton = null!;
    private Node? _confetti;
    private Leagues.LeagueReward? _reward;
    /// <summary>
    /// Starts as a finished task with false, so awaiting it before Init neither hangs nor pays
    /// anything.
    /// </summary>
    private Task<bool> _granted = Task.FromResult(false);
    private bool _claimed;

    protected override void OnStart()
    {
        base.OnStart();
        _claimButton.Clicked += Claim;
    }

    protected override void OnShow()
    {
        base.OnShow();
        _currencyBar.Value.RequestDisplayCurrencyBar(Node, false);
    }

    protected override void OnHide()
    {
        base.OnHide();
        _confetti?.Destroy();
        // Claim returns early when the popup goes away during its wait and then leaves the button
        // busy, so the state is cleared here for the next showing.
        _claimButton.Busy = false;
    }

    public void Init(LeaguesResultPanel.LeagueResultData resultData)
    {
        _claimed = false;
        _reward = resultData.reward;
        // Not awaited here. Report runs up to its first await, so the local flags are already set
        // when the next line executes.
        _granted = Report(resultData.history, _reward);
        _playerWidget.Show(_localUser);
        // Only a change of exactly 1 counts as a promotion. Any other value gives the plain "week
        // is over" version without lamps and XP card.
        var promoted = resultData.history.divisionChange == 1;
        _divisionGroup.On = _xpCard.On = promoted;
        if (promoted)
            ShowPromotion();
        else
            (_minigameCard.On, _divisionLabel.Text) = (false, "Your reward");
        _title.Text = promoted ? "You've been promoted to the" : "The week is over";
        ShowReward();
        // Init can run again while the confetti of the previous result still exists, so that is
        // removed before new confetti is thrown.
        _confetti?.Destroy();
        _confetti = Confetti.Throw(Node, 60);
        _soundManager.PlayOneShot(promoted ? "weekWon" : "reward");
    }

    /// <summary>Marks the week as seen at once. If the request fails, it is shown again later.</summary>
    private async Task<bool> Report(Leagues.LeagueHistory week, Leagues.LeagueReward? reward)
    {
        week.viewed = 1;
        if (reward != null)
            reward.claimed = 1;
        // The second argument tells the server whether a reward is claimed together with the week.
        // It is false when the week had none.
        if (await _leagues.UpdateLeaguesStatus(week.week, reward != null))
            return true;
        week.viewed = 0;
        if (reward != null)
            reward.claimed = 0;
        return false;
    }

    private void ShowPromotion()
    {
        // Without local league data the player is treated as being in division 0, the lowest
        // index.
        var now = _leagues.LocalLeagueData?.division ?? 0;
        var count = _leagues.DivisionInfoList.Count();
        // The index is clamped to 0 so that the lookup stays in range in the first division. The
        // lamp is then hidden, since there is nothing below.
        _previousLeagueLamp.division = _leagues.getLeagueDivisionInfo(Math.Max(0, now - 1));
        _previousLeagueLamp.Node.On = now > 0;
        _currentLeagueLampWidget.division = _leagues.getLeagueDivisionInfo(now);
        _futureLeagueLampWidget.division = _leagues.getLeagueDivisionInfo(Math.Min(count - 1, now + 1));
        _futureLeagueLampWidget.Node.On = now + 1 < count - 1;
        var division = _currentLeagueLampWidget.division;
        _divisionLabel.Text = division?.name ?? "";
        // The bonus is a fraction: 0.125 becomes "12.5%" and 0.2 becomes "20%", with the decimal
        // separator of the player's culture. A missing perk gives "0%".
        _xpLabel.Text = ((division?.perk?.xpBonus ?? 0) * 100).ToString("0.##", CultureInfo.CurrentCulture) + "%";
        var lamp = _currentLeagueLampWidget.Node;
        // A scaling still running from an earlier call would compete with the new one for the same
        // lamp.
        Tweens.Kill(lamp);
        lamp.ScaleTo(1, animDuration).From(new(0.4f)).Ease(Ease.OutBack);
        Unlock(division?.perk?.minigame);
    }

    private async void Unlock(string? game)
    {
        // This must stay before the first await. ShowReward runs right after and counts the
        // visible cards, so a later change would leave the layout wrong.
        _minigameCard.On = game != null && _miniGameManager.IsLocked(game);
        if (!_minigameCard.On)
            return;
        _minigameWidget.MiniGameKey = game;
        var reply = await _service.AskWithRetry(new LogEventRequest_UnlockMinigame().Set_minigame(game!));
        // A missing reply and a reply with errors both end here. The failure is only logged, and
        // the card stays visible.
        if (reply is not { HasErrors: false })
            Log.Error("Failed to Unlock League Minigame: " + (reply?.Errors?.JSON ?? "no answer"));
    }

    private void ShowReward()
    {
        // A reward without a tier counts as no reward: the card is hidden and the button merely
        // closes the popup.
        _rewardCard.On = _reward?.tier != null;
        _claimButton.Text = _rewardCard.On ? "Claim" : "Keep playing";
        if (_reward?.tier is { } tier)
        {
            // Coins win when there is at least one, otherwise gems are shown. Award uses the same
            // test, so the picture matches the currency that is animated.
            var coins = tier.coinReward >= 1;
            _rewardPicture.Key = coins ? "icons/coin-7" : "icons/gem-7";
            _amountLabel.Text = $"+ {(coins ? tier.coinReward : tier.gemReward)}";
        }
        // Place the visible cards side by side, centred.
        var cards = new[] { _xpCard, _rewardCard, _minigameCard }.Where(card => card.On).ToArray();
        // Three cards need the narrow width. With two, 2 * 268 + 14 = 550 of the 554 units are
        // used, so they start at 2 and 284. A single card starts at 143.
        var width = cards.Length == 3 ? 178f : 268;
        var left = (554 - cards.Length * width - (cards.Length - 1) * 14) / 2;
        for (var i = 0; i < cards.Length; i++)
            cards[i].At(left + i * (width + 14), 0, width, 300);
    }

    /// <summary>Animates the reward from its card to the balance.</summary>
    internal static AnimateCurrencySignal Award(Leagues.RewardTier tier, Node from) =>
        tier.coinReward >= 1
            ? new(Wallet.CurrencyType.Coins, tier.coinReward, from, true)
            : new(Wallet.CurrencyType.Gems, tier.gemReward, from, true);

    // Claims the reward. Nothing is credited until the server has granted it.
    private async void Claim()
    {
        if (_claimed)
            return;
        // Set before any await, so a second click during the wait cannot fire the reward twice.
        _claimed = true;
        if (_reward?.tier is not { } tier)
        {
            Close();
            return;
        }
        _claimButton.Busy = true;
        var granted = await _granted;
        // The popup may have been closed or destroyed during the wait, so its nodes must not be
        // touched any more.
        if (!this.Exists() || !Node.OnInTree)
            return;
        _claimButton.Busy = false;
        // Report has already put the flags back to 0 by now, so closing without an animation is
        // enough.
        if (!granted)
        {
            Close();
            return;
        }
        _signalBus.Fire(Award(tier, _rewardPicture.Node));
        // The delay leaves time for the reward to fly to the balance before its source node
        // disappears.
        App.Timers.After(CloseAfter, () => Close()).In(UntilHidden);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LeaguesResultRewardPopup>(850, out var card, Look.Gold);
        card.Box.Place = new(0, -250);
        var lamps = popup._divisionGroup = card.Put("Lamps", 0, 0, 650, 10);
        popup._previousLeagueLamp = LeagueLampWidget.On(lamps.Put("Previous", 33, -80, 150, 150));
        popup._futureLeagueLampWidget = LeagueLampWidget.On(lamps.Put("Next", 467, -80, 150, 150));
        // Added last so that it is drawn over its neighbours: it spans 135 to 515, while the
        // others end at 183 and begin at 467.
        popup._currentLeagueLampWidget = LeagueLampWidget.On(lamps.Put("Current", 135, -330, 380, 380));
        popup._currentLeagueLampWidget.Shine();
        popup._playerWidget = Avatar.On(card.Put("Face", 268, 36, 114, 114), "avatars/default-player");
        popup._title = card.Text("", TextStyle.Body.At(28), 30, 162, 590, 42, Align.Middle).Tone(Look.Mist);
        popup._divisionLabel = card.Text("", TextStyle.Hero.At(112), 30, 208, 590, 124, Align.Middle).Shrink(50).OneLine();
        // The width of 554 is repeated in the centring formula of ShowReward, so change both
        // together.
        var rewards = card.Put("Rewards", 48, 364, 554, 300);
        (popup._xpCard, _, popup._xpLabel) = Reward(rewards, "icons/xp-1");
        (popup._rewardCard, popup._rewardPicture, popup._amountLabel) = Reward(rewards, "icons/coin-7");
        popup._minigameCard = rewards.AddRow("Game", 0, 0, 178, 300);
        popup._minigameWidget = MiniGameWidget.On<MiniGameWidget>(popup._minigameCard.Put("Tile", 14, 50, 150, 190), 150);
        popup._claimButton = card.AddButton("Claim", ButtonKind.Primary, 48, 706, 554, 96);
        return popup.Node;
    }

    private static (Node, SpritePicture, Label) Reward(Node parent, string picture)
    {
        var card = parent.AddRow("Reward", 0, 0, 268, 300);
        var sprite = new Node("Picture", card).Add<SpritePicture>();
        (sprite.Key, sprite.Hits) = (picture, false);
        (sprite.Node.Box.Size, sprite.Node.Box.Place) = (new(168, 168), new(0, 44));
        var label = new Node("Amount", card).Write("", TextStyle.BigNumber.At(60), Align.Middle).Tone(Look.Gold).OneLine();
        (label.Node.Box.Size, label.Node.Box.Place) = (new(250, 70), new(0, -96));
        return (card, sprite, label);
    }
}
