namespace Velmora;

public enum TournamentStatus
{
    WaitingForPlayers,
    Active,
    WaitingForResults,
    Complete,
}

/// <summary>A tournament as it is offered: its games, its prizes, and who may enter.</summary>
public interface ITournamentDescriptor : ICategorizable
{
    string descriptorId { get; }
    string name { get; }
    string description { get; }
    string iconUrl { get; }
    Rgba background { get; }

    /// <summary>Can be entered now.</summary>
    bool isActive { get; }

    /// <summary>Below 1 everybody plays in one room.</summary>
    int maximumPlayersPerRoom { get; }

    /// <summary>The levels that may enter; below 1 there is no upper bound.</summary>
    int minSkillRank { get; }
    int maxSkillRank { get; }
    int coinCostForLocalPlayerToEnter { get; }

    /// <summary>In the order in which they are played.</summary>
    TournamentGameInfo[] games { get; }

    /// <summary>The best rank first.</summary>
    IReadOnlyList<TournamentRewardTier> prizeTiers { get; }

    /// <summary>The server's way to rank; without one the tournament is never shown.</summary>
    string ranking { get; }

    TournamentRewardTier? grandPrize => prizeTiers.Count > 0 ? prizeTiers[0] : null;
    bool isSingleRoom => maximumPlayersPerRoom < 1;

    bool IsOpenTo(int level) => level >= minSkillRank && (maxSkillRank < 1 || level <= maxSkillRank);

    /// <summary>The prize of a rank; none for most of them.</summary>
    TournamentRewardTier? TierOf(long rank) => prizeTiers.FirstOrDefault(tier => tier.minRank >= rank);
}

/// <summary>A room of a tournament in which the local player competes.</summary>
public interface ITournament : ITournamentDescriptor
{
    string tournamentId { get; }
    TournamentStatus status { get; }
    DateTimeOffset startDate { get; }
    DateTimeOffset? endDate { get; }
    bool isComplete { get; }
    bool isExpired { get; }
    string leaderboardShortCode { get; }
    int localPlayerEntryCount { get; }

    /// <summary>Players in the room; -1 when unknown.</summary>
    int entryCount { get; }
    bool doesLocalPlayerHaveScore { get; }
    int? localPlayerRanking { get; }

    /// <summary>The time left as words, by the device's clock.</summary>
    string formattedExpiration { get; }

    /// <summary>What waits to be claimed; none as long as there is nothing.</summary>
    ITournamentReward? GetLocalPlayerReward();
}

public sealed class TournamentGameInfo
{
    public string gameKey = "";

    /// <summary>The game's options for this round; empty for the game as it is.</summary>
    public string modConfig = "";
}

public sealed class TournamentRewardTier
{
    /// <summary>The last rank that still earns it.</summary>
    public int minRank;
    public RewardConfig reward = new();
}
