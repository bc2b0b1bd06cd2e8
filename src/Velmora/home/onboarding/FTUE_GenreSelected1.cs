namespace Velmora;

/// <summary>Highlights three games on the first list of games.</summary>
public sealed class FTUE_GenreSelected1 : GuidedStep
{
    private const int Lit = 3;

    private MiniGameSurfacingList_Full _seeAllList = null!;
    private bool _wasSeen;

    public FTUE_GenreSelected1() => overlayType = OverlayTypes.FTUE_GenreSelected1;

    /// <summary>Hidden for players who have seen it or have played a round.</summary>
    public override bool shouldShow => base.shouldShow && _localUser.iq < 2 && Rounds < 1 && !_wasSeen && _seeAllList.ActiveAndEnabled;

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += HidePanel;
        // Below the third game.
        SpeechTop = 1036;
    }

    // Wait until the games have loaded.
    protected override void OnFrame()
    {
        if (HasSpoken || !IsFree || _seeAllList.ListItems is not { Count: > 0 } games)
            return;
        _wasSeen = true;
        _seeAllList.ScrollRect!.Enabled = false;
        Say("Where do we start?", "Try one of these three.", other: "Show me all");
        foreach (var game in games.Take(Lit))
            FocusElement(game.Node, 1);
    }

    protected override void Reset()
    {
        base.Reset();
        if (_seeAllList.ScrollRect != null)
            _seeAllList.ScrollRect.Enabled = true;
    }

    public static void On(Node page, MiniGameSurfacingList_Full seeAllList) => On<FTUE_GenreSelected1>(page)._seeAllList = seeAllList;
}
