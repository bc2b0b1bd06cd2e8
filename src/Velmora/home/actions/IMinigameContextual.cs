namespace Velmora;

/// <summary>Why a view shows a minigame.</summary>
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

/// <summary>A part of a view around one minigame. The view tells all its parts the same; each decides what it shows.</summary>
public interface IMinigameContextual
{
    void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame);
}

public static class MinigameContext
{
    /// <summary>Tells every such part below the node, hidden ones too.</summary>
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
