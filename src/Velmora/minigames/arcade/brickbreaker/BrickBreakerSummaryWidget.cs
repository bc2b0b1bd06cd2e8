/*
 * Builds the results page and fills it on request. New surrounds a board with a closed ring of
 * coloured bricks, then moves both into the block of a new summary. Setup adds the rows and hands
 * the total and the callback to Play.
 */
namespace Velmora;

/// <summary>Results of a level, with the total in a frame of bricks.</summary>
public sealed class BrickBreakerSummaryWidget : GameSummary
{
    private const float Cell = 50;

    private static readonly Rgba[] Tones = [Look.Coral, Look.Gold, Look.Mint, "#9C8CFF"];

    public static BrickBreakerSummaryWidget New(Node page)
    {
        var board = page.Fill("Frame");
        var frame = board.Put("Board", 92, 194, 566, 366);
        frame
            .AddBox(
                new BoxStyle
                {
                    Fill = Look.Well,
                    Corner = 20,
                    Shadow = Styles.CardShadow,
                }
            )
            .Hits = false;
        // Six bricks of two cells cover 12 of the 13 columns. They start at column 0 on top and at
        // column 1 below, which staggers the joints. The single bricks after the loop fill column
        // 12 on top and column 0 below.
        for (var i = 0; i < 6; i++)
        {
            AddBrick(i * 2, 0, 2, i);
            AddBrick(i * 2 + 1, 8, 2, i + 2);
        }
        AddBrick(12, 0, 1, 2);
        AddBrick(0, 8, 1, 2);
        for (var row = 1; row < 8; row++)
        {
            AddBrick(0, row, 1, row / 2 + 3);
            AddBrick(12, row, 1, row / 2 + 2);
        }
        var summary = New<BrickBreakerSummaryWidget>(page, 369, 640);
        board.SetParent(summary.Block, Keep.Local);
        // First among the children of the block, so that the frame stays behind the results.
        board.Index = 0;
        return summary;

        void AddBrick(int column, int row, int cells, int tone) =>
            board.Put("Brick", 50 + column * Cell, 152 + row * Cell, cells * Cell, Cell).Add<BrickFace>().Tint = Tones[tone % Tones.Length];
    }

    public void Setup(int brickPoints, int bonusPoints, int ballBonus, int totalPoints, Action continueCallback)
    {
        Add("Brick points", brickPoints, special: true);
        // A bonus of 0 gets no row.
        if (bonusPoints != 0)
            Add(bonusPoints < 0 ? "Penalty Points" : "Bonus Points", bonusPoints);
        if (ballBonus > 0)
            Add("Ball bonus", ballBonus);
        AddHero("fox", isGlad: ballBonus > 0);
        Play(totalPoints, continueCallback);
        if (ballBonus > 0)
            Confetti.Throw(Node);
    }
}
