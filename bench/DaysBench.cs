/*
 * Plays simulated days against a server whose clock the code moves by hand, so weeks of rewards,
 * leagues and duels pass as fast as the requests are answered. Run and Month both lead to the
 * longer Live, which starts a server, lets one Life play day after day and reports on chosen days.
 * Server and player share one Clock: LiveDay advances it round by round, and Live sets it to the
 * next morning. A day runs in the order waiting rewards, rounds, goals, shopping, so what was
 * earned can be spent the same day. Life keeps its places and tournament counts from day to day,
 * so one instance must live through the whole run.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Nakama;
using Velmora.Server;

namespace Velmora.Bench;

/// <summary>
/// Simulates players over sixty days on a real server with a changed clock. They collect all rewards and buy the cheapest items that they
/// can afford. On every day there should still be something to buy, reach or win.
/// </summary>
internal static class DaysBench
{
    private const int Days = 60;
    private static readonly int[] MinutesADay = [10, 30, 120];
    /// <summary>
    /// Time that a round takes on the simulated clock. Ten minutes hold 15 rounds, or 13 when a
    /// tournament is entered, because that takes two more rounds of time.
    /// </summary>
    private static readonly TimeSpan Round = TimeSpan.FromSeconds(40);

    private sealed class Clock : TimeProvider
    {
        // The simulation starts on a Monday morning.
        public DateTimeOffset Now { get; set; } = new(2030, 1, 7, 8, 0, 0, TimeSpan.Zero);

        /// <summary>
        /// Time stands still until Now is set. Timers and timestamps of TimeProvider are not
        /// overridden and still follow real time.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => Now;
    }

    [Bench("days", "simulates sixty days of players who play 10, 30 and 120 minutes a day, or the minutes given")]
    public static async Task Run(string[] minutes)
    {
        // Task.WhenAll keeps this order, so the reports are printed in the order of the minutes,
        // whichever player finishes first. A text that is not a whole number throws.
        var each = minutes.Length > 0 ? minutes.Select(text => int.Parse(text, CultureInfo.InvariantCulture)) : MinutesADay;
        // Each player needs a separate server. Otherwise they would compete with each other.
        foreach (var report in await Task.WhenAll(each.Select(minutes => Task.Run(() => Live(minutes)))))
            Console.WriteLine(report);
    }

    [Bench(
        "month",
        "month FOLDER [DAYS]: creates a player who has played for 30 days or DAYS; XDG_DATA_HOME=FOLDER starts the game as this player"
    )]
    public static async Task Month(string[] folder)
    {
        // The folder is a required argument. The device id and the server's data both go below it
        // and stay there after the run.
        var home = Directory.CreateDirectory(Path.Combine(folder[0], "Velmora")).FullName;
        // The same id that LiveDay signs in with, so a game that reads this file gets the account
        // of the simulated player.
        await File.WriteAllTextAsync(Path.Combine(home, "device"), Life.Device);
        var days = folder.Length > 1 ? int.Parse(folder[1], CultureInfo.InvariantCulture) : 30;
        // Starts so many days ago that the last simulated day is yesterday. With 30 days, day 30
        // is yesterday and the loop in Live then leaves the clock on today's date.
        var clock = new Clock { Now = DateTime.UtcNow.Date.AddDays(-days).AddHours(8) };
        Console.WriteLine(await Live(MinutesADay[1], days, Path.Combine(home, "server"), clock));
    }

    private static async Task<string> Live(int minutes)
    {
        // A new folder for each player keeps the servers apart. It can be deleted below because
        // the other Live has stopped its server before it returns.
        var folder = Directory.CreateTempSubdirectory("velmora-days-").FullName;
        var report = await Live(minutes, Days, folder, new());
        Directory.Delete(folder, recursive: true);
        return report;
    }

    private static async Task<string> Live(int minutes, int days, string folder, Clock clock)
    {
        var server = await GameServer.Start(new() { DataFolder = folder }, clock);
        var player = new Life(new(server.Address, server.ServerKey), clock);
        var report = new StringWriter();
        report.WriteLine($"{minutes} minutes a day");
        for (var day = 1; day <= days; day++)
        {
            await player.LiveDay(minutes);
            // Sixty days give nine lines: days 1, 3 and 7, then every tenth. A month of 45 days is
            // last described on day 40.
            if (day is 1 or 3 or 7 || day % 10 == 0)
                report.WriteLine($"  day {day, 2}: {await player.Describe()}");
            // Counts from the date and not from the current time, so the minutes played do not
            // push the following mornings later and later.
            clock.Now = clock.Now.Date.AddDays(1).AddHours(8);
        }
        await server.Stop();
        return report.ToString();
    }

    private sealed class Life(Client client, Clock clock)
    {
        /// <summary>Must have the length of a real device id, or the game would replace it.</summary>
        public const string Device = "da75000000000000000000000000da75";

        private static readonly string[] Games = ["reflex", "counting", "whichsign", "cardmemory", "swipeme", "tipthescale", "colorcircle"];
        /// <summary>
        /// Static, so players that run at the same time share these records. Treat them as
        /// read-only.
        /// </summary>
        private static readonly JsonObject[] Looks = Read("decorations");
        /// <summary>
        /// Goals that count as still to reach in Describe. A goal with any tags is left out, even
        /// if its category fits. Each record needs details with a category, or loading fails.
        /// </summary>
        private static readonly JsonObject[] Lasting =
        [
            .. Read("achievementsMeta")
                .Where(goal => goal["details"]!["category"]!.ToString() is "round" or "pvp" or "tournament")
                .Where(goal => goal["details"]!["tags"] == null),
        ];

        /// <summary>
        /// The fixed seed repeats the same sequence of games and scores, so two runs can be
        /// compared. Another call to _random anywhere shifts all draws after it.
        /// </summary>
        private readonly Random _random = new(7);
        private readonly List<int> _places = [];
        /// <summary>
        /// Set at the start of LiveDay. Every request uses it, so Describe must not be called
        /// before the first day.
        /// </summary>
        private ISession _session = null!;
        private string _cup = "";
        private int _division,
            _cups,
            _won;

        /// <summary>
        /// Entries of the array that are not objects, such as null, are dropped.
        /// </summary>
        private static JsonObject[] Read(string record) =>
            [
                .. JsonNode
                    .Parse(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "content", "records", record + ".json")))!
                    .AsArray()
                    .OfType<JsonObject>(),
            ];

        /// <returns>Null when the server refuses the request.</returns>
        private async Task<JsonObject?> Ask(string call, JsonObject? request = null)
        {
            // Callers tell a refusal from an empty success: a reply with "error" gives null, while
            // one without "scriptData" gives an empty object. PlayDuel, PlayCup and the league
            // rewards choose their next step by this.
            var reply = JsonNode.Parse((await client.RpcAsync(_session, call, (request ?? []).ToJsonString())).Payload)!.AsObject();
            return reply["error"] != null ? null : reply["scriptData"] as JsonObject ?? [];
        }

        /// <summary>
        /// The parameters become a child of the request, and a JSON node can have just one parent.
        /// Pass a new object on each call.
        /// </summary>
        private Task<JsonObject?> Duel(string action, JsonObject parameters) =>
            Ask("PingPongRequest", new() { ["action"] = action, ["params"] = parameters });

        /// <summary>
        /// Does not use Ask, which would return the "scriptData" part alone. Describe also needs
        /// the currencies, which stand beside it.
        /// </summary>
        private async Task<JsonObject> Account() =>
            JsonNode.Parse((await client.RpcAsync(_session, "AccountDetailsRequest", "{}")).Payload)!.AsObject();

        /// <summary>
        /// From 700 to 1299, since the upper bound of Next is exclusive. Serves as the time of a
        /// practice round and as the score in a duel.
        /// </summary>
        private int Score() => 700 + _random.Next(600);

        /// <summary>A score around the usual one of the game, because it decides the rank in a tournament.</summary>
        private int Score(string game)
        {
            // The factor runs from 0.7 to just below 1.3 and the result is cut to a whole number.
            // A usual score of 1000 gives 700 to 1299.
            var file = Path.Combine(AppContext.BaseDirectory, "content", "records", "minigamesInventory", game + ".json");
            return (int)((int)JsonNode.Parse(File.ReadAllText(file))!["usualScore"]! * (0.7 + 0.6 * _random.NextDouble()));
        }

        public async Task LiveDay(int minutes)
        {
            // The clock has jumped to another day since the last request, so the player signs in
            // anew.
            _session = await client.AuthenticateDeviceAsync(Device);
            await TakeWhatWaits();
            var end = clock.Now.AddMinutes(minutes);
            for (var round = 0; clock.Now < end; round++)
            {
                // The clock moves before the request, so the server sees the round end after the
                // time it took.
                clock.Now += Round;
                // Compares with the simulated clock, which the server was started with, and not
                // with real time. The five minutes renew the session before it runs out during a
                // round.
                if (_session.HasExpired(clock.Now.AddMinutes(5).UtcDateTime))
                    _session = await client.AuthenticateDeviceAsync(Device);
                // One try a day at a tournament, in the sixth round. Otherwise even rounds are
                // practice and odd ones duels, with practice as the substitute when no turn is
                // open. If no tournament can be entered, round 5 is odd and becomes a duel.
                if (round == 5 && await PlayCup())
                    clock.Now += 2 * Round;
                else if (round % 2 == 0 || !await PlayDuel())
                    await PlayAlone();
            }
            await Collect();
            await Shop();
        }

        private async Task TakeWhatWaits()
        {
            var calendar = await Ask("LoginRewardRequest", new() { ["action"] = "Details", ["key"] = "Weekly" });
            // On a day without an available reward nothing is claimed. The id of the day comes
            // from the server's answer, so no weekday is calculated here.
            if (calendar!["Weekly"]!.AsArray().FirstOrDefault(day => (string)day!["state"]! == "available") is { } today)
            {
                await Ask(
                    "LoginRewardRequest",
                    new()
                    {
                        ["action"] = "Claim",
                        ["key"] = "Weekly",
                        ["day"] = (string)today["id"]!,
                    }
                );
            }

            var league = (await Account())["scriptData"]!["leagueData"];
            // Before the player has a league there is no history, and the loop runs over an empty
            // list.
            foreach (var week in league?["history"]?.AsArray().Where(week => (int)week!["viewed"]! == 0) ?? [])
            {
                var own = await client.RpcAsync(
                    _session,
                    "GetLeaderboardEntriesRequest",
                    new JsonObject { ["leaderboards"] = new JsonArray((string)week!["leaderboardId"]!) }.ToJsonString()
                );
                // The answer is keyed by the id of the leaderboard. The rank is noted before the
                // week is marked as viewed, because viewed weeks are skipped above.
                _places.Add((int)JsonNode.Parse(own.Payload)![(string)week["leaderboardId"]!]!["rank"]!);
                JsonObject Look(int claim) =>
                    new()
                    {
                        ["updateWeek"] = (string)week["week"]!,
                        ["viewedHistory"] = 1,
                        ["claimReward"] = claim,
                    };
                // Tries to claim the reward first. If that is refused, the week is marked as
                // viewed without a claim, or it could be counted again the next day.
                _ = await Ask("LeaguesStatusUpdate", Look(1)) ?? await Ask("LeaguesStatusUpdate", Look(0));
            }
            // -1 stands for no league and makes Describe say so. It is read once a day, before the
            // rounds.
            _division = (int?)league?["division"] ?? -1;

            var duels = await Duel("ListRelationships", new() { ["entries"] = 50 });
            foreach (var week in duels!["completedWeeks"]!.AsArray())
                await Duel("ClaimWeekReward", new() { ["weekStartTime"] = (long)week!["startTime"]! });
            foreach (var room in (await Ask("TournamentRequest", new() { ["action"] = "List" }))!["rooms"]!.AsArray())
            {
                // Wins are counted when the rooms are listed, before the claim. The count is right
                // as long as a claimed room is not listed again.
                if ((int)room!["rank"]! == 1)
                    _won++;
                await Ask("TournamentRequest", new() { ["action"] = "Claim", ["roomId"] = (string)room["roomId"]! });
            }
        }

        private Task PlayAlone() =>
            Ask(
                "SubmitPracticeEntry",
                new()
                {
                    ["minigameKey"] = Games[_random.Next(Games.Length)],
                    ["msTaken"] = Score(),
                    ["roundId"] = Guid.NewGuid().ToString(),
                }
            );

        /// <summary>Plays the next open turn, in duels with up to five robots. False when there is none.</summary>
        private async Task<bool> PlayDuel()
        {
            // This list is read before a duel is created below, so a new duel is first seen by the
            // next call. On the very first call the list is empty, the result is false and LiveDay
            // plays a practice round.
            var data = await Duel("ListRelationships", new() { ["entries"] = 50 });
            var me = _session.UserId;
            var duels = data!["relationships"]!.AsArray();
            if (duels.Count < 5)
            {
                // Numbers the robots by the duels so far: with none the id is "b07" and 21 digits
                // ending in 1, with four it ends in 5. One call adds at most one robot.
                var robot = $"b07{duels.Count + 1:D21}";
                await Duel("CreateRelationship", new() { ["opponentId"] = robot });
            }
            foreach (var duel in duels)
            {
                var id = (string)duel!["relationshipId"]!;
                // The steps follow the state of a duel: claim the finished game, accept the
                // invitation, pick a game if it is this player's choice, then submit a score. A
                // duel can pass through several of them in one call.
                if ((string?)duel["pendingRewardsGameId"] is { } over)
                    await Duel("ClaimGameReward", new() { ["pingPongGameId"] = over });
                if (!duel["acceptedPlayerIds"]!.AsArray().Any(player => (string)player! == me))
                    await Duel("AcceptRelationship", new() { ["relationshipId"] = id });
                var game = (string?)duel["activePingPongGameId"];
                if (game == null && (string?)duel["nextGameSelector"] == me)
                {
                    var picked = await Duel(
                        "PickGame",
                        new() { ["relationshipId"] = id, ["minigame"] = Games[_random.Next(Games.Length)] }
                    );
                    // Stays null when the pick was refused, and then the next duel is tried.
                    game = (string?)picked?["relationships"]![0]!["activePingPongGameId"];
                }
                // A refused score is no error here. The loop goes on to the next duel and stops at
                // the first score that is accepted, so one call plays one turn.
                if (game != null && await Duel("SubmitScore", new() { ["pingPongGameId"] = game, ["score"] = Score() }) != null)
                {
                    // The game reports each round of a duel like this too.
                    await Ask(
                        "processEvent",
                        new()
                        {
                            ["eventName"] = "clientRound",
                            ["data"] = new JsonObject
                            {
                                ["action"] = "Complete",
                                ["miniGame"] = Games[0],
                                ["info"] = Guid.NewGuid().ToString(),
                                ["userScore"] = 1,
                            },
                        }
                    );
                    return true;
                }
            }
            return false;
        }

        /// <summary>Plays the most expensive tournament that is open and affordable. False when there is none.</summary>
        private async Task<bool> PlayCup()
        {
            var offers = (await Ask("TournamentRequest", new() { ["action"] = "List" }))!["tournaments"]!.AsArray();
            // Most expensive first. Tournaments without a price in coins count as 0 and come last.
            foreach (var cup in offers.OrderByDescending(cup => (int?)cup!["cost"]?["coins"] ?? 0))
            {
                var entered = await Ask(
                    "TournamentRequest",
                    new()
                    {
                        ["action"] = "Enter",
                        ["descriptor"] = (string)cup!["id"]!,
                        ["purchaseId"] = Guid.NewGuid().ToString(),
                    }
                );
                // The code does not compare prices with the player's coins. A refused entry leads
                // to the next cheaper offer.
                if (entered == null)
                    continue;
                var scores = new JsonObject(
                    cup["games"]!
                        .AsArray()
                        .Select(game => (string)game!["gameKey"]!)
                        .Select(game => KeyValuePair.Create(game, (JsonNode?)Score(game)))
                );
                // Needs the room from the reply to "Enter", so it cannot be sent earlier. The
                // total is the sum of the scores: 900 and 1100 give 2000.
                await Ask(
                    "CommitTournamentTime",
                    new()
                    {
                        ["id"] = (string)cup["id"]!,
                        ["room"] = (string)entered["room"]!["roomId"]!,
                        ["roundId"] = Guid.NewGuid().ToString(),
                        ["gameTimes"] = scores,
                        ["msTaken"] = scores.Sum(score => (int)score.Value!),
                    }
                );
                _cup = (string)cup["name"]!;
                _cups++;
                return true;
            }
            return false;
        }

        private async Task Collect()
        {
            // Collect twice: the bonus is unlocked by collecting the last of the other goals.
            for (var i = 0; i < 2; i++)
            {
                // The account is read again in each pass, so the second pass sees what the first
                // one unlocked.
                foreach (var goal in (await Account())["scriptData"]!["profile"]!["achievements"]!.AsArray())
                {
                    if ((int)goal!["collect"]! == 1)
                        await Ask("CollectAchievement", new() { ["name"] = (string)goal["key"]! });
                }
            }
        }

        /// <summary>
        /// Shop and Describe share this test, so the looks "to go" are the same kind that the
        /// player tries to buy.
        /// </summary>
        private static bool ForMoney(JsonObject look) => (int)look["unlockType"]! is 1 or 2;

        private async Task Shop()
        {
            // Asks for all of these looks each day, cheapest first, including those already owned
            // or too expensive. The replies are ignored, so it is up to the server which purchases
            // succeed.
            foreach (var look in Looks.Where(ForMoney).OrderBy(look => (int)look["unlockValue"]!))
                await Ask("PurchaseDecoration", new() { ["decorationKey"] = (string)look["key"]! });
        }

        public async Task<string> Describe()
        {
            var account = await Account();
            var profile = account["scriptData"]!["profile"]!;
            var owned = account["scriptData"]!["decorations"]!.AsArray().Select(key => (string)key!).ToHashSet();
            var wanted = Looks.Where(look => ForMoney(look) && !owned.Contains((string)look["key"]!)).ToList();
            var reached = profile["achievements"]!
                .AsArray()
                .Where(goal => (int)goal!["complete"]! == 1)
                .Select(goal => (string)goal!["key"]!);
            // Compares by key. Completed goals that are not in Lasting have no effect on the
            // count.
            var goals = Lasting.ExceptBy(reached, goal => (string)goal["key"]!).Count();
            return $"{account["currency1"], 6} coins, {account["currency6"], 5} gems, {account["currency5"], 7} XP; "
                + $"{wanted.Count, 2} looks and {goals, 2} goals to go; "
                + (_division < 0 ? "no league yet" : $"division {_division}, last places: {string.Join(' ', _places.TakeLast(4))}")
                + (_cups > 0 ? $"; {_won} of {_cups} tournaments won, now {_cup}" : "");
        }
    }
}
