/*
 * Draws a chest with a light behind it, its title and its amount. On builds the parts to fit the
 * given node, and setting Reward afterwards fills them.
 */
namespace Velmora;

/// <summary>A chest with its name and content.</summary>
public sealed class LeaguesRewardWidget : Component
{
    private LeaguesChestWidget _chestWidget = null!;
    private Label _titleLabel = null!,
        _rewardLabel = null!;
    private Leagues.RewardTier? _reward;

    public Leagues.RewardTier? Reward
    {
        get => _reward;
        set
        {
            _reward = value;
            // Null is stored, but the chest and texts keep their previous content.
            if (value == null)
                return;
            _chestWidget.rewardTier = value;
            _titleLabel.Text = LeaguesChestWidget.TitleOf(value);
            // Amount groups the digits by the current culture and prefers coins to gems, so the
            // two are never shown together.
            _rewardLabel.Text = Amount(value);
        }
    }

    /// <summary>The amount with the currency's icon, as in "+120".</summary>
    public static string Amount(Leagues.RewardTier tier) =>
        tier.coinReward >= 1 ? $"+{tier.coinReward:N0}{Wallet.Coins.TextSprite}" : $"+{tier.gemReward:N0}{Wallet.Gems.TextSprite}";

    public static LeaguesRewardWidget On(Node node)
    {
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        var widget = node.Add<LeaguesRewardWidget>();
        // The 150 units below the chest hold both texts, which end at chest + 146. A node of 570
        // by 400 gets a chest of 250, placed at x 160.
        var chest = height - 150;
        // Added before the chest so that it lies behind it. Its centre is at -0.3 + 0.8 = 0.5 of
        // the chest's size, which is the chest's own centre.
        node.Put("Light", width / 2 - chest * 0.8f, chest * -0.3f, chest * 1.6f, chest * 1.6f).Add<Lamp>().Strength = 0.25f;
        widget._chestWidget = LeaguesChestWidget.On(node.Put("Chest", (width - chest) / 2, 0, chest, chest));
        widget._titleLabel = node.Text("", TextStyle.Title.At(52), 0, chest + 8, width, 62, Align.Middle).Shrink(30);
        widget._rewardLabel = node.Text("", TextStyle.BigNumber.At(60), 0, chest + 74, width, 72, Align.Middle).Tone(Look.Gold);
        // The amount contains a currency's TextSprite, which has to be rendered as an icon and not
        // as plain text.
        widget._rewardLabel.Rich = true;
        return widget;
    }
}
