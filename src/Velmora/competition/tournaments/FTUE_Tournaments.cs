/*
 * Guides the player to the tournament card on the landing page. OnFrame repeats its checks each
 * frame until the page is free and the card rests in the middle, and then speaks once and points
 * at the card.
 */
namespace Velmora;

/// <summary>Points to the tournaments once they are unlocked, until the player has visited them.</summary>
public sealed class FTUE_Tournaments : GuidedStep
{
    /// <summary>
    /// The stored value 0 means not yet visited. This class only reads it.
    /// </summary>
    private const string Visited = "LandingPage - Tournaments";
    private const float MaxDistance = 3;

    [Inject]
    private readonly Config _config = null!;

    /// <summary>
    /// Set by On right after the step is created. OnFrame uses it without a check, so create the
    /// step only through On.
    /// </summary>
    private TournamentCarouselCard _card = null!;

    public FTUE_Tournaments() => overlayType = OverlayTypes.FTUE_Tournaments;

    public override bool shouldShow =>
        base.shouldShow && _localUser.iq == _config.iqToUnlockTournaments && VelmoraPrefs.Store.GetInt(Visited) == 0 && !WasPutOff;

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += PutOff;
    }

    // Celebrations go first. Without duels the cards are hidden.
    protected override void OnFrame()
    {
        if (HasSpoken || !IsFree || _card.Node.FindParent<OpacityGroup>() is { Alpha: < 1 })
            return;
        if (!_card.IsNearestPanel)
            _card.BringToMiddle();
        // Waits until the card is within 3 units of the middle, since the pointer would otherwise
        // be aimed at a card that is still moving.
        if (MathF.Abs(Node.ToLocal(_card.Node.WorldPosition).X) > MaxDistance)
            return;
        Say("Tournaments are open!", "The best total wins.", other: "Later");
        PointAt(_card.Node, 0, -135);
    }

    public static void On(Node page, TournamentCarouselCard card) => On<FTUE_Tournaments>(page)._card = card;
}
