/*
 * Keeps one row per pair of receiver and sender, and turns it into a coin once it is a day old.
 * Wave handles the "WaveRequest" call, writes the row and notifies the receiver at once. Run pays
 * for the old rows and then deletes them, so the account section counts the waves still waiting
 * for their coin.
 */
using System.Text.Json.Nodes;
using Velmora.Server;

namespace Server.Tests;

/// <summary>The example of the feature guide. Players wave at each other, and a player who was waved at gets a coin the next day.</summary>
[Service]
[DatabaseStep(
    "wave",
    """
        CREATE TABLE wave (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, sender TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            at INTEGER NOT NULL, PRIMARY KEY (player, sender)
        ) WITHOUT ROWID;
        CREATE INDEX wave_sender ON wave (sender);
        """
)]
internal sealed class Waves(Wallet wallet) : ICalls, IAccountSection, IPeriodic
{
    public TimeSpan Every => TimeSpan.FromMinutes(1);

    public void AddTo(Functions functions) => functions.Add("WaveRequest", Wave);

    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["waves"] = call.Database.Number("SELECT count(*) FROM wave WHERE player = ?1", call.Player);

    public void Run(Work work)
    {
        // One cutoff serves both statements, so a wave that comes of age in between is not deleted
        // unpaid. Three old waves give three separate coins.
        var yesterday = work.Now.AddDays(-1).ToUnixTimeSeconds();
        foreach (var player in work.Database.All("SELECT player FROM wave WHERE at <= ?1", r => r.GetString(0), yesterday))
            wallet.Change(work.For(player), Currency.Coins, 1, "Waved at", settled: true);
        work.Database.Execute("DELETE FROM wave WHERE at <= ?1", yesterday);
    }

    private static JsonObject Wave(Call call)
    {
        var friend = call.Request.Need("player");
        if (!Profiles.IsAnother(call, friend) || Blocks.Has(call, friend, call.Player))
            throw new Refusal("You cannot wave at this player.");
        // The receiver goes into player and the caller into sender. Waving again replaces the row
        // and its time, so the day starts over.
        call.Database.Execute("INSERT OR REPLACE INTO wave VALUES (?1, ?2, ?3)", friend, call.Player, call.Now.ToUnixTimeSeconds());
        call.For(friend).Push("Wave", new() { ["from"] = call.Player });
        return Reply.Done;
    }
}
