using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>Where the big button of a duel's screen leads.</summary>
public enum DuelWay
{
    None,
    PlayTurn,
    ChooseGame,
    NextMatch,
    NewMatch,
    NewWeek,
}

/// <summary>What the screen of a duel shows next: a result with its reward, or the one thing to do now.</summary>
/// <param name="Small">A line above the words.</param>
/// <param name="Button">Empty while a reward is being paid: what follows has its own button.</param>
public sealed record DuelStep(DuelWay Way, string Button, string Words = "", string Small = "")
{
    /// <param name="wonGame">How the last game ended, while its reward can be claimed.</param>
    /// <param name="week">The wins of a finished week that waits to be looked at: the player's and the other's.</param>
    /// <param name="waiting">Other duels in which it is the player's move.</param>
    /// <param name="draw">Both had the same score in that game: it goes to whoever did not pick it.</param>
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
