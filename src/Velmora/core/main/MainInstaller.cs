using System.Reflection;

namespace Velmora;

/// <summary>
/// Finds everything that lives as long as the main scene, by its mark: screens, widget pools and the services between them.
/// </summary>
public static class MainInstaller
{
    private const string Panels = "Injected/Panels/",
        Widgets = "Injected/Widgets/";

    private static readonly MethodInfo BindScreen = typeof(Bindings).GetMethod(nameof(Bindings.FromTemplate))!;

    /// <summary>Looks for what is marked before it is needed.</summary>
    public static void ReadMarks()
    {
        var screens = typeof(MainInstaller).Assembly;
        _ = Marked<ScreenAttribute>.In(screens);
        _ = Marked<WidgetPoolAttribute>.In(screens);
        _ = Templates.FindAll(screens);
        _ = Marked<DrawerTabAttribute>.In(screens);
    }

    public static void InstallBindings(Bindings main, MainCanvases canvases) =>
        InstallBindings(main, canvases, typeof(MainInstaller).Assembly);

    internal static void InstallBindings(Bindings main, MainCanvases canvases, Assembly screens)
    {
        main.Instance(canvases);
        Templates.RegisterAll(screens);
        var mainPoolRoot = new Node("mainPoolRoot", canvases.PanelCanvas) { On = false };
        foreach (var (type, screen) in Marked<ScreenAttribute>.In(screens))
        {
            var template = $"{Panels}{screen.Folder}/{type.Name}";
            if (!Templates.Has(template))
                Templates.Register(template, () => NotThereYet.Build(type));
            BindScreen.MakeGenericMethod(type).CreateDelegate<Action<string, Type?>>(main)(template, screen.OnlyFor);
        }
        foreach (var (type, pool) in Marked<WidgetPoolAttribute>.In(screens))
            main.Factory(type, Widgets + pool.Template, pool.Ahead, pool.NoIdleParent ? null : mainPoolRoot);
        AppInstaller.Install(main, inMainScene: true);
        foreach (var currency in Wallet.Shown)
            main.Instance<ICurrency>(currency, currency.Index);
        main.Component<AddressableAssetPool>();
        main.Factory<AlertPopup.Factory>(Panels + "Popups/AlertPopup");
        main.Factory<QueryAlertPopup.Factory>(Panels + "Popups/QueryAlertPopup");
        main.Factory<GenericConfirmationPopup.Factory>(Panels + "Popups/GenericConfirmationPopup");
    }
}
