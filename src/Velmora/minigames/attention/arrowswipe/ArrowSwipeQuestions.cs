namespace Velmora;

/// <summary>
/// Questions with arrows that point in one direction and drift in another. The colour of the arrows says which of the two to
/// swipe.
/// </summary>
public sealed class ArrowSwipeQuestions(int cells, int arrowCount, ISeededRandom random)
{
    private const int RunLength = 5;
    private static readonly SwipeWay[] Ways = [SwipeWay.Left, SwipeWay.Down, SwipeWay.Right, SwipeWay.Up];

    private int _reverseCnt;

    /// <param name="Movement">Direction in which the arrows drift.</param>
    /// <param name="ByArrows">True: swipe where the arrows point. False: swipe where they move.</param>
    /// <param name="Cells">Cell of each arrow.</param>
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
