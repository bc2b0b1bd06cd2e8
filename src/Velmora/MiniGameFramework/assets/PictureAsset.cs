using System.Numerics;

namespace Velmora;

/// <summary>An asset that shows a sprite. It keeps its proportions in every cell.</summary>
public sealed class PictureAsset : ConfigurableMinigameAsset
{
    private const float Side = 200;

    /// <summary>The sprite that games may colour. Sprites above it keep their colours.</summary>
    public SpritePicture Picture { get; private set; } = null!;

    /// <param name="over">Sprites that are drawn above the first one.</param>
    public static Node New(string sprite, params string[] over)
    {
        var node = Square(out PictureAsset asset);
        asset.Picture = node.Picture(sprite);
        foreach (var layer in over)
            node.Fill("Over").Picture(layer);
        asset.DetectSpriteRenderers();
        return node;
    }

    /// <summary>Shows the sprite on a card.</summary>
    /// <param name="framed">The sprite fills the frame of the card. Set this for pictures without a margin of their own.</param>
    public static Node OnCard(string sprite, bool framed = false)
    {
        var node = Square(out PictureAsset asset);
        var card = ItemCard.Under(node);
        asset.Picture = (framed ? card.Frame() : card.Inside(0.02f)).Picture(sprite);
        asset.DetectSpriteRenderers();
        return node;
    }

    internal static Node Square<T>(out T asset)
        where T : ConfigurableMinigameAsset, new()
    {
        var node = new Node("Item");
        node.Box.Size = new Vector2(Side);
        asset = node.Add<T>();
        return node;
    }
}

/// <summary>The card below an item, as large as the cell allows. It is hidden where the cells are cards themselves.</summary>
public sealed class ItemCard : Component
{
    private const float Corner = 0.16f,
        Bare = 0.8f;

    private Box _face = null!;
    private Node? _frame;

    public static ItemCard Under(Node item)
    {
        var node = item.Fill("Card");
        node.Add<FitAspect>();
        var card = node.Add<ItemCard>();
        card._face = node.AddBox(new BoxStyle { Fill = Look.Cream });
        card._face.Hits = false;
        return card;
    }

    /// <summary>Creates a node on the card with a margin, which is a fraction of the card's side.</summary>
    public Node Inside(float margin)
    {
        var room = new Node("Room", Node);
        (room.Box.AnchorMin, room.Box.AnchorMax) = (new(margin), new(1 - margin));
        room.Box.InsetMin = room.Box.InsetMax = Vector2.Zero;
        return room;
    }

    /// <summary>
    /// Creates a node for a picture without a margin. If the card is hidden, the node is smaller, so that it does not touch its
    /// neighbours.
    /// </summary>
    public Node Frame() => _frame = Inside(0.08f);

    public bool Visible
    {
        set
        {
            _face.Enabled = value;
            if (_frame != null)
                _frame.Scale = new(value ? 1 : Bare);
        }
    }

    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        var side = Node.Box.Size.X;
        _face.Style = new BoxStyle
        {
            Fill = Look.Cream,
            Corner = side * Corner,
            Lip = side * 0.05f,
            LipColor = Look.CreamLip,
        };
    }
}
