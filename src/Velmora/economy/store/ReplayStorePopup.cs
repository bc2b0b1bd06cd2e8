/*
 * Offers two replay packs and reports through a callback whether the player ends up with tokens.
 * The widgets do the buying and report to PurchaseComplete, which closes after a short delay or
 * raises an alert. Both ways out meet in Answer, which lets through the first answer and ignores
 * later ones.
 */
namespace Velmora;

/// <summary>Sells the smallest and the largest pack of replay tokens to a player who wants to replay a round.</summary>
[Screen("Store")]
public sealed class ReplayStorePopup : Popup
{
    private const float ShowTime = 1.2f;

    [Inject]
    private readonly ZingwellStore _zingwellStore = null!;

    private ZingwellProductWidget pack1WG = null!,
        pack2WG = null!;
    private Action<bool>? _completeCallback;

    /// <summary>The callback is called once, with whether the player has tokens now.</summary>
    public void SetCompletionCallback(Action<bool> callback) => _completeCallback = callback;

    protected override void OnCreate()
    {
        base.OnCreate();
        // The packs can be looked up only once the store has its catalogue.
        _zingwellStore.NotifyOnInitComplete(_ => PopulateWidgets());
        pack1WG.NotifyOnPurchaseFinished(PurchaseComplete);
        pack2WG.NotifyOnPurchaseFinished(PurchaseComplete);
        _signalBus
            .Subscribe<FinishedRoundSignal>(() =>
            {
                // The subscription outlasts hiding, so the signal can arrive while the popup is
                // not on screen.
                if (ActiveAndEnabled)
                    Close();
            })
            .In(UntilDestroyed);
    }

    private void PopulateWidgets()
    {
        // With a single pack both widgets show it; with none, both get null and draw nothing.
        pack1WG.product = _zingwellStore.GetProducts<ReplayPack>().MinBy(pack => pack.amount);
        pack2WG.product = _zingwellStore.GetProducts<ReplayPack>().MaxBy(pack => pack.amount);
    }

    protected override void OnShow()
    {
        base.OnShow();
        // Nothing needs buying if a token is already there.
        if (Wallet.Replays.Value > 0)
            CloseSoon();
    }

    private void PurchaseComplete(bool success, ZingwellProduct pack)
    {
        if (success)
            CloseSoon();
        else
            _signalBus.Fire(new AlertSignal("Unable to complete purchase", () => Close()).SetTimer(2));
    }

    private void CloseSoon() =>
        App
            .Timers.After(
                ShowTime,
                () =>
                {
                    // Answer must precede Close, because closing runs OnClose, which answers
                    // false. Hiding the popup earlier cancels this timer.
                    Answer(Wallet.Replays.Value > 0);
                    Close();
                }
            )
            .In(UntilHidden);

    // Called when the player closes the popup, and when the round ends.
    public override void OnClose()
    {
        base.OnClose();
        Answer(false);
    }

    private void Answer(bool hasTokens)
    {
        var callback = _completeCallback;
        // Cleared before the call, so a callback that closes the popup cannot trigger a second
        // answer.
        _completeCallback = null;
        callback?.Invoke(hasTokens);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ReplayStorePopup>(640, out var card, Look.Mint);
        popup._openType = OpenType.Push;
        popup.AddClose(beside: true);
        card.Text("Once more?", TextStyle.Title.At(68), 40, 112, 570, 80, Align.Middle);
        card.Text("A replay token brings the round back.", TextStyle.Body, 40, 192, 570, 44, Align.Middle).Tone(Look.Mist);
        popup.pack1WG = ZingwellProductWidget.Upright(card.Put("Small", 48, 266, 267, 318));
        popup.pack2WG = ZingwellProductWidget.Upright(card.Put("Large", 335, 266, 267, 318));
        popup.pack1WG.promptOnMissingFunds = popup.pack2WG.promptOnMissingFunds = true;
        return popup.Node;
    }
}
