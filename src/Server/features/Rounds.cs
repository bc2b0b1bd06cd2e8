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
internal sealed class Rounds(Catalogue catalogue, Lazy<IEnumerable<IAfterRound>> after) : ICalls, IProfileSection, IAccountSection
{
    private const int LongestId = 64;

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

    public void AddTo(Functions functions) => functions.Add("processEvent", Receive);

    /// <summary>When the game starts, what is past goes: otherwise it would soon be most of what the database holds.</summary>
    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        foreach (var table in new[] { "counted_round", "solo_round" })
            call.Database.Execute($"DELETE FROM {table} WHERE player = ?1 AND day < ?2", call.Player, Today(call) - DaysRemembered);
        var periods = Periods(call);
        call.Database.Execute(
            "DELETE FROM round_count WHERE player = ?1 AND period NOT IN (?2, ?3, ?4)",
            call.Player,
            periods[0],
            periods[1],
            periods[2]
        );
    }

    private static string[] Periods(Work work) => ["all", Boards.Week(work.Now), Boards.Month(work.Now)];

    public void AddToProfile(Call of, JsonObject profile)
    {
        var periods = Periods(of);
        var counts = of.Database.All(
            "SELECT subject, period, rounds FROM round_count WHERE player = ?1 AND period IN (?2, ?3, ?4) ORDER BY rounds DESC, subject",
            r => (Subject: r.GetString(0), Period: r.GetString(1), Rounds: r.GetInt64(2)),
            of.Player,
            periods[0],
            periods[1],
            periods[2]
        );
        var lowest = of
            .Database.All(
                "SELECT game, lowest FROM player_game WHERE player = ?1 AND lowest IS NOT NULL",
                r => (Game: r.GetString(0), Score: r.GetInt64(1)),
                of.Player
            )
            .ToDictionary(r => r.Game, r => r.Score);

        JsonObject Timed(string subject, long? score)
        {
            JsonObject Count(string period) =>
                new()
                {
                    ["roundCount"] = counts.Find(c => c.Subject == subject && c.Period == period).Rounds,
                    ["pvpWon"] = counts.Find(c => c.Subject == Won + subject && c.Period == period).Rounds,
                    ["pvpLost"] = counts.Find(c => c.Subject == Lost + subject && c.Period == period).Rounds,
                };
            var timed = new JsonObject
            {
                ["allTime"] = Count(periods[0]),
                ["week"] = Count(periods[1]),
                ["month"] = Count(periods[2]),
            };
            if (score != null)
                timed["bestTimes"] = new JsonObject { ["easy"] = score };
            return timed;
        }

        JsonObject Each(string kind) =>
            new(
                counts
                    .Where(c => c.Period == "all" && c.Subject.StartsWith(kind, StringComparison.Ordinal))
                    .Select(c => c.Subject[kind.Length..])
                    .Select(key =>
                        KeyValuePair.Create(
                            key,
                            (JsonNode?)Timed(kind + key, kind == "game." && lowest.TryGetValue(key, out var score) ? score : null)
                        )
                    )
            );

        JsonArray Top(string period) =>
            counts
                .Where(c => c.Period == period && c.Subject.StartsWith("game.", StringComparison.Ordinal))
                .Take(9)
                .Select(c => c.Subject["game.".Length..])
                .ToJson();

        profile["basicGameStats"] = Timed("all", null);
        profile["detailedGameStats"] = new JsonObject
        {
            ["categories"] = Each("category."),
            ["minigames"] = Each("game."),
            ["topGames"] = new JsonObject
            {
                ["allTime"] = Top(periods[0]),
                ["week"] = Top(periods[1]),
                ["month"] = Top(periods[2]),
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
        if (!IsNew(call, "counted_round", round))
            return;
        TakeTime(call);
        Add(call, game, "");
        call.Database.Execute(
            "INSERT INTO player_game (player, game, lowest) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET lowest = min(coalesce(lowest, excluded.lowest), excluded.lowest)",
            call.Player,
            game,
            score
        );
        call.Database.Execute("INSERT INTO game_plays VALUES (?1, 1) ON CONFLICT DO UPDATE SET plays = plays + 1", game);
        if (recent)
        {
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
        if (catalogue.Has(game))
            Add(call, game, won ? Won : Lost);
    }

    private void Add(Call call, string game, string kind)
    {
        string[] subjects = ["all", "game." + game, "category." + catalogue.Category(game)];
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
            case ("clientRound", "Start") when catalogue.Has(data.Text("miniGame")):
                SeeTutorial(call, data.Text("miniGame")!);
                break;
            case ("clientRound", "Complete")
                when catalogue.Has(data.Text("miniGame")) && data.Text("gameMode") != "Tutorial" && Id(data.Text("info")) is { } round:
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
            case ("quickReactionForce", "TutorialOpened") when catalogue.Has(data.Text("info")):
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
