/*
 * Proposes an opponent and a game, and starts the duel on a tap. OnShow resets the card and calls
 * Init, which asks for a player; the answer runs ShowPlayer and then SelectGame, which sets
 * MinigameKey and the banner. StartMatch works with whatever has arrived by the time of the tap.
 * Answers can come late, so a token from _latest is checked after each wait. Subclasses change the
 * source, colours and Init.
 */
namespace Velmora;

/// <summary>Suggests a duel with another player in one of their favourite games.</summary>
public class SuggestedMatchCarouselCard : ActivityCarouselCard
{
    private const int LowestLevel = 3,
        Remembered = 3;
    protected const string OnlineNow = "Online Now";

    protected sealed record CardColors(Pair Gradient, Rgba Accent, Rgba Lip);

    private static readonly CardColors DefaultCardColor = new(new("#F8F31D", "#E8B312"), "#E69912", "#B98409");
    private static readonly string[] Messages = ["Most Played", "Favorite Game", "Plays Often"];

    // Shared by all cards of this kind, so that they do not repeat a game too soon.
    private static readonly List<string> RecentGames = [];

    [Inject]
    protected readonly ILocalUser _localUser = null!;

    [Inject]
    protected readonly MiniGameManager MiniGameManager = null!;

    [Inject]
    private readonly SuggestedPlayerManager _suggestedPlayerManager = null!;

    private readonly Latest _latest;
    private Avatar _playerWidget = null!;
    private Label _messageLabel = null!,
        _level = null!;
    private Node _banner = null!,
        _levelBadge = null!;
    private Box _accentBanner = null!;

    protected DuelGameWidget _miniGameWidget = null!;

    public SuggestedMatchCarouselCard() => _latest = new(this);

    protected IPlayer? Player { get; private set; }
    /// <summary>
    /// Has no field of its own: the game widget holds the key, so Build must have set the widget
    /// before this is used.
    /// </summary>
    protected string? MinigameKey
    {
        get => _miniGameWidget.MiniGameKey;
        set => _miniGameWidget.Show(value);
    }

    public override bool shouldShow => _localUser.iq >= LowestLevel;

    protected virtual string Placement => "CarouselSuggested";
    protected virtual PingPongCreateRelationshipPlacement PingPongCreateSource => PingPongCreateRelationshipPlacement.CarouselSuggested;
    protected virtual CardColors cardColor => DefaultCardColor;

    protected override void OnShow()
    {
        // Clears Player as well as the picture, so a tap during loading cannot start a duel with
        // the previous opponent.
        ShowPlayer(null);
        Init();
    }

    protected virtual void Init()
    {
        var token = _latest.Begin();
        _suggestedPlayerManager.GetNextPlayer(player =>
        {
            if (token.Stale || player == null)
                return;
            ShowPlayer(player);
            _ = SelectGame(player, token);
        });
    }

    private async Task SelectGame(IPlayer player, Latest.Token token)
    {
        var games = player.favMinigames().ToList();
        for (var i = 0; i < games.Count; i++)
        {
            var details = await MiniGameManager.GetMinigameDetails(games[i]);
            if (token.Stale)
                return;
            // A recent game is skipped unless it is the last one. With favourites A, B, C all
            // recent, C is taken. If no game passes, the key stays null and a tap leads to the
            // game selector.
            if (details == null || (RecentGames.Contains(games[i]) && i < games.Count - 1))
                continue;
            Remember(RecentGames, games[i]);
            MinigameKey = games[i];
            // The remainder keeps the index within the three messages: the fifth favourite, i = 4,
            // gets "Favorite Game".
            ShowMessage(player.isOnline ? OnlineNow : Messages[i % Messages.Length]);
            return;
        }
    }

    protected static void Remember(List<string> recent, string game)
    {
        // Repeats are not merged: adding C to A, B, C leaves B, C, C, and A may be suggested
        // again.
        recent.Add(game);
        if (recent.Count > Remembered)
            recent.RemoveAt(0);
    }

    /// <summary>Null shows a placeholder.</summary>
    protected virtual void ShowPlayer(IPlayer? player)
    {
        Player = player;
        // Set first, so that the placeholder replaces an earlier player's picture when player is
        // null.
        _playerWidget.Picture = "avatars/default-player";
        if (player != null)
            _playerWidget.Show(player);
        _playerWidget.Online = player?.isOnline == true;
        // The level is hidden for bots and for the placeholder.
        _levelBadge.On = player is { isBot: false };
        _level.Text = $"{player?.iq}";
        Title.Text = player == null ? "Duel\nsomeone?" : $"Duel\n{player.shortenedName}?";
        ShowMessage(player?.isOnline == true ? OnlineNow : "");
        // The accent comes from the virtual cardColor, so a subclass must return the same colours
        // there that it passes to Build.
        _accentBanner.Style = _accentBanner.Style with { Fill = player?.isOnline == true ? Look.Leaf : cardColor.Accent };
    }

    protected void ShowMessage(string text)
    {
        _banner.On = text.Length > 0;
        _messageLabel.Text = text;
        // Adds 14 on each side of the text: a measured width of 101.3 gives 102 + 28 = 130. An
        // empty text hides the banner.
        var width = MathF.Ceiling(_messageLabel.Measure().X) + 28;
        _banner.At(26, -14, width, 56);
        _messageLabel.Node.At(0, 14, width, 42);
    }

    protected override void OnHide()
    {
        MinigameKey = null;
        base.OnHide();
    }

    protected override void Act() => StartMatch();

    private void StartMatch()
    {
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = Placement });
        _signalBus.Fire(new PingPongUpdateSourceSignal { PlacementId = PingPongCreateSource });
        // A locked game counts as none, so the player is sent to the selector with the opponent
        // already set.
        var game = MinigameKey is { } key && !MiniGameManager.IsLocked(key) ? key : null;
        // No opponent is loaded yet, so let the player pick a game first.
        if (Player is not { } opponent)
            _displayManager.PushGeneric<PvpGameSelectorPanel>();
        else if (game != null)
            _displayManager.OpenPopup<PvpStartGameToastPopup>().SetOpponentAndGame(opponent, game);
        else
            _displayManager.PushGeneric<PvpGameSelectorPanel>().SetOpponent(opponent, PingPongCreateSource);
    }

    public static SuggestedMatchCarouselCard On(Node parent) =>
        Build<SuggestedMatchCarouselCard>(parent, DefaultCardColor, gameFirst: false);

    /// <param name="gameFirst">Show the game large and the player small.</param>
    protected static T Build<T>(Node parent, CardColors colors, bool gameFirst)
        where T : SuggestedMatchCarouselCard, new()
    {
        var card = Build<T>(parent, colors.Gradient, colors.Lip, "Duel\nsomeone?", "", "Play");
        var pictures = card.Face.Put("Pictures", 0, 0, Width, Height);
        Node face,
            tile;
        if (gameFirst)
        {
            // The opponent is added after the game here, and before it in the other layout, so the
            // small picture lies over the large one.
            tile = pictures.Put("Game", 246, 40, 172, 172);
            face = pictures.Put("Opponent", 218, 158, 112, 112);
        }
        else
        {
            face = pictures.Put("Opponent", 244, 22, 164, 164);
            tile = pictures.Put("Game", 296, 142, 126, 126);
        }
        card._playerWidget = Avatar.On(face, "avatars/default-player");
        // With the game first, the widget gets no label, because FavoriteGameCarouselCard writes
        // the opponent's name into Line.
        card._miniGameWidget = DuelGameWidget.On(tile, gameFirst ? null : card.Line);
        Sway(tile, gameFirst ? -4 : -6);
        // Place the level where the game does not cover it.
        var badge = card._levelBadge = gameFirst ? pictures.Put("Level", 200, 242, 50, 38) : pictures.Put("Level", 236, 152, 50, 38);
        badge.AddBox(
            new BoxStyle
            {
                Fill = Look.Badge,
                Corner = 19,
                Border = 3,
                BorderColor = Look.Night7,
            }
        );
        card._level = badge.Fill("Number").Write("", TextStyle.SmallButton, Align.Middle).Tone(Look.Ink);

        // The mask cuts off the banner's upper 14 units, with its rounded top corners. The visible
        // 42 units are where the label sits.
        var window = card.Face.Put("Tag", 0, 0, Width, 60);
        window.Add<Mask>();
        card._banner = window.Put("Banner", 26, -14, 100, 56);
        card._accentBanner = card._banner.AddBox(new BoxStyle { Fill = colors.Accent, Corner = 14 });
        card._messageLabel = card._banner.Put("Word", 0, 14, 100, 42).Write("", TextStyle.SmallButton.At(21), Align.Middle).Tone(Look.Ink);
        // Without wrapping, ShowMessage measures the full text on one line, whatever width the
        // banner had before.
        card._messageLabel.Wrap = false;
        return card;
    }
}
