using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Gives a free replay token a day for watching a video.</summary>
[Service]
[DatabaseStep(
    "daily token",
    """
        -- "taken" is in Unix seconds, and "day" the day that counted then.
        CREATE TABLE daily_token (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, taken INTEGER NOT NULL, day INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;
        """
)]
internal sealed class DailyToken(Wallet wallet) : IVideoReward, IAccountSection
{
    /// <summary>
    /// Seconds between two tokens: 22 hours. With 24, a player who comes every evening would get the token a little later each time. The client
    /// shows the countdown.
    /// </summary>
    private const int SecondsBetween = 79_200;

    public string Placement => "homescreen_dailyToken";

    public void Check(Call call)
    {
        if (call.Now.ToUnixTimeSeconds() <= Taken(call) + SecondsBetween)
            throw new Refusal("Come back tomorrow.");
    }

    public void Pay(Call call)
    {
        call.Database.Execute(
            "INSERT OR REPLACE INTO daily_token (player, taken, day) VALUES (?1, ?2, ?3)",
            call.Player,
            call.Now.ToUnixTimeSeconds(),
            Days.Today(call)
        );
        wallet.Change(call, Currency.ReplayToken, 1, "Daily token");
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config) => data["dailyTokenTaken"] = Taken(call);

    /// <summary>When the last token was taken, in Unix seconds.</summary>
    private static long Taken(Call call)
    {
        var (taken, day) = call.Database.First(
            "SELECT taken, day FROM daily_token WHERE player = ?1",
            r => (r.GetInt64(0), r.GetInt64(1)),
            call.Player
        );
        var now = call.Now.ToUnixTimeSeconds();
        // A new day: a time in the future comes from a wrong clock and must not delay the next token.
        if (day != Days.Today(call))
            return taken <= now ? taken : 0;
        // Another date on the same day: the clock was set back, so the next token comes with the next day.
        return taken / 86400 == now / 86400 ? taken : Days.Tomorrow(call) / 1000 - SecondsBetween;
    }
}
