namespace Velmora;

[Signal]
public sealed class AchievementUpdateSignal;

[Signal]
public sealed class AchievementClaimedSignal
{
    public AchievementManager.AchievementConfig achievement = null!;
}

/// <summary>The server has sent the state of the reward calendar.</summary>
[Signal]
public sealed class LoginCalendarSignal;

[Signal]
public sealed class LocalLeaguesDataUpdated;

/// <summary>The new league data contains the result of a finished week.</summary>
[Signal]
public sealed class LeagueWeekComplete;
