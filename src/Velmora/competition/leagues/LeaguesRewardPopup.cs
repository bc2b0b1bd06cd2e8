/*
 * Shows what a chest contains and, if it can be claimed, plays the payout and then closes. Init
 * starts a timer that calls Claim, the button calls the same method earlier, and _canClaim lets
 * only the first of them through. The popup sends no request itself: the caller learns of the
 * claim through the callback, which runs after the animation's delay.
 */
namespace Velmora;

/// <summary>The content of a chest. A reward that can be claimed flies to the balance automatically.</summary>
[Screen("Leagues")]
public sealed class LeaguesRewardPopup : Popup
{
    private const float ClaimAfter = 1.6f,
        CloseAfter = 3,
        Height = 590;

    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    private LeaguesRewardWidget _leaguesRewardWidget = null!;
    private RaisedButton _claimButton = null!;
    private Leagues.RewardTier? _reward;
    private bool _canClaim;
    private Action? _claimedCallback;

    protected override void OnStart()
    {
        base.OnStart();
        _claimButton.Clicked += Claim;
    }

    public void Init(Leagues.RewardTier reward, bool canClaim, Action? claimedCallback)
    {
        (_reward, _canClaim, _claimedCallback) = (reward, canClaim, claimedCallback);
        _leaguesRewardWidget.Reward = reward;
        _claimButton.Node.On = canClaim;
        // Without the button the frame is 80 units shorter, 510 instead of 590.
        _chrome.Node.Box.Size = new(_chrome.Node.Box.Size.X, canClaim ? Height : Height - 80);
        // A claimable chest offers no dismiss button, since closing early would skip the payout
        // and the callback.
        _dismissButton!.Node.On = !canClaim;
        if (canClaim)
            App.Timers.After(ClaimAfter, Claim).In(UntilHidden);
    }

    private void Claim()
    {
        if (!_canClaim || _reward == null)
            return;
        // Cleared before the signal is fired, because the timer from Init still calls Claim after
        // a click on the button.
        _canClaim = false;
        _signalBus.Fire(LeaguesResultRewardPopup.Award(_reward, _leaguesRewardWidget.Node));
        App.Timers.After(
                CloseAfter,
                () =>
                {
                    _claimedCallback?.Invoke();
                    Close();
                }
            )
            .In(UntilHidden);
    }

    protected override void OnShow()
    {
        base.OnShow();
        _currencyBar.Value.RequestDisplayCurrencyBar(Node, false);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LeaguesRewardPopup>(Height, out var card);
        popup._leaguesRewardWidget = LeaguesRewardWidget.On(card.Put("Reward", 40, 50, 570, 400));
        popup._claimButton = card.AddButton("Claim", ButtonKind.Primary, 48, 470, 554, 88);
        // Hidden until Init knows whether the reward can be claimed.
        popup._claimButton.Node.On = false;
        popup.AddClose();
        return popup.Node;
    }
}
