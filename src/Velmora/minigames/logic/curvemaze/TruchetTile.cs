namespace Velmora;

/// <summary>A tile with two bends of a lane. Only the bends turn, not the tile.</summary>
public sealed class TruchetTile : TouchTile
{
    private const float Gap = 0.012f,
        Corner = 0.11f,
        LaneWidth = 0.34f,
        LitRim = 0.15f,
        Rim = 0.07f,
        TurnTime = 0.5f;

    private static readonly Rgba DarkRim = "#8A70EA",
        BrightRim = "#FFF0B8";

    private readonly record struct Bend(Sector Rim, Sector Lane);

    private Node _bends = null!;
    private Bend topArc,
        bottomArc;

    /// <summary>Number of the last path that crossed the tile.</summary>
    public int pass { get; set; } = -1;

    public static TruchetTile New(Node parent, string name, float side, Rgba color)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(side);
        var tile = node.Add<TruchetTile>();
        node.Fill("Ground", side * Gap).AddBox(new BoxStyle { Fill = color, Corner = side * Corner });
        tile._bends = node.Fill("Bends");
        tile.topArc = tile.AddBend(side, 0, 1);
        tile.bottomArc = tile.AddBend(side, 1, 0);
        return tile;
    }

    /// <summary>Adds a quarter circle around a corner of the tile.</summary>
    private Bend AddBend(float side, float x, float y)
    {
        // Slightly longer than a quarter, so that there is no gap between two tiles.
        return new(Ring("Rim", 0), Ring("Lane", 0.002f));

        Sector Ring(string name, float longer)
        {
            var node = new Node(name, _bends);
            node.Box.Pin(x, y, pivotToo: false).Place = default;
            var ring = node.Add<Sector>();
            (ring.From, ring.Arc, ring.Hits) = ((x == 0 ? 0.25f : 0.75f) - longer, 0.25f + 2 * longer, false);
            return ring;
        }
    }

    public void Paint(Rgba lane, bool lit)
    {
        Paint(topArc, lane, lit);
        Paint(bottomArc, lane, lit);
    }

    public void Paint(bool isTopArc, Rgba lane) => Paint(isTopArc ? topArc : bottomArc, lane, lit: true);

    private void Paint(Bend bend, Rgba lane, bool lit)
    {
        var side = Node.Box.Size.X;
        (bend.Rim.Color, bend.Lane.Color) = (lit ? BrightRim : DarkRim, lane);
        Widen(bend.Rim, side * (LaneWidth + (lit ? LitRim : Rim)));
        Widen(bend.Lane, side * LaneWidth);

        void Widen(Sector ring, float width)
        {
            ring.Ring = width;
            ring.Node.Box.Size = new(side + width);
        }
    }

    /// <summary>Turns the bends to their flipped position, a quarter clockwise, or back.</summary>
    public void flip(bool to90degree, bool animated)
    {
        var angle = to90degree ? -90 : 0;
        Tweens.Kill(_bends);
        if (animated)
            _bends.SpinTo(angle, TurnTime).Ease(Ease.OutQuint);
        else
            _bends.Angle = angle;
    }
}
