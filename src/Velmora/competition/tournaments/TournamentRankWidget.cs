/*
 * Draws one leaderboard row from left to right: name, score, prize. Refresh styles the score by
 * its text and looks up the prize tier for the entry's rank in TournamentManager; Reset clears the
 * prize, so a pooled row does not carry it to its next entry.
 */
namespace Velmora;

/// <summary>A row of a room's leaderboard, with the prize for its rank.</summary>
public sealed class TournamentRankWidget : AbstractLeaderboadCell<_LeaderboardEntry_Tournaments>
{
    public const float Height = 96;
    /// <summary>
    /// Right edge of the score and left edge of the prize. The name spans 170 to 350 and the score
    /// 350 to 480, so changing this moves all three.
    /// </summary>
    private const float ScoreEnd = 480;

    [WidgetPool("Tournaments/TournamentRankWidget", 10)]
    public sealed class Factory : WidgetFactory<TournamentRankWidget>;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    private TournamentRewardWidget _rewardWidget = null!;

    /// <summary>The score as text. Players without a score have not played yet.</summary>
    protected override string FormatScore(_LeaderboardEntry_Tournaments entry) =>
        entry switch
        {
            { score: >= 0 and var score } => VelmoraPrefs.FormatScoreForDisplay(score),
            { msTaken: > 0 and var time } => VelmoraPrefs.FormattedMilliSeconds((int)time),
            { msTaken: -1, score: -1 } => "Hidden",
            _ => "Pending",
        };

    public override void Refresh()
    {
        base.Refresh();
        // Needs a text that is not empty. Words such as "Hidden" or "Pending" start with a letter
        // and get the smaller, duller style.
        var isNumber = char.IsDigit(_score.Text[0]);
        var style = isNumber ? TextStyle.Number.At(36) : TextStyle.Strong.At(22);
        (_score.Face, _score.Size, _score.Color) = (style.Face, style.Size, isNumber ? Look.Cream : Look.Mist);
        // An entry without a rank is looked up as int.MaxValue, and an unknown tournament gives a
        // null tier.
        var tier = _tournamentManager.GetTournamentConfig(Data!.id ?? "")?.TierOf(Data.Rank ?? int.MaxValue);
        _rewardWidget.Reward = TournamentReward.Of(tier);
    }

    public override void Reset()
    {
        base.Reset();
        _rewardWidget.Reward = null;
    }

    [Template("Injected/Widgets/Tournaments/TournamentRankWidget")]
    private static Node Build()
    {
        var row = Build<TournamentRankWidget>(Height, 68, Look.Content - ScoreEnd);
        // Scores are short here, so the name gets more room.
        row._name.Node.At(170, 0, ScoreEnd - 300, Height);
        row._score.Node.At(ScoreEnd - 130, 0, 130, Height);
        var prize = row._background.Node.Put("Prize", ScoreEnd, 0, Look.Content - ScoreEnd - 20, Height);
        row._rewardWidget = TournamentRewardWidget.On(prize, 29, Look.Cream);
        return row.Node;
    }
}
