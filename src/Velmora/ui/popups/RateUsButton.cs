namespace Velmora;

/// <summary>Opens the page where players rate the app. After a tap, the player is never asked for a rating again.</summary>
public sealed class RateUsButton : Component
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly ILinks _links = null!;

    protected override void OnCreate() =>
        Node.Get<ClickReaction>()!.Clicked += () =>
        {
            VelmoraPrefs.Store.Set("ACH_RateOurApp", 1);
            VelmoraPrefs.Store.Set(RateUsPopup.PLAYER_PREF_KEY, RateUsPopup.Never);
            _signalBus.Fire<AchievementUpdateSignal>();
            _links.Open(HardConfig.Current.storePage, _signalBus, "Please rate us at");
        };
}
