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

    /// <summary>The amounts for a text, each with its currency's picture.</summary>
    [Newtonsoft.Json.JsonIgnore]
    public string Words =>
        string.Join(
            "  ",
            new[] { (Wallet.Coins, coins), (Wallet.Gems, gems), (Wallet.Replays, replays), (Wallet.Xp, xp) }
                .Where(part => part.Item2 > 0)
                .Select(part => $"{part.Item1.TextSprite} +{part.Item2}")
        );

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
