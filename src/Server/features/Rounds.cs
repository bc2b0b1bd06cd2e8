using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Counts the rounds that players finish, for profiles, recent games and play counts.</summary>
[Service]
[DatabaseStep(
    "round count",
    """
        CREATE TABLE game_plays (game TEXT PRIMARY KEY, plays INTEGER NOT NULL) WITHOUT ROWID;

        -- Rounds played by subject ('all', 'game.key' or 'category.tag') and period ('all', a week or a month).
        CREATE TABLE round_count (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, period TEXT NOT NULL, subject TEXT NOT NULL,
            rounds INTEGER NOT NULL, PRIMARY KEY (player, period, subject)
        ) WITHOUT ROWID;
        """
)]
[DatabaseStep(
    "counted round",
    """
        -- The rounds that are in the counts, by the round's own id.
        CREATE TABLE counted_round (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, PRIMARY KEY (player, id)
        ) WITHOUT ROWID;
        """
)]
[DatabaseStep(
    "round count most",
    "CREATE INDEX round_count_most ON round_count (player, period, rounds DESC, subject)",
    After = "round count"
)]
[DatabaseStep(
    "round pace",
    """
        -- All rounds of a player laid end to end: until when they reach.
        CREATE TABLE round_pace (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;
        """
)]
[DatabaseStep(
    "round age",
    """
        -- The days since 1970 at which the ids came.
        ALTER TABLE counted_round ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE solo_round ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
        UPDATE counted_round SET day = unixepoch() / 86400;
        UPDATE solo_round SET day = unixepoch() / 86400;
        """,
    After = "counted round, solo bonus"
)]
[DatabaseStep(
    "round day",
    """
        -- Whoever lets a program play has half a million ids, and all would be read to find the old ones.
        CREATE INDEX counted_round_day ON counted_round (player, day);
        CREATE INDEX solo_round_day ON solo_round (player, day);
        """,
    After = "round age"
)]
[DatabaseStep(
    "robot play",
    """
        -- Rounds of robots, which are shown with those of players.
        ALTER TABLE game_plays ADD COLUMN robots INTEGER NOT NULL DEFAULT 0;
        """,
    After = "round count"
)]
[DatabaseStep(
    "round of day",
    """
        DROP INDEX counted_round_day;
        DROP INDEX solo_round_day;
        CREATE INDEX counted_round_day ON counted_round (day);
        CREATE INDEX solo_round_day ON solo_round (day);
        """,
    After = "round day"
)]
internal sealed class Rounds(Catalogue catalogue, Lazy<IEnumerable<IAfterRound>> after) : ICalls, IPeriodic
{
    private const int LongestId = 64,
        MostTop = 9;

    /// <summary>Of another player. A game takes in ten profiles at once, and stands still meanwhile.</summary>
    private const int MostOfOthers = 100;

    /// <summary>Of another player's numbers, the highest. Somebody who lets a program play has thousands, and ten of them are in a list.</summary>
    private const int MostLookedAt = 500;

    /// <summary>So long a round may come a second time, because its answer was lost and the game was closed since.</summary>
    private const int DaysRemembered = 90;

    // Nobody plays faster, with the way to the next round. Time without rounds is saved up: an hour holds 720, more than anybody
    // plays in a day offline, and if somebody does, the game keeps the rest and sends it later.
    // A new player has a minute. In milliseconds.
    private const long ShortestRound = 5_000,
        MostSaved = 3_600_000,
        Start = 60_000;

    // Before a subject: its duel games instead of its rounds.
    public const string Won = "won.",
        Lost = "lost.";

    // The subjects that are games.
    private const string Game = "game.";

    public TimeSpan Every => TimeSpan.FromDays(1);

    public void AddTo(Functions functions) => functions.Add("processEvent", Receive);

    /// <summary>Removes the ids of old rounds, and the counts of past weeks and months.</summary>
    public void Run(Work work)
    {
        foreach (var table in new[] { "counted_round", "solo_round" })
            work.Database.Execute($"DELETE FROM {table} WHERE day < ?1", Today(work) - DaysRemembered);
        var periods = Periods(work);
        work.Database.Execute("DELETE FROM round_count WHERE period NOT IN (?1, ?2, ?3)", periods[0], periods[1], periods[2]);
    }

    private static string[] Periods(Work work) => ["all", Boards.Week(work.Now), Boards.Month(work.Now)];

    /// <summary>Adds what the player has played. Only a whole profile says it: for a list of players it would be much work.</summary>
    public void AddStatistics(Call of, JsonObject profile, string viewer)
    {
        var periods = Periods(of);
        var looked = viewer == of.Player ? -1 : MostLookedAt;
        // Hundreds of numbers come as a few texts, which are read when the reply is written.
        var counts = of
            .Database.All(
                $"""
                SELECT period, json_group_object(subject, rounds) FROM (
                    {string.Join(" UNION ALL ", new[] { "?2", "?3", "?4" }.Select(period =>
                        $"SELECT * FROM (SELECT * FROM round_count WHERE player = ?1 AND period = {period} ORDER BY rounds DESC LIMIT ?5)"
                    ))}
                ) GROUP BY period
                """,
                r => (r.GetString(0), r.GetString(1)),
                of.Player,
                periods[0],
                periods[1],
                periods[2],
                looked
            )
            .ToDictionary();
        var lowest = of.Database.First(
            "SELECT json_group_object(game, lowest) FROM player_game WHERE player = ?1 AND lowest IS NOT NULL",
            r => r.GetString(0),
            of.Player
        );
        // A maker's trial rounds count, but others hear no game's name that was never published.
        var published =
            viewer == of.Player
                ? null
                : of
                    .Database.All(
                        """
                        SELECT key FROM lab_game WHERE published IS NOT NULL AND key IN (
                            SELECT substr(subject, 6) FROM round_count WHERE player = ?1 AND period = 'all' AND subject GLOB 'game.*'
                            ORDER BY rounds DESC LIMIT ?2
                        )
                        """,
                        r => r.GetString(0),
                        of.Player,
                        looked
                    )
                    .ToHashSet();
        bool Named(string game) => published == null || catalogue.Shipped(game) != null || published.Contains(game);
        var statistics = new Lazy<JsonObject>(() =>
            Statistics(
                periods.Select(period => Numbers(counts.GetValueOrDefault(period))).ToArray(),
                Numbers(lowest),
                Named,
                viewer == of.Player ? int.MaxValue : MostOfOthers
            )
        );
        profile["basicGameStats"] = JsonLater.Of(() => (JsonObject)statistics.Value["basic"]!);
        profile["detailedGameStats"] = JsonLater.Of(() => (JsonObject)statistics.Value["detailed"]!);

        static Dictionary<string, long> Numbers(string? text) => JsonSerializer.Deserialize<Dictionary<string, long>>(text ?? "{}")!;
    }

    /// <param name="rounds">By subject: of all time, the week and the month.</param>
    private static JsonObject Statistics(
        Dictionary<string, long>[] rounds,
        Dictionary<string, long> lowest,
        Func<string, bool> named,
        int most
    )
    {
        JsonObject Timed(string subject, long? score)
        {
            JsonObject Count(Dictionary<string, long> period) =>
                new()
                {
                    ["roundCount"] = period.GetValueOrDefault(subject),
                    ["pvpWon"] = period.GetValueOrDefault(Won + subject),
                    ["pvpLost"] = period.GetValueOrDefault(Lost + subject),
                };
            var timed = new JsonObject
            {
                ["allTime"] = Count(rounds[0]),
                ["week"] = Count(rounds[1]),
                ["month"] = Count(rounds[2]),
            };
            if (score != null)
                timed["bestTimes"] = new JsonObject { ["easy"] = score };
            return timed;
        }

        JsonObject Each(string kind) =>
            new(
                Names(kind, rounds[0])
                    .Take(most)
                    .Select(name =>
                        KeyValuePair.Create(
                            name,
                            (JsonNode?)Timed(kind + name, kind == Game && lowest.TryGetValue(name, out var score) ? score : null)
                        )
                    )
            );

        // The most played first.
        IEnumerable<string> Names(string kind, Dictionary<string, long> period) =>
            period
                .Where(count => count.Key.StartsWith(kind, StringComparison.Ordinal))
                .OrderByDescending(count => count.Value)
                .ThenBy(count => count.Key, StringComparer.Ordinal)
                .Select(count => count.Key[kind.Length..])
                .Where(name => kind != Game || named(name));

        return new()
        {
            ["basic"] = Timed("all", null),
            ["detailed"] = new JsonObject
            {
                ["categories"] = Each("category."),
                ["minigames"] = Each(Game),
                ["topGames"] = new JsonObject
                {
                    ["allTime"] = Names(Game, rounds[0]).Take(MostTop).ToJson(),
                    ["week"] = Names(Game, rounds[1]).Take(MostTop).ToJson(),
                    ["month"] = Names(Game, rounds[2]).Take(MostTop).ToJson(),
                },
            },
        };
    }

    /// <summary>All rounds that the player has ever finished; or his duel games, won or lost.</summary>
    public static long Total(Call call, string kind = "") =>
        call.Database.Number(
            "SELECT coalesce(max(rounds), 0) FROM round_count WHERE player = ?1 AND period = 'all' AND subject = ?2",
            call.Player,
            kind + "all"
        );

    /// <summary>The rounds that the player has ever finished of each game, with the stock game that plays it.</summary>
    public static List<(string Game, string Stock, long Rounds)> ByGame(Call call) =>
        call.Database.All(
            $"""
            SELECT substr(subject, 6), {LabGames.StockOf("substr(subject, 6)")}, rounds
            FROM round_count WHERE player = ?1 AND period = 'all' AND subject GLOB 'game.*'
            """,
            r => (r.GetString(0), r.GetString(1), r.GetInt64(2)),
            call.Player
        );

    /// <summary>The id that the game gave a round, or none when it cannot be one.</summary>
    public static string? Id(string? text) => text is { Length: > 0 and <= LongestId } ? text : null;

    private static long Today(Work work) => work.Now.ToUnixTimeSeconds() / 86400;

    /// <returns>False when the table knows the round already.</returns>
    public static bool IsNew(Call call, string table, string round) =>
        call.Database.Execute($"INSERT OR IGNORE INTO {table} (player, id, day) VALUES (?1, ?2, ?3)", call.Player, round, Today(call)) > 0;

    /// <summary>
    /// Counts a finished round. Its event and its score both tell of it: the event is lost when the player is offline, the
    /// score is sent later. By the round's id it counts once.
    /// </summary>
    /// <exception cref="ProtocolError">So many rounds cannot have been played yet.</exception>
    public void Count(Call call, string game, long score, string round, bool recent)
    {
        if (!TakeTimeOf(call, round))
            return;
        Add(call, game, "");
        call.Database.Execute(
            "INSERT INTO player_game (player, game, lowest) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET lowest = min(coalesce(lowest, excluded.lowest), excluded.lowest)",
            call.Player,
            game,
            score
        );
        if (recent)
        {
            call.Database.Execute("INSERT INTO game_plays (game, plays) VALUES (?1, 1) ON CONFLICT DO UPDATE SET plays = plays + 1", game);
            call.Database.Execute(
                "UPDATE player_game SET played = ?3 WHERE player = ?1 AND game = ?2",
                call.Player,
                game,
                call.Now.ToUnixTimeMilliseconds()
            );
        }
        foreach (var feature in after.Value)
            feature.AfterRound(call, game);
    }

    /// <summary>Counts a duel game that is decided.</summary>
    public void CountDuel(Call call, string game, bool won)
    {
        // A game may leave the catalogue while it is being played.
        if (catalogue.Exists(game))
            Add(call, game, won ? Won : Lost);
    }

    private void Add(Call call, string game, string kind)
    {
        List<string> subjects = ["all", "category." + catalogue.Category(game)];
        // Robots play with everybody: they would soon know every game that was ever made, and everybody waits while they forget one.
        if (catalogue.Shipped(game) != null || !Robots.Is(call.Database, call.Player))
        {
            // With this row the counts of the game go too, once the player has played too many others.
            call.Database.Execute("INSERT OR IGNORE INTO player_game (player, game) VALUES (?1, ?2)", call.Player, game);
            subjects.Add(Game + game);
        }
        foreach (var period in Periods(call))
        {
            foreach (var subject in subjects)
            {
                call.Database.Execute(
                    "INSERT INTO round_count VALUES (?1, ?2, ?3, 1) ON CONFLICT DO UPDATE SET rounds = rounds + 1",
                    call.Player,
                    period,
                    kind + subject
                );
            }
        }
    }

    /// <returns>False when the round has taken its time already.</returns>
    /// <exception cref="ProtocolError">So many rounds cannot have been played yet.</exception>
    public static bool TakeTimeOf(Call call, string round)
    {
        if (!IsNew(call, "counted_round", round))
            return false;
        TakeTime(call);
        return true;
    }

    /// <exception cref="ProtocolError">So many rounds cannot have been played yet.</exception>
    public static void TakeTime(Call call)
    {
        var now = call.Now.ToUnixTimeMilliseconds();
        var until = call.Database.Number(
            "SELECT coalesce((SELECT until FROM round_pace WHERE player = ?1), (SELECT created FROM player WHERE id = ?1) - ?2)",
            call.Player,
            Start
        );
        // The server's clock was set back.
        if (until > now)
            until = now - Start;
        until = Math.Max(until, now - MostSaved) + ShortestRound;
        if (until > now)
            throw ProtocolError.TooMany("These are more rounds than can have been played.");
        call.Database.Execute("INSERT OR REPLACE INTO round_pace VALUES (?1, ?2)", call.Player, until);
    }

    private JsonObject Receive(Call call)
    {
        var data = call.Request["data"] as JsonObject ?? [];
        switch (call.Request.Text("eventName"), data.Text("action"))
        {
            case ("clientRound", "Start") when catalogue.Has(call, data.Text("miniGame")):
                SeeTutorial(call, data.Text("miniGame")!);
                break;
            case ("clientRound", "Complete")
                when catalogue.Has(call, data.Text("miniGame"))
                    && data.Text("gameMode") != "Tutorial"
                    && Id(data.Text("info")) is { } round:
                Count(
                    call,
                    data.Text("miniGame")!,
                    Math.Clamp(data.Number("userScore") ?? 0, 0, int.MaxValue),
                    round,
                    recent: data.Text("gameMode") != "Preview" && data.Text("minigameType") != "Private"
                );
                // Who has played it knows it, also when the start's event was lost.
                SeeTutorial(call, data.Text("miniGame")!);
                break;
            case ("quickReactionForce", "TutorialOpened") when catalogue.Has(call, data.Text("info")):
                SeeTutorial(call, data.Text("info")!);
                break;
        }
        return Reply.Done;
    }

    private static void SeeTutorial(Call call, string game) =>
        call.Database.Execute(
            "INSERT INTO player_game (player, game, tutorial_seen) VALUES (?1, ?2, 1) ON CONFLICT DO UPDATE SET tutorial_seen = 1 WHERE tutorial_seen = 0",
            call.Player,
            game
        );
}
