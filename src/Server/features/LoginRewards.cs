using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// The calendar of daily rewards, from the record "loginCalendar". The player claims one reward a day, in order. Missed days lose nothing.
/// </summary>
[Service]
[DatabaseStep(
    "login calendar",
    """
        CREATE TABLE login_calendar (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE,
            -- Claimed days of the running calendar, and the day on which the last one was claimed.
            claimed INTEGER NOT NULL DEFAULT 0, last INTEGER NOT NULL DEFAULT 0,
            -- 1 when a video doubles the next reward.
            doubled INTEGER NOT NULL DEFAULT 0,
            -- Calendars that are full.
            filled INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;

        -- The decoration that the last day of a calendar gives.
        CREATE TABLE login_look (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, calendar INTEGER NOT NULL, look TEXT NOT NULL
        ) WITHOUT ROWID;
        """
)]
internal sealed class LoginRewards(Records records, Prizes prizes, Levels levels, Decorations decorations) : ICalls, IVideoReward, INews
{
    private const string Weekly = "Weekly";

    /// <summary>Sent in place of a decoration that is not chosen yet. The client shows an unknown key as a wrapped gift.</summary>
    private const string Wrapped = "surprise";

    private readonly JsonObject[] _days = [.. records.Read("loginCalendar")[Weekly]!.AsArray().OfType<JsonObject>()];

    // The last day of each calendar gives the first of these decorations that the player does not own.
    private readonly string[] _looks = [.. records.Read("loginCalendar").AsObject().Texts("looks")];

    /// <param name="Last">The day of the last claim.</param>
    /// <param name="HasVideo">A video has been watched, which doubles the next claim.</param>
    /// <param name="Filled">Number of calendars that the player has completed.</param>
    private sealed record State(int Claimed, long Last, bool HasVideo, int Filled);

    public string Placement => "loginCalendar_" + Weekly;

    public void AddTo(Functions functions)
    {
        functions.Add(
            "LoginRewardRequest",
            "Details",
            call =>
            {
                CheckKey(call);
                return Reply.Data(new() { [Weekly] = Calendar(call), ["nextReward"] = Days.Tomorrow(call) });
            }
        );
        functions.Add("LoginRewardRequest", "Claim", Claim);
    }

    private static void CheckKey(Call call)
    {
        if (call.Request.Need("key") != Weekly)
            throw new Refusal("The server does not know this calendar.");
    }

    private State Read(Call call)
    {
        var state =
            call.Database.First(
                "SELECT claimed, last, doubled, filled FROM login_calendar WHERE player = ?1",
                r => new State(r.GetInt32(0), r.GetInt64(1), r.GetBoolean(2), r.GetInt32(3)),
                call.Player
            ) ?? new(0, 0, false, 0);
        // A full calendar is shown until the end of its last day. An update may have made calendars shorter.
        return state.Claimed >= _days.Length && state.Last != Days.Today(call)
            ? state with
            {
                Claimed = 0,
                Filled = state.Filled + 1,
            }
            : state;
    }

    private JsonArray Calendar(Call call)
    {
        var state = Read(call);
        var open = Open(call, state);
        return
        [
            .. _days.Select(
                (_, i) =>
                {
                    var day = Day(call, state, i);
                    day["state"] =
                        i < state.Claimed ? "claimed"
                        : i == open ? "available"
                        : "future";
                    return day;
                }
            ),
        ];
    }

    private static int Open(Call call, State state) => state.Last == Days.Today(call) ? -1 : state.Claimed;

    private JsonObject Day(Call call, State state, int index)
    {
        var day = _days[index].DeepClone().AsObject();
        if (index == _days.Length - 1 && Look(call, state) is { } look)
            day["reward"]!["decoration"] = look;
        return day;
    }

    /// <summary>The decoration of the last day, chosen when that day opens; null when the player owns them all.</summary>
    private string? Look(Call call, State state)
    {
        var chosen = call.Database.First(
            "SELECT look FROM login_look WHERE player = ?1 AND calendar = ?2",
            r => r.GetString(0),
            call.Player,
            state.Filled
        );
        if (chosen != null)
            return chosen;
        var owned = Decorations.Owned(call);
        if (Array.Find(_looks, look => !owned.Contains(look)) is not { } next)
            return null;
        if (Open(call, state) != _days.Length - 1)
            return Wrapped;
        call.Database.Execute("INSERT OR REPLACE INTO login_look VALUES (?1, ?2, ?3)", call.Player, state.Filled, next);
        return next;
    }

    private JsonObject Claim(Call call)
    {
        CheckKey(call);
        CheckLevel(call);
        var (state, today) = (Read(call), Days.Today(call));
        var id = call.Request.Need("day");
        if (state.Last == today)
        {
            // The client repeats a call whose reply was lost.
            return _days.ElementAtOrDefault(state.Claimed - 1)?.Text("id") == id ? Reply.Done : throw new Refusal("Come back tomorrow.");
        }
        var day = Day(call, state, state.Claimed);
        if (day.Text("id") != id)
            throw new Refusal("Please claim the rewards in order.");
        var doubled = call.Request.Number("bonus") == 1;
        if (doubled && !state.HasVideo)
            throw new Refusal("This video was not watched.");
        // The player has bought the decoration since the day opened.
        if (day["reward"]!["decoration"] is { } look && Decorations.Owned(call).Contains((string)look!))
            decorations.PayInstead(call, (string)look!);
        foreach (var part in new[] { "reward", "vipReward" })
        {
            if (day[part] is JsonObject reward)
                prizes.Grant(call, reward, $"Calendar {id}", doubled ? 2 : 1);
        }
        call.Database.Execute(
            "INSERT OR REPLACE INTO login_calendar (player, claimed, last, doubled, filled) VALUES (?1, ?2, ?3, 0, ?4)",
            call.Player,
            state.Claimed + 1,
            today,
            state.Filled
        );
        TellAgain(call);
        return Reply.Done;
    }

    public void TellAgain(Call call) => call.Push("CalendarUpdate", new() { ["calendar"] = Weekly, [Weekly] = Calendar(call) });

    private void CheckLevel(Call call)
    {
        if (levels.Of(call) < Rules.UnlockLevels["iqToUnlockDailyRewards"])
            throw new Refusal("Reach a higher level to unlock the daily rewards.");
    }

    public void Check(Call call)
    {
        CheckLevel(call);
        if (Read(call).Last == Days.Today(call))
            throw new Refusal("Come back tomorrow.");
    }

    public void Pay(Call call) =>
        call.Database.Execute(
            "INSERT INTO login_calendar (player, doubled) VALUES (?1, 1) ON CONFLICT DO UPDATE SET doubled = 1",
            call.Player
        );
}
