namespace Velmora;

/// <summary>The one way to charge a cost: checks the balance, offers more, asks the server, then takes the amount.</summary>
[Service(InMainScene = true)]
public sealed class CurrencyGateWidget(
    DisplayManager displayManager,
    SignalBus signalBus,
    IService service,
    ISoundManager? soundManager = null
) : IDisposable
{
    private const float Rise = 70,
        AnimationTime = 0.5f;

    private bool _ended;

    public void Dispose() => _ended = true;

    /// <param name="completion">Whether it was paid, and what the server answered.</param>
    /// <param name="serverCheckFunction">The server's approval; without one only the shown balance counts.</param>
    /// <param name="currencyPos">The cost is shown rising from here.</param>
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
        if (!await Check(currency, requiredAmount, allowStorePanel))
        {
            completion(false, null);
            return;
        }
        RLData? result = null;
        if (serverCheckFunction is not null)
        {
            var request = serverCheckFunction.build();
            var purchase = request.JSONString;
            request.JSONData["purchaseId"] = Wallet.PurchaseId(purchase);
            var reply = await service.Ask(request);
            // The app began anew meanwhile, and has asked for the balances since.
            if (_ended)
                return;
            if (reply is not null)
                Wallet.PurchaseAnswered(purchase);
            if (reply is null or { HasErrors: true })
            {
                Log.Error($"CurrencyGate Failed: {reply?.Errors?.JSON}");
                completion(false, reply?.Errors);
                return;
            }
            result = reply.ScriptData;
        }
        Take(currency, requiredAmount, currencyPos, paid => completion(paid, result));
    }

    /// <summary>Takes what is paid already off the shown balance, and shows it rising from its place.</summary>
    public void Take(Wallet.Currency currency, int amount, Node? currencyPos, Action<bool>? completion = null) =>
        currency.Withdraw(
            amount,
            (paid, _) =>
            {
                if (!paid)
                {
                    Log.Error("CurrencyGate failed");
                    completion?.Invoke(false);
                    return;
                }
                if (currencyPos?.Exists() != true)
                {
                    completion?.Invoke(true);
                }
                else
                {
                    ShowCost(currency, amount, currencyPos);
                    // Not with the last frame of the animation: that never comes when the screen is closed.
                    App.Timers.After(AnimationTime, () => completion?.Invoke(true));
                }
                if (currency.Index is Wallet.CurrencyType.Coins or Wallet.CurrencyType.Gems or Wallet.CurrencyType.ReplayToken)
                    signalBus.Fire(new AnimateCurrencySignal(currency.Index, -amount, null, false));
            }
        );

    /// <summary>Says whether the balance covers the amount; when it does not, the player may buy more first.</summary>
    public void CheckOnly(Wallet.Currency currency, int requiredAmount, bool promptPurchase, bool allowStorePanel, Action<bool> completion)
    {
        if (currency.CheckWithdraw(requiredAmount))
            completion(true);
        else if (promptPurchase)
            ShowPurchasePrompt(currency, requiredAmount, allowStorePanel, completion);
        else
            completion(false);
    }

    private Task<bool> Check(Wallet.Currency currency, int requiredAmount, bool allowStorePanel)
    {
        var answer = new TaskCompletionSource<bool>();
        CheckOnly(currency, requiredAmount, true, allowStorePanel, covered => answer.TrySetResult(covered));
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
