namespace Velmora;

/// <summary>Games on a player's profile: favourites, available games, or games that the player has published.</summary>
public sealed class MiniGameProfileList : Component
{
    public enum ListMode
    {
        Favorites = 0,
        Collection = 5,
        Published = 10,
    }

    private const int TilesAFrame = 6;

    /// <summary>Width of a row of tiles.</summary>
    private const float Wide = Look.Width - 2 * Look.SheetMargin;

    [Inject]
    private readonly MiniGameStoreWidget.Factory _widgetFactory = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILeagues _leagues = null!;

    private readonly Latest _latest;
    private readonly List<MiniGameStoreWidget> _spawnedWidgets = [];
    private IPlayer? _player;
    private string? _shown;

    public MiniGameProfileList() => _latest = new(this);

    public ListMode _listMode { get; set; }

    /// <summary>Shown while there are no games; null for nothing.</summary>
    public Node? WhenEmpty { get; set; }

    /// <summary>
    /// Shows the games of a player. If they have not changed, the scroll position stays. A newer call cancels an older one.
    /// </summary>
    public async Task Init(IPlayer player)
    {
        var keys = Keys(player).Where(key => key.Length > 0).ToList();
        var shown = string.Join(',', keys);
        if (player == _player && shown == _shown)
            return;
        Clear();
        (_player, _shown) = (player, shown);
        var token = _latest.Begin();
        var games = await _miniGameManager.GetPlayableGames(keys);
        if (token.Stale)
            return;
        foreach (var details in games)
        {
            // Spread the work over several frames, because a player can have many favourites.
            if (_spawnedWidgets.Count > 0 && _spawnedWidgets.Count % TilesAFrame == 0)
            {
                await Frames.Pass();
                if (token.Stale)
                    return;
            }
            var tile = _widgetFactory.Create(Node);
            if (_listMode == ListMode.Published)
                tile.DisableCreatorIcon();
            tile.SetClickCallback(OnClick_Minigame);
            tile.SetData(details);
            _spawnedWidgets.Add(tile);
        }
        // The request may have failed, so the next call must try again.
        if (games.Count == 0)
            _shown = null;
        if (WhenEmpty != null)
            WhenEmpty.On = _spawnedWidgets.Count == 0;
    }

    private IEnumerable<string> Keys(IPlayer player) =>
        _listMode switch
        {
            ListMode.Favorites => player.favMinigames(),
            ListMode.Collection => _miniGameManager.MinigamesForGrid().Select(game => game.key),
            ListMode.Published when player.isLocalPlayer => _miniGameManager
                .PlayerGameDetails.Where(game => game.state == MinigameState.Published)
                .Select(game => game.key),
            ListMode.Published => player.publishedGameIds,
            _ => [],
        };

    protected override void OnShow() =>
        Frames.Next(() =>
        {
            if (ActiveAndEnabled && _player != null)
                _ = Init(_player);
        });

    protected override void OnHide() => Clear();

    private void Clear()
    {
        foreach (var tile in _spawnedWidgets)
            tile.Dispose();
        _spawnedWidgets.Clear();
        if (WhenEmpty != null)
            WhenEmpty.On = false;
        _shown = null;
    }

    private void OnClick_Minigame(MinigameDetails game)
    {
        if (_miniGameManager.IsLocked(game.key))
        {
            _displayManager.OfferLeagues(_leagues, _signalBus);
            return;
        }
        _signalBus.Fire(
            new GameSelectionSourceSignal
            {
                PlacementId = _listMode == ListMode.Favorites ? "FullProfileFavorite" : "FullProfileCollection",
            }
        );
        _displayManager.PushGeneric<GameDetailsPanel>().Setup(game.key, MiniGameContext.Discover);
    }

    /// <summary>Builds the grid in a node as wide as the page's content.</summary>
    public static MiniGameProfileList On(Node node, ListMode mode)
    {
        const float side = MiniGameSurfacingListItem_Default.RowSide;
        var grid = node.Add<Grid>();
        grid.Cell = MiniGameWidget.SizeOf(side);
        // Rows of three.
        grid.Spacing = new((Wide - 3 * side) / 2, 20);
        node.Add<FitContent>();
        var list = node.Add<MiniGameProfileList>();
        list._listMode = mode;
        return list;
    }
}
