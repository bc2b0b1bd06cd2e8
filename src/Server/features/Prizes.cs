using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Pays the rewards that the records describe: currencies, XP, decorations and games.</summary>
[Service]
internal sealed class Prizes(Wallet wallet)
{
    /// <param name="times">Multiplies the currencies only.</param>
    /// <param name="settled">Whether the shown balance changes at once, without an animation.</param>
    public void Grant(Call call, JsonObject reward, string reason, int times = 1, bool settled = false)
    {
        wallet.Grant(call, reward, reason, times, settled);
        if (reward.Text("decoration") is { } decoration)
            Decorations.Give(call, decoration);
        if (reward.Text("minigame") is { } game)
            Leagues.Open(call, game);
    }
}
