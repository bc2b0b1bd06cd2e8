/*
 * Shows one tournament in a sheet that has two pages, the list of games and prizes and the details
 * of a single game. The opener sets tournament or tournamentDescriptor, which goes to the shared
 * TournamentDisplay and then through UpdateDisplay to the tiles, prize rows and price. A tap on a
 * tile loads that game's details and turns the page, and the back button returns to the list.
 * _viewedGameKey remembers the open page across hiding, so that it opens again at the next
 * showing. While visible, the popup also follows the manager's updates of its room.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The games and prizes of a tournament, with a page for each game and the button to enter.</summary>
[Screen("Tournaments")]
public sealed class TournamentDetailsToastPopup : Popup
{
    /// <summary>
    /// Top is measured from the top of the screen and SheetTop from the top of the card, so the
    /// sheet begins at 208 + 272 = 480 on the screen.
    /// </summary>
    private const float Top = 208,
        SheetTop = 272,
        TileSide = 218,
        TileGap = 16;
    /// <summary>
    /// The template creates this many tiles and rows once, and UpdateDisplay only switches them on
    /// or off. Further games or prize tiers of a tournament are not listed.
    /// </summary>
    private const int MaxGames = 5,
        MaxPrizes = 4;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    [Inject]
    private readonly TournamentEntrance _entrance = null!;

    [Inject]
    private readonly MiniGameManager _minigameManager = null!;

    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    private readonly List<MiniGameWidget> _miniGameList = [];
    private readonly List<TournamentRewardDisplay> _prizeList = [];
    private TournamentDisplay _tournamentDisplay = null!;
    private RaisedButton _enterButton = null!,
        _backButton = null!;
    private Node _gameListGroup = null!,
        _gameDetailsGroup = null!;
    private GroupNavController _navController = null!;

    /// <summary>The game whose page is open. It is kept while the popup is closed.</summary>
    private string? _viewedGameKey;

    /// <summary>
    /// Setting a descriptor clears the room in the display, so tournament is null afterwards.
    /// </summary>
    public ITournamentDescriptor? tournamentDescriptor
    {
        get => _tournamentDisplay.tournamentDescriptor;
        set
        {
            _tournamentDisplay.tournamentDescriptor = value;
            UpdateDisplay();
        }
    }

    /// <summary>
    /// Setting a room also sets the descriptor, so UpdateDisplay can work from tournamentDescriptor
    /// in both cases.
    /// </summary>
    public ITournament? tournament
    {
        get => _tournamentDisplay.tournament;
        set
        {
            _tournamentDisplay.tournament = value;
            UpdateDisplay();
        }
    }

    protected override void OnStart()
    {
        base.OnStart();
        // The open page is forgotten only once the entry has succeeded. After a refusal the player
        // still finds the same game open.
        _enterButton.Clicked += () => _entrance.Enter(tournamentDescriptor, _enterButton, () => _viewedGameKey = null);
        _backButton.Clicked += () =>
        {
            _viewedGameKey = null;
            ShowGroup(_gameListGroup, GroupNavController.NavDirection.Backward);
        };
        // The handler reads MiniGameKey at the time of the tap. ShowGames can therefore give a
        // tile another game without a new subscription.
        foreach (var tile in _miniGameList)
            tile.Node.Get<ClickReaction>()!.Clicked += () => ShowGroup_GameDetails(tile.MiniGameKey);
    }

    /// <summary>
    /// Dismissing the popup forgets the open page, while OnHide alone keeps it for the next
    /// showing.
    /// </summary>
    protected override void HandleDismiss()
    {
        _viewedGameKey = null;
        base.HandleDismiss();
    }

    protected override void OnShow()
    {
        base.OnShow();
        _currencyBar.Value.RequestDisplayCurrencyBar(Node, false);
        _tournamentManager.OnTournamentUpdated += OnUpdated;
        UpdateDisplay();
    }

    /// <summary>
    /// Returns to the list and then clears the current group. The cleared group tells UpdateDisplay
    /// at the next showing to start from the list, after which it opens the remembered game.
    /// _viewedGameKey must stay untouched here for that to work.
    /// </summary>
    protected override void OnHide()
    {
        base.OnHide();
        _tournamentManager.OnTournamentUpdated -= OnUpdated;
        ShowGroup(_gameListGroup, GroupNavController.NavDirection.None);
        _navController.ClearCurrentGroup();
    }

    /// <summary>
    /// The manager reports other rooms too, so ids are compared. The assignment goes through the
    /// setter and redraws the popup with the new state.
    /// </summary>
    private void OnUpdated(ITournament room)
    {
        if (room.tournamentId == tournament?.tournamentId)
            tournament = room;
    }

    /// <summary>
    /// Runs both from the setters and from OnShow, because the tournament may be set before or
    /// after the popup becomes active. Whichever call comes too early returns here, and the later
    /// one fills the popup.
    /// </summary>
    private void UpdateDisplay()
    {
        if (tournamentDescriptor is not { } shown || !ActiveAndEnabled)
            return;
        if (_navController.GetCurrentGroup() == null)
            ShowGroup(_gameListGroup, GroupNavController.NavDirection.Forward);
        ShowGames(shown.games);
        for (var i = 0; i < _prizeList.Count; i++)
        {
            var row = _prizeList[i];
            row.Node.On = i < shown.prizeTiers.Count;
            if (!row.Node.On)
                continue;
            var tier = shown.prizeTiers[i];
            row.reward = TournamentReward.Of(tier);
            // Passes the tier's own minRank and that of the tier before it, or its own twice for
            // the first row. Tiers with minRank 1, 3 and 10 give (1, 1), (3, 1) and (10, 3).
            row.SetRank(tier.minRank, i > 0 ? shown.prizeTiers[i - 1].minRank : tier.minRank);
        }
        var cost = shown.coinCostForLocalPlayerToEnter;
        _enterButton.Cost = cost;
        // Forgets the remembered game if no visible tile has it, for example after another
        // tournament was set. ShowGames must have run before, since this test reads the tiles'
        // keys and whether they are on.
        if (!_miniGameList.Exists(tile => tile.Node.On && tile.MiniGameKey == _viewedGameKey))
            _viewedGameKey = null;
        ShowGroup_GameDetails(_viewedGameKey);
    }

    // Shows the tiles as large as the row allows.
    private void ShowGames(TournamentGameInfo[] games)
    {
        const float width = Look.Width - 2 * Look.SheetMargin;
        // If the row were 686 wide, three games would get (686 - 32) / 3 = 218 each, the full
        // TileSide. Five games would get (686 - 64) / 5 = 124.4. Math.Max prevents a division by
        // zero when there are no games.
        var count = Math.Min(games.Length, MaxGames);
        var side = MathF.Min(TileSide, (width - (count - 1) * TileGap) / Math.Max(count, 1));
        // Half of the width left over goes before the first tile, which centres the row.
        var left = Look.SheetMargin + (width - count * side - (count - 1) * TileGap) / 2;
        for (var i = 0; i < _miniGameList.Count; i++)
        {
            var tile = _miniGameList[i];
            tile.Node.On = i < count;
            if (i >= count)
                continue;
            var size = MiniGameWidget.SizeOf(TileSide, secondLine: false);
            // x and y are the centre of the tile. The node keeps its full size around that point
            // and only its scale shrinks, so 124.4 of 218 gives a scale of about 0.57.
            var (x, y) = (left + i * (side + TileGap) + side / 2, 32 + size.Y / 2);
            tile.Node.At(x - size.X / 2, y - size.Y / 2, size.X, size.Y).Scale = new(side / TileSide);
            // The key is assigned only when it differs, so an update of the room with the same
            // games does not set it again.
            if (tile.MiniGameKey != games[i].gameKey)
                tile.MiniGameKey = games[i].gameKey;
        }
    }

    /// <summary>
    /// All page changes go through here, which keeps the back button in step: it is on for every
    /// group except the list.
    /// </summary>
    private void ShowGroup(Node group, GroupNavController.NavDirection direction)
    {
        _backButton.Node.On = group != _gameListGroup;
        _navController.NavigateToGroup(group, direction);
    }

    /// <summary>
    /// Opens the page of a game once its details have arrived. A null key leaves the current page
    /// as it is, which is how UpdateDisplay calls it when no game is remembered.
    /// </summary>
    private async void ShowGroup_GameDetails(string? key)
    {
        if (key == null)
            return;
        // Set before the wait, because the check after it compares against this field. If the
        // player taps another game, goes back or closes the popup meanwhile, the late answer is
        // dropped.
        _viewedGameKey = key;
        var details = await _minigameManager.GetMinigameDetails(key);
        if (details == null || key != _viewedGameKey || !ActiveAndEnabled)
            return;
        ShowGroup(_gameDetailsGroup, GroupNavController.NavDirection.Forward);
        _gameDetailsGroup.ApplyContext(MiniGameContext.TournamentDetails, details);
    }

    [Template]
    private static Node Build()
    {
        var root = new Node("TournamentDetailsToastPopup");
        root.Box.Stretch();
        var dimmer = root.Fill("Dimmer");
        dimmer.AddBox(Styles.Dimmer);
        var popup = root.Add<TournamentDetailsToastPopup>();
        // A tap on the visible part of the page behind closes the popup.
        popup._dismissButton = root.Put("Away", 0, 0, Look.Width, Top).Add<ClickReaction>();
        popup._dismissButton.Node.Add<TapArea>();
        popup._dismissButton.PulseOnClick = false;
        var slider = root.Fill("Slider");
        popup._chrome = slider.Add<OpacityGroup>();
        var slide = root.Add<ToastPopupAnimator>();
        (slide._chrome, slide._dimmer) = (popup._chrome, dimmer.Add<OpacityGroup>());

        var card = slider.Put("Card", 0, Top, Look.Width, Look.Height - Top);
        var ground = new BoxStyle
        {
            Corner = 40,
            TopOnly = true,
            Shadow = Styles.PopupShadow,
        };
        var display = popup._tournamentDisplay = TournamentDisplay.On(card, ground, 600, 142, 520, 340);
        display.AddPicture(488, 28, 226);
        card.Put("Handle", 333, 14, 84, 8).AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.4f), Corner = 4 });
        display._nameLabel = display.Word(TextStyle.Hero, 32, 38, 450, 84).Shrink(44).OneLine();
        display._playerLimit = display.Word(TextStyle.Name.At(26), 34, 126, 400, 36);
        display._description = display.Word(TextStyle.Strong.At(23), 34, 168, 430, 96).Shrink(20).FromTop();
        (display._description.MaxLines, display._description.Ellipsis) = (3, true);

        var sheet = card.Put("Sheet", 0, SheetTop, Look.Width, Look.Height - Top - SheetTop);
        sheet.AddBox(Styles.Sheet);
        var pages = sheet.Put("Pages", 0, 0, Look.Width, 890);
        pages.Add<Mask>();
        popup._navController = pages.Add<GroupNavController>();
        var list = popup._gameListGroup = pages.Fill("Games");
        for (var i = 0; i < MaxGames; i++)
        {
            // The position is only a start value, as ShowGames places the tiles for the actual
            // number of games.
            var node = list.Put("Game", 0, 0, TileSide, 256);
            node.Add<TapArea>();
            popup._miniGameList.Add(MiniGameWidget.On<GameTile>(node, TileSide, align: Align.Middle));
            node.Add<ClickReaction>();
        }
        list.Text("Prizes", TextStyle.Head, 32, 312, 400, 48);
        for (var i = 0; i < MaxPrizes; i++)
        {
            var row = list.AddRow("Prize", 32, 370 + i * 124, 686, 112);
            // The first three rows get medal-1 to medal-3 and the fourth gets the star.
            row.Sprite(i < 3 ? $"icons/medal-{i + 1}" : "icons/star", 18, 8, 96, 96);
            popup._prizeList.Add(TournamentRewardDisplay.On(row, 40, 136, 28, Look.Cream));
        }

        var game = popup._gameDetailsGroup = pages.Fill("Game");
        game.On = false;
        var preview = game.Put("Preview", 32, 32, 686, 560);
        preview.Add<Mask>().Corner = 32;
        MiniGamePreviewImageWidget.On(preview);
        GameDetailsAdvancedWidget.On(game.Put("Facts", 32, 620, 686, 240));

        popup._backButton = sheet.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, 52, 52);
        // Kit.MainTop is a position on the page, so the offsets of the card and the sheet are
        // subtracted to place the button inside the sheet.
        popup._enterButton = sheet.AddButton("Enter", ButtonKind.Primary, 32, Kit.MainTop - Top - SheetTop, 686, 88);
        return root;
    }
}
