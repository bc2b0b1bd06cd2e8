namespace Velmora;

/// <summary>Chooses an arrow for each question. Some runs of questions are reversed: the answer is opposite to the arrow.</summary>
public sealed class SwiperQuestions(ISeededRandom random)
{
    private const int RunLength = 5;
    private static readonly SwipeWay[] Ways = [SwipeWay.Up, SwipeWay.Right, SwipeWay.Down, SwipeWay.Left];

    private int reverseCnt;

    /// <param name="Way">The right answer.</param>
    /// <param name="Reverse">The arrow points in the opposite direction.</param>
    public readonly record struct Question(SwipeWay Way, bool Reverse);

    public Question Next()
    {
        var direction = Ways[random.Range(0, Ways.Length)];
        reverseCnt += random.Range(1, RunLength);
        return new(direction, reverseCnt / RunLength % 2 == 1);
    }
}
