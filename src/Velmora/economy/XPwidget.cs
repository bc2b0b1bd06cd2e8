/*
 * Draws the local user's XP as progress within the current level, with optional labels for level,
 * progress, remaining XP and bonus. UpdateCounter sets everything at once, while AnimateCounter
 * moves the bar over time and plays an extra pass at a new level. Both first call ComputeIQ,
 * because the level bounds, the bar's share and the labels all depend on the user's iq.
 */
namespace Velmora;

/// <summary>The signed-in player's XP as a bar that fills from level to level.</summary>
public sealed class XPwidget : CurrencyCounter
{
    [Inject]
    private readonly IIQXPManager _iqxpManager = null!;

    [Inject]
    private readonly XPManager _xpManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    /// <summary>
    /// The level at the end of the last animation. AnimateCounter compares it with the current one
    /// to detect a new level.
    /// </summary>
    private int _prevIQ;

    public Slider _xpBar { get; set; } = null!;
    public Label? _levelLabel { get; set; }
    public Label? _xpProgressLabel { get; set; }
    public Label? _xpCommentLabel { get; set; }
    public Node? _bonusDisplay { get; set; }
    public Label? _bonusLabel { get; set; }

    public XPwidget() => currencyType = Wallet.CurrencyType.Xp;

    /// <summary>
    /// The XP at which the current level starts, and the XP needed to get through it.
    /// </summary>
    private (int Base, int Span) Level => (_iqxpManager.XPTotalForIq(_localUser.iq), _iqxpManager.XPDeltaForIq(_localUser.iq));

    protected override void OnCreate()
    {
        base.OnCreate();
        _prevIQ = _localUser.iq;
    }

    // Show the player's XP. The value is ignored and only tells that something has changed.
    protected override void UpdateCounter(int value)
    {
        _localUser.ComputeIQ(0);
        _xpBar.SetSilently(Share(_localUser.xp));
        ShowNumbers();
    }

    private void ShowNumbers()
    {
        var (start, span) = Level;
        var (xp, isLast) = (_localUser.xp, _iqxpManager.IsLast(_localUser.iq));
        if (_levelLabel != null)
            _levelLabel.Text = $"{_localUser.iq:N0}";
        if (_xpProgressLabel != null)
            _xpProgressLabel.Text = isLast ? $"{xp:N0}" : $"{xp - start:N0}/{span:N0}";
        // If a level starts at 100 and spans 50, a player with 120 XP sees 20/50 and needs 30
        // more.
        if (_xpCommentLabel != null)
            _xpCommentLabel.Text = isLast ? "" : $"Get {start + span - xp:N0} more XP to reach Skill Rank {_localUser.iq + 1}";
        if (_bonusDisplay == null)
            return;
        var bonus = _xpManager.currentMultiplier - 1;
        _bonusDisplay.On = bonus > 0;
        if (_bonusLabel != null)
            _bonusLabel.Text = $"+{bonus * 100:0}%";
    }

    /// <summary>
    /// The filled part of the bar, from 0 to 1: 120 XP in a level from 100 to 150 gives 0.4. The
    /// last level is always full, and a level without a span is empty.
    /// </summary>
    private float Share(int xp)
    {
        if (_iqxpManager.IsLast(_localUser.iq))
            return 1;
        var (start, span) = Level;
        return span > 0 ? Math.Clamp((float)(xp - start) / span, 0, 1) : 0;
    }

    // At a new level the bar fills up and starts again from empty.
    protected override IEnumerator<Wait> AnimateCounter(int delta, float duration)
    {
        _localUser.ComputeIQ(0);
        var target = CurrentValue + delta;
        EndValue += delta;
        var levelUp = _prevIQ < _localUser.iq;
        if (levelUp)
        {
            // Two passes share the given time, so each gets half.
            duration /= 2;
            for (float t = 0, from = _xpBar.Value; t < duration; t += App.Clock.Delta)
            {
                _xpBar.SetSilently(from + t / duration * (1 - from));
                yield return Wait.Frame;
            }
            _xpBar.SetSilently(0);
        }
        ShowNumbers();
        // The target is measured against the new level, as the iq was recomputed at the start.
        for (float t = 0, from = _xpBar.Value, to = Share(target); t < duration; t += App.Clock.Delta)
        {
            _xpBar.SetSilently(from + t / duration * (to - from));
            yield return Wait.Frame;
        }
        CounterValue = EndValue;
        _prevIQ = _localUser.iq;
    }

    public override void ShowToolTip() => OpenToolTip(_xpBar.Node);
}
