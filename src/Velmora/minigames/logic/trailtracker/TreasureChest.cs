using System.Numerics;

namespace Velmora;

/// <summary>An open chest. Found things move into it and form a growing heap.</summary>
public sealed class TreasureChest : Component
{
    private const float Treasure = 0.42f,
        Feet = 0.89f,
        FlightTime = 0.6f,
        FlightHeight = 180;

    /// <summary>Positions in the heap as shares of the chest's side, from its middle. Further things fall in behind the heap.</summary>
    private static readonly Vector2[] Heap =
    [
        new(-0.27f, 0.07f),
        new(0.27f, 0.07f),
        new(0, 0.09f),
        new(-0.15f, 0.3f),
        new(0.15f, 0.3f),
        new(0, 0.52f),
    ];

    private Node _heap = null!;

    /// <summary>Adds a chest that stands on an edge.</summary>
    public static TreasureChest On(Node board, float middle, float edge, float side)
    {
        var node = board.Put("Chest", middle - side / 2, edge - Feet * side, side, side);
        node.Add<Decoration>();
        var chest = node.Add<TreasureChest>();
        node.Fill("Lid").Picture("trailtracker/chest-lid");
        chest._heap = node.Fill("Heap");
        node.Fill("Body").Picture("trailtracker/chest-body");
        return chest;
    }

    public int Count => _heap.Children.Count;

    public void Empty()
    {
        foreach (var treasure in _heap.Children.ToList())
            treasure.Destroy();
    }

    /// <summary>Lets the things in the chest hop one after another.</summary>
    public void Boast()
    {
        // The last one may still be moving.
        foreach (var treasure in _heap.Children)
            Tweens.Complete(treasure);
        _heap.Children.HopInTurn(40, 0.1f);
    }

    /// <summary>Adds a place for the next thing and returns it. It moves into the chest from where the thing was found.</summary>
    /// <param name="landed">Called when the thing falls into the chest.</param>
    public Node Collect(Node found, Action landed)
    {
        var side = Node.Box.Size.X;
        var place = Count < Heap.Length ? Heap[Count] * side : Vector2.Zero;
        var treasure = _heap.PutMiddle("Treasure", place, Treasure * side);
        var end = treasure.Position;
        treasure.WorldPosition = found.WorldPosition;
        treasure
            .JumpTo(end, FlightHeight, 1, FlightTime)
            .OnEnd(() =>
            {
                Node.PunchScale(new Vector2(0.08f, -0.08f), 0.3f, 2, 0.5f);
                landed();
            });
        treasure.ScaleTo(1, FlightTime).From(new(found.Box.CurrentSize.X / treasure.Box.Size.X)).Ease(Ease.InQuad);
        return treasure;
    }
}
