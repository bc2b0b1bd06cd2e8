/*
 * Opens a currency's tooltip by firing a signal whose callback hands back the popup. The popup is
 * remembered so that it can be closed before another opens or when the bar is hidden.
 */
namespace Velmora;

/// <summary>The signed-in player beside the balances, which open their tooltips.</summary>
public sealed class WalletTopBar : Component
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    private CurrencyToolTipPopup? _toolTip;

    public Avatar LocalPlayerWidget { get; set; } = null!;

    protected override void OnHide() => CloseTooltip(false);

    public void ShowCurrencyTooltip(Wallet.CurrencyType type)
    {
        CloseTooltip(false);
        _signalBus.Fire(new CurrencyToolTipSignal { CurrencyType = type, callback = popup => _toolTip = popup });
    }

    public void CloseTooltip(bool animated)
    {
        // A popup that is no longer active is just forgotten.
        if (_toolTip is { ActiveAndEnabled: true })
            _toolTip.Close(animated);
        _toolTip = null;
    }
}
