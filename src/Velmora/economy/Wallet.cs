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
/// screen lets it.
/// </summary>
[Service(Eager = true)]
public partial class Wallet
{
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

    private static readonly Dictionary<string, string> UnansweredPurchases = [];

    public static Currency? GetCurrency(CurrencyType type) => Array.Find(AllCurrencies, currency => currency.Index == type);

    /// <summary>
    /// The id that the server knows a purchase by. It stays until <see cref="PurchaseAnswered"/>: when the reply is lost and the
    /// player tries again, he pays once.
    /// </summary>
    /// <param name="what">What is bought, by any text of its own.</param>
    internal static string PurchaseId(string what) =>
        UnansweredPurchases.TryGetValue(what, out var id) ? id : UnansweredPurchases[what] = Guid.NewGuid().ToString("N");

    internal static void PurchaseAnswered(string what) => UnansweredPurchases.Remove(what);

    /// <summary>Every sign-in sets the balances anew.</summary>
    public Wallet(SignalBus signalBus)
    {
        foreach (var currency in Shown)
            currency.Signals = signalBus;
        signalBus.Subscribe<PlayerCurrencyUpdateSignal>(signal =>
        {
            // What went through unheard is in these balances.
            UnansweredPurchases.Clear();
            foreach (var type in signal.updatedCurrencies)
            {
                if (GetCurrency(type) is { } currency)
                {
                    currency.PendingAmount = 0;
                    currency.LastServerValue = signal.GetCurrencyValue(type);
                }
            }
        });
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

        /// <summary>For the alert about balances that do not fit.</summary>
        internal SignalBus? Signals { private get; set; }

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
            PendingAmount += amount;
            completion?.Invoke(true, null);
            OnValueChanged?.Invoke(Value);
        }

        public void Credit(int amount)
        {
            if (amount == 0)
                return;
            AMDebug.Assert(amount > 0, "Cannot credit a negative or zero amount.");
            if (PendingAmount < amount)
                ReportMismatch($"Wallet Mismatch Currency {name}:\nPending-{PendingAmount}\nCredit-{amount}\nBalance-{LastServerValue}");
            PendingAmount -= amount;
            OnValueChanged?.Invoke(Value);
        }

        private void ReportMismatch(string text)
        {
            Vex.Log(text);
            if (VelmoraPrefs.Store.GetInt("MismatchPopup") == 1)
                Signals?.Fire(new AlertSignal(text).SetTimer(5));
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
            PendingAmount += update.balance - LastServerValue;
            if (update.settled)
                PendingAmount -= update.amount;
            LastServerValue = update.balance;
        }
    }
}
