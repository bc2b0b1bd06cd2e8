/*
 * Shows unpaid decorations as a strip at the bottom of the screen and, on request, as a full cart.
 * SetSelectedDecorations feeds the strip, which shows one item or a count; its button passes a
 * copy of the items to the large widget, which lists them. Removing an item updates the cart's own
 * list and then reports it through the callback, and the owner is expected to send the new
 * selection back to the strip. Both widgets slide between a remembered place and one below it, and
 * are switched off while hidden.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>The decorations that the player tries on but has not paid for.</summary>
public sealed class DecorationCheckoutList : InfiniteList<DecorationsManager.Decoration, DecorationListItem_Checkout>
{
    private Action<DecorationsManager.Decoration>? _removed;

    public void Init(IEnumerable<DecorationsManager.Decoration> decorations, Action<DecorationsManager.Decoration> removed)
    {
        _removed = removed;
        Init(decorations);
    }

    protected override void InitLayoutElement(DecorationsManager.Decoration data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = DecorationListItem_Checkout.Height;

    protected override void InitListItem(DecorationListItem_Checkout listItem, DecorationsManager.Decoration data)
    {
        base.InitListItem(listItem, data);
        listItem.SetRemoveClickCallback(decoration =>
        {
            // The item is removed before the callback runs, because ShowCheckout's callback closes
            // the cart when no items are left.
            RemoveItem(decoration);
            _removed?.Invoke(decoration);
        });
    }

    public static DecorationCheckoutList On(Node node)
    {
        node.AddScrollingColumn(16, new(25, 25, 12, 40));
        return node.Add<DecorationCheckoutList>();
    }
}

/// <summary>The cart, which slides up over the decorations.</summary>
public sealed class DecorationCheckoutWidget_Large : Component
{
    private const float SlideTime = 0.25f;

    private DecorationCheckoutList _list = null!;
    private RaisedButton _closeButton = null!;
    private Action<DecorationsManager.Decoration>? _removed;
    /// <summary>
    /// The resting place when shown. The hidden place is lower by the node's own height.
    /// </summary>
    private Vector2 _shownAt;

    public bool Shown { get; private set; }

    protected override void OnCreate() => _closeButton.Clicked += () => Show(false);

    public void SetRemoveItemCallback(Action<DecorationsManager.Decoration> removed) => _removed = removed;

    public void ShowCheckout(IReadOnlyList<DecorationsManager.Decoration> decorations)
    {
        Show(true);
        _list.Init(
            decorations,
            decoration =>
            {
                if (_list.Data is { Count: 0 })
                    Show(false);
                // Reads the field at the time of the click, so SetRemoveItemCallback also takes
                // effect on a cart that is already open.
                _removed?.Invoke(decoration);
            }
        );
    }

    public void Show(bool show)
    {
        if (Shown == show)
            return;
        Shown = show;
        // Ends a slide that is still under way, so that two tweens don't move the node in opposite
        // directions.
        Tweens.Kill(Node);
        // Must be on for the slide in either direction. At the end it takes the value of Shown, so
        // it goes off only after sliding out.
        Node.On = true;
        Node.PlaceTo(new(_shownAt.X, show ? _shownAt.Y : _shownAt.Y - Node.Box.Size.Y), SlideTime)
            .Ease(Ease.OutCubic)
            .OnEnd(() => Node.On = Shown);
    }

    public static DecorationCheckoutWidget_Large On(Node node)
    {
        var cart = node.Add<DecorationCheckoutWidget_Large>();
        node.AddBox(Styles.Sheet);
        node.Text("Your cart", TextStyle.Title.At(52), 32, 24, 500, 64);
        cart._closeButton = node.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, 646, 24);
        cart._list = DecorationCheckoutList.On(node.Put("Things", 0, 112, Look.Width, node.Box.Size.Y - 112));
        // Must be read before the next line moves the node to its hidden place.
        cart._shownAt = node.Box.Place;
        node.Box.Place -= new Vector2(0, node.Box.Size.Y);
        node.On = false;
        return cart;
    }
}

/// <summary>The strip at the bottom of the screen: the only unpaid decoration, or the number of them.</summary>
public sealed class DecorationCheckoutWidget_Small : Component
{
    private const float SlideTime = 0.25f,
        Hidden = 240,
        BoughtStays = 2;

    private DecorationListItem_Checkout _single = null!;
    private Node _multiple = null!;
    private Label _count = null!;
    private RaisedButton _viewCart = null!;
    private DecorationCheckoutWidget_Large _large = null!;
    private List<DecorationsManager.Decoration> _cart = [];
    /// <summary>
    /// Set while a purchase is being kept visible. SetSelectedDecorations ignores an empty
    /// selection during that time.
    /// </summary>
    private IDisposable? _bought;
    private Vector2 _shownAt;
    private bool _shown;

    protected override void OnCreate() => _viewCart.Clicked += ViewCart;

    protected override void OnHide() => _bought = null;

    /// <summary>
    /// Passes a copy, so that removing rows in the cart doesn't change the strip's own list.
    /// </summary>
    public void ViewCart() => _large.ShowCheckout([.. _cart]);

    /// <summary>Keeps the last purchase visible for a moment.</summary>
    public void Bought(DecorationsManager.Decoration decoration)
    {
        // Applies only if the strip shows just this decoration. With several in the cart, the
        // strip goes on showing their number.
        if (_cart.Count != 1 || _cart[0] != decoration)
            return;
        _bought = App
            .Timers.After(
                BoughtStays,
                () =>
                {
                    // Must be cleared first, or the call below would be ignored like any other
                    // empty selection.
                    _bought = null;
                    SetSelectedDecorations([]);
                }
            )
            .In(UntilHidden);
    }

    /// <summary>
    /// Keeps the given list without copying it, so pass a new list for each change: one altered in
    /// place would equal itself, and the strip would not be updated.
    /// </summary>
    public void SetSelectedDecorations(List<DecorationsManager.Decoration> decorations)
    {
        if (_bought != null && decorations.Count == 0)
            return;
        // A selection with items ends the wait at once, so the timer can't empty the strip later.
        _bought?.Dispose();
        _bought = null;
        var same = _cart.SequenceEqual(decorations);
        _cart = decorations;
        Show(decorations.Count > 0);
        // With an empty selection the old content stays, so the strip doesn't go blank while it
        // slides out.
        if (same || decorations.Count == 0)
            return;
        _single.Node.On = decorations.Count == 1;
        _multiple.On = decorations.Count > 1;
        _count.Text = $"{decorations.Count} new things";
        if (decorations.Count == 1)
            _single.SetData(decorations[0]);
    }

    public void Show(bool show)
    {
        if (_shown == show)
            return;
        _shown = show;
        Tweens.Kill(Node);
        Node.On = true;
        Node.PlaceTo(new(_shownAt.X, show ? _shownAt.Y : _shownAt.Y - Hidden), SlideTime).Ease(Ease.OutCubic).OnEnd(() => Node.On = _shown);
    }

    public static DecorationCheckoutWidget_Small On(
        Node node,
        DecorationCheckoutWidget_Large large,
        Action<DecorationsManager.Decoration> removed
    )
    {
        var strip = node.Add<DecorationCheckoutWidget_Small>();
        strip._large = large;
        // This node and the one for several items fill the same strip; SetSelectedDecorations
        // switches on one of them.
        strip._single = DecorationListItem_Checkout.On(node.Fill("One"));
        strip._single.SetRemoveClickCallback(removed);
        strip._multiple = node.Fill("Several");
        strip._multiple.Add<Ticket>().TearAt = 440;
        strip._multiple.Sign(MaterialIconKind.Cart, Look.Ink, 46, 30, 64);
        strip._count = strip._multiple.Text("", TextStyle.Head.At(40), 140, 30, 290, 64).Tone(Look.Ink);
        strip._viewCart = strip._multiple.AddButton("View cart", ButtonKind.Positive, 466, 26, 204, 72);
        strip._shownAt = node.Box.Place;
        node.Box.Place -= new Vector2(0, Hidden);
        node.On = false;
        return strip;
    }
}
