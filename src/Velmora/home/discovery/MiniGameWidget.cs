/*
 * Draws a game's tile, either from a record at hand through Show or from a key, for which the
 * record is fetched first. Setting MiniGameKey clears the tile and starts the fetch, which ends in
 * Show unless something newer has happened. Show, Clear and the fetch all call _latest.Begin, so a
 * late reply cannot overwrite a newer state. Pictures are looked up by MinigameArt in the app's
 * own content.
 */
namespace Velmora;

/// <summary>Finds the pictures of the catalogue in the content. Paths come from records, so only their file names are looked up.</summary>
public static class MinigameArt
{
    /// <summary>
    /// The icon's file name is tried first, then the asset id; an empty string means that neither
    /// is in the content.
    /// </summary>
    public static string Icon(MinigameDetails details) => Find("tiles/", details.iconUrl) ?? Find("tiles/", details.assetId) ?? "";

    private static string? Find(string folder, string? path)
    {
        if (string.IsNullOrEmpty(path)) return null;
        // Keeps what follows the last slash, without its extension: "a/b/fox.png" becomes
        // "tiles/fox". Without a slash LastIndexOf gives -1, so the slice starts at 0 and takes
        // the whole string.
        var key = folder + Path.GetFileNameWithoutExtension(path[(path.LastIndexOf('/') + 1)..]);
        return App.Content.Has(key) ? key : null;
    }
}

/// <summary>Shows a game from nothing but its key: picture, title, and a player's game with its maker.</summary>
public class MiniGameWidget : AbstractInjectableWidget, IMinigameContextual
{
    private static readonly Rgba[] Awnings = [Look.Coral, Look.Gold, Look.Mint, Look.Sky];

    [Inject] protected readonly MiniGameManager MiniGameManager = null!;
    [Inject] private readonly PlayerManager _playerManager = null!;

    private GamePicture _icon = null!;
    private Label? _gameTitle, _makerLabel;
    private Latest _latest = null!;
    private string? _minigameKey;
    /// <summary>
    /// Colour from before the first change. Later changes do not overwrite it, so Reset can bring
    /// it back.
    /// </summary>
    private Rgba? _originalTitleColor;

    public MinigameDetails? Details { get; private set; }

    /// <summary>Off on the player's own games.</summary>
    public bool ShowMaker { get; set; } = true;

    /// <summary>A tile of this width; title and maker stand below it when there is room.</summary>
    public static T On<T>(Node node, float side, bool words = true) where T : MiniGameWidget, new()
    {
        var tile = node.Add<T>();
        tile._latest = new Latest(tile);
        tile._icon = GamePicture.On(node.Put("Icon", 0, 0, side, side), "");
        // Without words both labels stay null, which is why they are checked wherever they are
        // used.
        if (!words) return tile;
        tile._gameTitle = node.Text("", TextStyle.Strong.At(23), 0, side + 8, side + 14, 32).OneLine();
        tile._makerLabel = node.Text("", TextStyle.Small, 0, side + 38, side + 14, 28).Tone(Look.Mist).OneLine();
        return tile;
    }

    /// <summary>Until the tile is reset.</summary>
    public Rgba TitleColor
    {
        get => _gameTitle?.Color ?? Look.Cream;
        set
        {
            if (_gameTitle == null) return;
            _originalTitleColor ??= _gameTitle.Color;
            _gameTitle.Color = value;
        }
    }

    public string? MiniGameKey
    {
        get => _minigameKey;
        set
        {
            Clear();
            _minigameKey = value;
            // Not awaited: the setter returns with an empty tile, which fills when the record
            // arrives. A null key leaves it empty.
            if (value != null) _ = FetchMiniGameDetails(value);
        }
    }

    /// <summary>
    /// Takes just the key from the context and lets the setter fetch the record.
    /// </summary>
    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame) => MiniGameKey = gameDetails.key;

    protected virtual async Task FetchMiniGameDetails(string key)
    {
        var token = _latest.Begin();
        var details = await MiniGameManager.GetMinigameDetails(key);
        // If no record is found the tile stays empty but keeps its key.
        if (!token.Stale && details != null) Show(details);
    }

    /// <summary>Shows a game whose record is at hand.</summary>
    public void Show(MinigameDetails details)
    {
        // Makes a fetch still under way stale, so it cannot replace this record.
        _latest.Begin();
        _minigameKey = details.key;
        Details = details;
        _icon.Art = MinigameArt.Icon(details);
        if (_gameTitle != null) _gameTitle.Text = details.title ?? "";
        // ShowMaker is read here and nowhere later, so it has to be set before the game is shown.
        var maker = details.IsPlayerGame && ShowMaker ? _playerManager.Get(details.creatorId) : null;
        // The colour depends on the key alone, so a game keeps it everywhere. The key "fox" gives
        // (3 + 102) % 4 = 1, which is Gold. The key must not be empty, as its first character is
        // read.
        _icon.MadeBy(maker?.portrait, Awnings[(details.key.Length + details.key[0]) % Awnings.Length]);
        if (_makerLabel != null) _makerLabel.Text = maker == null ? "" : "by @" + maker.shortenedName;
    }

    private void Clear()
    {
        _latest.Begin();
        _minigameKey = null;
        Details = null;
        _icon.Art = "";
        _icon.MadeBy(null, default);
        if (_gameTitle != null) _gameTitle.Text = "";
        if (_makerLabel != null) _makerLabel.Text = "";
    }

    public override void Reset()
    {
        ShowMaker = true;
        if (_originalTitleColor is { } color) TitleColor = color;
        Clear();
    }
}
