namespace Velmora;

/// <summary>Points to a game when the player must pick one. Other buttons are hidden until the player touches the screen.</summary>
public sealed class FTUE_PongSelectGame : GuidedStep
{
    private PvpGameSelectorPanel _selector = null!;
    private bool _shown;

    // Number of rounds when it was last shown, so that it appears once for each pick.
    private int _shownAfter;

    public FTUE_PongSelectGame() => overlayType = OverlayTypes.FTUE_PongSelectGame;

    public override bool shouldShow =>
        base.shouldShow && _selector.ShowsRows && Rounds != _shownAfter && (Rounds == 2 || _localUser.startNewMatch);

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        _shown = false;
    }

    // Wait until the games have loaded.
    protected override void OnFrame()
    {
        if (_shown)
        {
            if (App.Host.Pointers.Touches.Count > 0 || !IsFree)
                HidePanel();
            return;
        }
        if (!IsFree || _selector.FirstGame is not { } game)
            return;
        _shown = _selector.MustPick = true;
        _shownAfter = Rounds;
        ShowHand(game, 40, -30);
    }

    protected override void Reset()
    {
        base.Reset();
        _selector.MustPick = false;
    }

    public static void On(Node page, PvpGameSelectorPanel selector) => On<FTUE_PongSelectGame>(page)._selector = selector;
}
