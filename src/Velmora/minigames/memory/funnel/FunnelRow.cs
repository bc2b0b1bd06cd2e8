/*
 * Keeps a single row of places as children of its node and lets a grid sizer lay them out.
 */
namespace Velmora;

/// <summary>A row of cells for cards. The cells stay when the cards leave.</summary>
public sealed class FunnelRow : Component
{
    private MG_GridSizer _sizer = null!;
    private BoxStyle? _style;

    public static FunnelRow On(Node area, BoxStyle? style)
    {
        var row = area.Add<FunnelRow>();
        row._style = style;
        row._sizer = MG_GridSizer.On(area, ratio: 0, spacing: 0.06f);
        return row;
    }

    /// <summary>
    /// Counts all children of the node, so nothing but places may be added directly to it.
    /// </summary>
    public Node this[int place] => Node.Children[place];

    /// <summary>
    /// Only adds places: a smaller count removes none.
    /// </summary>
    public void Init(int count)
    {
        while (Node.Children.Count < count)
        {
            var place = new Node("Place", Node);
            if (_style != null)
                place.AddBox(_style).Hits = false;
        }
        _sizer.Init(count, 1);
    }
}
