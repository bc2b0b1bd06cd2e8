namespace Velmora;

/// <summary>What screens that only spend or award need of a currency.</summary>
public interface ICurrency
{
    /// <summary>Lets an award that the server has granted land in the shown balance.</summary>
    void Credit(int amount);

    /// <summary>Spends when the shown balance covers it; the server confirms later.</summary>
    void Withdraw(int amount, Action<bool, string?>? completion = null);

    /// <summary>The currency's picture inside a text.</summary>
    string TextSprite { get; }
}

/// <summary>
/// The player's currencies. The shown balance runs ahead of the server's: a spend lowers it at once, an award lands when a
/// screen lets it. Whenever the two may have parted, the wallet takes the server's balances.
/// </summary>
[Service(Eager = true)]
public sealed partial class Wallet : IDisposable
{
    // Several doubts at a time are one question.
    private const double Pause = 0.1;

    // The report of an award may come a little after the reply that let it land, and a screen may show other things before it does.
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

    /// <summary>Those that the main scene shows and its components can ask for by their type.</summary>
    internal static readonly Currency[] Shown = [Coins, Gems, Xp, Replays];

    // Grows with every amount that is spent or lands here.
    private static int _moves;

    private readonly IService _service;
    private readonly Subscriptions _untilDisposed = new();
    private IDisposable? _asking,
        _look;

    /// <summary>Every sign-in sets the balances anew.</summary>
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
                // What the server has pushed since it wrote them came first.
                TakeServerBalances();
            })
            .In(_untilDisposed);
        service.OnSocketConnect += TakeServerBalances;
        ScriptMessage_WalletBalances.Subscribe(TakePush).In(_untilDisposed);
    }

    private static event Action? Moved;

    /// <summary>Grows whenever whole balances take the place of what was counted here.</summary>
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
    /// The shown balances become the server's as soon as there is a line. An award that has not landed by then does so with them,
    /// and adds nothing when its screen lets it land.
    /// </summary>
    public void TakeServerBalances()
    {
        _asking?.Dispose();
        _asking = App.Timers.After(Pause, Ask);
    }

    // The balances come by the same socket as every change of them, and so in its order. When it breaks, they are asked for again
    // as soon as it is back.
    private async void Ask()
    {
        try
        {
            await _service.SendRTRequest("GetBalances", Json.WriteFull(new { moves = _moves }));
        }
        catch (Exception e)
        {
            Log.Info($"The balances could not be asked for: {e.Message}");
        }
    }

    private void TakePush(ScriptMessage_WalletBalances message)
    {
        // What was spent or has landed since the question may be missing in the answer.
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

    // Sooner or later all that was spent is reported, and all that was reported has landed. What is left then is a mistake.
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

        /// <summary>No screen lets it land: it does at once.</summary>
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

        // Awards that the server has reported, less what has landed. Below 0 when one landed before its report.
        private int _toLand;

        // Awards that came with a whole balance before their screens let them land.
        private int _landedAhead;

        // For the alert about balances that do not fit.
        private SignalBus? _signals;

        /// <summary>Something has landed that the server has not reported.</summary>
        internal bool IsDoubtful => _toLand < 0;

        internal bool IsSettled => (PendingAmount, _toLand) == (0, 0);

        public event Action<int>? OnValueChanged;

        /// <summary>Local spends and awards that the shown balance does not hold yet.</summary>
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

        /// <summary>Takes an amount out of the purse again, so that it can be seen landing there.</summary>
        public void HoldBack(int amount)
        {
            _toLand += amount;
            PendingAmount += amount;
            OnValueChanged?.Invoke(Value);
        }

        /// <summary>The app has begun anew: no screen holds an award any more.</summary>
        internal void BeginAnew(SignalBus? signals) => (_signals, _toLand, _landedAhead) = (signals, 0, 0);

        /// <summary>The server's balance takes the place of all that was counted here.</summary>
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
            // The amount as long as every message arrives. After a lost one, or a sign-in that was quicker, only the balance is right.
            // What is paid at a sign-in is in the balances that came with it.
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
