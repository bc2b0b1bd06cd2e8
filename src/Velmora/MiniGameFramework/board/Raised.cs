namespace Velmora;

/// <summary>Draws nodes above their siblings for some time.</summary>
internal sealed class Raised
{
    private readonly Stack<(Node Node, int Index)> _nodes = [];

    /// <summary>Draws the last node on top.</summary>
    public void Raise(params ReadOnlySpan<Node> nodes)
    {
        Settle();
        foreach (var node in nodes)
        {
            _nodes.Push((node, node.Index));
            node.Index = int.MaxValue;
        }
    }

    public void Settle()
    {
        while (_nodes.TryPop(out var raised))
            raised.Node.Index = raised.Index;
    }
}
