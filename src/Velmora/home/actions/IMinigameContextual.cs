namespace Velmora;

/// <summary>The purpose for which a view shows a minigame.</summary>
public enum MiniGameContext
{
    Discover = 0,
    SelectOpponent = 2,
    StartDuel = 5,
    AcceptDuel = 10,
    TakeTurn = 11,
    TournamentDetails = 15,
    PvpGameSummary = 20,
    Lab = 25,
    Tutorial = 30,
    AutoTutorial = 31,
}

/// <summary>
/// A part of a view that shows one minigame. The view passes the same data to all parts, and each decides what to show.
/// </summary>
public interface IMinigameContextual
{
    void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame);
}

public static class MinigameContext
{
    /// <summary>Passes the data to all such parts below the node, including hidden ones.</summary>
    public static void ApplyContext(
        this Node view,
        MiniGameContext context,
        MinigameDetails gameDetails,
        IPlayer? opponent = null,
        PingPongGame? pingPongGame = null
    )
    {
        foreach (var part in view.FindChildren<IMinigameContextual>(inactiveToo: true))
            part.ApplyContext(context, gameDetails, opponent, pingPongGame);
    }
}
