namespace Velmora.Server;

/// <summary>A video pays for another daily goal instead of an open one.</summary>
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

/// <summary>A video adds a gem to the bonus for all daily goals, once a day.</summary>
[Service]
internal sealed class GoalExtra(Goals goals, Wallet wallet) : IVideoReward
{
    public string Placement => "dailyAchievement_watchVideos";

    public void Check(Call call)
    {
        if (
            !goals.HasBonus(call)
            || call.Database.Number("SELECT count(*) FROM goal_day WHERE player = ?1 AND extra = 0", call.Player) == 0
        )
        {
            throw new Refusal("There is nothing to add to.");
        }
    }

    public void Pay(Call call)
    {
        call.Database.Execute("UPDATE goal_day SET extra = 1 WHERE player = ?1", call.Player);
        wallet.Change(call, Currency.Gems, 1, "Daily goals video");
    }
}
