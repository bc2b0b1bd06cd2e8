/*
 * Stores one row per player with the time until which advertisements stay hidden. Pay writes it,
 * then TellAgain pushes it to the client; AddToAccount reports the same value. Both read through
 * Expiry, which yields 0 for a player without a row.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Watching a video hides the advertisements between rounds for 30 minutes.</summary>
[Service]
[DatabaseStep(
    "ad hide",
    """
        -- "until" is in Unix milliseconds.
        CREATE TABLE ad_hide (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, until INTEGER NOT NULL) WITHOUT ROWID;
        """
)]
internal sealed class AdHide : IVideoReward, IAccountSection, INews
{
    private const int Minutes = 30;

    public string Placement => "ad_hide";

    public void Check(Call call) { }

    public void Pay(Call call)
    {
        // Replaces the row, so time does not add up: a second video at minute 20 ends the pause at
        // minute 50, not 60.
        call.Database.Execute("INSERT OR REPLACE INTO ad_hide VALUES (?1, ?2)", call.Player, Until(call));
        TellAgain(call);
    }

    public void TellAgain(Call call) => call.Push("AdHideTimeUpdate", new() { ["AdHideExpiry"] = Expiry(call) });

    /// <summary>
    /// Also the cap in Expiry: with 13:00 stored and the clock set back to 12:00, the client gets
    /// 12:30.
    /// </summary>
    private static long Until(Call call) => call.Now.AddMinutes(Minutes).ToUnixTimeMilliseconds();

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["RewardedAdHideMinutes"] = Minutes;
        data["adHideExpiry"] = Expiry(call);
    }

    // At most 30 minutes from now, also after the clock was set back.
    private static long Expiry(Call call) =>
        call.Database.Number("SELECT coalesce(max(min(until, ?2)), 0) FROM ad_hide WHERE player = ?1", call.Player, Until(call));
}
