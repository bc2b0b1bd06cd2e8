namespace Velmora;

/// <summary>Requests to the server about duels. Sent by name.</summary>
public enum PingPongRequestType
{
    ListRelationships,
    ListPlayerRelationships,
    CreateRelationship,
    AcceptRelationship,
    DeclineRelationship,
    ClaimRelationshipReward,
    ViewWeeklyRelationshipSummary,
    ClaimWeekReward,
    ListRelationshipGames,
    PickGame,
    SubmitScore,
    SurrenderGame,
    ClaimGameReward,
    MuteRelationship,
    UnmuteRelationship,
}

/// <summary>The game that a player picks for a duel.</summary>
/// <param name="modConfig">The player's changes to the game's options, as JSON; null for an unchanged game.</param>
/// <param name="assetIds">Assets that the changed game uses and its players must load.</param>
public sealed record PickGameParams(
    MinigameDetails minigameDetails,
    string relationshipId,
    string? modConfig = null,
    IReadOnlyList<string>? assetIds = null
)
{
    internal RLRequestData ToData()
    {
        var data = new RLRequestData()
            .AddString("relationshipId", relationshipId)
            .AddString("minigame", minigameDetails.key)
            .AddString("minigameGameType", minigameDetails.GameType.ToString());
        if (modConfig != null)
            data.AddString("modConfig", modConfig);
        if (assetIds is { Count: > 0 })
            data.AddStringList("assetIds", [.. assetIds]);
        return data;
    }
}

/// <summary>A page of the games that two players played in one week.</summary>
public sealed record ListRelationshipGamesParams(string relationshipId, string weekId, int entries, int offset)
{
    internal RLRequestData ToData(string? pagingToken) =>
        new RLRequestData()
            .AddString("relationshipId", relationshipId)
            .AddString("weekId", weekId)
            .AddNumber("entries", entries)
            .AddNumber("offset", offset)
            .AddString("pagingToken", pagingToken);
}
