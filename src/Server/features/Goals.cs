using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Goals and their rewards: lasting ones, and new ones each day. They are defined in the record "achievementsMeta". Features report what a player
/// has done with <see cref="Count"/>.
/// </summary>
[Service]
[DatabaseStep(
    "goal",
    """
        CREATE TABLE goal (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, key TEXT NOT NULL,
            -- 0 for a goal that is not of one day.
            day INTEGER NOT NULL,
            progress INTEGER NOT NULL DEFAULT 0, collected INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, key)
        ) WITHOUT ROWID;

        CREATE TABLE goal_day (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE,
            -- The day whose goals the player has.
            day INTEGER NOT NULL,
            -- Exchanges of a goal that videos have paid.
            exchanges INTEGER NOT NULL DEFAULT 0,
            -- 1 when a video has added to the day's bonus.
            extra INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;
        """
)]
internal sealed class Goals(Records records, Prizes prizes, Catalogue catalogue, Levels levels, ILogger log)
    : ICalls,
        IAccountSection,
        INews,
        IProfileSection,
        IAfterRound
{
    private const int PerDay = 4;

    // The player's progress on all goals, as one JSON text.
    private const string Done = "SELECT json_group_object(key, json_array(progress, collected)) FROM goal";

    // The client completes this goal: only it knows that the player has opened the store page.
    private const string Rating = "RateOurApp";

    public const string Gift = "Daily_Gift_Send",
        Tournament = "Daily_Tournament_Enter";

    private readonly Dictionary<string, Goal> _goals = Read(records, enabled: true);

    /// <summary>Goals that an update has ended. Players who had reached one are still paid.</summary>
    private readonly Dictionary<string, Goal> _retired = Read(records, enabled: false);

    private static Dictionary<string, Goal> Read(Records records, bool enabled) =>
        records
            .Read("achievementsMeta")
            .AsArray()
            .OfType<JsonObject>()
            .Select(record => new Goal(record))
            .Where(goal => goal.Enabled == enabled)
            .ToDictionary(goal => goal.Key);

    private IEnumerable<Goal> Trophies => _goals.Values.Where(goal => goal.HasTrophy);

    // Lasting goals of one kind are steps with growing targets. A step is shown once the one before is complete.
    private Dictionary<string, Goal> StepsBelow =>
        field ??= _goals
            .Values.Where(goal => goal.Lasts)
            .GroupBy(goal => (goal.What, goal.Only))
            .Select(ladder => ladder.OrderBy(goal => goal.Target).ToList())
            .SelectMany(steps => steps.Skip(1).Zip(steps))
            .ToDictionary(step => step.First.Key, step => step.Second);

    public void AddTo(Functions functions)
    {
        functions.Add(
            "GetDailyAchievements",
            call =>
            {
                Deal(call);
                return Reply.Data(new() { ["achievements"] = Definitions(Today(call)), ["resetTime"] = Days.Tomorrow(call) });
            }
        );
        functions.Add("CollectAchievement", Collect);
        functions.Add("RespinDailyAchievement", Exchange);
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        CatchUp(call);
        ((JsonObject)data["profile"]!)["achievements"] = Progress(call, Current(call));
    }

    public void TellAgain(Call call) => Tell(call, [.. Current(call)]);

    private IEnumerable<Goal> Current(Call call) => _goals.Values.Where(goal => !goal.IsDaily).Concat(Today(call));

    /// <summary>Profiles show the trophies.</summary>
    public void AddTo(ProfileList profiles) =>
        profiles.Add(
            $"SELECT p.value, ({Done} WHERE player = p.value AND key IN (SELECT value FROM json_each(?2))) FROM json_each(?1) p",
            (profile, r) =>
            {
                var done = r.GetString(1);
                profile["achievements"] = JsonLater.Of(() => Progress(done, Trophies));
            },
            JsonSerializer.Serialize(Trophies.Select(goal => goal.Key))
        );

    // ---- counting

    public void AfterRound(Call call, string game)
    {
        foreach (
            var what in new[]
            {
                "Daily_Play_Games",
                "Daily_Play_Genre",
                "Daily_Minigame_Play",
                "Games_PlayRounds",
                "Games_Play_Genre",
                "Games_Minigame_Play",
            }
        )
        {
            Count(call, what, game);
        }
    }

    /// <summary>Adds one to the player's goals of a kind.</summary>
    /// <param name="game">The game that was played, where the goal is about playing.</param>
    public void Count(Call call, string what, string? game = null)
    {
        if (Robots.Is(call.Database, call.Player))
            return;
        Deal(call);
        var moved = new List<Goal>();
        foreach (var goal in _goals.Values.Where(goal => goal.What == what && goal.Fits(game, catalogue)))
        {
            if (!Advance(call, goal))
                continue;
            moved.Add(goal);
            if (goal.IsDaily && Has(call, goal) >= goal.Target)
                moved.AddRange(_goals.Values.Where(bonus => bonus.IsBonus && Advance(call, bonus)));
        }
        Tell(call, moved);
    }

    private static bool Advance(Call call, Goal goal) =>
        call.Database.Execute(
            goal.Lasts
                ? "INSERT INTO goal VALUES (?1, ?2, 0, 1, 0) ON CONFLICT DO UPDATE SET progress = progress + 1 WHERE progress < ?3"
                : "UPDATE goal SET progress = progress + 1 WHERE player = ?1 AND key = ?2 AND progress < ?3",
            call.Player,
            goal.Key,
            goal.Target
        ) > 0;

    /// <summary>Counts what the player did before an update added a goal.</summary>
    private void CatchUp(Call call)
    {
        var progress = call
            .Database.All("SELECT key, progress FROM goal WHERE player = ?1 AND day = 0", r => (r.GetString(0), r.GetInt64(1)), call.Player)
            .ToDictionary();
        var rounds = Rounds.ByGame(call).FindAll(of => catalogue.Shipped(of.Stock) != null);
        foreach (var kind in _goals.Values.Where(goal => goal.Lasts).GroupBy(goal => (goal.What, goal.Only)))
        {
            var done = Math.Max(Counted(call, kind.First(), rounds), kind.Max(goal => progress.GetValueOrDefault(goal.Key)));
            foreach (var goal in kind.Where(goal => progress.GetValueOrDefault(goal.Key) < Math.Min(done, goal.Target)))
            {
                call.Database.Execute(
                    "INSERT INTO goal (player, key, day, progress) VALUES (?1, ?2, 0, ?3) ON CONFLICT DO UPDATE SET progress = excluded.progress",
                    call.Player,
                    goal.Key,
                    Math.Min(done, goal.Target)
                );
            }
        }
    }

    private long Counted(Call call, Goal goal, List<(string Game, string Stock, long Rounds)> rounds) =>
        goal.What switch
        {
            "Games_Play_Genre" or "Games_Minigame_Play" => rounds.Sum(of =>
                goal.Fits(goal.Only.Genre == null ? of.Game : of.Stock, catalogue) ? of.Rounds : 0
            ),
            "Games_PlayRounds" => Rounds.Total(call),
            "Games_WinPVP" => Rounds.Total(call, Rounds.Won),
            "Games_CompletePVP" => Rounds.Total(call, Rounds.Won) + Rounds.Total(call, Rounds.Lost),
            _ => 0,
        };

    private static long Has(Call call, Goal goal) =>
        call.Database.Number("SELECT coalesce(max(progress), 0) FROM goal WHERE player = ?1 AND key = ?2", call.Player, goal.Key);

    private void Tell(Call call, IReadOnlyCollection<Goal> goals)
    {
        if (goals.Count > 0)
            call.Push("AchievementProgress", new() { ["achievements"] = Progress(call, goals) });
    }

    private JsonArray Progress(Call call, IEnumerable<Goal> goals) =>
        Progress(call.Database.First($"{Done} WHERE player = ?1", r => r.GetString(0), call.Player)!, goals);

    private JsonArray Progress(string done, IEnumerable<Goal> goals)
    {
        var rows = JsonSerializer.Deserialize<Dictionary<string, int[]>>(done)!;
        return
        [
            .. goals
                // Profiles show all trophies, earned or not.
                .Where(goal => goal.HasTrophy || StepsBelow.GetValueOrDefault(goal.Key) is not { } below || State(below).Complete)
                .Select(goal =>
                {
                    var (progress, complete, collected) = State(goal);
                    return new JsonObject
                    {
                        ["key"] = goal.Key,
                        ["progress"] = progress,
                        ["complete"] = complete ? 1 : 0,
                        ["collect"] = complete && !collected ? 1 : 0,
                    };
                }),
        ];

        (int Progress, bool Complete, bool Collected) State(Goal goal)
        {
            var (progress, collected) = rows.GetValueOrDefault(goal.Key) is [var steps, var taken] ? (steps, taken > 0) : (0, false);
            return (progress, collected || progress >= goal.Target, collected);
        }
    }

    private static JsonArray Definitions(IEnumerable<Goal> goals) => [.. goals.Select(goal => goal.Record.DeepClone())];

    // ---- the day's goals

    private List<Goal> Today(Call call) =>
        call
            .Database.All("SELECT key FROM goal WHERE player = ?1 AND day <> 0", r => r.GetString(0), call.Player)
            .Select(key => _goals.GetValueOrDefault(key))
            .OfType<Goal>()
            .Where(goal => goal.IsDaily)
            .ToList();

    /// <summary>Gives the player today's goals, once a day, and pays yesterday's that were reached but not collected.</summary>
    public void Deal(Call call)
    {
        var day = Days.Today(call);
        if (call.Database.Number("SELECT coalesce(max(day), 0) FROM goal_day WHERE player = ?1", call.Player) == day)
            return;
        var yesterday = Today(call);
        var reached = call.Database.All(
            "DELETE FROM goal WHERE player = ?1 AND day <> 0 RETURNING key, progress, collected",
            r => (Key: r.GetString(0), Progress: r.GetInt64(1), Collected: r.GetBoolean(2)),
            call.Player
        );
        call.Database.Execute("INSERT OR REPLACE INTO goal_day (player, day) VALUES (?1, ?2)", call.Player, day);
        foreach (var (key, progress, collected) in reached)
        {
            if (!collected && (_goals.GetValueOrDefault(key) ?? _retired.GetValueOrDefault(key)) is { } goal && progress >= goal.Target)
                PayLate(call, goal);
        }
        foreach (var goal in _retired.Values.Where(goal => goal.Lasts && Take(call, goal)))
            PayLate(call, goal);
        // The first goal is reached by playing any game. The others are of different kinds.
        var dealt = Choices(call, yesterday, []).OrderByDescending(goal => goal.What == "Daily_Play_Games").Take(PerDay).ToList();
        dealt.AddRange(_goals.Values.Where(goal => goal.IsBonus));
        foreach (var goal in dealt)
            Give(call, goal);
        Tell(call, dealt);
    }

    private void PayLate(Call call, Goal goal)
    {
        // The reward may not fit into a full balance. The player gets the new goals anyway.
        if (call.Alone(() => prizes.Grant(call, goal.Reward, $"Goal {goal.Key}", settled: true)) is { } failure)
            log.LogError(failure, "{Player} could not be paid for the goal {Goal}", call.Player, goal.Key);
    }

    /// <summary>Goals that the player can get today, one of each kind, in random order.</summary>
    /// <param name="had">Earlier goals. They come last.</param>
    /// <param name="has">Goals that the player keeps. Their kinds are left out.</param>
    private IEnumerable<Goal> Choices(Call call, List<Goal> had, IEnumerable<Goal> has)
    {
        var kinds = has.Select(goal => goal.What).Concat(OutOfReach(call)).ToHashSet();
        return _goals
            .Values.Where(goal => goal.IsDaily && !kinds.Contains(goal.What))
            .GroupBy(goal => goal.What)
            .Select(kind => kind.Shuffle().OrderBy(had.Contains).First())
            .Shuffle()
            .OrderBy(had.Contains);
    }

    /// <summary>Kinds of goals that the player cannot reach: one of them would put the day's bonus out of reach.</summary>
    private IEnumerable<string> OutOfReach(Call call)
    {
        var level = levels.Of(call);
        if (level < Rules.UnlockLevels["iqToUnlockTournaments"])
            yield return Tournament;
        // A gift needs a friend: no robot, no stranger, and no block between the two.
        var knows = Contacts.Knows("?1", "partner");
        if (
            level < Rules.UnlockLevels["iqToUnlockSocialFeatures"]
            || call.Database.Number(
                $"""
                SELECT count(*) FROM ({Chats.Listed}) WHERE partner NOT IN (SELECT player FROM robot) AND {knows}
                    AND NOT {Blocks.AreApart("?1", "partner")}
                """,
                call.Player,
                Chats.MaxListed
            ) == 0
        )
        {
            yield return Gift;
        }
    }

    private static void Give(Call call, Goal goal) =>
        call.Database.Execute(
            "INSERT OR REPLACE INTO goal (player, key, day) VALUES (?1, ?2, ?3)",
            call.Player,
            goal.Key,
            Days.Today(call)
        );

    // ---- collecting and exchanging

    private JsonObject Collect(Call call)
    {
        // Deal no new goals here: a client may still show yesterday's.
        var goal = Find(call, call.Request.Need("name"));
        if (goal.Key == Rating)
            Advance(call, goal);
        if (Take(call, goal))
        {
            prizes.Grant(call, goal.Reward, $"Goal {goal.Key}");
        }
        // The client repeats a call whose reply was lost.
        else if (
            call.Database.Number("SELECT count(*) FROM goal WHERE player = ?1 AND key = ?2 AND collected = 1", call.Player, goal.Key) == 0
        )
        {
            throw new Refusal("This goal is not reached yet.");
        }
        Tell(call, [goal]);
        return Reply.Done;
    }

    /// <returns>False when the goal is not reached, or was collected before.</returns>
    private static bool Take(Call call, Goal goal) =>
        call.Database.Execute(
            "UPDATE goal SET collected = 1 WHERE player = ?1 AND key = ?2 AND collected = 0 AND progress >= ?3",
            call.Player,
            goal.Key,
            goal.Target
        ) > 0;

    /// <summary>Replaces a goal of the day by another, for a video.</summary>
    private JsonObject Exchange(Call call)
    {
        Deal(call);
        var old = Find(call, call.Request.Need("key"));
        if (!IsOpen(call, old))
            throw new Refusal("This goal cannot be exchanged.");
        if (call.Database.Execute("UPDATE goal_day SET exchanges = exchanges - 1 WHERE player = ?1 AND exchanges > 0", call.Player) == 0)
            throw new Refusal("Watch a video to exchange this goal.");
        var today = Today(call);
        var instead = Choices(call, today, today.Where(goal => goal != old)).First();
        call.Database.Execute("DELETE FROM goal WHERE player = ?1 AND key = ?2", call.Player, old.Key);
        Give(call, instead);
        Tell(call, [instead]);
        return Reply.Data(new() { ["achievements"] = Definitions([instead]) });
    }

    public bool MayExchange(Call call) => Today(call).Exists(goal => IsOpen(call, goal));

    private static bool IsOpen(Call call, Goal goal) => goal.IsDaily && goal.Exchangeable && Has(call, goal) < goal.Target;

    /// <summary>The reward for all goals of the day; null until it was collected.</summary>
    public JsonObject? CollectedBonus(Call call) =>
        _goals
            .Values.FirstOrDefault(goal =>
                goal.IsBonus
                && call.Database.Number("SELECT count(*) FROM goal WHERE player = ?1 AND key = ?2 AND collected = 1", call.Player, goal.Key)
                    > 0
            )
            ?.Reward;

    private Goal Find(Call call, string key) =>
        _goals.TryGetValue(key, out var goal)
        && (
            !(goal.IsDaily || goal.IsBonus)
            || call.Database.Number("SELECT count(*) FROM goal WHERE player = ?1 AND key = ?2", call.Player, key) > 0
        )
            ? goal
            : throw new Refusal(
                goal is { IsDaily: true }
                    ? "This goal's day is over. What you had reached is already yours."
                    : "This is not one of your goals."
            );
}
