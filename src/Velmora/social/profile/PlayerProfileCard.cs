/*
 * Draws a player's face, name, league, contact buttons and favourite games, and keeps them current
 * while the card is visible. On builds the card once, and setting player starts everything else:
 * UpdateUI draws what is known, a refresh is requested, and a PlayerProfileUpdateSignal for the
 * same id draws again. UpdateUI ends by starting UpdateMinigameGrid, which loads the games one
 * after another and gives up when a newer run begins. The button handlers read the player at the
 * time of the click, so they are wired only once.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A short profile: face, favourite games, and buttons to contact the player.</summary>
public sealed class PlayerProfileCard : Component
{
    private const int Games = 3;

    /// <summary>A robot's card has fewer buttons. This offset centres its games in the remaining room.</summary>
    private const float RobotGap = 42;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PlayerContact _contact = null!;

    /// <summary>
    /// Tells a run of UpdateMinigameGrid whether a newer one has begun.
    /// </summary>
    private readonly Latest _latest;
    private readonly List<MiniGameWidget> _favoriteGames = [];
    private PlayerScene _scene = null!;
    private Label _name = null!;
    private Flag _country = null!;
    private Node _games = null!;
    private LeagueLampWidget _leaguesBadgeWidget = null!;
    private FollowButton _followToggle = null!;
    private ChallengeButton _playButton = null!;
    private RaisedButton _blockButton = null!;
    private Node[] _forPeople = [];
    private Node _forRobots = null!;
    private IPlayer? _player;

    /// <summary>
    /// Set here because a field initializer cannot use this.
    /// </summary>
    public PlayerProfileCard() => _latest = new(this);

    public IPlayer? player
    {
        get => _player;
        set
        {
            // The same player again causes no second refresh. OnHide sets null, so reopening the
            // card for that player does load again.
            if (_player == value)
                return;
            _player = value;
            if (value == null)
                return;
            // Draws the data at hand without waiting for the refresh below. Newer data reaches the
            // card through the subscription in OnShow.
            UpdateUI();
            // Load the current profile.
            _ = value.RefreshPlayer(true);
            _social.AddRecentlyViewedPlayerId(value.velmoraID);
        }
    }

    protected override void OnShow() =>
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(update =>
            {
                // Compares ids, so a signal that carries another object for the same player counts
                // too. UpdateUI still draws _player, not the object in the signal.
                if (update.player.velmoraID == _player?.velmoraID)
                    UpdateUI();
            })
            .In(UntilHidden);

    protected override void OnHide() => player = null;

    /// <summary>
    /// Needs a player: the setter calls it after its null check.
    /// </summary>
    private void UpdateUI()
    {
        var shown = _player!;
        _scene.Show(shown);
        _name.Text = shown.shortenedName;
        _country.Node.On = !string.IsNullOrEmpty(shown.country);
        _country.Country = shown.country ?? "";
        _followToggle.Player = shown;
        _playButton.Player = shown;
        _playButton.Node.On = !shown.isLocalPlayer;
        // Hide what robots cannot do.
        foreach (var part in _forPeople)
            part.On = !shown.isBot;
        _forRobots.On = shown.isBot;
        // The default place moves the games back when a person follows a robot on the same card.
        _games.Box.Place = shown.isBot ? new(0, -RobotGap) : default;
        _blockButton.Kind = shown.IsChatGeneralBlocked ? ButtonKind.Destructive : ButtonKind.Secondary;
        // A negative division means no league, so nothing is looked up and the lamp is hidden.
        _leaguesBadgeWidget.division = shown.leaguesDivision >= 0 ? _leagues.getLeagueDivisionInfo(shown.leaguesDivision) : null;
        _leaguesBadgeWidget.Node.On = _leaguesBadgeWidget.division != null;
        UpdateMinigameGrid(shown);
    }

    /// <summary>
    /// Fills the tiles in the order of the favourites and clears those left over. It returns to
    /// UpdateUI at the first wait, so tiles may show the previous games for a moment.
    /// </summary>
    private async void UpdateMinigameGrid(IPlayer shown)
    {
        // Makes earlier runs stale, so two runs do not write to the same tiles.
        var token = _latest.Begin();
        // Holds the tiles not filled yet. With two games for three tiles, the last tile stays in
        // the queue and is reset at the end.
        var free = new Queue<MiniGameWidget>(_favoriteGames);
        // Copy the list, because it may change during the loop.
        foreach (var key in shown.favMinigames().ToList())
        {
            // All tiles are filled, so there is nothing left to reset.
            if (free.Count == 0)
                return;
            var game = await _miniGameManager.GetMinigameDetails(key);
            // Checked after the wait and before any tile changes, because the tiles now belong to
            // the newer run.
            if (token.Stale)
                return;
            // A key without details uses up no tile, so the next favourite moves up. The key is
            // also removed from the player's favourites.
            if (game != null)
                free.Dequeue().ShowGame(game);
            else
                shown.favMinigames().Remove(key);
        }
        foreach (var tile in free)
            tile.ResetAll();
    }

    /// <summary>
    /// Gets null from a tile that shows no game, and then does nothing.
    /// </summary>
    private void PlayMinigame(MinigameDetails? game)
    {
        if (game == null || _player == null)
            return;
        // A locked game leads to the leagues offer instead, and no selection source is reported.
        if (_miniGameManager.IsLocked(game.key))
        {
            _displayManager.OfferLeagues(_leagues, _signalBus);
            return;
        }
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "BasicProfileFavorite" });
        // On their own card the local player goes on to set up a duel. On another player's card
        // the game's details open.
        if (_player.isLocalPlayer)
            _displayManager.PushGeneric<PvpGameConfigPanel>().MiniGameKey = game.key;
        else
            _displayManager.PushGeneric<GameDetailsPanel>().Setup(game.key, MiniGameContext.Discover);
    }

    // ---- template

    /// <param name="picture">Height of the background behind the face.</param>
    public static PlayerProfileCard On(Node node, float picture)
    {
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        var inside = width - 64;
        var card = node.Add<PlayerProfileCard>();
        // The face is a centred square half as high as the picture. A width of 650 and a picture
        // of 420 give a side of 210 at x = 220.
        var side = picture * 0.5f;
        card._scene = PlayerScene.On(
            node.Put("Scene", 0, 0, width, picture),
            44,
            Rgba.Lerp(Look.Night6, Look.Night7, picture / height),
            ((width - side) / 2, picture * 0.34f, side)
        );
        card._scene.Face.Clicked += () =>
        {
            if (card._player is { } player)
                card._displayManager.ShowPicture(player);
        };
        card._leaguesBadgeWidget = LeagueLampWidget.On(node.Put("League", 30, picture - 128, 108, 108), tells: true);

        var line = node.Put("Name", 20, picture + 6, width - 40, 70);
        var row = line.Add<Row>();
        (row.Align, row.Spacing) = (Corner.Middle, 16);
        card._name = new Node("Name", line).Write("", TextStyle.Title.At(58), Align.Middle).GiveWay(36);
        card._country = new Node("Country", line).Add<Flag>();
        card._country.Node.Box.Size = new(48, 32);

        var top = picture + 92;
        // Leaves three columns of 88 for the icon buttons. With a width of 650 it is 586 - 264 =
        // 322 wide and ends at 354, and the icons start at 370, 458 and 546.
        card._followToggle = FollowButton.On(node, 32, top, inside - 3 * 88);
        var chat = node.AddIconButton(MaterialIconKind.Chat, ButtonKind.Secondary, width - 280, top);
        chat.Clicked += () => card._contact.Chat(card._player);
        var gift = node.AddIconButton(MaterialIconKind.Gift, ButtonKind.Secondary, width - 192, top);
        gift.Clicked += () => card._contact.Gift(card._player);
        ChatLock.On(chat);
        ChatLock.On(gift);
        card._blockButton = node.AddIconButton(MaterialIconKind.Cancel, ButtonKind.Secondary, width - 104, top);
        card._blockButton.Clicked += () => card._contact.Block(card._player);

        card._games = node.Fill("Games");
        card._games.Text("Favorite games", TextStyle.Head.At(36), 32, picture + 186, inside, 44);
        // Shares the inner width after taking off the gaps of 18. With 586 inside, each tile is
        // (586 - 36) / 3, about 183.3 wide, and the third ends at 618, level with the buttons.
        var each = (inside - (Games - 1) * 18) / Games;
        for (var i = 0; i < Games; i++)
        {
            var game = MiniGameWidget.BuildButton(
                tile => MiniGameWidget.On<GameTile>(tile, each, align: Align.Middle),
                MiniGameWidget.SizeOf(each)
            );
            game.SetParent(card._games, Keep.Local);
            game.At(32 + i * (each + 18), picture + 240, each, MiniGameWidget.SizeOf(each).Y);
            // Declared inside the loop, so each click handler keeps its own tile. Details is read
            // at the click and gives the game shown then.
            var tile = game.FindChild<MiniGameWidget>(true)!;
            game.Get<ClickReaction>()!.Clicked += () => card.PlayMinigame(tile.Details);
            card._favoriteGames.Add(tile);
        }

        var profile = node.AddButton("Full profile", ButtonKind.Secondary, 32, height - 204, inside, 68);
        profile.Clicked += () =>
        {
            if (card._player is { } player)
                card._displayManager.ShowProfile(player);
        };
        // UpdateUI switches these off for a robot. The play button is not among them, so a robot
        // can still be challenged.
        card._forPeople = [card._followToggle.Node, chat.Node, gift.Node, card._blockButton.Node, profile.Node];
        // Lies where the contact buttons are, which works because the two are never visible
        // together.
        card._forRobots = node.Text("A robot of the fair, always up for a game", TextStyle.Body, 32, top + 12, inside, 72, Align.Middle)
            .Tone(Look.Mist)
            .Node;
        card._playButton = ChallengeButton.On(
            node.AddButton("Play", ButtonKind.Primary, 32, height - 120, inside, 88, MaterialIconKind.Play),
            PingPongCreateRelationshipPlacement.BasicProfilePlay
        );
        return card;
    }
}
