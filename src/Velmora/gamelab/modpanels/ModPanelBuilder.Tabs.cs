namespace Velmora;

/// <summary>Ready-made tabs.</summary>
public abstract partial class ModPanelBuilder<TConfig, TInterface>
{
    /// <summary>For pickers: writes what was picked and tells the panel. Nothing picked changes nothing.</summary>
    protected Action<T?> Change<T>(Action<T> write) where T : class => picked =>
    {
        if (picked == null || _disposed) return;
        write(picked);
        _onConfigUpdated?.Invoke();
    };

    protected async Task BuildGradientTab(
        ModPanelTabBuilder tabBuilder, string title, int tabIndex, Action<Gradient> gradientSelectionCallback)
    {
        var gradients = await tabBuilder.AddTab<GradientAssetList>(title, tabIndex, ModWidgetKeys.GRADIENT_LIST);
        gradients?.Init(Change(gradientSelectionCallback));
    }
}
