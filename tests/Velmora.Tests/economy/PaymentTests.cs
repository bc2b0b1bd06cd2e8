/*
 * Plays a random mix of player actions against a simulated server and checks that both sides agree
 * once things calm down. Requests pass through Over, which may lose them before or after the
 * server acts. Balance changes travel separately through a queue that stands for the socket, and
 * Step delivers them as the simulated clock advances. Each seed resets the shared state, runs
 * twelve random events, then makes the line reliable and waits before comparing. The wallet's
 * coins are static, so they are reset for each seed and again in Dispose.
 */
using System.Globalization;

namespace Velmora.Tests;

/// <summary>
/// Runs purchases, awards, sign-ins and lost connections in random order. Everything must be charged once, and the shown balance must end
/// at the server's. VELMORA_PAYMENTS sets the number of runs.
/// </summary>
public class PaymentTests : TestApp
{
    private const int Start = 1000;

    private readonly SignalBus _signals = new();
    private readonly StandInServer _server = new();
    private readonly ILocalUser _player = StandIns.Player();
    private readonly Wallet _wallet;
    private readonly Payments _payments;

    /// <summary>
    /// Charges counted by gift key, so a gift bought twice under different purchase ids is noticed.
    /// </summary>
    private readonly Dictionary<string, int> _charged = [];
    /// <summary>
    /// Purchase ids and goal names the server has already handled. A repeat finds its id here and
    /// changes nothing.
    /// </summary>
    private readonly HashSet<string> _ids = [];
    private Queue<(double Due, Action Deliver)> _socket = [];
    private Random _random = new(0);
    private int _balance;
    private bool _socketIsOpen,
        _lineIsGood;

    public PaymentTests()
    {
        _signals.Declare<PlayerCurrencyUpdateSignal>();
        _signals.Declare<AlertSignal>();
        _wallet = new(_signals, _server);
        _payments = new(_server, _player, _wallet);
        _server.On<LogEventRequest_BuyGift>(request => Over(() => Charge(request)));
        _server.On<LogEventRequest_CollectAchievement>(request => Over(() => Grant(request.Name!)));
    }

    public override void Dispose()
    {
        _payments.Dispose();
        _wallet.Dispose();
        Wallet.Coins.Take(0);
        base.Dispose();
    }

    // ---- the server

    private Reply Over(Action call)
    {
        _server.Delay = _random.NextDouble() * 3;
        // On a bad line a quarter of the requests are lost before the server acts. Of the rest, a
        // third lose their reply after it has acted, which is another quarter of the total. Half
        // succeed normally.
        if (!_lineIsGood && _random.Next(4) == 0)
            return Reply.Lost;
        call();
        return !_lineIsGood && _random.Next(3) == 0 ? Reply.Lost : "{}";
    }

    private void Charge(LogEventRequest_BuyGift request)
    {
        if (!_ids.Add((string)request.JSONData["purchaseId"]!))
            return;
        _charged[request.GiftKey!] = _charged.GetValueOrDefault(request.GiftKey!) + 1;
        Change(-30, settled: false);
    }

    private void Grant(string name)
    {
        if (_ids.Add(name))
            Change(5, settled: false);
    }

    private void Change(int amount, bool settled)
    {
        _balance += amount;
        // The push runs later, so it needs the balance as it is now. From 1000, a charge of 30 and
        // a grant of 5 must report 970 and then 975, not 975 twice.
        var balance = _balance;
        Push(() =>
            _server.Push<ScriptMessage_WalletUpdate>(
                new
                {
                    currency = 1,
                    balance,
                    amount,
                    settled,
                }
            )
        );
    }

    // Pushes arrive in order, each with a small delay.
    private void Push(Action deliver)
    {
        // While the socket is closed the message is dropped, so the wallet has to catch up in
        // another way.
        if (_socketIsOpen)
            _socket.Enqueue((App.Clock.RawTime + _random.NextDouble() * 2, deliver));
    }

    private void Step()
    {
        foreach (var (_, question) in _server.SocketCalls)
        {
            // The reply repeats the caller's moves number next to the balance at the time of the
            // question, although it may arrive after newer changes.
            var (moves, balance) = (RLObject.FromJson(question)!.GetInt("moves"), _balance);
            Push(() => _server.Push<ScriptMessage_WalletBalances>(new { moves, balances = new { Coins = balance } }));
        }
        _server.SocketCalls.Clear();
        // Only the head of the queue is examined. If the first message is due at 1.8 and the
        // second at 0.5, the second waits until 1.8, which keeps the order.
        while (_socket.TryPeek(out var next) && next.Due <= App.Clock.RawTime)
            _socket.Dequeue().Deliver();
        Host.Step();
    }

    private void StepFor(double seconds)
    {
        for (var end = App.Clock.RawTime + seconds; App.Clock.RawTime < end; )
            Step();
    }

    // ---- the player

    private async void Buy(string gift)
    {
        // Null means the payment failed, and the player tries again with the same gift key after
        // up to 5 seconds. Four failures end the attempt. The delay uses the app's timers, so it
        // passes in simulated time.
        for (var tries = 0; tries < 4; tries++)
        {
            if (await _payments.Pay(new LogEventRequest_BuyGift().Set_giftKey(gift), gift, Wallet.Coins, 30) != null)
                return;
            await Task.Delay(TimeSpan.FromSeconds(_random.NextDouble() * 5), App.Timers);
        }
    }

    private async void Claim(string goal)
    {
        if (await _payments.Claim(new LogEventRequest_CollectAchievement().Set_name(goal)) == null)
            return;
        // Some screens credit an award at once, others later.
        await Task.Delay(TimeSpan.FromSeconds(_random.NextDouble() * 6), App.Timers);
        // This must equal the 5 coins added by Grant. The server's push may have arrived before or
        // after this credit.
        Wallet.Coins.Credit(5);
    }

    /// <summary>The XP of a round is credited at once. Its score may arrive much later or be refused.</summary>
    private void Play()
    {
        Wallet.Coins.Credit(10);
        // In one case out of four the server never adds the 10 coins, and the wallet must give up
        // its early credit.
        if (_random.Next(4) > 0)
            App.Timers.After(_random.NextDouble() * 8, () => Change(10, settled: false));
    }

    private void SignIn()
    {
        // Captured before the delay of up to 2 seconds, so the sign-in can deliver a balance that
        // is already out of date.
        var balance = _balance;
        App.Timers.After(
            _random.NextDouble() * 2,
            () =>
                _signals.Fire(
                    new PlayerCurrencyUpdateSignal(new Dictionary<Wallet.CurrencyType, int> { [Wallet.CurrencyType.Coins] = balance })
                )
        );
    }

    /// <summary>
    /// Messages still in the queue are lost with it. The early return keeps a closed socket from
    /// scheduling a second reopening.
    /// </summary>
    private void BreakSocket()
    {
        if (!_socketIsOpen)
            return;
        (_socketIsOpen, _socket) = (false, []);
        App.Timers.After(_random.NextDouble() * 10, OpenSocket);
    }

    private void OpenSocket()
    {
        _socketIsOpen = true;
        _server.ComeBack();
    }

    [Fact]
    public void In_any_order_of_events_the_balance_ends_at_the_servers_value()
    {
        var orders = int.Parse(Environment.GetEnvironmentVariable("VELMORA_PAYMENTS") ?? "300", CultureInfo.InvariantCulture);
        // The starting seed differs between test runs. A failed balance check prints its seed,
        // which identifies the order of events.
        var first = Random.Shared.Next();
        for (var seed = first; seed < first + orders; seed++)
        {
            (_random, _balance, _socket, _socketIsOpen, _lineIsGood) = (new(seed), Start, [], true, false);
            _ids.Clear();
            _charged.Clear();
            Wallet.Coins.Take(Start);
            for (var i = 0; i < 12; i++)
            {
                // Out of 11 equal draws, 3 buy, 3 claim, 2 play, and a settled change, a sign-in
                // and a broken socket get 1 each.
                switch (_random.Next(11))
                {
                    case < 3:
                        Buy($"gift {seed} {i}");
                        break;
                    case < 6:
                        Claim($"goal {seed} {i}");
                        break;
                    case 6:
                        Change(7, settled: true);
                        break;
                    case 7:
                        SignIn();
                        break;
                    case 8 or 9:
                        Play();
                        break;
                    default:
                        BreakSocket();
                        break;
                }
                StepFor(_random.NextDouble() * 3);
            }
            // From here no request or reply is lost. The 140 seconds leave time for open retries,
            // late credits and the socket's return.
            _lineIsGood = true;
            StepFor(140);
            // The key is part of both tuples so that a failure names the gift. Gifts that were
            // never charged are not in the dictionary.
            Assert.All(_charged, gift => Assert.Equal((gift.Key, 1), (gift.Key, gift.Value)));
            Assert.True(_balance == Wallet.Coins.Value, $"seed {seed}: {Wallet.Coins.Value} instead of {_balance}");
        }
    }
}
