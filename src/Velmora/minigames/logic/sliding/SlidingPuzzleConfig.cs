namespace Velmora;

/// <summary>Size, shuffling and points of a sliding puzzle.</summary>
public class SlidingPuzzleConfig : TimerGameConfig, IBackgroundModData
{
    private const int MaxShuffles = 100;

    /// <summary>Number of cells in each row and column.</summary>
    public int gridSize = 3;

    /// <summary>Minimum number of steps to shuffle the board.</summary>
    public int shuffleCount = 8;

    /// <summary>Points for each tile of a solved board.</summary>
    public int tileScoreSolved = 500;

    /// <summary>Points for each tile that is in its right cell when the time is up.</summary>
    public int tileScoreIncomplete = 200;

    /// <summary>Bonus for few moves. Each move takes one point from it.</summary>
    public int maxMoveBonus = 200;

    /// <summary>Bonus for a board that was solved in no time. It shrinks with the time used.</summary>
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
