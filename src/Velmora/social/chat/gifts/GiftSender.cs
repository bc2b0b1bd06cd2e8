namespace Velmora;

[Service(InMainScene = true)]
public sealed class GiftSender(GiftManager gifts, ChatManager chat, CurrencyGateWidget gate, DisplayManager display, SignalBus signals)
{
    private const float AlertTime = 2;

    /// <param name="button">The button that sends the gift. It is busy until the conversation opens, and the price rises from it.</param>
    /// <param name="sent">Called when the conversation is open. Not called when the player has left the screen.</param>
    public void Send(ChatGift? gift, IPlayer? player, RaisedButton button, Action sent)
    {
        if (gift == null || player == null)
        {
            signals.Fire(new AlertSignal("Select a gift") { Mood = Mood.Calm }.SetTimer(AlertTime));
            return;
        }
        if (button.Busy)
            return;
        IAppPanel? screen = null;
        gate.CheckOnly(
            gift.currency,
            gift.cost,
            promptPurchase: true,
            allowStorePanel: true,
            covered =>
            {
                if (!covered || button.Busy)
                    return;
                button.Busy = true;
                screen = display.CurrentPanel;
                gifts.BuyChatGift(
                    gift.key,
                    bought =>
                    {
                        if (!bought)
                        {
                            button.Busy = false;
                            return;
                        }
                        chat.SendChatMessage(player.velmoraID, ChatMessage.GiftPrefix + gift.key, "gift", gift.key);
                        gate.ShowPaid(gift.currency, gift.cost, button.Node.OnInTree ? button.Node : null, Show);
                    },
                    player.velmoraID,
                    why => signals.TellWhyNot(why, "Your gift could not be sent.", safe: Refusals.PaidOnce)
                );
            },
            GiftManager.PurchaseOf(gift.key)
        );

        void Show()
        {
            // Keep the button busy until now: a second tap during the animation would buy a second gift.
            button.Busy = false;
            // The player has left the screen meanwhile, perhaps to play a round.
            if (display.CurrentPanel != screen)
                return;
            display.PushGeneric<ChatPanel>().SetChatTarget(player.velmoraID);
            signals.Fire(new ChatGiftPurchasedSignal { gift = gift });
            sent();
        }
    }
}
