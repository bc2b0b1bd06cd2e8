using System.Numerics;

namespace Velmora;

public sealed class MirrormeButton : TouchTile
{
    /// <summary>The lip is a share of the tile's height, the other measures are shares of its shorter side.</summary>
    internal const float Lip = 0.07f;

    private const float Round = 0.23f,
        Band = 0.23f,
        Rim = 0.03f;

    private static readonly Rgba Shining = Look.Gold;

    private Rgba _face,
        _lip;
    private Box _body = null!;
    private Mask _window = null!;
    private Sector? _arc,
        _rim;
    private Box? _dent;

    /// <summary>Coral corners of a wrong tile, and a mint frame after it has been corrected.</summary>
    internal AnswerFrame image = null!;

    /// <summary>Corner of the arc while the tile is upright, counted counterclockwise from the lower left.</summary>
    internal int Corner { get; set; }

    /// <summary>True while the arc is bright, or the light under the item is on.</summary>
    internal bool Lit
    {
        get;
        set
        {
            field = value;
            if (_arc != null)
                _arc.Color = value ? Shining : Look.Cream;
            if (_dent != null)
                _dent.Style = Dent(value ? Look.Cream : _lip.WithAlpha(0.22f));
        }
    }

    /// <summary>Parent of the item or the arc.</summary>
    internal Node graphic = null!;

    /// <param name="left">True for a tile of the green half.</param>
    public static MirrormeButton New(Node parent, bool left)
    {
        var node = new Node(left ? "Green" : "Blue", parent);
        var tile = node.Add<MirrormeButton>();
        (tile._face, tile._lip) = left ? ("#8EE05A", "#4E9A2E") : ("#6BB8F9", "#2A6CC4");
        tile._body = node.AddBox(new BoxStyle());
        var face = node.Fill("Face");
        face.Box.AnchorMin = new(0, Lip);
        tile._window = face.Add<Mask>();
        tile.graphic = face.Fill("Graphic");
        tile.image = node.Fill("Wrong", 8).Add<AnswerFrame>();
        (tile.image.Correct, tile.image.Node.On) = (false, false);
        return tile;
    }

    /// <summary>Adds a dent for an item.</summary>
    internal void AddDent()
    {
        // Don't clip: items may reach over the edges.
        _window.Enabled = false;
        (graphic.Box.AnchorMin, graphic.Box.AnchorMax) = (new(-0.1f), new(1.1f));
        var room = graphic.Parent!.Fill("Room");
        (room.Box.AnchorMin, room.Box.AnchorMax) = (new(0.1f), new(0.9f));
        room.Index = 0;
        var dent = room.Fill("Dent");
        dent.Add<FitAspect>();
        _dent = dent.AddBox(new BoxStyle());
        (_dent.Hits, Lit) = (false, false);
    }

    private static BoxStyle Dent(Rgba color) => new() { Fill = color, Corner = 400 };

    /// <summary>Adds a quarter of a ring around one corner. It turns with `graphic`.</summary>
    internal void AddArc()
    {
        _rim = AddRing(Band + 2 * Rim, _lip);
        _arc = AddRing(Band, Look.Cream);
    }

    private Sector AddRing(float band, Rgba color)
    {
        var ring = graphic.Fill("Ring");
        var reach = 0.5f + band / 2;
        (ring.Box.AnchorMin, ring.Box.AnchorMax) = (new(-reach), new(reach));
        var sector = ring.Add<Sector>();
        (sector.Arc, sector.Color, sector.Hits) = (0.25f, color, false);
        return sector;
    }

    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        var (width, height) = (Node.Box.CurrentSize.X, Node.Box.CurrentSize.Y);
        var corner = MathF.Min(width, height) * Round;
        _window.Corner = image.Corner = corner;
        if (_arc != null && _rim != null)
            (_arc.Ring, _rim.Ring) = (width * Band, width * (Band + 2 * Rim));
        _body.Style = new()
        {
            Fill = _face,
            Lip = height * Lip,
            LipColor = _lip,
            Corner = corner,
            TopLight = 3,
            TopLightAlpha = 0.4f,
            Shadow = Styles.ButtonShadow,
        };
    }

    /// <summary>Resets the tile for the next question.</summary>
    internal void Clear()
    {
        Tweens.KillAll(Node);
        (Node.TurnY, Node.Angle, boolTag, image.Node.On, image.Correct) = (0, 0, false, false, false);
    }
}
