namespace Velmora;

public enum FeatureUnlock { None, Multiplayer, GameLab, Chat, Tournaments, Leagues, Rewards }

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

    /// <summary>Adds the other's amounts to this one.</summary>
    public void CombineRewards(RewardConfig? other)
    {
        if (other == null) return;
        coins += other.coins;
        gems += other.gems;
        xp += other.xp;
        replays += other.replays;
    }
}
