namespace Velmora;

/// <summary>Starts a duel with a random game and opponent.</summary>
[Service(InMainScene = true)]
public sealed class QuickDuel(
    MiniGameManager games,
    SmartMatchService matches,
    PingPongManager duels,
    PlayerManager players,
    Config config,
    DisplayManager display,
    SignalBus signals
)
{
    private readonly VelmoraRandom _randomizer = new();

    /// <summary>Keys of the games to choose from, in random order.</summary>
    public List<string> Games() =>
        _randomizer.RandomizeList(games.AvailableMiniGamesForSmartMatch().Select(game => game.key).Where(key => key.Length > 0));

    /// <summary>A random game, if possible another one than the last; null when there is none.</summary>
    public async Task<MinigameDetails?> DrawGame(string? last = null)
    {
        var keys = Games();
        return keys.Count == 0 ? null : await games.GetMinigameDetails(keys.Find(key => key != last) ?? keys[0]);
    }

    /// <summary>A player who plays that game too; null when the server finds none.</summary>
    public Task<IPlayer?> FindOpponent(string game)
    {
        var found = new TaskCompletionSource<IPlayer?>();
        matches.FetchMinigameMatches(game, "Easy", 1, answer => found.TrySetResult(answer.FirstOrDefault()));
        return found.Task;
    }

    /// <summary>The practice robot, which can always play; null while a game with it is running.</summary>
    public IPlayer? FreeRobot =>
        duels.GetRelationshipByOpponent(config.secondBotId) is null or { CurrentState: PingPongRelationship.State.PlayerChoice }
            ? players.Get(config.secondBotId)
            : null;

    /// <summary>Starts the duel and its first turn. If the game is new to the player, its rules come first.</summary>
    /// <param name="screen">
    /// The screen that asked. If the player has left it, the turn does not start but can be played later in the duel.
    /// </param>
    /// <returns>False when the server refuses.</returns>
    public async Task<bool> Play(
        IPlayer opponent,
        MinigameDetails game,
        PingPongCreateRelationshipPlacement source,
        AppPanel screen,
        Action<Error> whyNot
    )
    {
        var (_, duel) = await duels.CreateRelationship(opponent.velmoraID, source, whyNot);
        if (duel == null)
        {
            // The cached suggestions may be out of date, which would explain the refusal.
            matches.Reset();
            return false;
        }
        if (!(await duels.PickGame(game, duel.RelationshipId, whyNot)).success)
            return false;
        if (!screen.ActiveAndEnabled || !await TutorialGate.Pass(game.key, game, opponent, games, display, signals))
            return true;
        display.SetRootPanelGeneric<PvpGameController>(
            animate: false,
            host =>
            {
                host.SetPlacement(source.ToString());
                host.SetRelationshipAndGame(duel);
            }
        );
        return true;
    }
}
