namespace Velmora;

/// <summary>The rows of one stack from the bottom up. Each has the target on one side and another item on the other side.</summary>
/// <param name="Sides">Side of the target in each row: 0 left, 1 right.</param>
/// <param name="Others">Index of the other item in each row. The target has the index 0.</param>
public sealed record TargetStack(int[] Sides, int[] Others)
{
    private const int LongestRun = 4;

    /// <param name="items">Number of items, including the target.</param>
    public static TargetStack Make(int rows, int items, ISeededRandom random)
    {
        var (sides, others) = (new int[rows], new int[rows]);
        var run = Run();
        var side = random.Next(2);
        for (var row = 0; row < rows; row++)
        {
            sides[row] = side;
            others[row] = random.Range(1, items);
            if (--run > 0)
                continue;
            run = Run();
            side = 1 - side;
        }
        return new(sides, others);

        int Run() => random.Range(1, LongestRun + 1);
    }
}
