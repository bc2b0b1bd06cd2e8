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

/// <summary>The reward of a level, an achievement, a daily login or a duel. The server grants it; this class only describes it.</summary>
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

    /// <summary>The amounts as a text, each with the icon of its currency.</summary>
    [Newtonsoft.Json.JsonIgnore]
    public string Words => string.Join("  ", Amounts.Select(part => $"{part.Currency.TextSprite} +{part.Amount:N0}"));

    /// <summary>Animates the amounts to the balances, where they are credited. Returns false when the reward has no currency.</summary>
    /// <param name="from">Where the animation starts.</param>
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

    /// <summary>Adds the decoration and the game to the player now. The server's own update comes only with the next sign-in.</summary>
    public void KeepItems(ILocalUser player)
    {
        if (!string.IsNullOrEmpty(minigame))
            player.unlockedMinigames += minigame + ",";
        if (!string.IsNullOrEmpty(decoration))
            DecorationsManager.AddToLocalDecorationInventory([decoration]);
    }

    /// <summary>A copy with all currencies multiplied. Decorations and games are left out.</summary>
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

    /// <summary>Adds the other reward to this one.</summary>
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
