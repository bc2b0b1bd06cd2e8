using System.Reflection;

namespace Velmora;

/// <summary>
/// Finds everything that lives as long as the main scene, by its mark: screens, widget pools and the services between them.
/// </summary>
public static class MainInstaller
{
    private const string Panels = "Injected/Panels/", Widgets = "Injected/Widgets/";

    private static readonly MethodInfo BindScreen = typeof(Bindings).GetMethod(nameof(Bindings.FromTemplate))!;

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
                main.Factory(type, Widgets + pool.Template, pool.Ahead, pool.NoIdleParent ? null : mainPoolRoot);
        }
        AppInstaller.Install(main, inMainScene: true);
        foreach (var currency in Wallet.Shown) main.Instance<ICurrency>(currency, currency.Index);
        main.Component<AddressableAssetPool>();
        main.Factory<AlertPopup.Factory>(Panels + "Popups/AlertPopup");
        main.Factory<QueryAlertPopup.Factory>(Panels + "Popups/QueryAlertPopup");
        main.Factory<GenericConfirmationPopup.Factory>(Panels + "Popups/GenericConfirmationPopup");
    }
}
