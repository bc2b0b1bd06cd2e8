namespace Velmora;

public enum FeatureUnlock
{
    None,
    Multiplayer,
    GameLab,
    Chat,
    Tournaments,
    Leagues,
    Rewards,
}

/// <summary>What a level, an achievement, a login day or a duel gives. The server grants it; this only describes it.</summary>
public sealed class RewardConfig
{
    public int coins;
    public int gems;
    public int xp;
    public int replays;
    public string? decoration;
    public string? minigame;
    public FeatureUnlock feature;

    private IEnumerable<(Wallet.Currency Currency, int Amount)> Amounts =>
        new[] { (Wallet.Coins, coins), (Wallet.Gems, gems), (Wallet.Replays, replays), (Wallet.Xp, xp) }.Where(part => part.Item2 > 0);

    /// <summary>The amounts for a text, each with its currency's picture.</summary>
    [Newtonsoft.Json.JsonIgnore]
    public string Words => string.Join("  ", Amounts.Select(part => $"{part.Currency.TextSprite} +{part.Amount:N0}"));

    /// <summary>Lets the amounts fly to the balances, and land there. False when there is nothing to fly.</summary>
    /// <param name="from">Where they were earned.</param>
    public bool Fly(SignalBus signals, Node from)
    {
        var flies = false;
        foreach (var (currency, amount) in Amounts)
        {
            signals.Fire(new AnimateCurrencySignal(currency.Index, amount, from, true));
            flies = true;
        }
        return flies;
    }

    /// <summary>The player has the decoration and the game at once, not only after the next sign-in.</summary>
    public void KeepItems(ILocalUser player)
    {
        if (!string.IsNullOrEmpty(minigame))
            player.unlockedMinigames += minigame + ",";
        if (!string.IsNullOrEmpty(decoration))
            DecorationsManager.AddToLocalDecorationInventory([decoration]);
    }

    /// <summary>Currencies only, so many times.</summary>
    public RewardConfig Times(int factor) =>
        new()
        {
            coins = coins * factor,
            gems = gems * factor,
            xp = xp * factor,
            replays = replays * factor,
        };

    public void ClearRewards()
    {
        coins = gems = xp = replays = 0;
        decoration = minigame = null;
        feature = FeatureUnlock.None;
    }

    /// <summary>Adds the other's amounts to this one.</summary>
    public void CombineRewards(RewardConfig? other)
    {
        if (other == null)
            return;
        coins += other.coins;
        gems += other.gems;
        xp += other.xp;
        replays += other.replays;
    }
}
