using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Watching a video lets the player exchange an open daily goal for another one.</summary>
[Service]
internal sealed class GoalExchange(Goals goals) : IVideoReward
{
    public string Placement => "daily_achievement_respin";

    public void Check(Call call)
    {
        if (!goals.MayExchange(call))
            throw new Refusal("There is no goal to exchange.");
    }

    public void Pay(Call call) => call.Database.Execute("UPDATE goal_day SET exchanges = exchanges + 1 WHERE player = ?1", call.Player);
}

/// <summary>Watching a video doubles the bonus for all daily goals, once a day.</summary>
[Service]
internal sealed class GoalExtra(Goals goals, Wallet wallet, Prizes prizes) : IVideoReward
{
    public string Placement => "dailyAchievement_watchVideos";

    public void Check(Call call)
    {
        if (
            goals.CollectedBonus(call) == null
            || call.Database.Number("SELECT count(*) FROM goal_day WHERE player = ?1 AND extra = 0", call.Player) == 0
        )
        {
            throw new Refusal("Collect the bonus for all daily goals first. A video doubles it once a day.");
        }
    }

    public void Pay(Call call)
    {
        const string reason = "Daily goals video";
        call.Database.Execute("UPDATE goal_day SET extra = 1 WHERE player = ?1", call.Player);
        // The client animates one gem only. The rest changes the shown balance at once.
        wallet.Change(call, Currency.Gems, 1, reason);
        var rest = (JsonObject)goals.CollectedBonus(call)!.DeepClone();
        rest["gems"] = Math.Max(0, (rest.Number("gems") ?? 0) - 1);
        prizes.Grant(call, rest, reason, settled: true);
    }
}
