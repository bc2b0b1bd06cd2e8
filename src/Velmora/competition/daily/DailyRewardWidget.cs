/*
 * Draws one day of the reward calendar in one of two forms. On builds an ordinary day with a
 * single reward display and an extra reward, while OnLast builds a wide day with a row of
 * displays. Init stores the entry and redraws the tile from it, and can be called again after a
 * claim. A null _rewardDisplayWidget marks the wide form throughout.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A day of the reward calendar: its reward, and whether it can be claimed, was claimed or is still to come.</summary>
public sealed class DailyRewardWidget : Component
{
    // The reward display is drawn for popups, so it is scaled down here.
    private const float RewardScale = 0.58f,
        RewardHeight = 260,
        OpenScale = 1.08f;

    /// <summary>
    /// This list and the next run in parallel: the plus at an index stands to the left of the
    /// reward at that index. Both stay empty on ordinary days.
    /// </summary>
    private readonly List<RewardDisplayWidget> _day7RewardWidgets = [];
    private readonly List<Label> _day7RewardPlus = [];
    private RewardDisplayWidget? _rewardDisplayWidget;
    private Box _background = null!;
    private OpacityGroup _rewardGroup = null!;
    private Node _lockedOverlay = null!,
        _claimedOverlay = null!,
        _claimAnimatingOverlay = null!;
    private DailyVIPRewardWidget? _vipWidget;
    private Label _dayTitle = null!;

    public LoginRewardManager.LoginRewardEntry? RewardEntry { get; private set; }

    public void Init(LoginRewardManager.LoginRewardEntry entry)
    {
        RewardEntry = entry;
        UpdateUI();
    }

    /// <summary>
    /// Moves the tile to the end of its siblings, so it is drawn over its neighbours when it grows.
    /// </summary>
    public void ComeToFront() => Node.Index = Node.Parent!.Children.Count - 1;

    public void ToggleUIDuringClaimAnimation(bool menuIsAnimating) => _claimAnimatingOverlay.On = menuIsAnimating;

    protected override void OnHide()
    {
        // The pulse of an open day loops without end, so it is stopped here and the size put back.
        Tweens.Kill(Node);
        Node.Scale = new(1);
        _claimAnimatingOverlay.On = false;
    }

    private void UpdateUI()
    {
        if (RewardEntry is not { } day)
            return;
        // Open is checked before claimed in the choices below. A day that is neither gets the
        // third look.
        var (open, claimed) = (day.canClaim, day.state == LoginRewardManager.LoginRewardEntryState.claimed);
        _dayTitle.Text = VelmoraPrefs.ToTitleCase(day.id).Replace('_', ' ');
        _dayTitle.Tone(
            open ? Look.Ink
            : claimed ? Look.Mist
            : Look.Cream
        );
        if (_rewardDisplayWidget == null)
            UpdateDay7Rewards(day);
        else
            Show(_rewardDisplayWidget, day.reward, open);
        var ground = new BoxStyle
        {
            Fill =
                open ? Look.Cream
                : claimed ? Look.Night7
                : Look.OwnRow,
            Corner = 28,
        };
        _background.Style = open ? Styles.Selected(ground) : ground;
        _rewardGroup.Alpha = claimed ? 0.6f : 1;
        _lockedOverlay.On = day.state == LoginRewardManager.LoginRewardEntryState.future;
        _claimedOverlay.On = claimed;
        // A claimed day passes null, so its extra reward is no longer shown.
        _vipWidget?.Show(claimed ? null : day.vipReward, open);
        // Init can run while the tile is pulsing or shrunk. The old tween must end before the size
        // is reset, or it would go on changing it.
        Tweens.Kill(Node);
        Node.Scale = new(1);
        // The wide day grows less: 586 × 1.03 is about 604, while an ordinary tile goes from 184
        // to about 199.
        if (open)
            Node.ScaleTo(_rewardDisplayWidget == null ? 1.03f : OpenScale, 1).Ease(Ease.InOutSine).Loops(-1, Loop.BackAndForth);
    }

    private static void Show(RewardDisplayWidget display, RewardConfig? reward, bool open)
    {
        display.reward = reward;
        display.RewardDescriptionText.Tone(open ? Look.Ink : Look.Cream);
    }

    /// <summary>
    /// Splits the reward into single parts and spreads them evenly over the tile. Parts beyond the
    /// number of displays are logged and left out.
    /// </summary>
    private void UpdateDay7Rewards(LoginRewardManager.LoginRewardEntry day)
    {
        var parts = Parts(day.reward ?? new()).ToList();
        if (parts.Count > _day7RewardWidgets.Count)
        {
            Log.Error(
                $"Too Many Rewards on Day 7. Max Count is {_day7RewardWidgets.Count}. We are currently at {_day7RewardWidgets.Count}"
            );
        }

        var shown = Math.Min(parts.Count, _day7RewardWidgets.Count);
        // With no parts the width is divided by 1 rather than 0.
        var each = Node.Box.Size.X / Math.Max(1, shown);
        for (var i = 0; i < _day7RewardWidgets.Count; i++)
        {
            var place = _day7RewardWidgets[i].Node.Parent!;
            place.On = i < shown;
            // A plus stands between two rewards, so the first one is never shown.
            _day7RewardPlus[i].Node.On = i > 0 && i < shown;
            if (i >= shown)
                continue;
            // Places count from the centre of the tile. With two parts on a width of 586, each
            // gets 293, and they sit at -146.5 and 146.5. The plus starts at 293 - 23 = 270 and is
            // 46 wide, so its middle is on the border between them.
            place.Box.Place = new(each * (i + 0.5f) - Node.Box.Size.X / 2, place.Box.Place.Y);
            _day7RewardPlus[i].Tone(day.canClaim ? Look.Ink : Look.Mist).Node.At(each * i - 23, 76, 46, 60);
            Show(_day7RewardWidgets[i], parts[i], day.canClaim);
        }
    }

    /// <summary>
    /// Yields one config for each kind of reward that is present, in the order they appear on the
    /// tile. There are seven kinds but only four displays on the wide day.
    /// </summary>
    private static IEnumerable<RewardConfig> Parts(RewardConfig reward)
    {
        if (reward.coins > 0)
            yield return new() { coins = reward.coins };
        if (reward.gems > 0)
            yield return new() { gems = reward.gems };
        if (reward.replays > 0)
            yield return new() { replays = reward.replays };
        if (reward.xp > 0)
            yield return new() { xp = reward.xp };
        if (!string.IsNullOrEmpty(reward.decoration))
            yield return new() { decoration = reward.decoration };
        if (!string.IsNullOrEmpty(reward.minigame))
            yield return new() { minigame = reward.minigame };
        if (reward.feature != FeatureUnlock.None)
            yield return new() { feature = reward.feature };
    }

    // ---- template

    public static DailyRewardWidget On(Node node)
    {
        // Begin has to come first, because it creates the reward group that the displays are put
        // into. End comes last, so its overlays lie above them.
        var tile = Begin(node);
        tile._rewardDisplayWidget = Display(tile._rewardGroup.Node);
        tile._vipWidget = DailyVIPRewardWidget.On(node.Put("Extra", 122, 162, 76, 38));
        return End(tile, node);
    }

    /// <summary>Builds the last day, which is wider and can hold several rewards.</summary>
    public static DailyRewardWidget OnLast(Node node)
    {
        var tile = Begin(node);
        for (var i = 0; i < 4; i++)
        {
            tile._day7RewardWidgets.Add(Display(tile._rewardGroup.Node));
            tile._day7RewardPlus.Add(tile._rewardGroup.Node.Text("+", TextStyle.BigNumber, 0, 76, 46, 60, Align.Middle));
        }
        return End(tile, node);
    }

    /// <summary>
    /// The node must have its size already, since the title here and the tick in End are placed by
    /// its width.
    /// </summary>
    private static DailyRewardWidget Begin(Node node)
    {
        var tile = node.Add<DailyRewardWidget>();
        tile._background = node.AddBox(new BoxStyle { Corner = 28 });
        tile._dayTitle = node.Text("", TextStyle.Name, 0, 10, node.Box.Size.X, 36, Align.Middle);
        tile._rewardGroup = node.Fill("Reward").Add<OpacityGroup>();
        return tile;
    }

    private static DailyRewardWidget End(DailyRewardWidget tile, Node node)
    {
        tile._lockedOverlay = node.Sprite("icons/lock", 8, 4, 46, 46).Node;
        tile._claimedOverlay = node.Put("Claimed", node.Box.Size.X / 2 - 32, 70, 64, 64);
        tile._claimedOverlay.AddBox(new BoxStyle { Fill = Look.Mint, Corner = 32 });
        tile._claimedOverlay.Sign(MaterialIconKind.CheckBold, Look.Ink, 12, 12, 40);
        // The cover is added last, so it also dims the lock and the tick.
        tile._claimAnimatingOverlay = node.Fill("Cover");
        tile._claimAnimatingOverlay.AddBox(new BoxStyle { Fill = Look.Night7.WithAlpha(0.7f), Corner = 28 });
        tile._claimAnimatingOverlay.On = false;
        return tile;
    }

    private static RewardDisplayWidget Display(Node group)
    {
        // The display sits in a scaled parent of its own, and UpdateDay7Rewards moves and hides
        // that parent. At 0.58 it takes up about 174 by 151.
        var place = new Node("Place", group);
        place.Box.Size = new(300, RewardHeight);
        place.Box.Place = new(0, -18);
        place.Scale = new(RewardScale);
        return RewardDisplayWidget.On(place.Put("Display", 0, 0, 300, RewardHeight));
    }
}
