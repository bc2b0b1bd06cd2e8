/*
 * Shows the goals panel and the calendar of daily rewards with invented progress. Open prepares
 * the stage, answers the server requests for goals and then stores the progress of the player. The
 * goal exhibits pass their goals to Open and call Show, which opens the panel after a short wait.
 * The calendar exhibits go through Week, which calls Open without goals, registers the days as an
 * answer and then opens the popup.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The goals and the reward calendar, with invented progress.</summary>
internal static class GoalExhibits
{
    /// <summary>
    /// Reads and parses the file at every access, so callers get separate lists and a change to one
    /// doesn't reach the others.
    /// </summary>
    internal static List<AchievementManager.AchievementConfig> Goals =>
        Json.Read<List<AchievementManager.AchievementConfig>>(
            File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "content/records/achievementsMeta.json"))
        )!;

    /// <summary>
    /// Each entry names a goal by its key. The key must exist in the goals file, because the count
    /// needed to reach the goal is looked up there and a missing one throws.
    /// </summary>
    private static DisplayManager Open(params (string Key, int Progress, bool Collected)[] today)
    {
        // A new store in memory is set before the screens open, so preferences written by an
        // exhibit opened earlier in the same process are not seen.
        VelmoraPrefs.Store = new MemoryPreferences();
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(new StandInRecords().With(() => Goals).With(() => VersionedMiniGameList.Shipped));
            ScreenStage.Player.Ready();
            ScreenStage.Player.iq.Returns(12);
            foreach (var currency in new[] { Wallet.Coins, Wallet.Gems, Wallet.Xp, Wallet.Replays })
                (currency.LastServerValue, currency.PendingAmount) = (1200, 500);
            // The reply is built when the request arrives, so the reset is 5.2 hours after that
            // moment. The goals are filtered from the file and therefore come in the order of the
            // file, not in the order of the arguments.
            ScreenStage.Server.On<LogEventRequest_GetDailyAchievements>(_ =>
                Reply.With(
                    new
                    {
                        achievements = Goals.Where(goal => Array.Exists(today, one => one.Key == goal.key)),
                        resetTime = DateTimeOffset.UtcNow.AddHours(5.2).ToUnixTimeMilliseconds(),
                    }
                )
            );
            ScreenStage.Server.On<LogEventRequest_CollectAchievement>(Reply.With(new { }));
        });
        ScreenStage
            .Scope.Get<AchievementManager>()
            .SetLocalUserAchievementProgress(
                today.Select(goal =>
                {
                    // For a goal with a count of 3, progress 3 gives complete 1 and collect 1, or
                    // collect 0 if it is already collected. Progress 2 gives 0 for both, whatever
                    // Collected says.
                    var complete = goal.Progress >= Goals.Find(one => one.key == goal.Key)!.details.count;
                    return new AchievementManager.AchievementProgress
                    {
                        key = goal.Key,
                        progress = goal.Progress,
                        complete = complete ? 1 : 0,
                        collect = complete && !goal.Collected ? 1 : 0,
                    };
                }),
                true,
                false
            );
        return screens;
    }

    // Wait until the app has loaded the goals of the day.
    private static void Show(this DisplayManager screens) =>
        App.Timers.After(0.3, () => screens.SetRootPanelGeneric<AchievementsPanel>(animate: false));

    [Exhibit("goals/daily", After = 2.5, Of = typeof(AchievementsPanel))]
    private static void Daily(Node page) =>
        Open(
                ("0_Daily_All", 2, false),
                ("1_Daily_PVP_Play", 3, false),
                ("3_Daily_Play_Genre", 1, false),
                ("1_Daily_Minigame_Play", 0, false),
                ("1_Daily_PVP_Win", 1, true),
                ("Games_WinPVP_3", 3, false)
            )
            .Show();

    /// <summary>
    /// Four of the five goals are marked as collected, so "0_Daily_All" is the only one that can
    /// still offer its reward.
    /// </summary>
    [Exhibit("goals/all-reached", After = 2.5)]
    private static void AllReached(Node page) =>
        Open(
                ("0_Daily_All", 4, false),
                ("1_Daily_PVP_Play", 3, true),
                ("3_Daily_Play_Genre", 3, true),
                ("1_Daily_Decoration_Change", 1, true),
                ("1_Daily_PVP_Win", 1, true)
            )
            .Show();

    [Exhibit("goals/ongoing", After = 2.5)]
    private static void Ongoing(Node page) =>
        Open(
                ("0_Daily_All", 0, false),
                ("Games_WinPVP_10", 10, false),
                ("Games_CompletePVP_25", 19, false),
                ("Games_PlayRounds_50", 20, false),
                ("Games_CompletePVP_100", 31, false),
                ("Photo_Upload", 0, false),
                ("RateOurApp", 0, false),
                ("Games_WinPVP_50", 12, false)
            )
            .Show();

    /// <summary>Goals of a player who has played for months. Each shows its game or number.</summary>
    [Exhibit("goals/after-months", After = 2.5)]
    private static void AfterMonths(Node page) =>
        Open(
                ("0_Daily_All", 0, false),
                ("Games_CompletePVP_5000", 3650, false),
                ("Games_WinPVP_15000", 5010, false),
                ("Games_CompleteTournaments_365", 182, false),
                ("Games_Minigame_Play_14", 100, false),
                ("Games_Minigame_Play_29", 360, false),
                ("Games_Play_Genre_16", 1620, false),
                ("Games_PlayRounds_10000", 8100, false)
            )
            .Show();

    /// <summary>
    /// Three days are claimed, so the fourth is the one to collect.
    /// </summary>
    [Exhibit("daily/calendar", After = 1.5, Of = typeof(DailyRewardsPopup))]
    private static void Calendar(Node page) => Week(3);

    /// <summary>
    /// Six days are claimed, so the seventh is the one to collect.
    /// </summary>
    [Exhibit("daily/seventh-day", After = 1.5)]
    private static void SeventhDay(Node page) => Week(6);

    /// <summary>
    /// The number of claimed days is also the index of the day that is available now, because the
    /// days count from 0.
    /// </summary>
    private static void Week(int claimed)
    {
        var record = Json.Read<Dictionary<string, object>>(
            File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "content/records/loginCalendar.json"))
        )!;
        // The record is read as loose objects first, so its "Weekly" part is written back to JSON
        // and read again to get typed entries.
        var days = Json.Read<List<LoginRewardManager.LoginRewardEntry>>(Json.Write(record["Weekly"]))!;
        for (var i = 0; i < days.Count; i++)
        {
            // With claimed = 3, the days 0 to 2 are claimed, day 3 is available and the days from
            // 4 on are in the future.
            days[i].state =
                i < claimed ? LoginRewardManager.LoginRewardEntryState.claimed
                : i == claimed ? LoginRewardManager.LoginRewardEntryState.available
                : LoginRewardManager.LoginRewardEntryState.future;
        }
        // Changes only the last day of the list in memory. The list must not be empty, and its
        // last day must have a reward.
        days[^1].reward!.decoration = "hat-party";
        var screens = Open();
        // Registered after Open has prepared the stage and before a panel or popup is shown that
        // could ask for the days.
        ScreenStage.Server.On<LogEventRequest_LoginRewardRequest>(Reply.With(new { Weekly = days }));
        screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        screens.OpenPopup<DailyRewardsPopup>();
    }
}
