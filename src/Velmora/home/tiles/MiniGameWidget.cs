namespace Velmora;

/// <summary>
/// Shows a game from nothing but its key: picture, title, and a player's game with its maker. Kinds with more to tell have
/// more views; each template has those it has room for.
/// </summary>
public class MiniGameWidget : AbstractInjectableWidget, IMinigameContextual
{
    private static readonly Rgba[] Awnings = [Look.Coral, Look.Gold, Look.Mint, Look.Sky];

    [Inject] protected readonly MiniGameManager MiniGameManager = null!;
    [Inject] protected readonly PlayerManager _playerManager = null!;

    private GamePicture? _icon;
    private Label? _makerLabel;
    private Latest? _latest;
    private string? _minigameKey;

    protected Label? _gameTitle;

    /// <summary>The record of the key once it is here.</summary>
    public MinigameDetails? Details { get; private set; }

    /// <summary>Off on the player's own games.</summary>
    public bool ShowMaker { get; set; } = true;

    public Rgba TitleColor { get => _gameTitle!.Color; set => _gameTitle!.Color = value; }

    /// <summary>A tile of this width; title and maker stand below it when there is room.</summary>
    public static T On<T>(Node node, float side, bool words = true) where T : MiniGameWidget, new()
    {
        var tile = node.Add<T>();
        tile._icon = GamePicture.On(node.Put("Icon", 0, 0, side, side), "");
        if (!words) return tile;
        tile._gameTitle = node.Text("", TextStyle.Strong.At(23), 0, side + 8, side + 14, 32).OneLine();
        tile._makerLabel = node.Text("", TextStyle.Small, 0, side + 38, side + 14, 28).Tone(Look.Mist).OneLine();
        return tile;
    }

    public string? MiniGameKey
    {
        get => _minigameKey;
        set
        {
            Clear();
            _minigameKey = value;
            if (value != null) _ = FetchMiniGameDetails(value);
        }
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame) => MiniGameKey = gameDetails.key;

    private async Task FetchMiniGameDetails(string key)
    {
        var token = (_latest ??= new(this)).Begin();
        var details = await MiniGameManager.GetMinigameDetails(key);
        if (token.Stale || details == null) return;
        Details = details;
        Show(details);
    }

    /// <summary>The record has come.</summary>
    protected virtual void Show(MinigameDetails details)
    {
        SetTitle(details.title ?? "");
        var maker = details.IsPlayerGame && ShowMaker ? _playerManager.Get(details.creatorId) : null;
        if (_makerLabel != null) _makerLabel.Text = maker == null ? "" : "by @" + maker.shortenedName;
        if (_icon == null) return;
        _icon.Art = MinigameArt.Icon(details);
        _icon.MadeBy(maker?.portrait, Awnings[(details.key.Length + details.key[0]) % Awnings.Length]);
    }

    public void SetTitle(string gameTitle)
    {
        if (_gameTitle != null) _gameTitle.Text = gameTitle;
    }

    /// <summary>Shows no game.</summary>
    protected virtual void Clear()
    {
        _latest?.Dispose();
        _minigameKey = null;
        Details = null;
        SetTitle("");
        if (_makerLabel != null) _makerLabel.Text = "";
        if (_icon == null) return;
        _icon.Art = "";
        _icon.MadeBy(null, default);
    }

    protected override void OnHide()
    {
        if (_minigameKey != null) Reset();
    }

    public override void Reset()
    {
        ShowMaker = true;
        if (_gameTitle != null) _gameTitle.Color = Look.Cream;
        Clear();
    }
}
