using System.Reflection;

namespace Velmora;

/// <summary>Names everything that lives as long as the main scene: screens, widget pools and the services between them.</summary>
public static class MainInstaller
{
    private const string Panels = "Injected/Panels/", Widgets = "Injected/Widgets/";

    private static readonly MethodInfo BindScreen = typeof(Bindings).GetMethod(nameof(Bindings.FromTemplate))!;
    private static readonly MethodInfo BindFactory = typeof(Bindings).GetMethod(nameof(Bindings.Factory))!;

    public static void InstallBindings(Bindings main, MainCanvases canvases) =>
        InstallBindings(main, canvases, typeof(MainInstaller).Assembly);

    internal static void InstallBindings(Bindings main, MainCanvases canvases, Assembly screens)
    {
        main.Instance(canvases);
        Templates.RegisterAll(screens);
        var mainPoolRoot = new Node("mainPoolRoot", canvases.PanelCanvas) { On = false };
        foreach (var type in screens.GetTypes())
        {
            if (type.GetCustomAttribute<ScreenAttribute>() is { } screen)
            {
                var template = $"{Panels}{screen.Folder}/{type.Name}";
                if (!Templates.Has(template)) Templates.Register(template, () => NotThereYet.Build(type));
                BindScreen.MakeGenericMethod(type).Invoke(main, [template, screen.OnlyFor]);
            }
            if (type.GetCustomAttribute<WidgetPoolAttribute>() is { } pool)
            {
                BindFactory
                    .MakeGenericMethod(type)
                    .Invoke(main, [Widgets + pool.Template, pool.Ahead, pool.NoIdleParent ? null : mainPoolRoot]);
            }
        }
        main.Single<Instantiator>();
        foreach (var currency in Wallet.Shown) main.Instance<ICurrency>(currency, currency.Index);
        main.Single<AdManager>();
        main.Single<DisplayManager>();
        main.Single<ISoundManager, SoundManager>();
        main.Component<AddressableAssetPool>();
        main.Single<CurrencyGateWidget>();
        main.Factory<AlertPopup.Factory>(Panels + "Popups/AlertPopup");
        main.Factory<QueryAlertPopup.Factory>(Panels + "Popups/QueryAlertPopup");
        main.Factory<GenericConfirmationPopup.Factory>(Panels + "Popups/GenericConfirmationPopup");
        main.Signal<RewardsGrantedSignal>();
        main.Signal<AnimateCurrencySignal>();
        main.Signal<CurrencyToolTipSignal>();
    }
}
