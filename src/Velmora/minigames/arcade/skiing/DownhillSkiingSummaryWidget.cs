namespace Velmora;

/// <summary>The end of a run: a board with snow on its upper edge.</summary>
public sealed class DownhillSkiingSummaryWidget : GameSummary
{
    /// <summary>Where the board begins; the skier stays to be seen above it.</summary>
    public const float Top = 650;

    public static DownhillSkiingSummaryWidget New(Node page)
    {
        var summary = New<DownhillSkiingSummaryWidget>(page, Top + 170, Top + 300, pitch: 116);
        var board = summary.Node.Put("Board", 50, Top, 650, 840);
        board.Index = 0;
        board.Dress(Styles.Popup);
        board.Sprite("ski/snow-cap", -20, -34, 690, 100).Hits = false;
        return summary;
    }

    public void Setup(int flagPoints, int bonusPoints, int ballBonus, int totalPoints, Action continueCallback)
    {
        Add("Flag Points", flagPoints, special: true);
        if (bonusPoints != 0) Add(bonusPoints < 0 ? "Penalty Points" : "Bonus Points", bonusPoints);
        if (ballBonus > 0) Add("Life Bonus", ballBonus);
        Play(totalPoints, continueCallback);
        if (ballBonus > 0) Confetti.Throw(Node);
    }
}
