namespace Velmora;

public interface ITournamentReward
{
    /// <summary>The room where it was earned; empty for a prize that is only displayed.</summary>
    string tournamentId { get; }
    int xpReward { get; }
    int coinReward { get; }
    int gemReward { get; }
    int tokenReward { get; }
    int rank { get; }
}

public sealed class TournamentReward(string tournamentId, int rank, RewardConfig reward) : ITournamentReward
{
    public string tournamentId { get; } = tournamentId;
    public int rank { get; } = rank;
    public int xpReward => reward.xp;
    public int coinReward => reward.coins;
    public int gemReward => reward.gems;
    public int tokenReward => reward.replays;

    /// <summary>A prize for display only.</summary>
    public static TournamentReward? Of(TournamentRewardTier? tier) => tier == null ? null : new("", tier.minRank, tier.reward);

    /// <summary>The two most valuable amounts, with the icons of their currencies.</summary>
    public override string ToString()
    {
        var amounts = new[] { (Wallet.Replays, tokenReward), (Wallet.Gems, gemReward), (Wallet.Coins, coinReward), (Wallet.Xp, xpReward) };
        var finest = amounts.Where(amount => amount.Item2 > 0).Take(2);
        return string.Join(' ', finest.Select(amount => $"{amount.Item1.TextSprite} {amount.Item2}"));
    }
}
