/*
 * Simulates leagues and tournaments for a hundred players over four weeks and checks each payment
 * against a reward that the test works out itself. Each week starts on a Monday with league
 * rewards and practice rounds, then PlayTournament enters the cup, moves on to Thursday and claims
 * prizes. To stops and restarts the server around each jump of the clock, after which Return joins
 * the same players again in the same order. A player's index therefore stays valid throughout and
 * decides how much the player plays, who stays away and which room belongs to whom. Requests that
 * pay or charge are sent twice at once, and balances before and after show that they counted once.
 */
using System.Text.Json.Nodes;
using Velmora;
using Velmora.Server;
using static Server.Tests.TournamentTests;

namespace Server.Tests;

/// <summary>
/// A hundred players play for four weeks. Calls are retried, some players stay away, and the server stops in between. Ranks must be right
/// at any time, and each player must get the reward for the rank exactly once.
/// </summary>
public sealed class FourWeeksTests
{
    private const int Players = 100,
        Weeks = 4;

    /// <summary>
    /// The position in this array is used as the division number, so the order of the shipped file
    /// matters.
    /// </summary>
    private static readonly JsonObject[] Divisions =
    [
        .. JsonNode.Parse(File.ReadAllText(Path.Combine(ShippedRecords.Folder, "leagueDivisions.json")))!.AsArray().OfType<JsonObject>(),
    ];

    // One in five views no result until the end.
    private static bool IsAway(int player) => player % 5 == 0;

    [Fact]
    public async Task Each_player_gets_the_reward_for_the_rank_once()
    {
        await using var server = await TestServer.Start();
        // The accounts have to exist before the update below can reach them.
        await Return(server);
        using (var database = server.OpenDatabase())
            database.Run("UPDATE player SET xp = 5000, coins = 1000 WHERE id NOT IN (SELECT player FROM robot)");

        for (var week = 0; week < Weeks; week++)
        {
            await To(server, DayOfWeek.Monday);
            var players = await Return(server);
            // In the first week there is no finished league to collect from. Later, the players
            // who are present take the result of the week before.
            if (week > 0)
                await Task.WhenAll(players.Where((_, i) => !IsAway(i)).Select(TakeLeagueReward));
            await Task.WhenAll(
                players.Select(
                    async (player, i) =>
                    {
                        // The count runs from one to five rounds and shifts with the week, so
                        // nobody is idle. Player 3 in week 1 gives (21 + 3) % 5 = 4 and plays five
                        // rounds.
                        for (var round = 0; round <= (i * 7 + week * 3) % 5; round++)
                        {
                            await player.Play("reflex", 100 * i);
                            // These ten players read the board while others are still submitting,
                            // so the ranks must hold in the middle of the changes too.
                            if (i % 10 == 0)
                                await CheckLeagueBoard(player);
                        }
                    }
                )
            );
            await Task.WhenAll(players.Where((_, i) => i % 10 == 3).Select(CheckLeagueBoard));
            await PlayTournament(server, players, week);
        }

        // Players who were away get the results one week after the other.
        await To(server, DayOfWeek.Monday);
        var all = await Return(server);
        // Away players have four open results and take one in each pass. The others took three
        // during the weeks and have just the last one open, which they collect in the first pass.
        for (var week = 0; week < Weeks; week++)
        {
            Assert.All(await Task.WhenAll(all.Where((_, i) => IsAway(i)).Select(TakeLeagueReward)), took => Assert.True(took));
            if (week == 0)
                await Task.WhenAll(all.Where((_, i) => !IsAway(i)).Select(TakeLeagueReward));
        }
        // With all results taken, one more attempt must find nothing for anyone.
        Assert.All(await Task.WhenAll(all.Select(TakeLeagueReward)), took => Assert.False(took));
    }

    /// <summary>Moves the clock to the next such weekday. The server is off when the day begins.</summary>
    private static async Task To(TestServer server, DayOfWeek day)
    {
        await server.Stop();
        var now = server.Clock.GetUtcNow().UtcDateTime;
        // Gives 1 to 7 days, never 0, so a call on the same weekday moves a whole week. From
        // Thursday (4) to Monday (1) it is (1 - 4 + 6) % 7 + 1 = 4. Adding 6 keeps the sum from
        // going below zero, where % would give a negative result.
        var days = ((int)day - (int)now.DayOfWeek + 6) % 7 + 1;
        // The new time is one o'clock in the morning, UTC, on the chosen day, whatever the time
        // was before.
        server.Clock.Ahead += now.Date.AddDays(days).AddHours(1) - now;
        await server.Restart();
    }

    /// <summary>
    /// Joining under the same name leads back to the same account. Task.WhenAll keeps the order of
    /// its tasks, so index i is the same player after each restart.
    /// </summary>
    private static Task<Player[]> Return(TestServer server) =>
        Task.WhenAll(Enumerable.Range(0, Players).Select(i => server.Join($"phone{i}", "198.51.100." + i)));

    // ---- leagues

    private static async Task<JsonObject> League(Player player) => (JsonObject)(await player.Ask("AccountDetailsRequest"))["leagueData"]!;

    private static async Task<(List<JsonObject> Entries, int Total)> Board(Player player, string board)
    {
        // A hundred entries are more than the thirty that a league may have here, so one page
        // holds the whole board.
        var page = await player.Call("LeaderboardDataRequest", new() { ["leaderboardShortCode"] = board, ["entryCount"] = 100 });
        return ([.. page["data"]!.AsArray().OfType<JsonObject>()], (int)page["scriptData"]!["entryCount"]!);
    }

    private static async Task CheckLeagueBoard(Player player)
    {
        var league = await League(player);
        var (entries, total) = await Board(
            player,
            $"LeaguePoints.cohort.{league["cohort"]}.division.{league["division"]}.week.{league["week"]}"
        );
        Assert.Equal(total, entries.Count);
        Assert.InRange(total, 11, 30);
        // Ranks must run from 1 without gaps or shared places, even where points are equal.
        Assert.Equal(Enumerable.Range(1, total), entries.Select(entry => (int)entry["rank"]!));
        var points = entries.Select(entry => (int)entry["points"]!).ToList();
        Assert.Equal(points.OrderDescending(), points);
        Assert.Single(entries, entry => entry.Text("userId") == player.Id);
    }

    /// <summary>Views the first new result and claims its reward, with two calls at once.</summary>
    /// <returns>False when there is none.</returns>
    private static async Task<bool> TakeLeagueReward(Player player)
    {
        var league = await League(player);
        // The first result not yet viewed is taken, so a player with several open weeks needs one
        // call for each.
        if (league["history"]!.AsArray().OfType<JsonObject>().FirstOrDefault(week => (int)week["viewed"]! == 0) is not { } week)
            return false;
        var (entries, total) = await Board(player, week.Need("leaderboardId"));
        var own = entries.Single(entry => entry.Text("userId") == player.Id);
        // The division comes from the player's entry on that week's board, because the current
        // division may have changed since.
        var (rank, division) = ((int)own["rank"]!, Divisions[(int)own["division"]!]);
        var (promote, demote) = ((int)division["promote"]!, (int)division["demote"]!);
        // The share for promotion is rounded down but covers at least the first place, and the
        // limit for demotion is rounded up. With 27 players, promote 20 and demote 80, ranks 1 to
        // 5 rise (5.4) and ranks from 23 fall (21.6 becomes 22).
        var change =
            rank <= Math.Max(1, promote * total / 100) ? 1
            : rank > Math.Ceiling(demote * total / 100.0) ? -1
            : 0;
        Assert.Equal(change, (int)week["divisionChange"]!);

        // The minRank of a tier is the last rank that it covers, so the first tier that reaches
        // the rank applies. This needs tiers in ascending order. With limits 1, 3 and 10, rank 2
        // gets the second tier and rank 11 gets none.
        var tier = division["rewardTiers"]!.AsArray().FirstOrDefault(tier => (int)tier!["minRank"]! >= rank);
        Assert.Equal(tier?.ToJsonString(), league["rewards"]!.AsArray().SingleOrDefault()?["tier"]!.ToJsonString());
        var before = await Balance(player);
        // The week number is cloned because a JsonNode can have only one parent and this one still
        // belongs to the reply. Without a tier the calls just mark the result as viewed.
        await Task.WhenAll(
            Enumerable
                .Range(0, 2)
                .Select(_ =>
                    player.Ask(
                        "LeaguesStatusUpdate",
                        new()
                        {
                            ["updateWeek"] = week["week"]!.DeepClone(),
                            ["viewedHistory"] = 1,
                            ["claimReward"] = tier == null ? null : 1,
                        }
                    )
                )
        );
        Assert.Equal(With(before, tier, "coinReward", "gemReward"), await Balance(player));
        return true;
    }

    /// <summary>
    /// A missing reward, or one without coins or gems, adds zero. The names are parameters because
    /// league tiers and tournament prizes use different ones.
    /// </summary>
    private static (int Coins, int Gems) With((int Coins, int Gems) balance, JsonNode? reward, string coins, string gems) =>
        (balance.Coins + ((int?)reward?[coins] ?? 0), balance.Gems + ((int?)reward?[gems] ?? 0));

    // ---- tournaments

    private static async Task PlayTournament(TestServer server, Player[] players, int week)
    {
        var cup = (await Offers(players[0]))["quick-eyes"];
        var rooms = await Task.WhenAll(
            players.Select(
                async (player, i) =>
                {
                    JsonObject enter() =>
                        new()
                        {
                            ["action"] = "Enter",
                            ["descriptor"] = cup.Need("id"),
                            ["purchaseId"] = $"week{week}",
                        };
                    var before = await Balance(player);
                    var entered = await Task.WhenAll(Enumerable.Range(0, 2).Select(_ => Room(player.Ask("TournamentRequest", enter()))));
                    // Both calls carry the same purchaseId, so they must lead to one room and, as
                    // the next check shows, to one fee of 10 coins.
                    var room = entered.Select(each => each.Need("roomId")).Distinct().Single();
                    Assert.Equal(before.Coins - 10, (await Balance(player)).Coins);
                    // Some pay and do not play.
                    if (i % 10 != 9)
                    {
                        // Multiplication and remainder come before the addition, so times lie
                        // between 100 and 199. Since 37 and 100 share no factor, the hundred
                        // players get different times. Player 3 has 111 % 100 = 11, which makes
                        // 111.
                        await Task.WhenAll(
                            Enumerable.Range(0, 2).Select(_ => player.Ask("CommitTournamentTime", Entry(cup, room, 100 + i * 37 % 100)))
                        );
                    }

                    return room;
                }
            )
        );
        Assert.All(rooms.CountBy(room => room), room => Assert.InRange(room.Value, 1, 15));

        await To(server, DayOfWeek.Thursday);
        players = await Return(server);
        var before = await Task.WhenAll(players.Select(Balance));
        var prizes = await Task.WhenAll(
            players.Select(
                async (player, i) =>
                {
                    var standings = await Standings(player, cup, rooms[i]);
                    Assert.Equal(Enumerable.Range(1, standings.Count), standings.Select(entry => (int)entry["rank"]!));
                    var own = standings.Single(entry => entry.Text("userId") == player.Id);
                    // Whoever paid without playing has no score and expects no prize. A rank
                    // beyond the last tier gives null as well.
                    return own["score"] == null
                        ? null
                        : cup["prizeTiers"]!.AsArray().FirstOrDefault(tier => (int)tier!["minRank"]! >= (int)own["rank"]!)?["reward"];
                }
            )
        );

        // The server stops while players claim their prizes, so some claims arrive and some do not.
        var claims = Enumerable
            .Range(0, Players)
            .Where(i => prizes[i] != null)
            .Select(i => Request(players[i], "Claim", room: rooms[i]))
            .ToList();
        // ToList has already started the claims, and waiting for the first makes sure that at
        // least one was answered before the server stops.
        await claims[0];
        await server.Stop();
        // The continuation swallows the errors of claims that were cut off, yet still waits until
        // each has ended.
        await Task.WhenAll(claims).ContinueWith(_ => { });
        await server.Restart();
        players = await Return(server);
        await Task.WhenAll(
            players.Select(
                async (player, i) =>
                {
                    // Winners claim twice more, whether or not their first claim arrived, and the
                    // balance must still show the prize once.
                    if (prizes[i] is not { } prize)
                        Assert.NotNull(await player.Refused("TournamentRequest", new() { ["action"] = "Claim", ["roomId"] = rooms[i] }));
                    else
                        await Task.WhenAll(Enumerable.Range(0, 2).Select(_ => Request(player, "Claim", room: rooms[i])));
                    Assert.Equal(With(before[i], prizes[i], "coins", "gems"), await Balance(player));
                    Assert.Empty((await Request(player, "List"))["rooms"]!.AsArray());
                }
            )
        );
    }
}
