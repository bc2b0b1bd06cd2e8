/*
 * Introduces the tournaments at exactly the level that unlocks them, unless the start button of
 * their landing page has been counted already. OnFrame looks for the card until it is found, and
 * _card then marks the step as done until Reset.
 */
namespace Velmora;

/// <summary>The tournaments are open: their card comes to the middle.</summary>
public sealed class FTUE_Tournaments : GuidedStep
{
    [Inject] private readonly Config _config = null!;

    private ActivityCarouselWidget _carousel = null!;
    private Node? _card;

    public FTUE_Tournaments() => overlayType = OverlayTypes.FTUE_Tournaments;

    public override bool shouldShow => base.shouldShow && _localUser.iq == _config.iqToUnlockTournaments
        && VelmoraPrefs.Store.GetInt("LandingPage - Tournaments") < 1;

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += HidePanel;
    }

    protected override void OnFrame()
    {
        // BringToMiddle comes last, so the carousel moves only when the page is free; a null
        // result means another try next frame.
        if (_card != null || !IsFree || _carousel.BringToMiddle<TournamentCarouselCard>() is not { } card) return;
        _card = card.Node;
        Say("Tournaments are open!", "Play for the first place.", other: "Later");
        PointAt(_card, -60, -120);
    }

    protected override void Reset()
    {
        base.Reset();
        _card = null;
    }

    public static void On(Node page, ActivityCarouselWidget carousel) => On<FTUE_Tournaments>(page)._carousel = carousel;
}
