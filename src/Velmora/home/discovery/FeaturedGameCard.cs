/*
 * Loads up to ten entries of the remote "featured" list whenever the card is shown, and presents
 * one of them as a poster. OnShow fills _fullData, UpdateFeaturedGame draws the entry at
 * _currentFeaturedGame, and Switch moves that index on. An empty list makes shouldShow false,
 * which guards drawing and playing alike.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A large card with the game of the day and a button to play it.</summary>
public sealed class FeaturedGameCard : CarouselCard
{
    private const int MaxItems = 10;

    [Inject]
    private readonly MinigameSurfacingManager _minigameSurfacingManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private readonly SurfacingListData _list = new() { key = "featured", listType = MinigameSurfacingListType.Remote };
    private List<SurfacingItemInfo> _fullData = [];
    private int _currentFeaturedGame;
    private GamePoster _poster = null!;
    private Latest _latest = null!;

    public override bool shouldShow => _fullData.Count > 0;

    public static FeaturedGameCard On(Node node)
    {
        var card = node.Add<FeaturedGameCard>();
        card._latest = new Latest(card);
        card._poster = GamePoster.On(node);
        var play = node.AddButton("Play", ButtonKind.Primary, 30, node.Box.Size.Y - 102, 210, 72, MaterialIconKind.Play);
        play.Clicked += card.Play_OnClick;
        // The whole card works like the button.
        node.Add<ClickReaction>().Clicked += card.Play_OnClick;
        return card;
    }

    protected override async void OnShow()
    {
        var token = _latest.Begin();
        var (entries, _) = await _minigameSurfacingManager.GetMinigameSurfacingList(_list, MaxItems, 0);
        // A reply overtaken by a later request is dropped here, before it can replace newer
        // entries.
        if (token.Stale)
            return;
        var before = _fullData.Count;
        _fullData = entries;
        if (shouldShow)
            UpdateFeaturedGame();
        // A refill that leaves the card visible as before stays quiet; an empty list before or
        // after the load is reported.
        if (before == 0 || !shouldShow)
            TellShouldShowChanged();
    }

    public void UpdateFeaturedGame()
    {
        // The index wraps here and not in Switch: with three entries, 2 becomes 3 and then 0. It
        // also catches a new list that is shorter than the old one.
        if (_currentFeaturedGame >= _fullData.Count)
            _currentFeaturedGame = 0;
        var game = _fullData[_currentFeaturedGame];
        _poster.Show(game.minigameDetails!, game.metadataJson);
        Node.ApplyContext(MiniGameContext.Discover, game.minigameDetails!);
    }

    public void Switch()
    {
        _currentFeaturedGame++;
        if (shouldShow)
            UpdateFeaturedGame();
    }

    public void Play_OnClick()
    {
        if (shouldShow)
            _displayManager.PushGeneric<GameDetailsPanel>().Setup(_fullData[_currentFeaturedGame].key, MiniGameContext.Discover);
    }
}
