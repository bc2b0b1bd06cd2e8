/*
 * Lets the player pick a gift for TargetPlayer, which must be set before the send button is
 * tapped. A choice in the grid puts its price on the button; a tap hands the choice, the player
 * and the button to GiftSender, which checks the balance, buys the gift and opens the
 * conversation. The currency bar is requested in OnShow and released in OnClose.
 */
namespace Velmora;

/// <summary>Sends a gift to a player whose conversation is not open.</summary>
[Screen("Popups")]
public sealed class GiftingPopup : Popup
{
    [Inject]
    private readonly CurrencyBar _currencyBar = null!;

    [Inject]
    private readonly GiftSender _giftSender = null!;

    private GiftStoreList _giftStoreList = null!;
    private RaisedButton _sendButton = null!;
    private CurrencyBar.DisplayRequest? _currencyDisplayRequest;

    public IPlayer? TargetPlayer { get; set; }

    protected override void OnStart()
    {
        base.OnStart();
        _sendButton.Clicked += OnClick_Send;
    }

    protected override void OnShow() => _currencyDisplayRequest = _currencyBar.RequestDisplayCurrencyBar(Node, false);

    public override void OnClose()
    {
        base.OnClose();
        _currencyBar.RemoveRequest(_currencyDisplayRequest);
    }

    /// <summary>
    /// Close runs as GiftSender's last step, so the popup stays open with its choice when the
    /// purchase is refused.
    /// </summary>
    public void OnClick_Send() => _giftSender.Send(_giftStoreList.SelectedGift, TargetPlayer, _sendButton, () => Close());

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<GiftingPopup>(900, out var card);
        popup.AddClose(beside: true);
        card.Text("Send a gift", TextStyle.Title.At(52), 48, 40, 500, 64);
        popup._giftStoreList = GiftStoreList.On(card.Put("Gifts", 0, 112, 650, 652), 48, columns: 3);
        popup._giftStoreList.Node.AddListEnd();
        // The button is created below; the callback reads it when a gift is chosen, not here.
        popup._giftStoreList.NotifyOnSelected(gift => popup._sendButton.Text = $"Send {gift.PriceText}");
        popup._sendButton = card.AddButton("Send", ButtonKind.Primary, 48, 780, 554, 88);
        popup._sendButton.Label!.Rich = true;
        return popup.Node;
    }
}
