namespace Velmora;

/// <summary>For players who leave opponent and game to chance: finds both and starts the duel.</summary>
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

    /// <summary>Keys of the games to draw from, in any order.</summary>
    public List<string> Games() =>
        _randomizer.RandomizeList(games.AvailableMiniGamesForSmartMatch().Select(game => game.key).Where(key => key.Length > 0));

    /// <summary>One of them that is not the last one, if there is another.</summary>
    public async Task<MinigameDetails?> DrawGame(string? last = null)
    {
        var keys = Games();
        return keys.Count == 0 ? null : await games.GetMinigameDetails(keys.Find(key => key != last) ?? keys[0]);
    }

    /// <summary>Somebody who plays that game as well; none when the server has nobody.</summary>
    public Task<IPlayer?> FindOpponent(string game)
    {
        var found = new TaskCompletionSource<IPlayer?>();
        matches.FetchMinigameMatches(game, "Easy", 1, answer => found.TrySetResult(answer.FirstOrDefault()));
        return found.Task;
    }

    /// <summary>The robot that always has time, unless a game with it runs already.</summary>
    public IPlayer? FreeRobot =>
        duels.GetRelationshipByOpponent(config.secondBotId) is null or { CurrentState: PingPongRelationship.State.PlayerChoice }
            ? players.Get(config.secondBotId)
            : null;

    /// <summary>Begins the duel and plays the first turn, after the rules when chance has drawn a game that is new to the player.</summary>
    /// <param name="screen">Where the player asked; one who has left it meanwhile finds the turn in the duel.</param>
    /// <returns>False when the server does not agree.</returns>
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
            // The suggestions may be older than the reason for the refusal.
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
