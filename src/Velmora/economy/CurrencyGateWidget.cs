namespace Velmora;

/// <summary>Charges a price: checks the balance, offers to buy more, asks the server, then lowers the balance.</summary>
[Service(InMainScene = true)]
public sealed class CurrencyGateWidget(
    DisplayManager displayManager,
    SignalBus signalBus,
    Payments payments,
    ISoundManager? soundManager = null
) : IDisposable
{
    private const float Rise = 70,
        AnimationTime = 0.5f;

    private bool _ended;

    public void Dispose() => _ended = true;

    /// <param name="completion">Called with whether it was paid, and with the server's answer.</param>
    /// <param name="serverCheckFunction">Asks the server to confirm the payment. When null, only the shown balance is checked.</param>
    /// <param name="currencyPos">Where the price rises from; null for no animation.</param>
    public async void Withdraw(
        Wallet.Currency currency,
        int requiredAmount,
        Action<bool, RLData?> completion,
        RelaycastSender? serverCheckFunction = null,
        Node? currencyPos = null,
        bool allowStorePanel = false
    )
    {
        if (requiredAmount == 0)
        {
            completion(true, null);
            return;
        }
        var request = serverCheckFunction?.build();
        // Use the request's key and not the game: a replay paid without an answer may be used in another game.
        var purchase = request?.JSONData["eventKey"] as string;
        if (!await Check(currency, requiredAmount, allowStorePanel, purchase))
        {
            completion(false, null);
            return;
        }
        RLData? result = null;
        if (request is not null)
        {
            var reply = await payments.Pay(request, purchase!, currency, requiredAmount);
            // The app has reloaded meanwhile and has fetched the balances since.
            if (_ended)
                return;
            if (Error.Of(reply) is { } why)
            {
                Log.Error($"CurrencyGate Failed: {reply?.Errors?.JSON}");
                // Wait until the player has read the reason: the callback may open another screen.
                signalBus.TellWhyNot(why, safe: Refusals.PaidOnce, told: () => completion(false, reply?.Errors));
                return;
            }
            result = reply!.ScriptData;
        }
        else
        {
            currency.Withdraw(requiredAmount);
        }
        ShowPaid(currency, requiredAmount, currencyPos, () => completion(true, result));
    }

    /// <summary>Shows the paid amount rising from its button.</summary>
    public void ShowPaid(Wallet.Currency currency, int amount, Node? currencyPos, Action? completion = null)
    {
        if (amount == 0 || currencyPos?.Exists() != true)
        {
            completion?.Invoke();
        }
        else
        {
            ShowCost(currency, amount, currencyPos);
            // Use a timer and not the end of the animation: that never comes when the screen closes.
            App.Timers.After(AnimationTime, () => completion?.Invoke());
        }
        if (amount > 0 && currency.Index is Wallet.CurrencyType.Coins or Wallet.CurrencyType.Gems or Wallet.CurrencyType.ReplayToken)
            signalBus.Fire(new AnimateCurrencySignal(currency.Index, -amount, null, false));
    }

    /// <summary>Checks whether the balance covers the amount. If it does not, the player may buy more first.</summary>
    /// <param name="purchase">
    /// Key of the purchase in <see cref="Payments"/>. A purchase without an answer may already be paid, so it needs no balance.
    /// </param>
    public void CheckOnly(
        Wallet.Currency currency,
        int requiredAmount,
        bool promptPurchase,
        bool allowStorePanel,
        Action<bool> completion,
        string? purchase = null
    )
    {
        if (currency.CheckWithdraw(requiredAmount) || (purchase != null && payments.IsUnanswered(purchase)))
            completion(true);
        else if (promptPurchase)
            ShowPurchasePrompt(currency, requiredAmount, allowStorePanel, completion);
        else
            completion(false);
    }

    private Task<bool> Check(Wallet.Currency currency, int requiredAmount, bool allowStorePanel, string? purchase)
    {
        var answer = new TaskCompletionSource<bool>();
        CheckOnly(currency, requiredAmount, true, allowStorePanel, covered => answer.TrySetResult(covered), purchase);
        return answer.Task;
    }

    public void ShowPurchasePrompt(Wallet.Currency currency, int requiredAmount, bool allowStorePanel, Action<bool> completion) =>
        displayManager.OpenPopup<BuyMoreCurrencyPopup>().Init(currency, requiredAmount, allowStorePanel, completion);

    private void ShowCost(Wallet.Currency currency, int amount, Node from)
    {
        soundManager?.PlayOneShot("spend");
        var cost = new Node("Cost", from);
        cost.Box.Size = new(300, 80);
        cost.Position += new System.Numerics.Vector2(0, 10);
        var group = cost.Add<OpacityGroup>();
        group.BlocksHits = false;
        var label = cost.Write($"-{amount} {currency.TextSprite}", TextStyle.BigNumber, Align.Middle);
        label.Rich = true;
        cost.ScaleTo(1.2f, AnimationTime).From(new(0.1f));
        cost.MoveBy(new(0, Rise), AnimationTime);
        group.Fade(0, AnimationTime, Ease.InQuart).OnEnd(cost.Destroy);
    }
}
