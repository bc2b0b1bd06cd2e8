/*
 * Picks the game first and then looks for an opponent, the reverse of its base class. The base's
 * OnShow clears the card and calls Init, which chooses a game, writes its title and asks for
 * players. The answer goes to ShowPlayer, and a tap is handled by the base's StartMatch.
 */
namespace Velmora;

/// <summary>Suggests a duel in one of the player's favourite games, with an opponent who plays it too.</summary>
public sealed class FavoriteGameCarouselCard : SuggestedMatchCarouselCard
{
    private const string SimilarSkill = "Similar Skill";

    private static readonly CardColors Colors = new(new("#FFAD00", "#FF8080"), "#FF4567", "#C24A55");
    /// <summary>
    /// Separate from the base's private list of the same name, so the two kinds of card do not
    /// block each other's games.
    /// </summary>
    private static readonly List<string> RecentGames = [];
    private static readonly VelmoraRandom GameRandomizer = new();

    [Inject]
    private readonly SmartMatchService _smartMatch = null!;

    private readonly Latest _latest;

    public FavoriteGameCarouselCard() => _latest = new(this);

    public override bool shouldShow => base.shouldShow && Games().Count > 0;
    protected override string Placement => "CarouselFavorite";
    protected override PingPongCreateRelationshipPlacement PingPongCreateSource => PingPongCreateRelationshipPlacement.CarouselFavorite;
    protected override CardColors cardColor => Colors;

    private List<string> Games() =>
        _localUser.favMinigames() is { Count: > 0 } favorites
            ? [.. favorites]
            : [.. MiniGameManager.AvailableMiniGamesForSmartMatch().Select(game => game.key)];

    protected override async void Init()
    {
        var games = GameRandomizer.RandomizeList(Games());
        if (games.Count == 0)
            return;
        // The list holds three games at most, so four different candidates always leave a fresh
        // one. If all are recent, the last of the shuffled list is repeated.
        var game = games.Find(key => !RecentGames.Contains(key)) ?? games[^1];
        Remember(RecentGames, game);
        MinigameKey = game;
        var token = _latest.Begin();
        var details = await MiniGameManager.GetMinigameDetails(game);
        // Another Init may have begun during the wait; its title must not be overwritten.
        if (token.Stale)
            return;
        Title.Text = details?.ShownTitle + "?";
        _smartMatch.FetchMinigameMatches(
            game,
            "Easy",
            1,
            players =>
            {
                if (!token.Stale && players.Length > 0)
                    ShowPlayer(players[0]);
            }
        );
    }

    protected override void ShowPlayer(IPlayer? player)
    {
        // The base writes a "Duel" title, so the game's title is saved and put back.
        var title = Title.Text;
        base.ShowPlayer(player);
        Title.Text = player == null ? "" : title;
        Line.Text = player == null ? "" : "with " + player.shortenedName;
        if (player is not { isOnline: true })
            ShowMessage(SimilarSkill);
    }

    public static new FavoriteGameCarouselCard On(Node parent) => Build<FavoriteGameCarouselCard>(parent, Colors, gameFirst: true);
}
