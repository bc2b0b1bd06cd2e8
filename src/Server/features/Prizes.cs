using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Pays the rewards that the records describe: currencies, XP, decorations and games.</summary>
[Service]
internal sealed class Prizes(Wallet wallet)
{
    /// <param name="times">Multiplies the currencies; a decoration or a game is one's own only once.</param>
    /// <param name="settled">No screen of the game shows the currencies coming.</param>
    public void Grant(Call call, JsonObject reward, string reason, int times = 1, bool settled = false)
    {
        void Pay(string part, Currency currency) => wallet.Change(call, currency, times * (int)(reward.Number(part) ?? 0), reason, settled);
        Pay("coins", Currency.Coins);
        Pay("gems", Currency.Gems);
        Pay("replays", Currency.ReplayToken);
        Pay("xp", Currency.Xp);
        if (reward.Text("decoration") is { } decoration)
            Decorations.Give(call, decoration);
        if (reward.Text("minigame") is { } game)
            Leagues.Open(call, game);
    }
}
