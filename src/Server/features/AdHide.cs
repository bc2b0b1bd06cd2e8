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
        var until = call.Now.AddMinutes(Minutes).ToUnixTimeMilliseconds();
        call.Database.Execute("INSERT OR REPLACE INTO ad_hide VALUES (?1, ?2)", call.Player, until);
        call.Push("AdHideTimeUpdate", new() { ["AdHideExpiry"] = until });
    }

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["RewardedAdHideMinutes"] = Minutes;
        data["adHideExpiry"] = call.Database.Number("SELECT coalesce(max(until), 0) FROM ad_hide WHERE player = ?1", call.Player);
    }
}
