/*
 * Builds the four carts that collect objects. They differ only in their sprite, so each template
 * leaves the work to New, which adds the component, an area for the collected objects and the
 * cart's picture. A game puts objects under contentAnchor and reads mirrorBasket.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A container that collects objects.</summary>
public sealed class RM_basket : Component
{
    /// <summary>Parent node of the collected objects, behind the front of the basket.</summary>
    public Node contentAnchor { get; private set; } = null!;

    /// <summary>The basket is mirrored when it moves to the right.</summary>
    public bool mirrorBasket { get; private set; }

    /// <summary>
    /// Must name the same keys as the templates below.
    /// </summary>
    public static readonly string[] Keys = ["RM_shoppingCartMetal", "RM_wheelbarrow", "RM_handcart", "RM_wagon"];

    [Template("RM_shoppingCartMetal")]
    private static Node ShoppingCart() => New("carts/cart");

    [Template("RM_wheelbarrow")]
    private static Node Wheelbarrow() => New("carts/wheelbarrow");

    [Template("RM_handcart")]
    private static Node Handcart() => New("carts/handcart");

    [Template("RM_wagon")]
    private static Node Wagon() => New("carts/wagon");

    private static Node New(string sprite)
    {
        var node = PictureAsset.Square(out ConfigurableMinigameAsset asset);
        var basket = node.Add<RM_basket>();
        basket.mirrorBasket = true;
        // Added before the cart, so that the cart's picture covers the lower part of the objects.
        basket.contentAnchor = new Node("Content", node);
        var room = basket.contentAnchor.Box;
        (room.AnchorMin, room.AnchorMax) = (new(0.32f, 0.5f), new(0.82f, 1));
        // Without insets the area is exactly what the anchors span. In a node 400 units wide, it
        // reaches from 128 to 328.
        room.InsetMin = room.InsetMax = Vector2.Zero;
        var cart = node.Fill("Cart").Add<SpritePicture>();
        cart.Key = sprite;
        cart.Hits = false;
        asset.DetectSpriteRenderers();
        return node;
    }
}
