namespace Velmora;

/// <summary>
/// Rewards that the server has granted but the player has not seen yet. They fly to the balances one by one. If the player leaves
/// earlier, the rest is credited at once.
/// </summary>
internal sealed class DuelRewards(SignalBus signals)
{
    private const float FlightTime = 1;

    private static readonly Wallet.CurrencyType[] Order =
    [
        Wallet.CurrencyType.Xp,
        Wallet.CurrencyType.Coins,
        Wallet.CurrencyType.Gems,
        Wallet.CurrencyType.ReplayToken,
    ];

    private readonly int[] _promised = new int[Order.Length];

    private static int[] Amounts(RewardConfig reward) => [reward.xp, reward.coins, reward.gems, reward.replays];

    public void Promise(RewardConfig reward)
    {
        var amounts = Amounts(reward);
        for (var i = 0; i < Order.Length; i++)
            _promised[i] += Math.Max(amounts[i], 0);
    }

    /// <summary>Animates a granted reward.</summary>
    /// <param name="from">Where the animation starts.</param>
    public async Task Give(RewardConfig reward, Node from, Latest.Token pass)
    {
        var amounts = Amounts(reward);
        for (var i = 0; i < Order.Length; i++)
        {
            // Part of the reward may have been credited meanwhile.
            var amount = Math.Min(amounts[i], _promised[i]);
            if (pass.Stale || amount <= 0)
                continue;
            _promised[i] -= amount;
            signals.Fire(new AnimateCurrencySignal(Order[i], amount, from, true));
            Log.Info($"{Order[i]} reward processed- {amount}");
            await Task.Delay(TimeSpan.FromSeconds(FlightTime), App.Timers);
        }
    }

    public void LandRest()
    {
        for (var i = 0; i < Order.Length; i++)
        {
            if (_promised[i] == 0)
                continue;
            Log.Info($"crediting {Order[i]} - {_promised[i]}");
            Wallet.GetCurrency(Order[i])!.Credit(_promised[i]);
            _promised[i] = 0;
        }
    }
}
