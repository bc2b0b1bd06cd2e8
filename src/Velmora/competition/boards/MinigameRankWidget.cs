/*
 * Draws one row of a game's board on top of the shared leaderboard cell. A missing score is shown
 * as 0.
 */
namespace Velmora;

/// <summary>A row of a game's leaderboard. Only the player's own row has a background.</summary>
public sealed class MinigameRankWidget : AbstractLeaderboadCell<MinigameLeaderboardData>
{
    public const float Height = 120;
    private static readonly BoxStyle NoGround = new() { Fill = Rgba.Clear };

    [WidgetPool("Minigame/MinigameRankWidget")]
    public sealed class Factory : WidgetFactory<MinigameRankWidget>;

    protected override string FormatScore(MinigameLeaderboardData entry) => VelmoraPrefs.FormatScoreForDisplay(entry.score ?? 0);

    public override void Refresh()
    {
        base.Refresh();
        // Both cases set the style, so a row that held the player's entry loses its background
        // when it gets somebody else's.
        _background.Style = isLocalPlayer ? Styles.OwnRow : NoGround;
    }

    [Template("Injected/Widgets/Minigame/MinigameRankWidget")]
    private static Node Build() => Build<MinigameRankWidget>(Height, 96).Node;
}
