using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>
/// Shows a game by its key: picture and title, and the maker of a player's game. Subclasses add more, and each template contains only the
/// parts it has room for.
/// </summary>
public class MiniGameWidget : AbstractInjectableWidget, IMinigameContextual
{
    [Inject]
    protected readonly MiniGameManager MiniGameManager = null!;

    [Inject]
    protected readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly Config _config = null!;

    private Node? _removeSign;
    private MiniGameIconFlipper? _moddableGroup;
    private Latest? _latest;
    private string? _minigameKey;
    private float _side;

    protected GamePicture? _icon;
    protected Label? _gameTitle,
        _makerLabel;

    private Latest Latest => _latest ??= new(this);

    /// <summary>The game's record; null until it has loaded.</summary>
    public MinigameDetails? Details { get; private set; }

    /// <summary>False hides the maker, as on the player's own games. Set it before the game.</summary>
    public bool ShowMaker { get; set; } = true;

    /// <summary>Whether a sign shows that the game has options. By default only tiles with text have it.</summary>
    protected virtual bool ShowsOptions => _makerLabel != null;

    /// <summary>Shows a cross, because a tap removes the game.</summary>
    public bool Removable
    {
        set
        {
            if (value && _removeSign == null)
            {
                _removeSign = Node.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Destructive, Node.Box.Size.X - 44, -12, 56).Node;
                _removeSign.Add<OpacityGroup>().BlocksHits = false;
            }
            if (_removeSign != null)
                _removeSign.On = value;
        }
    }

    public Rgba TitleColor
    {
        get => _gameTitle!.Color;
        set => _gameTitle!.Color = value;
    }

    // ---- templates

    /// <summary>Size of a tile of this width with its title and, if needed, a second line of text.</summary>
    public static Vector2 SizeOf(float side, bool secondLine = true) => new(side, side + (secondLine ? 66 : 38));

    /// <summary>Whether the tile needs a second line, for the maker or for a long title.</summary>
    public static bool NeedsSecondLine(MinigameDetails game, float side) => game.IsPlayerGame || IsLong(game.ShownTitle, side);

    private static bool IsLong(string title, float side) => title.Length * 11 > side;

    /// <summary>Builds a tile of this width. Title and maker are below it.</summary>
    public static T On<T>(Node node, float side, bool words = true, Align align = Align.Start)
        where T : MiniGameWidget, new()
    {
        var tile = node.Add<T>();
        tile._icon = GamePicture.On(node.Put("Icon", 0, 0, side, side), "");
        if (!words)
            return tile;
        // In rows the gap between small tiles allows text that is slightly wider.
        var more = side > MiniGameSurfacingListItem_Default.RowSide || align == Align.Middle ? 0 : 18;
        tile._gameTitle = node.Text("", TextStyle.Strong.At(21), 0, side + 9, side + more, 58, align).Shrink(20).OneLine().OnSky();
        (tile._gameTitle.Down, tile._gameTitle.LineHeight) = (Align.Start, 1.25f);
        tile._makerLabel = node.Text("", TextStyle.Small, 0, side + 38, side + more, 28, align).Tone(Look.Mist).OneLine().OnSky();
        tile._side = side;
        return tile;
    }

    /// <summary>Builds a tile that works as a button.</summary>
    public static Node BuildButton(Func<Node, MiniGameWidget> dress, Vector2 size)
    {
        var node = new Node("Game");
        node.Box.Size = size;
        node.Add<TapArea>();
        var tile = node.Put("Tile", 0, 0, size.X, size.Y);
        dress(tile);
        node.Add<ClickReaction>().Scaled = tile;
        return node;
    }

    // ---- the game

    public string? MiniGameKey
    {
        get => _minigameKey;
        set
        {
            Clear();
            _minigameKey = value;
            if (value != null)
                _ = FetchMiniGameDetails(value);
        }
    }

    /// <summary>Shows the game of a record, unless it is already shown.</summary>
    public void ShowGame(MinigameDetails? details)
    {
        if (details != null && details.key != _minigameKey)
            ShowAnew(details);
    }

    private void ShowAnew(MinigameDetails details)
    {
        Clear();
        _minigameKey = details.key;
        _ = Present(details, Latest.Begin());
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame) =>
        ShowAnew(gameDetails);

    private async Task FetchMiniGameDetails(string key)
    {
        var token = Latest.Begin();
        var details = await MiniGameManager.GetMinigameDetails(key);
        if (!token.Stale && details != null)
            await Present(details, token);
    }

    private async Task Present(MinigameDetails details, Latest.Token token)
    {
        Details = details;
        Show(details);
        var maker = details.IsPlayerGame ? _playerManager.Get(details.creatorId) : null;
        ShowCreator(details, maker);
        if (maker == null)
            return;
        await maker.RefreshPlayer(false);
        if (!token.Stale)
            ShowCreator(details, maker);
    }

    /// <summary>Called when the record has loaded.</summary>
    protected virtual void Show(MinigameDetails details)
    {
        SetTitle(details.ShownTitle);
        // Only a tile with room below it can have a second line.
        if (_gameTitle != null && _side > 0)
        {
            _gameTitle.Wrap = false;
            var least = _gameTitle.Measure().X * _gameTitle.SmallestSize / _gameTitle.Size;
            _gameTitle.Wrap =
                !details.IsPlayerGame
                && (IsLong(details.ShownTitle, _side) || least > _gameTitle.Node.Box.Size.X)
                && Node.Box.Size.Y >= SizeOf(_side).Y;
        }
        if (_icon == null)
            return;
        _icon.Fit = string.IsNullOrEmpty(details.previewImageUrl);
        _icon.Art = MinigameArt.Icon(details, _config);
        if (ShowsOptions && MiniGameManager.IsModdable(details.key))
            (_moddableGroup ??= MiniGameIconFlipper.On(_icon.Node)).Show(details, _config);
    }

    /// <summary>Called twice for a player's game: again after the maker's profile has loaded.</summary>
    /// <param name="maker">Null for a stock game.</param>
    protected virtual void ShowCreator(MinigameDetails details, Player? maker)
    {
        if (!ShowMaker)
            maker = null;
        if (_makerLabel != null)
            _makerLabel.Text = maker == null ? "" : "by @" + maker.shortenedName;
        _icon?.MadeBy(maker, details);
    }

    public void SetTitle(string gameTitle)
    {
        if (_gameTitle != null)
            _gameTitle.Text = gameTitle;
    }

    /// <summary>Removes the game.</summary>
    protected virtual void Clear()
    {
        _latest?.Dispose();
        _minigameKey = null;
        Details = null;
        SetTitle("");
        if (_makerLabel != null)
            _makerLabel.Text = "";
        _icon?.Clear();
        _moddableGroup?.Clear();
    }

    protected override void OnHide()
    {
        if (_minigameKey != null)
            Reset();
    }

    public override void Reset() => Clear();

    /// <summary>Resets all properties, so that the pooled tile can be reused.</summary>
    public void ResetAll()
    {
        ShowMaker = true;
        Removable = false;
        if (_gameTitle != null)
            _gameTitle.Color = Look.Cream;
        Reset();
    }
}
