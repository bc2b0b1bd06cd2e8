/*
 * Shows one leaderboard entry of a league group and, beside it, the chest that its rank earns.
 * Refresh looks up the reward tier and keeps it, and a tap on the chest opens the reward popup
 * with that same tier. Rows come from a pool, so Refresh and Reset both set the chest's visibility
 * explicitly.
 */
using System.Globalization;

namespace Velmora;

/// <summary>A row of a league's leaderboard, with the chest for its rank.</summary>
public sealed class LeagueRankWidget : AbstractLeaderboadCell<_LeaderboardEntry_LeaguePoints>
{
    public const float Height = 96;

    [WidgetPool("Leagues/LeagueRankWidget", 10)]
    public sealed class Factory : WidgetFactory<LeagueRankWidget>;

    [Inject]
    private readonly ILeagues _leagues = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private LeaguesChestWidget _rewardChestWidget = null!;
    private Leagues.RewardTier? _reward;

    protected override string FormatScore(_LeaderboardEntry_LeaguePoints entry) => entry.Points.ToString("N0", CultureInfo.CurrentCulture);

    public override void Refresh()
    {
        base.Refresh();
        // TierOf takes the first tier whose minRank is at least the rank, so tiers must be sorted
        // upwards. With tiers 1, 2, 3 and 10, rank 5 gets the tier of 10 and rank 11 gets null.
        _reward = _leagues.getLeagueDivisionInfo(Data!.Division)?.TierOf(Data.Rank ?? 0);
        _rewardChestWidget.Node.On = _reward != null;
        if (_reward != null)
            _rewardChestWidget.rewardTier = _reward;
    }

    public override void Reset()
    {
        base.Reset();
        _rewardChestWidget.Node.On = false;
    }

    private void ShowReward()
    {
        if (_reward != null)
            _displayManager.OpenPopup<LeaguesRewardPopup>().Init(_reward, false, null);
    }

    [Template("Injected/Widgets/Leagues/LeagueRankWidget")]
    private static Node Build()
    {
        var row = Build<LeagueRankWidget>(Height, 68, right: 118);
        var chest = row._background.Node.Put("Reward", 600, 6, 84, 84);
        chest.Add<TapArea>();
        row._rewardChestWidget = LeaguesChestWidget.On(chest.Put("Chest", 10, 10, 64, 64));
        chest.Add<ClickReaction>().Clicked += row.ShowReward;
        return row.Node;
    }
}
