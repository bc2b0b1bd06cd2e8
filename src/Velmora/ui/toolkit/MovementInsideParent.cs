using System.Numerics;

namespace Velmora;

/// <summary>Moves its node back and forth between the edges of its parent, or of another ancestor.</summary>
public sealed class MovementInsideParent : Component
{
    private Vector2 _movementArea,
        _speeds;

    public Node? ParentShape { get; set; }

    protected override void OnShow() => GetSizing();

    /// <summary>Measures the area again and chooses new random speeds.</summary>
    public void GetSizing()
    {
        ParentShape ??= Node.Parent;
        _movementArea = ParentShape!.Box.Size - Node.Box.Size;
        _speeds = _movementArea * new Vector2(0.5f + Random.Shared.NextSingle() / 2, 0.5f + Random.Shared.NextSingle() / 2);
    }

    protected override void OnFrame()
    {
        if (_movementArea == default)
            return;
        var time = App.Clock.Time;
        Node.Position =
            new Vector2(BackAndForth(time * _speeds.X, _movementArea.X), BackAndForth(time * _speeds.Y, _movementArea.Y))
            - _movementArea / 2;
    }

    private static float BackAndForth(double distance, float room)
    {
        if (room <= 0)
            return room / 2;
        var along = distance % (2 * room);
        return room - (float)Math.Abs(along - room);
    }
}
