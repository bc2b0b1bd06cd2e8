/*
 * Moves the server's clock to a list of dates and tries to collect three daily gifts on each:
 * goals, a login reward and a token. Three local functions ask for one gift each and return
 * whether it came, and all three must agree with the "+" of the step. They share the clock and the
 * count of claimed rewards.
 */
using System.Text.Json.Nodes;

namespace Server.Tests;

/// <summary>Gifts that come once a day, while the player changes the machine's clock.</summary>
public sealed class DayTests
{
    /// <param name="days">The dates that the clock shows in turn, in days from today. A "+" marks those on which new gifts come.</param>
    [Theory]
    [InlineData("0+ 1+ 2+")]
    [InlineData("0+ -3 0 1+")]
    [InlineData("0+ 1+ 0 1 2+")]
    [InlineData("0+ 400+ 0 1+ 2+")]
    public async Task Each_date_brings_its_gifts_once_even_after_a_wrong_clock(string days)
    {
        await using var server = await TestServer.Start();
        // At 15:00 UTC this is minus three hours. From noon, the seconds added later cannot cross
        // midnight.
        var noon = TimeSpan.FromHours(12) - server.Clock.GetUtcNow().TimeOfDay;
        server.Clock.Ahead = noon;
        await server.Join("phone");
        server.Grow();
        var claimed = 0;
        foreach (var step in days.Split(' '))
        {
            // Set from noon each time, not added up. After 400, day 1 still brings gifts because
            // it had none yet, while day 0 does not.
            server.Clock.Ahead = noon + TimeSpan.FromDays(int.Parse(step.TrimEnd('+')));
            var player = await server.Join("phone");
            var gifts = new[] { await NewGoals(player), await Reward(player), await Token(player) };
            Assert.All(gifts, came => Assert.True(came == step.EndsWith('+'), $"{step}: {string.Join(' ', gifts)}"));
        }

        async Task<bool> NewGoals(Player player)
        {
            await player.Ask("GetDailyAchievements");
            using var database = server.OpenDatabase();
            using var unseen = database.CreateCommand();
            // Marks the new rows as seen, so the next call counts only those added since.
            unseen.CommandText = "UPDATE goal_day SET exchanges = 1 WHERE exchanges = 0";
            return unseen.ExecuteNonQuery() > 0;
        }

        async Task<bool> Reward(Player player)
        {
            var claim = new JsonObject
            {
                ["action"] = "Claim",
                ["key"] = "Weekly",
                ["day"] = $"day_{claimed + 1}",
            };
            if (await player.Refused("LoginRewardRequest", claim) != null)
                return false;
            // Only a success counts, so a refused day_3 is asked for again at the next step.
            claimed++;
            return true;
        }

        async Task<bool> Token(Player player)
        {
            var reply = await player.Call("RewardedVideo", new() { ["action"] = "Start", ["placement"] = "homescreen_dailyToken" });
            if (reply["error"] != null)
                return false;
            // The ticket is handed in six seconds after the start by the server's clock, without a
            // real wait.
            server.Clock.Ahead += TimeSpan.FromSeconds(6);
            await player.Ask("RewardedVideo", new() { ["action"] = "Watched", ["ticket"] = (string)reply["scriptData"]!["ticket"]! });
            return true;
        }
    }
}
