namespace Velmora;

/// <summary>Catalogue records from a reply or a push.</summary>
[Signal]
public sealed class MinigameDetailsUpdate
{
    public List<RLData> minigameList = [];
}

/// <summary>Instant game records from a reply or a push.</summary>
[Signal]
public sealed class InstantGameConfigsUpdate
{
    public List<RLData> instantGameConfigs = [];
}

[Signal]
public sealed class MinigameDetailsUpdateSignal
{
    public MinigameDetails gameDetails = null!;
}

[Signal]
public sealed class MinigameListUpdateSignal;

[Signal]
public sealed class DynamicDetailsUpdatedSignal(string gameId)
{
    public string GameId { get; } = gameId;
}

[Signal]
public sealed class GameSelectionSourceSignal
{
    /// <summary>The screen on which the next game was chosen.</summary>
    public string PlacementId = "Unknown";
}

public sealed class FinishedRoundSignal
{
    public GameRound round = null!;
}

public sealed class MiniGameEventSignal
{
    public enum EventType
    {
        START,
        COMPLETE,
    }

    public EventType eventType;
}

/// <summary>A round that counts towards the next interstitial.</summary>
public sealed class InterstialRoundCountSignal
{
    public MiniGameModes mode;
}

[Signal]
public sealed class LocalPlayerStartedRoundSignal
{
    public GameRound round = null!;
}
