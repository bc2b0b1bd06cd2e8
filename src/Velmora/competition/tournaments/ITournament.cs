namespace Velmora;

public enum TournamentStatus
{
    WaitingForPlayers,
    Active,
    WaitingForResults,
    Complete,
}

/// <summary>A tournament that players can enter: its games, prizes and conditions.</summary>
public interface ITournamentDescriptor : ICategorizable
{
    string descriptorId { get; }
    string name { get; }
    string description { get; }
    string iconUrl { get; }
    Rgba background { get; }

    /// <summary>Players can enter now.</summary>
    bool isActive { get; }

    /// <summary>Maximum number of players in a room. Below 1 all players share one room.</summary>
    int maximumPlayersPerRoom { get; }

    /// <summary>Minimum and maximum level to enter. Below 1 there is no maximum.</summary>
    int minSkillRank { get; }
    int maxSkillRank { get; }
    int coinCostForLocalPlayerToEnter { get; }

    /// <summary>In the order in which they are played.</summary>
    TournamentGameInfo[] games { get; }

    /// <summary>Best rank first.</summary>
    IReadOnlyList<TournamentRewardTier> prizeTiers { get; }

    /// <summary>The server's ranking method. Tournaments without one are never shown.</summary>
    string ranking { get; }

    TournamentRewardTier? grandPrize => prizeTiers.Count > 0 ? prizeTiers[0] : null;
    bool isSingleRoom => maximumPlayersPerRoom < 1;

    bool IsOpenTo(int level) => level >= minSkillRank && (maxSkillRank < 1 || level <= maxSkillRank);

    /// <summary>The prize of a rank; null when it has none.</summary>
    TournamentRewardTier? TierOf(long rank) => prizeTiers.FirstOrDefault(tier => tier.minRank >= rank);
}

/// <summary>A tournament room in which the local player competes.</summary>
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

    /// <summary>Number of players in the room; -1 when unknown.</summary>
    int entryCount { get; }
    bool doesLocalPlayerHaveScore { get; }
    int? localPlayerRanking { get; }

    /// <summary>The time left as text, by the device's clock.</summary>
    string formattedExpiration { get; }

    /// <summary>The prize that can be claimed; null when there is none.</summary>
    ITournamentReward? GetLocalPlayerReward();
}

public sealed class TournamentGameInfo
{
    public string gameKey = "";

    /// <summary>The game's options as JSON; empty for an unchanged game.</summary>
    public string modConfig = "";
}

public sealed class TournamentRewardTier
{
    /// <summary>The last rank that gets this prize.</summary>
    public int minRank;
    public RewardConfig reward = new();
}
