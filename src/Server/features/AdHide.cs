using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>A while without advertisements between rounds, for a video watched now.</summary>
[Service]
[DatabaseStep(
    "ad hide",
    """
        CREATE TABLE ad_hide (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class AdHide : IVideoReward, IAccountSection
{
    private const int Minutes = 30;

    public string Placement => "ad_hide";

    public void Check(Call call) { }

    public void Pay(Call call)
    {
        var until = Until(call);
        call.Database.Execute("INSERT OR REPLACE INTO ad_hide VALUES (?1, ?2)", call.Player, until);
        call.Push("AdHideTimeUpdate", new() { ["AdHideExpiry"] = until });
    }

    private static long Until(Call call) => call.Now.AddMinutes(Minutes).ToUnixTimeMilliseconds();

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["RewardedAdHideMinutes"] = Minutes;
        // Not for long either when the clock was set back.
        data["adHideExpiry"] = call.Database.Number(
            "SELECT coalesce(max(min(until, ?2)), 0) FROM ad_hide WHERE player = ?1",
            call.Player,
            Until(call)
        );
    }
}
