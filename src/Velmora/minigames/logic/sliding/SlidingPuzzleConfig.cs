namespace Velmora;

/// <summary>A board of tiles that slide, its shuffling and its points.</summary>
public class SlidingPuzzleConfig : TimerGameConfig, IBackgroundModData
{
    private const int MaxShuffles = 100;

    /// <summary>Cells in a row and in a column.</summary>
    public int gridSize = 3;

    /// <summary>The least number of steps.</summary>
    public int shuffleCount = 8;

    /// <summary>For every tile of a solved board.</summary>
    public int tileScoreSolved = 500;

    /// <summary>For every tile that is at home when the time is up.</summary>
    public int tileScoreIncomplete = 200;

    /// <summary>Each move takes one point away from it.</summary>
    public int maxMoveBonus = 200;

    /// <summary>For a board that was solved in no time at all.</summary>
    public int maxTimeBonus = 5000;

    public Gradient gradient { get; set; } = GameBoard.Numbers;

    public override void Clamp()
    {
        timer = Math.Max(timer, 1);
        gridSize = Math.Clamp(gridSize, 2, 5);
        shuffleCount = Math.Clamp(shuffleCount, 0, MaxShuffles);
    }

    public int MoveBonus(int moves) => Math.Max(0, maxMoveBonus - moves);

    public int TimeBonus(float seconds) => (int)MathF.Floor(maxTimeBonus * (1 - Math.Clamp(seconds / timer, 0, 1)));
}
