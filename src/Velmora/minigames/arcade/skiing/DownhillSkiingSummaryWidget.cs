/*
 * Builds the results board in New; Setup then adds the rows, fits the board's height to them and
 * hands the total to Play.
 */
namespace Velmora;

/// <summary>Results of a run, on a board with snow on its upper edge.</summary>
public sealed class DownhillSkiingSummaryWidget : GameSummary
{
    private const float Rows = Top + 300,
        Pitch = 116,
        Below = 188;

    private Node _board = null!;

    /// <summary>Upper edge of the board. The skier stays visible above it.</summary>
    public const float Top = 650;

    public static DownhillSkiingSummaryWidget New(Node page)
    {
        var summary = New<DownhillSkiingSummaryWidget>(page, Top + 170, Rows, pitch: Pitch);
        var board = summary._board = summary.Node.Put("Board", 50, Top, 650, 840);
        board.Index = 0;
        board.AddBox(Styles.Popup);
        board.Sprite("ski/snow-cap", -20, -34, 690, 100);
        return summary;
    }

    public void Setup(int flagPoints, int bonusPoints, int ballBonus, int totalPoints, Action continueCallback)
    {
        Add("Flag Points", flagPoints, special: true);
        // A bonus of zero gets no row, and a negative one is labelled as a penalty.
        if (bonusPoints != 0)
            Add(bonusPoints < 0 ? "Penalty Points" : "Bonus Points", bonusPoints);
        if (ballBonus > 0)
            Add("Life Bonus", ballBonus);
        // Must match the Add calls above, as it sets the board's height: one row gives 300 + 116 +
        // 188 = 604 and three give 836, in place of the 840 from New.
        var rows = 1 + (bonusPoints != 0 ? 1 : 0) + (ballBonus > 0 ? 1 : 0);
        _board.At(50, Top, 650, Rows - Top + rows * Pitch + Below);
        Play(totalPoints, continueCallback);
        if (ballBonus > 0)
            Confetti.Throw(Node);
    }
}
