namespace Velmora;

[Signal]
public sealed class AchievementUpdateSignal;

[Signal]
public sealed class AchievementClaimedSignal
{
    public AchievementManager.AchievementConfig achievement = null!;
}

/// <summary>The server has told how the calendar stands.</summary>
[Signal]
public sealed class LoginCalendarSignal;

[Signal]
public sealed class LocalLeaguesDataUpdated;

/// <summary>The league data just set holds the result of a finished week.</summary>
[Signal]
public sealed class LeagueWeekComplete;
