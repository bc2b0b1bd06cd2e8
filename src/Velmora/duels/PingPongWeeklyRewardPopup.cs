/*
 * Shows the reward of the first completed week that PingPongManager lists, and claims it from the
 * server. Both buttons go through Claim, and their own follow-up runs only after a grant: Give at
 * once, or a video whose end calls Give. Give starts the flight of the reward and then closes the
 * popup. _weekSummary, set in OnShow, is the week that is shown, claimed and given, so OnShow must
 * have found a week before a button can do anything useful.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The reward of a finished week of duels. The player can double it by watching a video.</summary>
[Screen("PVP")]
public sealed class PingPongWeeklyRewardPopup : Popup
{
    private const float CloseAfter = 2;
    private const string Placement = "pingPong_doubleWeeklyReward";

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private PlayerDisplayWidget _playerWidget = null!;
    private Label _messageText = null!,
        _xpText = null!,
        _coinsText = null!;
    private RaisedButton _claimButton = null!,
        _doubleButton = null!;
    private Node? _confetti;
    private PingPongWeekSummary _weekSummary = new();
    /// <summary>
    /// True from a click until the server refuses the claim. After a grant it stays true, so
    /// neither button can claim again until the next OnShow.
    /// </summary>
    private bool _wasClicked;

    protected override void OnStart()
    {
        base.OnStart();
        // Both buttons claim first and differ only in what follows a grant, so the video starts
        // when the week is already claimed.
        _claimButton.Clicked += () => Claim(_claimButton, () => Give(false));
        _doubleButton.Clicked += () => Claim(_doubleButton, WatchVideo);
    }

    protected override void OnShow()
    {
        base.OnShow();
        // Clears the lock of an earlier showing and hides the close button, which comes back only
        // after a refused claim.
        _wasClicked = _dismissButton!.Node.On = false;
        // Matches only a list with at least one week. Without one the popup closes before any text
        // is filled.
        if (_pingPongManager.CompletedWeeks is not [var week, ..])
        {
            Log.Error("No Completed Ping Pong Weeks! Closing PingPongWeeklyRewardPopup");
            Close();
            return;
        }
        _weekSummary = week;
        var count = week.relationshipCount;
        _messageText.Text = $"You've played <b>{count} match{(count < 2 ? "" : "es")}</b> this\nweek and earned...";
        ShowReward(false);
        _playerWidget.RepresentedPlayer = _localUser;
        _playerWidget.Node.Get<Avatar>()!.Level = _localUser.iq;
        _confetti = Confetti.Throw(Node);
        _soundManager.PlayOneShot("reward");
    }

    protected override void OnHide()
    {
        base.OnHide();
        // May be null, because OnShow can close the popup before it throws any.
        _confetti?.Destroy();
        _claimButton.Busy = _doubleButton.Busy = false;
    }

    private void ShowReward(bool doubled)
    {
        // With 1250 coins, doubled gives 2500, which N0 writes with a group separator and no
        // decimals.
        var times = doubled ? 2 : 1;
        _coinsText.Text = $"{_weekSummary.reward.coins * times:N0}{Wallet.Coins.TextSprite}";
        _xpText.Text = $"{_weekSummary.reward.xp * times:N0}{Wallet.Xp.TextSprite}";
    }

    /// <summary>Claims the reward. It is credited only when the server grants it; after a refusal the player can try again.</summary>
    private async void Claim(RaisedButton button, Action granted)
    {
        if (_wasClicked)
            return;
        // Set before the await, so that a click on the other button is ignored while the request
        // runs.
        _wasClicked = button.Busy = true;
        _dismissButton!.Node.On = false;
        var claimed = await _pingPongManager.ClaimWeeklyReward(
            _weekSummary,
            why => _signalBus.TellWhyNot(why, "Reward Claim Failed", safe: Refusals.RewardIsSafe)
        );
        button.Busy = false;
        if (claimed)
        {
            // Leaves with _wasClicked still true and the close button still hidden; closing is now
            // up to Give.
            granted();
            return;
        }
        _wasClicked = false;
        // The reward can still be claimed on the home screen.
        _dismissButton!.Node.On = true;
    }

    /// <summary>
    /// The claim has been granted by now, so the callback gives the reward in either case: doubled
    /// for a result above 0, otherwise once.
    /// </summary>
    private void WatchVideo() =>
        _signalBus.Fire(
            new RewardedVideoSignal
            {
                from = "DoublePingPongWeeklyReward",
                placement = Placement,
                adClosedCallback = reward => Give(reward > 0),
            }
        );

    private void Give(bool doubled)
    {
        if (doubled)
        {
            ShowReward(true);
            foreach (var text in new[] { _coinsText, _xpText })
                text.Node.PunchScale(0.3f, 0.5f, 2, 0.5f);
        }
        // The same factor as in ShowReward, so the amount that flies matches the labels.
        var reward = _weekSummary.reward.Times(doubled ? 2 : 1);
        Frames.Next(() => reward.Fly(_signalBus, _coinsText.Node));
        CallLater(() => Close(), CloseAfter);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<PingPongWeeklyRewardPopup>(876, out var card, Look.Gold);
        card.Box.Place += new System.Numerics.Vector2(0, -80);
        popup._playerWidget = PlayerDisplayWidget.On(card.Put("Player", 205, -150, 240, 240));
        popup._messageText = card.Text("", TextStyle.Body.At(32), 40, 118, 570, 100, Align.Middle);
        // OnShow writes bold tags into this text.
        popup._messageText.Rich = true;
        var sign = card.Put("Sign", 48, 246, 554, 330);
        ScoreSign.On(sign);
        popup._coinsText = Amount(sign, 46);
        popup._xpText = Amount(sign, 158);
        popup._doubleButton = card.AddButton("Double it", ButtonKind.Primary, 48, 620, 554, 96, MaterialIconKind.PlayBox);
        popup._claimButton = card.AddButton("Claim", ButtonKind.Secondary, 48, 740, 554, 88);
        popup.AddClose();
        return popup.Node;
    }

    /// <summary>
    /// Coins and XP share this layout. Each is 112 high, so the rows at 46 and 158 touch without
    /// overlapping (46 + 112 = 158).
    /// </summary>
    private static Label Amount(Node sign, float y)
    {
        var amount = sign.Text("", TextStyle.Board.At(94), 40, y, 474, 112, Align.Middle).Tone(Look.Gold).Shrink(40).OneLine();
        amount.Rich = true;
        return amount;
    }
}
