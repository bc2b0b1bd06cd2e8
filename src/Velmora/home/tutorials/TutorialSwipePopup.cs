/*
 * Leads the player through tutorial pages that are swiped or turned with a button. Setup creates
 * the pages, chooses the buttons and fits the card; after that the scroller's PanelChanged event
 * updates the bulbs and, on the last page, brings in the final buttons. Next and the play buttons
 * share one place on the card. Clear undoes a filling and runs both before a new Setup and when
 * the popup hides.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Explains a game page by page. The last page has the buttons to play.</summary>
[Screen("Tutorials", Ahead = true)]
public sealed class TutorialSwipePopup : ConditionalPopup
{
    /// <summary>
    /// BelowButtons is the height of a button, 96, plus the edge of the frame.
    /// </summary>
    private const float ButtonsDelay = 0.75f,
        ButtonsFade = 0.25f,
        ButtonsTop = 1026,
        WireRoom = 84,
        BelowButtons = 96 + PopupFrame.Edge;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly TutorialSwipePage.TutorialPageFactory _pageFactory = null!;

    private readonly List<TutorialSwipePage> _spawnedPages = [];

    private SnapScroller _scroller = null!;
    private BulbWire _pages = null!;
    private OpacityGroup _playButtonGroup = null!;
    private RaisedButton _playSolo = null!,
        _startMatch = null!,
        _next = null!;
    /// <summary>
    /// Whether Setup got a game. Without one the play buttons never fade in.
    /// </summary>
    private bool _supportsPlay;
    private int _count;
    private string _lastWord = "";

    public TutorialSwipePopup() => overlayType = OverlayTypes.block;

    /// <summary>The button to continue from the current page; null while the buttons of the last page fade in.</summary>
    public Node? WayOn =>
        _next.Node.On ? _next.Node
        : !_playButtonGroup.Interactable ? null
        : _playSolo.Node.On ? _playSolo.Node
        : _startMatch.Node;

    /// <param name="gameDetails">The game to play after the tutorial; null when there is none.</param>
    /// <param name="showDismissButton">The player has opened the tutorial and can close it.</param>
    /// <param name="lastWord">Text of the closing button on the last page, when no game can be started.</param>
    public void Setup(
        IReadOnlyList<TutorialPageData> tutorialPages,
        MinigameDetails? gameDetails,
        IPlayer? opponent,
        bool showDismissButton,
        bool fromInGame,
        string lastWord = "Got it"
    )
    {
        Clear();
        _lastWord = lastWord;
        _count = tutorialPages.Count;
        foreach (var data in tutorialPages)
        {
            var page = _pageFactory.Create(_scroller.Content);
            page.Setup(data);
            _spawnedPages.Add(page);
        }
        // Comes after the loop, when the pages are in the content.
        _scroller.Setup();
        _pages.Count = _count;
        _pages.Node.On = _count > 1;
        // A single page needs no page indicator.
        var top = ButtonsTop - (_count > 1 ? 0 : WireRoom);
        // With a single page top is 1026 - 84 = 942, where the wire would be, and the card becomes
        // 84 shorter.
        _next.Node.At(48, top, 554, 96);
        _playButtonGroup.Node.At(48, top, 554, 96);
        _chrome.Node.Box.Size = new(TutorialSwipePage.Width, top + BelowButtons);
        ShowPage(0);
        (_next.Node.On, _next.Text) = (true, "Next");

        // At most one play button is on: solo without an opponent, the match with one, and neither
        // when opened from within a game.
        _playSolo.Node.On = opponent is null && !fromInGame;
        _startMatch.Node.On = opponent is not null && !fromInGame;
        _dismissButton!.Node.On = showDismissButton;
        _supportsPlay = gameDetails is not null;
        if (gameDetails is not null)
        {
            // The tutorial counts as viewed as soon as it is set up, not when its last page is
            // reached. The key serves only if there is no assetId.
            _miniGameManager.SetTutorialViewed(gameDetails.assetId ?? gameDetails.key);
            Node.ApplyContext(showDismissButton ? MiniGameContext.Tutorial : MiniGameContext.AutoTutorial, gameDetails, opponent);
        }
        // OnPageChanged leaves out single pages, so they reach their final state here. It must
        // follow the lines above, because OnLastPage reads _supportsPlay and the state of both
        // play buttons.
        if (_count <= 1)
            OnLastPage();
    }

    private void ShowPage(int index)
    {
        for (var i = 0; i < _pages.Count; i++)
            _pages[i] = i == index ? Shapes.Bulb.Warm : Shapes.Bulb.Unlit;
    }

    private void OnPageChanged(int index)
    {
        ShowPage(index);
        if (_count > 1 && index == _count - 1)
            OnLastPage();
    }

    // On the last page the button closes the tutorial, unless a game can be started.
    private void OnLastPage()
    {
        // With a game and no opponent, outside a game, _playSolo is on and Next gives way to it.
        // From within a game both play buttons are off, so Next stays as the closing button.
        _next.Node.On = !_supportsPlay || !(_playSolo.Node.On || _startMatch.Node.On);
        _next.Text = _lastWord;
        ShowPlayButton();
    }

    private void TurnPage()
    {
        if (_scroller.CurrentPanel == _count - 1)
            HandleDismiss();
        else
            _scroller.GoToPanel(_scroller.NextPanel);
    }

    private void ShowPlayButton()
    {
        // BlocksHits is set when the fade has ended, so a later return to the last page leaves the
        // buttons as they are.
        if (!_supportsPlay || _playButtonGroup.BlocksHits)
            return;
        // The buttons react only after 0.75 + 0.25 = 1 second. A second quick tap on the place
        // where Next was thus starts no game.
        _playButtonGroup
            .Fade(1, ButtonsFade, delay: ButtonsDelay)
            .OnEnd(() => _playButtonGroup.BlocksHits = _playButtonGroup.Interactable = true);
    }

    private void Clear()
    {
        _scroller.Release();
        foreach (var page in _spawnedPages)
            page.Dispose();
        _spawnedPages.Clear();
        // Kill the fade before the reset. Otherwise it would go on and raise the opacity again,
        // and its end would enable the buttons under the next tutorial.
        Tweens.Kill(_playButtonGroup);
        _playButtonGroup.Alpha = 0;
        _playButtonGroup.BlocksHits = _playButtonGroup.Interactable = false;
    }

    protected override void OnHide()
    {
        base.OnHide();
        Clear();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<TutorialSwipePopup>(ButtonsTop + BelowButtons, out var card);
        popup.AddClose(beside: true);
        var view = card.Put("Pages", 0, 40, TutorialSwipePage.Width, TutorialSwipePage.Height);
        view.Add<Mask>().Corner = 30;
        view.Add<TapArea>();
        popup._scroller = view.Add<SnapScroller>();
        popup._scroller.Content = new Node("Content", view);
        popup._scroller.PanelSize = new(TutorialSwipePage.Width, TutorialSwipePage.Height);
        popup._scroller.PanelChanged += popup.OnPageChanged;
        popup._pages = card.Put("Wire", 175, ButtonsTop - WireRoom, 300, 40).Add<BulbWire>();
        popup._pages.Radius = 12;
        popup._pages.Sag = 6;
        // Swiping is difficult with a mouse, so there is a button too.
        popup._next = card.AddButton("Next", ButtonKind.Primary, 48, ButtonsTop, 554, 96);
        popup._next.Clicked += popup.TurnPage;
        // Both play buttons fill the same group, so one fade serves whichever Setup has switched
        // on.
        var buttons = card.Put("Buttons", 48, ButtonsTop, 554, 96);
        popup._playButtonGroup = buttons.Add<OpacityGroup>();
        popup._playSolo = buttons.AddButton("Play", ButtonKind.Primary, 0, 0, 554, 96, MaterialIconKind.Play);
        PlaySoloButton.On(popup._playSolo);
        popup._startMatch = buttons.AddButton("Play", ButtonKind.Primary, 0, 0, 554, 96, MaterialIconKind.SwordCross);
        StartMatchButton.On(popup._startMatch);
        FTUE_TutorialSwipePopup.On(popup);
        return popup.Node;
    }
}
