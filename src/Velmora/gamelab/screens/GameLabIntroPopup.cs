/*
 * Shows a short series of tutorial pages that the player turns with a button or a swipe. The
 * opener passes the pages to Setup, which draws the first one. Both ways of turning end in GoTo,
 * which fades the page out, lets Refresh fill in the new content and fades it in again.
 * _isTransitioning blocks further turns meanwhile. shouldShow decides whether the popup is due,
 * and OnShow records that it has been seen.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Introduces the Game Lab once to players who have no game of their own yet.</summary>
[Screen("GameLab")]
public sealed class GameLabIntroPopup : ConditionalPopup, IDrag
{
    private const string FirstTimeKey = "GameLabIntroPopup";
    /// <summary>
    /// ChangeTime is twice FadeTime, so turning stays blocked for both the fade out and the fade
    /// in.
    /// </summary>
    private const float FadeTime = 0.15f,
        ChangeTime = 0.3f,
        SwipeSpeed = 3000;

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    private Label _title = null!,
        _subTitle = null!,
        _message = null!;
    private OpacityGroup _imageGroup = null!;
    private RemoteTexture _remoteTexture = null!;
    private TappingHand _hand = null!;
    private BulbWire _dots = null!;
    private RaisedButton _next = null!;
    private IReadOnlyList<TutorialPageData> _tutorialData = [];
    private int _currentPageIndex;
    private bool _isTransitioning;

    public GameLabIntroPopup() => overlayType = OverlayTypes.block;

    public static readonly IReadOnlyList<TutorialPageData> Pages =
    [
        Page(
            "build",
            "Build your own game",
            "Brick by brick",
            "Pick a brick, tap the grid, play it right away. Then open your stall and let everybody try."
        ),
        Page(
            "color",
            "Make it yours",
            "Colors, powers, surprises",
            "Tap a brick to color it, to hide something in it, or to make it take five hits."
        ),
        Page("publish", "Open your stall", "Let everybody play", "Give your game a name and publish it. See who beats your score."),
        Page(
            "remix",
            "Or start from another",
            "Remix",
            "Take a game that you like apart and make it better. Its maker is named with yours."
        ),
    ];

    /// <summary>
    /// Makes the image path from a short name: "build" becomes "tutorials/gamelab-build.png".
    /// </summary>
    private static TutorialPageData Page(string image, string title, string subtitle, string message) =>
        new()
        {
            imageUrl = $"tutorials/gamelab-{image}.png",
            title = title,
            subtitle = subtitle,
            message = message,
        };

    /// <summary>
    /// All is true for an empty list, so a player without games qualifies, and so does one whose
    /// games are all in the Modified state. With increment off, asking doesn't use up the first
    /// time.
    /// </summary>
    public override bool shouldShow =>
        base.shouldShow
        && _gameLabManager.PlayerGames.All(game => game.state == MinigameState.Modified)
        && VelmoraPrefs.IsFirstTimeFor(FirstTimeKey, increment: false);

    private TutorialPageData PageData => _tutorialData[_currentPageIndex];

    /// <summary>
    /// Needs at least one page, because Refresh reads page 0 at once. The number of dots is set
    /// first, since Refresh goes through them. A single page gets no dots.
    /// </summary>
    public void Setup(IReadOnlyList<TutorialPageData> tutorialPages)
    {
        (_tutorialData, _currentPageIndex) = (tutorialPages, 0);
        _dots.Count = tutorialPages.Count;
        _dots.Node.On = tutorialPages.Count > 1;
        Refresh();
    }

    protected override void OnShow()
    {
        base.OnShow();
        // The result is not needed. This call records the visit, so shouldShow is false from then
        // on.
        VelmoraPrefs.IsFirstTimeFor(FirstTimeKey);
        // The timer that clears this flag ends when the popup is hidden. If that happens during a
        // turn, the flag would stay set and block the pages next time.
        _isTransitioning = false;
    }

    protected override void OnHide()
    {
        base.OnHide();
        _tutorialData = [];
        _remoteTexture.url = null;
    }

    private void Refresh()
    {
        var page = PageData;
        (_title.Text, _subTitle.Text, _message.Text) = (page.title ?? "", page.subtitle ?? "", page.message ?? "");
        _remoteTexture.url = page.imageUrl;
        _hand.TapIn(_remoteTexture);
        for (var i = 0; i < _dots.Count; i++)
            _dots[i] = i == _currentPageIndex ? Shapes.Bulb.Warm : Shapes.Bulb.Unlit;
        _next.Text = _currentPageIndex == _tutorialData.Count - 1 ? "Let's build" : "Next";
    }

    public void GoToNextPage() => GoTo(_currentPageIndex + 1);

    public void GoToPreviousPage() => GoTo(_currentPageIndex - 1);

    private void GoTo(int index)
    {
        // Also ends a turn past either end: with four pages, index 4 or -1 changes nothing.
        if (_isTransitioning || index < 0 || index >= _tutorialData.Count)
            return;
        _isTransitioning = true;
        _currentPageIndex = index;
        _imageGroup
            .FadeTo(0, FadeTime)
            .OnEnd(() =>
            {
                // The popup may have been hidden during the fade. OnHide has then emptied the
                // pages, and Refresh would read outside the list.
                if (_tutorialData.Count == 0)
                    return;
                Refresh();
                _imageGroup.FadeTo(1, FadeTime);
            });
        App.Timers.After(ChangeTime, () => _isTransitioning = false).In(UntilHidden);
    }

    private void Press()
    {
        if (_currentPageIndex == _tutorialData.Count - 1)
            Close();
        else
            GoToNextPage();
    }

    void IDrag.OnDrag(PointerEvent e)
    {
        // The movement per second. At 60 frames a second, 3000 means more than 50 within one
        // frame. The lower limit avoids dividing by zero.
        var speed = e.Delta.X / Math.Max(App.Clock.Delta, 0.001f);
        // Moving to the left turns forward. One swipe can pass the limit in several events, but
        // GoTo ignores those that come during the turn.
        if (speed < -SwipeSpeed)
            GoToNextPage();
        else if (speed > SwipeSpeed)
            GoToPreviousPage();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<GameLabIntroPopup>(1138, out var card);
        var page = card.Fill("Page");
        // Only the page fades. The dots and the button are placed on the card itself and stay
        // visible.
        popup._imageGroup = page.Add<OpacityGroup>();
        var art = page.Put("Art", 24, 24, 602, 602);
        art.Add<Mask>().Corner = 32;
        popup._remoteTexture = art.Fill("Picture").Add<RemoteTexture>();
        popup._hand = art.Add<TappingHand>();
        popup._title = page.Text("", TextStyle.Title, 32, 664, 586, 66, Align.Middle).Shrink(40).OneLine();
        popup._subTitle = page.Text("", TextStyle.Head.At(36), 32, 734, 586, 46, Align.Middle).Tone(Look.MintText).OneLine();
        popup._message = page.Text("", TextStyle.Body, 60, 800, 530, 110, Align.Middle).Tone(Look.Mist).FromTop();
        popup._dots = card.Put("Dots", 205, 916, 240, 40).Add<BulbWire>();
        (popup._dots.Radius, popup._dots.Sag) = (12, 12);
        // Swiping is hard with a mouse, so there is a button too.
        popup._next = card.AddButton("Next", ButtonKind.Primary, 48, 994, 554, 96);
        popup._next.Clicked += popup.Press;
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
