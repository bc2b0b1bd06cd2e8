using System.Numerics;

namespace Engine;

public enum TouchPhase
{
    Began,
    Moved,
    Stationary,
    Ended,
}

/// <summary>State of a finger in this frame.</summary>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta);

/// <summary>
/// The fingers (the mouse counts as the first) for games that read them in every frame. Each finger has one phase per frame: a
/// tap that starts and ends within one frame is reported as Began, and in the next frame as Ended.
/// </summary>
public sealed class Touches
{
    private readonly List<Touch> _now = [];
    private readonly List<int> _lifted = [];

    public IReadOnlyList<Touch> Now => _now;
    public int Count => _now.Count;
    public Touch this[int index] => _now[index];

    internal void BeginFrame()
    {
        for (var i = _now.Count - 1; i >= 0; i--)
        {
            var touch = _now[i];
            if (touch.Phase == TouchPhase.Ended)
                _now.RemoveAt(i);
            else
                _now[i] = touch with { Phase = _lifted.Remove(touch.Id) ? TouchPhase.Ended : TouchPhase.Stationary, Delta = default };
        }
    }

    internal void Press(int id, Vector2 position) => _now.Add(new(id, TouchPhase.Began, position, default));

    internal void Move(int id, Vector2 position)
    {
        var i = Find(id);
        if (i < 0 || position == _now[i].Position)
            return;
        var touch = _now[i];
        _now[i] = new(
            id,
            touch.Phase == TouchPhase.Began ? TouchPhase.Began : TouchPhase.Moved,
            position,
            touch.Delta + position - touch.Position
        );
    }

    internal void Release(int id)
    {
        var i = Find(id);
        if (i < 0)
            return;
        if (_now[i].Phase == TouchPhase.Began)
            _lifted.Add(id);
        else
            _now[i] = _now[i] with { Phase = TouchPhase.Ended };
    }

    private int Find(int id) => _now.FindLastIndex(t => t.Id == id && t.Phase != TouchPhase.Ended);
}
