namespace Velmora;

/// <summary>Arrows that point one way and drift another. Their colour says which of the two counts.</summary>
public sealed class ArrowSwipeQuestions(int cells, int arrowCount, ISeededRandom random)
{
    private const int RunLength = 5;
    private static readonly SwipeWay[] Ways = [SwipeWay.Left, SwipeWay.Down, SwipeWay.Right, SwipeWay.Up];

    private int _reverseCnt;

    /// <param name="Arrows">Where the arrows point.</param>
    /// <param name="Movement">Where they drift.</param>
    /// <param name="ByArrows">Whether the arrows count, not the movement.</param>
    /// <param name="Cells">One for each arrow.</param>
    public sealed record Question(SwipeWay Arrows, SwipeWay Movement, bool ByArrows, IReadOnlyList<int> Cells)
    {
        public SwipeWay Way => ByArrows ? Arrows : Movement;
    }

    public Question Next()
    {
        var arrows = Ways[random.Range(0, Ways.Length)];
        var movement = Ways[random.Range(0, Ways.Length)];
        _reverseCnt += random.Range(1, 4);
        var byArrows = _reverseCnt / RunLength % 2 == 1;
        var chosen = random.RandomizeList(Enumerable.Range(0, cells)).Take(arrowCount);
        return new(arrows, movement, byArrows, [.. chosen]);
    }
}
