/*
 * Builds the results in two steps. New creates the summary with a dark backdrop and a board framed
 * by coloured bubbles, then Setup adds the rows of points and starts the presentation with the
 * total and the callback.
 */
namespace Velmora;

/// <summary>Results of a level, with the total in a ring of bubbles.</summary>
public sealed class BubbleShooterSummaryWidget : GameSummary
{
    private const int Across = 8,
        Down = 5;

    private static readonly Rgba[] Tones = [Look.Coral, Look.Gold, Look.Mint, Look.Sky];

    public static BubbleShooterSummaryWidget New(Node page)
    {
        var summary = New<BubbleShooterSummaryWidget>(page, 388, 660, totalWidth: 420);
        var night = summary.Node.Fill("Night");
        night.Index = 0;
        night.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.72f) }).Hits = false;
        var board = summary.Block.Fill("Frame");
        board.Index = 0;
        var well = board.Put("Board", 112, 238, 526, 300);
        well.AddBox(
            new BoxStyle
            {
                Fill = Look.Well,
                Corner = 20,
                Shadow = Styles.CardShadow,
            }
        ).Hits = false;
        // Place the bubbles clockwise around the edge of the board.
        for (var i = 0; i < 2 * (Across + Down) - 4; i++)
        {
            // The ring has 2 * (8 + 5) - 4 = 22 bubbles, as each corner counts once. Indices 0 to
            // 7 fill the top row, 8 to 11 go down the right side, 12 to 18 run back along the
            // bottom, and 19 to 21 climb the left side from row 3 to row 1.
            var (column, row) =
                i < Across ? (i, 0)
                : i < Across + Down - 1 ? (Across - 1, i - Across + 1)
                : i < 2 * Across + Down - 2 ? (2 * Across + Down - 3 - i, Down - 1)
                : (0, 2 * (Across + Down) - 4 - i);
            var (x, y) = (75 + column * 75, 200 + row * 75);
            board.Sprite("bubbles/bubble-glossy", x, y, 75, 75).Color = Tones[i % Tones.Length];
            board.Sprite("bubbles/bubble-glossy-light", x, y, 75, 75);
        }
        return summary;
    }

    /// <summary>
    /// The total is shown as the caller passes it, not summed from the rows. Powers and bonus get
    /// no row at zero, while bubble points do.
    /// </summary>
    public void Setup(int bubblePoints, int powerPoints, int ballBonus, int totalPoints, Action continueCallback)
    {
        Add("Bubble points", bubblePoints, special: true);
        if (powerPoints > 0)
            Add("Powers points", powerPoints, special: true);
        if (ballBonus > 0)
            Add("Bubbles bonus", ballBonus);
        AddHero("koala", isGlad: ballBonus > 0);
        Play(totalPoints, continueCallback);
        if (ballBonus > 0)
            Confetti.Throw(Node);
    }
}
