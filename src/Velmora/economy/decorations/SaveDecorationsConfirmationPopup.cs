/*
 * Asks whether to open the cart or save without the unpaid decorations, and hands the answer to a
 * callback. Build creates the label and buttons, Setup then fills in the count and the callback,
 * and both buttons end in Answer. Closing the popup any other way leaves the callback uncalled.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Shown when the player saves unpaid decorations: open the cart, or save without them.</summary>
[Screen("Store")]
public sealed class SaveDecorationsConfirmationPopup : Popup
{
    private Label _cartSize = null!;
    private RaisedButton _viewCartButton = null!,
        _removeButton = null!;
    private Action<bool>? _viewCart;

    /// <param name="viewCartCallback">Called with true to open the cart, false to save without them.</param>
    public void Setup(int cartSize, Action<bool> viewCartCallback)
    {
        _cartSize.Text = cartSize == 1 ? "1 thing is not yours yet" : $"{cartSize} things are not yours yet";
        _viewCart = viewCartCallback;
    }

    protected override void OnStart()
    {
        base.OnStart();
        _viewCartButton.Clicked += () => Answer(true);
        _removeButton.Clicked += () => Answer(false);
    }

    private void Answer(bool viewCart)
    {
        // Close comes first, so the callback can open another screen after this popup has been
        // told to close.
        Close();
        _viewCart?.Invoke(viewCart);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<SaveDecorationsConfirmationPopup>(616, out var card, Look.Coral);
        popup.AddClose();
        card.Sprite("icons/gift-box", 235, 92, 180, 180);
        // Empty until Setup knows the count.
        popup._cartSize = card.Text("", TextStyle.Title.At(52), 40, 280, 570, 70, Align.Middle).Shrink(32);
        popup._viewCartButton = card.AddButton("View cart", ButtonKind.Primary, 48, 376, 554, 88, MaterialIconKind.Cart);
        popup._removeButton = card.AddButton("Save without", ButtonKind.Secondary, 48, 480, 554, 88);
        return popup.Node;
    }
}
