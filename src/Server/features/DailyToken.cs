using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>A free replay token a day, for a video.</summary>
[Service]
[DatabaseStep(
    "daily token",
    """
        CREATE TABLE daily_token (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, taken INTEGER NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class DailyToken(Wallet wallet) : IVideoReward, IAccountSection
{
    /// <summary>A little less than a day, so that it does not move on from evening to evening. The game counts it down.</summary>
    private const int SecondsBetween = 79_200;

    public string Placement => "homescreen_dailyToken";

    public void Check(Call call)
    {
        if (call.Now.ToUnixTimeSeconds() <= Taken(call) + SecondsBetween)
            throw new Refusal("Come back tomorrow.");
    }

    public void Pay(Call call)
    {
        call.Database.Execute("INSERT OR REPLACE INTO daily_token VALUES (?1, ?2)", call.Player, call.Now.ToUnixTimeSeconds());
        wallet.Change(call, Currency.ReplayToken, 1, "Daily token");
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config) => data["dailyTokenTaken"] = Taken(call);

    // One that was taken while the clock was ahead is not waited for.
    private static long Taken(Call call) =>
        call.Database.Number(
            "SELECT coalesce(max(taken), 0) FROM daily_token WHERE player = ?1 AND taken <= ?2",
            call.Player,
            call.Now.ToUnixTimeSeconds()
        );
}
