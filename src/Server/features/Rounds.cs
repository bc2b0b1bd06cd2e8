using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Counts the rounds that players finish, for profiles, recent games and play counts.</summary>
[Service]
[DatabaseStep(
    "round",
    """
        -- All finished rounds of a game, of players and of robots.
        CREATE TABLE game_plays (game TEXT PRIMARY KEY, plays INTEGER NOT NULL, robots INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;

        CREATE TABLE round_count (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- 'all', or the name of a week or month.
            period TEXT NOT NULL,
            -- 'all', 'game.KEY' or 'category.TAG'. With 'won.' or 'lost.' before it, duel games count in place of rounds.
            subject TEXT NOT NULL,
            rounds INTEGER NOT NULL,
            PRIMARY KEY (player, period, subject)
        ) WITHOUT ROWID;

        -- Rounds that are in the counts, by their own ids. The day on which an id came is since 1970.
        CREATE TABLE counted_round (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL, day INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (player, id)
        ) WITHOUT ROWID;
        CREATE INDEX counted_round_day ON counted_round (day);

        -- The earliest possible end of the player's rounds, in Unix milliseconds.
        CREATE TABLE round_pace (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class Rounds(Catalogue catalogue, Lazy<IEnumerable<IAfterRound>> after) : ICalls, IDaily
{
    private const int LongestId = 64;

    /// <summary>Number of games in a profile's list of most played games.</summary>
    private const int TopGames = 9;

    /// <summary>Maximum games in the statistics of another player's profile, the most played ones. The client shows no more.</summary>
    private const int MaxOfOthers = 100;

    /// <summary>Days for which a round's ID is remembered. The client may report the round again until then.</summary>
    private const int DaysRemembered = 90;

    /// <summary>
    /// A round takes at least this long, in milliseconds. Time without rounds is saved for those played offline: an hour holds 720 rounds. A new
    /// player begins with a minute.
    /// </summary>
    private const long ShortestRound = 5_000,
        MaxSaved = 3_600_000,
        Start = 60_000;

    /// <summary>Prefixes of subjects that count won and lost duel games in place of rounds.</summary>
    public const string Won = "won.",
        Lost = "lost.";

    // Prefix of subjects that are games.
    private const string Game = "game.";

    public void AddTo(Functions functions) => functions.Add("processEvent", Receive);

    /// <summary>Removes the ids of old rounds, and the counts of past weeks and months.</summary>
    public void Tidy(Work work)
    {
        foreach (var table in new[] { "counted_round", "solo_round" })
            work.Database.Execute($"DELETE FROM {table} WHERE day < ?1", Today(work) - DaysRemembered);
        var periods = Periods(work);
        work.Database.Execute("DELETE FROM round_count WHERE period NOT IN (?1, ?2, ?3)", periods[0], periods[1], periods[2]);
    }

    private static string[] Periods(Work work) => ["all", Boards.Week(work.Now), Boards.Month(work.Now)];

    // ---- statistics

    /// <summary>Adds the player's statistics to a full profile.</summary>
    public void AddStatistics(Call of, JsonObject profile, string viewer)
    {
        var counts = of
            .Database.All(
                "SELECT period, subject, rounds FROM round_count WHERE player = ?1",
                r => (Period: r.GetString(0), Subject: r.GetString(1), Rounds: r.GetInt64(2)),
                of.Player
            )
            .ToLookup(count => count.Period);
        var periods = Periods(of).Select(period => counts[period].ToDictionary(count => count.Subject, count => count.Rounds)).ToArray();
        var lowest = of
            .Database.All(
                "SELECT game, lowest FROM player_game WHERE player = ?1 AND lowest IS NOT NULL",
                r => (r.GetString(0), r.GetInt64(1)),
                of.Player
            )
            .ToDictionary();
        var isOwn = viewer == of.Player;
        // Other players must not see the names of a maker's drafts.
        var published = isOwn
            ? []
            : of
                .Database.All(
                    """
                    SELECT key FROM lab_game WHERE published IS NOT NULL AND key IN (
                        SELECT substr(subject, 6) FROM round_count WHERE player = ?1 AND period = 'all' AND subject GLOB 'game.*'
                    )
                    """,
                    r => r.GetString(0),
                    of.Player
                )
                .ToHashSet();
        profile["basicGameStats"] = Timed("all");
        profile["detailedGameStats"] = new JsonObject
        {
            ["categories"] = Each("category."),
            ["minigames"] = Each(Game),
            ["topGames"] = new JsonObject
            {
                ["allTime"] = Names(Game, periods[0]).Take(TopGames).ToJson(),
                ["week"] = Names(Game, periods[1]).Take(TopGames).ToJson(),
                ["month"] = Names(Game, periods[2]).Take(TopGames).ToJson(),
            },
        };

        JsonObject Each(string kind) =>
            new(
                Names(kind, periods[0])
                    .Take(isOwn ? int.MaxValue : MaxOfOthers)
                    .Select(name => KeyValuePair.Create(name, (JsonNode?)Timed(kind + name)))
            );

        // The most played first.
        IEnumerable<string> Names(string kind, Dictionary<string, long> rounds) =>
            rounds
                .Where(count => count.Key.StartsWith(kind, StringComparison.Ordinal))
                .OrderByDescending(count => count.Value)
                .ThenBy(count => count.Key, StringComparer.Ordinal)
                .Select(count => count.Key[kind.Length..])
                .Where(name => kind != Game || isOwn || catalogue.Shipped(name) != null || published.Contains(name));

        JsonObject Timed(string subject)
        {
            var timed = new JsonObject
            {
                ["allTime"] = Count(periods[0]),
                ["week"] = Count(periods[1]),
                ["month"] = Count(periods[2]),
            };
            if (subject.StartsWith(Game, StringComparison.Ordinal) && lowest.TryGetValue(subject[Game.Length..], out var score))
                timed["bestTimes"] = new JsonObject { ["easy"] = score };
            return timed;

            JsonObject Count(Dictionary<string, long> rounds) =>
                new()
                {
                    ["roundCount"] = rounds.GetValueOrDefault(subject),
                    ["pvpWon"] = rounds.GetValueOrDefault(Won + subject),
                    ["pvpLost"] = rounds.GetValueOrDefault(Lost + subject),
                };
        }
    }

    /// <summary>Number of rounds that the player has finished.</summary>
    /// <param name="kind"><see cref="Won"/> or <see cref="Lost"/> for duel games.</param>
    public static long Total(Call call, string kind = "") =>
        call.Database.Number(
            "SELECT coalesce(max(rounds), 0) FROM round_count WHERE player = ?1 AND period = 'all' AND subject = ?2",
            call.Player,
            kind + "all"
        );

    /// <summary>The player's rounds of each game, with the stock game that plays it.</summary>
    public static List<(string Game, string Stock, long Rounds)> ByGame(Call call) =>
        call.Database.All(
            $"""
            SELECT substr(subject, 6), {LabGames.StockOf("substr(subject, 6)")}, rounds
            FROM round_count WHERE player = ?1 AND period = 'all' AND subject GLOB 'game.*'
            """,
            r => (r.GetString(0), r.GetString(1), r.GetInt64(2)),
            call.Player
        );

    /// <summary>A round's id as the client sent it; null when it cannot be one.</summary>
    public static string? Id(string? text) => text is { Length: > 0 and <= LongestId } ? text : null;

    private static long Today(Work work) => work.Now.ToUnixTimeSeconds() / 86400;

    /// <summary>Stores a round's ID in the table.</summary>
    /// <returns>False when it was there already.</returns>
    public static bool IsNew(Call call, string table, string round) =>
        call.Database.Execute($"INSERT OR IGNORE INTO {table} (player, id, day) VALUES (?1, ?2, ?3)", call.Player, round, Today(call)) > 0;

    /// <summary>
    /// Counts a finished round, once for each id. Both the round's event and its score report it: the event is lost while the player is offline,
    /// the score arrives later.
    /// </summary>
    /// <param name="recent">False for previews and unpublished games: they count neither as plays of the game nor as recent games.</param>
    /// <exception cref="ProtocolError">The player cannot have played this many rounds yet.</exception>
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
        // An update may remove a game during a duel.
        if (catalogue.Exists(game))
            Add(call, game, won ? Won : Lost);
    }

    private void Add(Call call, string game, string kind)
    {
        List<string> subjects = ["all", "category." + catalogue.Category(game)];
        // Robots play with all players: levels made by players would fill their statistics.
        if (catalogue.Shipped(game) != null || !Robots.Is(call.Database, call.Player))
        {
            // The counts of a level are deleted with this row.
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

    /// <summary>As <see cref="TakeTime"/>, but once for each round.</summary>
    /// <returns>False when the round has been counted before.</returns>
    /// <exception cref="ProtocolError">The player cannot have played this many rounds yet.</exception>
    public static bool TakeTimeOf(Call call, string round)
    {
        if (!IsNew(call, "counted_round", round))
            return false;
        TakeTime(call);
        return true;
    }

    /// <summary>
    /// Uses up the shortest time of a round from the time that the player had for playing. A program can therefore not report thousands of rounds.
    /// </summary>
    /// <exception cref="ProtocolError">The player cannot have played this many rounds yet.</exception>
    public static void TakeTime(Call call)
    {
        var now = call.Now.ToUnixTimeMilliseconds();
        var until = call.Database.Number(
            "SELECT coalesce((SELECT until FROM round_pace WHERE player = ?1), (SELECT created FROM player WHERE id = ?1) - ?2)",
            call.Player,
            Start
        );
        // The clock was set back.
        if (until > now)
            until = now - Start;
        until = Math.Max(until, now - MaxSaved) + ShortestRound;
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
                // The event of the round's start may be lost.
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
