namespace Velmora;

/// <summary>What screens need to spend or award a currency.</summary>
public interface ICurrency
{
    /// <summary>Adds an award that the server has granted to the shown balance.</summary>
    void Credit(int amount);

    /// <summary>Spends the amount if the shown balance covers it. The server confirms later.</summary>
    void Withdraw(int amount, Action<bool, string?>? completion = null);

    /// <summary>The currency's icon for use in a text.</summary>
    string TextSprite { get; }
}

/// <summary>
/// The player's currencies. The shown balance can differ from the server's for a while: spending lowers it at once, and awards are added
/// when a screen has shown them. When the two may no longer fit, the wallet takes the server's balances.
/// </summary>
[Service(Eager = true)]
public sealed partial class Wallet : IDisposable
{
    // Seconds to wait, so that several reasons to ask lead to one request.
    private const double Pause = 0.1;

    // Seconds. The server's report of an award may arrive a little after the award was credited here, and a screen may delay the credit.
    private const double LongestReport = 1,
        LongestShow = 60;

    public static readonly Currency Coins = new(CurrencyType.Coins),
        Lives = new(CurrencyType.Lives),
        Hints = new(CurrencyType.Hints);
    public static readonly Currency Freezes = new(CurrencyType.Freezes),
        Xp = new(CurrencyType.Xp),
        Gems = new(CurrencyType.Gems);
    public static readonly Currency Replays = new(CurrencyType.ReplayToken);

    public static readonly Currency[] AllCurrencies = [Coins, Lives, Hints, Freezes, Xp, Gems, Replays];

    /// <summary>The currencies shown in the main scene. Its components can inject them by type.</summary>
    internal static readonly Currency[] Shown = [Coins, Gems, Xp, Replays];

    // Increased by every amount that is spent or credited here.
    private static int _moves;

    private readonly IService _service;
    private readonly Subscriptions _untilDisposed = new();
    private IDisposable? _asking,
        _look;

    /// <summary>Balances are reset at every sign-in.</summary>
    public Wallet(SignalBus signalBus, IService service)
    {
        _service = service;
        foreach (var currency in AllCurrencies)
            currency.BeginAnew(Shown.Contains(currency) ? signalBus : null);
        Moved += LookLater;
        signalBus
            .Subscribe<PlayerCurrencyUpdateSignal>(signal =>
            {
                Take(signal.updatedCurrencies, signal.GetCurrencyValue);
                // This signal may be older than the latest push, so ask for the current balances.
                TakeServerBalances();
            })
            .In(_untilDisposed);
        service.OnSocketConnect += TakeServerBalances;
        ScriptMessage_WalletBalances.Subscribe(TakePush).In(_untilDisposed);
    }

    private static event Action? Moved;

    /// <summary>Number of times that the server's balances have replaced the local ones.</summary>
    internal static int Takeovers { get; private set; }

    public static Currency? GetCurrency(CurrencyType type) => Array.Find(AllCurrencies, currency => currency.Index == type);

    public void Dispose()
    {
        Moved -= LookLater;
        _service.OnSocketConnect -= TakeServerBalances;
        _asking?.Dispose();
        _look?.Dispose();
        _untilDisposed.Dispose();
    }

    /// <summary>
    /// Fetches the server's balances, when offline as soon as the connection is back. They include awards that are not credited here yet;
    /// crediting those later adds nothing.
    /// </summary>
    public void TakeServerBalances()
    {
        _asking?.Dispose();
        _asking = App.Timers.After(Pause, Ask);
    }

    // Use the socket: it delivers the balances in order with their changes. If it breaks, they are requested again after the reconnect.
    private async void Ask()
    {
        try
        {
            await _service.SendRTRequest("GetBalances", Json.WriteFull(new { moves = _moves }));
        }
        catch (Exception e)
        {
            Log.Info($"The balances could not be requested. They will be after the reconnect: {e.Message}");
        }
    }

    private void TakePush(ScriptMessage_WalletBalances message)
    {
        // Amounts spent or credited since the request may be missing in the answer.
        if (message.Data?.GetInt("moves") != _moves)
            TakeServerBalances();
        else if (message.Data.GetRLData("balances") is { } balances)
            Take(Shown.Select(currency => currency.Index), type => balances.GetInt(type.ToString()) ?? 0);
    }

    private static void Take(IEnumerable<CurrencyType> types, Func<CurrencyType, int> balance)
    {
        Takeovers++;
        foreach (var type in types)
            GetCurrency(type)?.Take(balance(type));
    }

    // After a while every local change is reported and every award credited. A difference that remains is an error, so fetch the
    // balances.
    private void LookLater()
    {
        _look?.Dispose();
        _look = App.Timers.After(
            AllCurrencies.Any(currency => currency.IsDoubtful) ? LongestReport : LongestShow,
            () =>
            {
                if (AllCurrencies.Any(currency => !currency.IsSettled))
                    TakeServerBalances();
            }
        );
    }

    private sealed class WalletUpdateMessage
    {
        public CurrencyType currency = CurrencyType.ERROR;
        public int balance = 0,
            amount = 0;
        public string? reason = null;

        /// <summary>The award is credited at once, because no screen shows it.</summary>
        public bool settled = false;
    }

    public sealed class Currency : ICurrency
    {
        private readonly string _key;

        internal Currency(CurrencyType index)
        {
            Index = index;
            _key = "LastServerCVal_" + name;
            ScriptMessage_WalletUpdate.Listener += TakePush;
        }

        public CurrencyType Index { get; }
        public string name => Index.ToString();

        // Awards reported by the server that are not credited here yet. Negative when one was credited before its report.
        private int _toLand;

        // Awards that are already in a balance from the server. They must not count again when their screens credit them.
        private int _landedAhead;

        // For the alert about balances that do not match.
        private SignalBus? _signals;

        /// <summary>An award was credited that the server has not reported yet.</summary>
        internal bool IsDoubtful => _toLand < 0;

        internal bool IsSettled => (PendingAmount, _toLand) == (0, 0);

        public event Action<int>? OnValueChanged;

        /// <summary>
        /// Difference between the server's balance and the shown one: local spending and awards that are not credited yet.
        /// </summary>
        public int PendingAmount { get; set; }

        public int LastServerValue
        {
            get => VelmoraPrefs.Store.GetInt(_key);
            set
            {
                VelmoraPrefs.Store.Set(_key, value);
                OnValueChanged?.Invoke(Value);
            }
        }

        /// <summary>The balance that is shown and can be spent.</summary>
        public int Value => LastServerValue - PendingAmount;

        public string TextSprite =>
            Index switch
            {
                CurrencyType.Coins => "<sprite=3>",
                CurrencyType.Gems => "<sprite=2>",
                CurrencyType.Xp => "<sprite=1>",
                CurrencyType.ReplayToken => "<sprite=0>",
                _ => "",
            };

        public bool CheckWithdraw(int amount) => Value >= amount;

        public void Withdraw(int amount, Action<bool, string?>? completion = null)
        {
            Log.Info($"Withdraw: {amount}\nOffline: {PendingAmount}\nServer: {LastServerValue}\nValue: {Value}");
            AMDebug.Assert(amount > 0, "Cannot withdraw a negative or zero amount.");
            if (!CheckWithdraw(amount))
            {
                completion?.Invoke(false, "Not Enough Currency");
                return;
            }
            _moves++;
            PendingAmount += amount;
            Moved?.Invoke();
            completion?.Invoke(true, null);
            OnValueChanged?.Invoke(Value);
        }

        public void Credit(int amount)
        {
            if (amount == 0)
                return;
            AMDebug.Assert(amount > 0, "Cannot credit a negative or zero amount.");
            _moves++;
            var landed = Math.Clamp(amount - _toLand, 0, Math.Min(amount, _landedAhead));
            _landedAhead -= landed;
            amount -= landed;
            if (PendingAmount < amount)
                ReportMismatch($"Wallet Mismatch Currency {name}:\nPending-{PendingAmount}\nCredit-{amount}\nBalance-{LastServerValue}");
            _toLand -= amount;
            PendingAmount -= amount;
            Moved?.Invoke();
            OnValueChanged?.Invoke(Value);
        }

        /// <summary>Removes an amount from the shown balance, so that an animation can add it again.</summary>
        public void HoldBack(int amount)
        {
            _toLand += amount;
            PendingAmount += amount;
            OnValueChanged?.Invoke(Value);
        }

        /// <summary>Resets the pending awards after the app has reloaded, as no screen holds them any more.</summary>
        internal void BeginAnew(SignalBus? signals) => (_signals, _toLand, _landedAhead) = (signals, 0, 0);

        /// <summary>Replaces everything that was counted here with the server's balance.</summary>
        internal void Take(int balance)
        {
            _landedAhead += Math.Max(_toLand, 0);
            (_toLand, PendingAmount) = (0, 0);
            LastServerValue = balance;
        }

        private void ReportMismatch(string text)
        {
            Vex.Log(text);
            if (VelmoraPrefs.Store.GetInt("MismatchPopup") == 1)
                _signals?.Fire(new AlertSignal(text).SetTimer(5));
        }

        private void TakePush(ScriptMessage_WalletUpdate message)
        {
            if (message.Data == null)
                return;
            var update = new WalletUpdateMessage();
            Json.Fill(message.Data.JSON, update);
            if (update.currency != Index)
                return;
            Vex.Log($"WalletUpdate: [Currency:{name} Amt:{update.amount} Balance:{update.balance}] Reason:{update.reason}");
            // Use the balance and not the amount: they differ after a lost message. An amount paid at sign-in is already in the balances
            // of that sign-in.
            var isNew = update.balance != LastServerValue;
            PendingAmount += update.balance - LastServerValue;
            if (!update.settled)
                _toLand += Math.Max(update.amount, 0);
            else if (isNew)
                PendingAmount -= update.amount;
            LastServerValue = update.balance;
            Moved?.Invoke();
        }
    }
}
