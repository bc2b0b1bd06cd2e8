using Material.Icons;

namespace Velmora;

/// <summary>Asks for a rating after a success, at most three times and with days between.</summary>
[Screen("Popups")]
public sealed class RateUsPopup : ConditionalPopup
{
    public const string PLAYER_PREF_KEY = "Next_RateUs_ask_time";

    /// <summary>Value of <see cref="NextAskTime"/> after which the player is not asked again.</summary>
    public const int Never = -1;

    private const int MaxTimes = 3,
        NotBefore = 90000;

    // Two days in seconds, plus one: the last digit counts the questions.
    private const int TwoDaysAndOne = 2 * 86400 + 1;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IService _service = null!;

    private Node _stars = null!;

    public RateUsPopup() => overlayType = OverlayTypes.Popup_RateUs;

    /// <summary>Server time in seconds when to ask again. The last digit counts how often the player was asked.</summary>
    public int NextAskTime => VelmoraPrefs.Store.GetInt(PLAYER_PREF_KEY);

    public override bool shouldShow =>
        base.shouldShow
        && HardConfig.Current.HasStore
        && _localUser.promptRateEligible
        && _service.authenticated
        && Due(NextAskTime, Bootstrapper.msFromStart, _config.serverTime);

    internal static bool Due(int nextAskTime, long msFromStart, long serverTime) =>
        nextAskTime != Never && nextAskTime % 10 < MaxTimes && msFromStart > NotBefore && nextAskTime < serverTime / 1000;

    public override OverlayTypes Display(bool visible)
    {
        if (visible)
            VelmoraPrefs.Store.Set(PLAYER_PREF_KEY, NextAskTime % 10 + (int)(_config.serverTime / 10000) * 10 + TwoDaysAndOne);
        return base.Display(visible);
    }

    protected override void OnShow()
    {
        for (var i = 0; i < _stars.Children.Count; i++)
        {
            var star = _stars.Children[i];
            Tweens.Kill(star);
            star.Scale = new(0);
            star.ScaleTo(1, 0.4f).Delay(animDuration + i * 0.08f).Ease(Ease.OutBack);
        }
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<RateUsPopup>(640, out var card);
        popup.AddClose(beside: true);
        card.Sprite("helpers/red-panda-cheering", 215, 32, 220, 275);
        popup._stars = card.Put("Stars", 95, 316, 460, 80);
        for (var i = 0; i < 5; i++)
            popup._stars.Sprite("icons/star", i * 95, 0, 80, 80);
        card.Text("Do you like the fair?", TextStyle.Title.At(46), 40, 404, 570, 60, Align.Middle).Shrink(30);
        var rate = card.AddButton("Rate us", ButtonKind.Primary, 48, 504, 342, 88, MaterialIconKind.Star);
        rate.Node.Add<RateUsButton>();
        rate.Node.Add<ClosePopupButton>();
        card.AddButton("Later", ButtonKind.Secondary, 406, 504, 196, 88).Node.Add<ClosePopupButton>();
        return popup.Node;
    }
}
