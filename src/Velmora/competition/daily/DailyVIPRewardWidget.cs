/*
 * Shows an extra reward as a tilted tag with an icon and an amount. On creates the parts on a
 * given node, so it must run before Show. Show sets visibility, icon, text and colour each time,
 * so it can be called again.
 */
namespace Velmora;

/// <summary>The tag of a day with an extra reward.</summary>
public sealed class DailyVIPRewardWidget : Component
{
    private SpritePicture rewardIcon = null!;
    private Label rewardText = null!;
    private Box _tag = null!;

    /// <param name="reward">Only its first currency is shown. Without one the tag is hidden.</param>
    public void Show(RewardConfig? reward, bool open)
    {
        // The first match wins: 0 coins, 5 gems and 20 xp give the gem icon and "+5". A null
        // reward fits no property pattern and ends with amount 0.
        var (icon, amount) = reward switch
        {
            { coins: >= 1 } => ("icons/coin-1", reward.coins),
            { gems: >= 1 } => ("icons/gem-1", reward.gems),
            { replays: >= 1 } => ("icons/replay-token-1", reward.replays),
            { xp: >= 1 } => ("icons/xp-1", reward.xp),
            _ => ("", 0),
        };
        Node.On = amount > 0;
        rewardIcon.Key = icon;
        rewardText.Text = $"+{amount:N0}";
        _tag.Style = new BoxStyle
        {
            Fill = open ? Look.Gold : Look.Cream,
            Corner = 14,
            Shadow = Styles.ButtonShadow,
        };
    }

    public static DailyVIPRewardWidget On(Node node)
    {
        var widget = node.Add<DailyVIPRewardWidget>();
        widget._tag = node.AddBox(new BoxStyle { Corner = 14 });
        node.Angle = -5;
        widget.rewardIcon = node.Sprite("", 4, 5, 28, 28);
        widget.rewardText = node.Text("", TextStyle.Number.At(24), 33, 2, 42, 34).Tone(Look.Ink);
        return widget;
    }
}
