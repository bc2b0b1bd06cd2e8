/*
 * Draws one row of an XP board on top of the shared leaderboard cell. The score is read from the
 * record by key, counts as 0 if missing, and is followed by the XP sprite.
 */
using System.Globalization;

namespace Velmora;

/// <summary>A row of an XP leaderboard.</summary>
public sealed class TopPlayersEntryWidget : AbstractLeaderboadCell<LeaderboardDataResponse._LeaderboardData>
{
    public const float Height = 112;

    [WidgetPool("TopPlayersEntryWidget", 8)]
    public sealed class Factory : WidgetFactory<TopPlayersEntryWidget>;

    protected override string FormatScore(LeaderboardDataResponse._LeaderboardData entry) =>
        (entry.GetNumberValue(TopPlayersList.LEADERBOARD_SCORE_KEY) ?? 0).ToString("0,0", CultureInfo.CurrentCulture)
        + Wallet.Xp.TextSprite;

    [Template("Injected/Widgets/TopPlayersEntryWidget")]
    private static Node Build()
    {
        var row = Build<TopPlayersEntryWidget>(Height, 80);
        // FormatScore appends a sprite to the number, so the label has to read rich text.
        row._score.Rich = true;
        return row.Node;
    }
}
