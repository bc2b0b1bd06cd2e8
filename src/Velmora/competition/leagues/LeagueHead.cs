namespace Velmora;

/// <summary>The header of a league's page, in the division's colour with two soft rings of light.</summary>
public sealed class LeagueHead : Component
{
    private Box _headerBackground = null!;
    private readonly List<Box> _rings = [];

    public void Show(Leagues.LeagueDivision division)
    {
        _headerBackground.Style = new BoxStyle { Fill = division.background, FillTo = (division.background * 0.75f).WithAlpha(1) };
        foreach (var ring in _rings)
            ring.Style = ring.Style with { Fill = division.mainColor.WithAlpha(0.3f) };
    }

    /// <param name="x">Centre of the rings.</param>
    public static LeagueHead On(Node node, float x, float y)
    {
        var head = node.Add<LeagueHead>();
        head._headerBackground = node.AddBox(Styles.Ground(Pair.Leagues));
        node.Add<Mask>();
        foreach (var side in new[] { 650f, 420f })
        {
            var ring = node.Put("Ring", x - side / 2, y - side / 2, side, side);
            head._rings.Add(ring.AddBox(new BoxStyle { Fill = Look.Cream.WithAlpha(0.2f), Corner = side / 2 }));
        }
        return head;
    }
}
