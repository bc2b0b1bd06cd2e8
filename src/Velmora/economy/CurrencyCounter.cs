/*
 * Keeps a displayed number equal to a wallet balance and plays the awards that fly into it. While
 * the counter is visible Follow passes balance changes on; OnShow reads the balance afresh,
 * because a hidden counter is not subscribed. An AnimateCurrencySignal starts AnimateCredit, which
 * holds the award in _due until a timer lands it, and Complete lands those still waiting when a
 * panel closes during the animation. AutoCurrencyLabel is a plain variant for replay tokens,
 * without animation.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// The balance of one currency. Awards are credited to the wallet when they fly in; spending lowers the number at once.
/// </summary>
public class CurrencyCounter : AnimatedCounter
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private readonly List<AnimateCurrencySignal> _due = [];
    private Wallet.Currency _currency = null!;
    private CurrencyToolTipPopup? _toolTip;

    public Wallet.CurrencyType currencyType { get; set; }
    public bool includeSprite { get; set; } = true;
    public ClickReaction? ToolTipButton { get; set; }
    public string CreditSound { get; set; } = "credit";
    public Wallet.CurrencyType WidgetCurrency => currencyType;

    protected override void OnCreate()
    {
        base.OnCreate();
        // currencyType must be set by now, since the balance is looked up once; On sets it right
        // after adding the counter.
        _currency = Wallet.GetCurrency(currencyType)!;
        if (ToolTipButton != null)
            ToolTipButton.Clicked += ShowToolTip;
        // Without an animation root the counter follows the balance and answers its button, but
        // ignores awards and tooltip signals.
        if (AnimationRoot == null)
            return;
        _signalBus
            .Subscribe<AnimateCurrencySignal>(signal =>
            {
                // Spending needs no animation here: the number follows the balance.
                if (signal.CurrencyType == currencyType && signal.Amount >= 0 && Node.OnInTree)
                    AnimateCredit(signal, CheckLevelUp);
            })
            .In(UntilDestroyed);
        _signalBus
            .Subscribe<CurrencyToolTipSignal>(signal =>
            {
                // OpenToolTip opens nothing while the node is out of the tree, so this check also
                // keeps a missing popup from the callback.
                if (signal.CurrencyType != currencyType || !Node.OnInTree)
                    return;
                ShowToolTip();
                signal.callback?.Invoke(_toolTip!);
            })
            .In(UntilDestroyed);
        _signalBus
            .Subscribe<PanelClosedSignal>(_ =>
            {
                if (Animating)
                    Complete();
            })
            .In(UntilDestroyed);
    }

    protected override void OnShow()
    {
        SetCountTextImmediate(_currency.Value);
        _currency.OnValueChanged += Follow;
    }

    protected override void OnHide()
    {
        _currency.OnValueChanged -= Follow;
        base.OnHide();
        // The player may have closed the tooltip already.
        if (_toolTip is { ActiveAndEnabled: true })
            _toolTip.Close();
        _toolTip = null;
    }

    protected override void UpdateCounter(int value)
    {
        if (includeSprite)
            CounterText.Text = $"{value:N0} {_currency.TextSprite}";
        else
            CounterText.Tally(value);
    }

    /// <summary>Shows a balance in the header of a page.</summary>
    public static T On<T>(Node node, Wallet.CurrencyType type, string sprite)
        where T : CurrencyCounter, new()
    {
        var chip = CurrencyChip.On(node, sprite, type == Wallet.CurrencyType.Xp);
        var counter = node.Add<T>();
        counter.currencyType = type;
        counter.includeSprite = false;
        counter.CounterText = chip.Amount;
        counter.ParticleGraphic = sprite;
        return counter;
    }

    // The number always ends at the balance. During an animation it counts up to it.
    private void Follow(int balance)
    {
        // The difference is passed, not the balance: if the count is heading for 120 and the
        // balance becomes 150, 30 more is counted.
        if (Animating)
            StartCount(balance - EndValue, CountTime);
        else
            SetCountTextImmediate(balance);
    }

    private void AnimateCredit(AnimateCurrencySignal award, Action completed)
    {
        _soundManager?.PlayOneShot(CreditSound);
        if (award.ApplyCredit)
        {
            _due.Add(award);
            App.Timers.After(
                CountDelay,
                () =>
                {
                    // Remove succeeds once per entry, so either this timer or Complete lands the
                    // award, not both.
                    if (_due.Remove(award))
                        award.Land();
                }
            );
        }
        // counts is false because the number moves through Follow, when the landed credit changes
        // the balance.
        Animate(award.Amount, award.Origin?.WorldPosition ?? Vector2.Zero, completed, counts: false);
    }

    protected override void OnLanded() => _soundManager?.PlayOneShot("currencyLand");

    /// <summary>Ends the animation and credits the awards that are still flying, because their screen closes.</summary>
    public override void Complete()
    {
        base.Complete();
        foreach (var award in _due)
        {
            if (award.Land())
                Log.Info($"applying credit {award.CurrencyType} - {award.Amount}");
        }

        _due.Clear();
        // Landing may have started a new count through Follow; this leaves the final balance on
        // display.
        SetCountTextImmediate(_currency.Value);
    }

    /// <summary>
    /// Passed to Animate as the completion of an award, so the popup waits for the animation. If
    /// the current panel is no AppPanel, nothing opens.
    /// </summary>
    private void CheckLevelUp()
    {
        if (currencyType == Wallet.CurrencyType.Xp && _localUser.newIQ)
            (_displayManager.CurrentPanel as AppPanel)?.Celebrate<LevelUpPopup>();
    }

    public virtual void ShowToolTip() => OpenToolTip(CounterText.Node);

    protected void OpenToolTip(Node location)
    {
        if (!Node.OnInTree)
            return;
        _toolTip = _displayManager.OpenPopup<CurrencyToolTipPopup>();
        _toolTip.ResetFor(currencyType, location);
    }
}

/// <summary>Shows the number of replay tokens in the label of its node.</summary>
public sealed class AutoCurrencyLabel : Component
{
    protected override void OnCreate()
    {
        if (Node.Get<Label>() is null)
            return;
        Show(Wallet.Replays.Value);
        Wallet.Replays.OnValueChanged += Show;
    }

    /// <summary>
    /// Wallet.Replays is static and outlives the node, so a subscription left behind would go on
    /// calling Show for a destroyed label.
    /// </summary>
    protected override void OnDestroy() => Wallet.Replays.OnValueChanged -= Show;

    private void Show(int value) => Node.Get<Label>()!.Text = $"{value}";
}
