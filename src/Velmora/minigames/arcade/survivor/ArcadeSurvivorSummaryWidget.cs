/*
 * Builds the results page over the board and fills it with one row per source of points. New
 * creates the page once with the rest of the scene. Setup is called when the round is over, adds
 * the rows and the cat, and then starts the presentation with the callback for continuing.
 */
namespace Velmora;

/// <summary>Results of a round: points by their source.</summary>
public sealed class ArcadeSurvivorSummaryWidget : GameSummary
{
    private static readonly BoxStyle Frame = new()
    {
        Fill = Look.Well,
        Corner = 44,
        Border = 8,
        BorderColor = Look.Cream,
        Shadow = Styles.CardShadow,
    };

    public static ArcadeSurvivorSummaryWidget New(Node page)
    {
        var summary = New<ArcadeSurvivorSummaryWidget>(page, 420, 640, totalWidth: 490);
        var night = summary.Node.Fill("Night");
        // Being the first child puts the dark layer behind the content that the base has already
        // created. The frame below does the same within the block.
        night.Index = 0;
        night.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.72f) });
        var frame = summary.Block.Fill("Frame");
        frame.Index = 0;
        var board = frame.Put("Board", 75, 250, 600, 340);
        board.AddBox(Frame).Hits = false;
        frame.Sprite("survivor/saucer-coral", 60, 170, 170, 170).Hits = false;
        frame.Sprite("survivor/saucer-violet", 530, 176, 160, 160).Hits = false;
        frame.Sprite("survivor/dazed", 530, 160, 160, 160).Hits = false;
        return summary;
    }

    /// <param name="seconds">Seconds that the hero has survived.</param>
    public void Setup(MG_ArcadeSurvivor.PointsTracker pointsTracker, float seconds, int totalPoints, Action continueCallback)
    {
        Add("Time " + VelmoraPrefs.FormattedSeconds(seconds), pointsTracker.SurvivalPoints, special: true);
        foreach (
            var (title, points) in (ReadOnlySpan<(string, int)>)
                [("Enemies", pointsTracker.HazardPoints), ("Points", pointsTracker.PickupPoints), ("Powers", pointsTracker.PickupPowers)]
        )
        {
            // Sources without points get no row, while the time is shown even at 0. The rows still
            // add up to the total, because only zeros are left out.
            if (points != 0)
                Add(title, points);
        }
        // Every round ends with the last life, so the hero is glad about any points.
        AddHero("cat", isGlad: totalPoints > 0);
        // Comes last, after the rows and the cat have been added.
        Play(totalPoints, continueCallback);
    }
}
