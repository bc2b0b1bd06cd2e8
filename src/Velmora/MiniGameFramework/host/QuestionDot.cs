/*
 * Turns the status of one question into what its bulb on a shared BulbWire shows, so the wire
 * holds the visible state and the dot only its own status.
 */
namespace Velmora;

public enum QuestionStatus
{
    untouched,
    current,
    correctAnswer,
    wrongAnswer,
    outOfTime,
}

/// <summary>The result of one question, shown as a light bulb.</summary>
public sealed class QuestionDot(BulbWire wire, int index)
{
    private QuestionStatus _status;

    public QuestionStatus status
    {
        get => _status;
        set
        {
            _status = value;
            // A status other than current clears the wire's marker, even if another dot had set
            // it, so mark the next question as current last.
            wire.Current = value == QuestionStatus.current ? index : -1;
            wire[index] = value switch
            {
                QuestionStatus.correctAnswer => Shapes.Bulb.Right,
                QuestionStatus.wrongAnswer or QuestionStatus.outOfTime => Shapes.Bulb.Wrong,
                _ => Shapes.Bulb.Unlit,
            };
        }
    }
}
