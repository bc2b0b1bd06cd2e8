namespace Velmora;

public sealed class AchievementUpdateSignal;

public sealed class AchievementClaimedSignal
{
    public AchievementManager.AchievementConfig achievement = null!;
}

public sealed class LocalLeaguesDataUpdated;

/// <summary>The league data just set holds the result of a finished week.</summary>
public sealed class LeagueWeekComplete;
