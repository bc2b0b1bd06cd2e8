/*
 * Shows a prize as a row of icon and amount pairs. On builds the three pairs inside an aligned Row
 * and must run first, because the Reward setter writes straight into them. Setting Reward hides
 * each pair whose amount is not above zero, so null hides all three.
 */
namespace Velmora;

/// <summary>The amounts of a prize, in at most two currencies.</summary>
public sealed class TournamentRewardWidget : Component
{
    private (Node Sign, Label Amount) _coinReward,
        _gemReward,
        _xpReward;

    public ITournamentReward? Reward
    {
        set
        {
            var (coins, gems, xp) = value == null ? default : (value.coinReward, value.gemReward, value.xpReward);
            Show(_coinReward, coins);
            Show(_gemReward, gems);
            // XP gives way only when coins and gems are both present: 50 coins, 5 gems and 20 XP
            // show no XP, while 50 coins and 20 XP show both.
            Show(_xpReward, coins > 0 && gems > 0 ? 0 : xp);
        }
    }

    private static void Show((Node Sign, Label Amount) group, int amount)
    {
        group.Sign.On = group.Amount.Node.On = amount > 0;
        group.Amount.Text = $"{amount:N0}";
    }

    /// <param name="size">Font size of the numbers.</param>
    public static TournamentRewardWidget On(Node node, float size, Rgba ink, Corner align = Corner.Right)
    {
        var widget = node.Add<TournamentRewardWidget>();
        var row = node.Add<Row>();
        (row.Align, row.Spacing) = (align, size * 0.28f);
        widget._coinReward = Group("icons/coin-1");
        widget._gemReward = Group("icons/gem-1");
        widget._xpReward = Group("icons/xp-1");
        return widget;

        (Node, Label) Group(string sign)
        {
            var picture = node.Sprite(sign, 0, 0, size * 1.35f, size * 1.35f).Node;
            var amount = new Node("Amount", node).Write("", TextStyle.Number.At(size), Align.Middle).Tone(ink);
            amount.Wrap = false;
            return (picture, amount);
        }
    }
}
