/*
 * Lets the player trade a rewarded video for ad-free time. The button runs Watch, which reports
 * the press and fires a signal with Watched as its callback. Watched checks the reward, makes sure
 * that some ad-free time is set, announces the change and closes the popup.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Offers to hide advertisements for a while after watching a video.</summary>
[Screen("Popups")]
public sealed class HideAdsPopup : Popup
{
    private const string HomePage = "HomePage";

    // In milliseconds. Used until the server sends the actual time.
    private const long FirstPeriod = 60_000;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    private RaisedButton _watchButton = null!;

    /// <summary>Where the popup was opened, for analytics.</summary>
    public string PopupSource { get; set; } = HomePage;

    protected override void OnCreate()
    {
        base.OnCreate();
        _watchButton.Text = $"No Ads For {_localUser.AdHideRewardedTimeMinutes} Mins";
    }

    protected override void OnStart()
    {
        base.OnStart();
        _watchButton.Clicked += Watch;
    }

    public override void OnClose()
    {
        base.OnClose();
        // Back to the default, so that a later opening without a source does not report the
        // previous one.
        PopupSource = HomePage;
    }

    private void Watch()
    {
        // Sent on the press, so it also counts videos that are then not watched to the end.
        _analytics.SendQuickReactionForceEvent("HideAdsRV", PopupSource);
        _signalBus.Fire(
            new RewardedVideoSignal
            {
                from = "watch_ad_for_ad_hide_popup",
                placement = "ad_hide",
                adClosedCallback = Watched,
            }
        );
    }

    private void Watched(int reward)
    {
        // Without a reward the popup stays open, and the player can try again.
        if (reward <= 0)
            return;
        // Applies only when the time has run out, so a period that is still running is not cut to
        // one minute.
        if (_localUser.AdHideExpiryRemainsMs < 0)
            _localUser.SetAdHideExpiryFromNow(FirstPeriod);
        _localUser.FireUpdate();
        // Comes after the expiry is set, because closing runs HideAdsButton.CheckState, which
        // reads the remaining time. The first 60,000 ms appear there as "<1".
        Close();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<HideAdsPopup>(610, out var card, Look.Gold);
        popup._openType = OpenType.Push;
        popup.AddClose(beside: true);
        card.Sprite("critters/owl", 235, 96, 180, 180);
        card.Text("A quiet while?", TextStyle.Title, 40, 294, 570, 70, Align.Middle).Shrink(36);
        card.Text("Watch a short video now, and none comes between your rounds.", TextStyle.Body, 60, 368, 530, 76, Align.Middle)
            .Tone(Look.Mist);
        popup._watchButton = card.AddButton("No Ads", ButtonKind.Primary, 48, 474, 554, 88, MaterialIconKind.PlayBox);
        return popup.Node;
    }
}
