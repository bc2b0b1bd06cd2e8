using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>Where the main button of a duel's screen leads.</summary>
public enum DuelWay
{
    None,
    PlayTurn,
    ChooseGame,
    NextMatch,
    NewMatch,
    NewWeek,
}

/// <summary>The next thing that a duel's screen shows: a result with its reward, or the next action.</summary>
/// <param name="Small">A smaller text above the words.</param>
/// <param name="Button">Empty while a reward is being paid: the step after it has its own button.</param>
public sealed record DuelStep(DuelWay Way, string Button, string Words = "", string Small = "")
{
    /// <param name="wonGame">Whether the player won the last game; null when it has no reward to claim.</param>
    /// <param name="week">The wins of both players in a finished week that was not viewed yet.</param>
    /// <param name="waiting">Number of other duels in which it is the player's turn.</param>
    /// <param name="draw">Both scores of that game were equal. The player who did not pick the game wins it.</param>
    public static DuelStep Of(State state, bool? wonGame, (int Mine, int Theirs)? week, int waiting, bool draw = false) =>
        (wonGame, week, state) switch
        {
            (true, _, _) => new(DuelWay.None, "", "You won!", draw ? "A draw, but they picked the game" : ""),
            (false, _, _) => new(DuelWay.None, "", "They won!", draw ? "A draw, but you picked the game" : ""),
            (_, var (mine, theirs), _) => new(
                DuelWay.NewWeek,
                "Start New Week",
                mine > theirs ? "You won!" : "Check out the results",
                "The week is over..."
            ),
            (_, _, State.Invited or State.PlayerTurn) => new(DuelWay.PlayTurn, "Play"),
            (_, _, State.PlayerChoice) => new(DuelWay.ChooseGame, "Choose Game"),
            _ when waiting > 0 => new(DuelWay.NextMatch, $"Next Match ({waiting})"),
            _ => new(DuelWay.NewMatch, "Start New Match"),
        };
}
