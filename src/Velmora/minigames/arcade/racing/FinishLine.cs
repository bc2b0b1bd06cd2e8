namespace Velmora;

/// <summary>The finish line with its arch. A car that touches it is still on the last tile.</summary>
public sealed class FinishLine : Component
{
    public const string Name = "FinishLine";

    private SpritePicture _line = null!,
        _arch = null!;

    /// <summary>The line lies on the road, the arch above the cars.</summary>
    public void SetSortingOrder(int road) => (_line.Order, _arch.Order) = (road, road + 1);

    internal static FinishLine Build(Node track)
    {
        var node = new Node(Name, track);
        node.Box.Size = new(588, 163);
        var finish = node.Add<FinishLine>();
        node.Add<Body>();
        node.Add<Collider>().Trigger = true;
        finish._line = node.Fill("Line").Picture("race/finish-line");
        finish._arch = node.Sprite("race/finish-arch", -86, 21, 760, 120);
        finish._arch.Node.Z = -2;
        return finish;
    }

    /// <summary>Barrier behind the start of an open track.</summary>
    internal static Node BuildBarrier(Node track)
    {
        var node = new Node("StartGapBlocker", track);
        node.Box.Size = new(660, 110);
        node.Add<Collider>().Friction = 0;
        node.Picture("race/barrier");
        return node;
    }
}
