namespace Velmora;

/// <summary>One arrow after another. Now and then a run of them lies: then the way opposite to the arrow is right.</summary>
public sealed class SwiperQuestions(ISeededRandom random)
{
    private const int RunLength = 5;
    private static readonly SwipeWay[] Ways = [SwipeWay.Up, SwipeWay.Right, SwipeWay.Down, SwipeWay.Left];

    private int reverseCnt;

    /// <param name="Way">The right answer.</param>
    /// <param name="Reverse">The arrow points the other way.</param>
    public readonly record struct Question(SwipeWay Way, bool Reverse);

    public Question Next()
    {
        var way = Ways[random.Range(0, Ways.Length)];
        reverseCnt += random.Range(1, RunLength);
        return new(way, reverseCnt / RunLength % 2 == 1);
    }
}
