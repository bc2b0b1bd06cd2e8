using System.Reflection;

namespace Velmora;

/// <summary>Registers screens, widget pools and services that live as long as the main scene. It finds them by their attributes.</summary>
public static class MainInstaller
{
    private const string Widgets = "Injected/Widgets/";

    private static readonly MethodInfo BindScreen = typeof(Bindings).GetMethod(nameof(Bindings.FromTemplate))!;

    /// <summary>Searches for all attributes in advance, because this takes time.</summary>
    public static void ReadMarks()
    {
        foreach (var assembly in AppCode.Assemblies)
        {
            _ = Templates.FindAll(assembly);
            _ = Marked<SignalAttribute>.In(assembly);
            _ = Marked<ServiceAttribute>.In(assembly);
            _ = Marked<ScreenAttribute>.In(assembly);
            _ = Marked<WidgetPoolAttribute>.In(assembly);
            _ = Marked<DrawerTabAttribute>.In(assembly);
        }
    }

    public static void InstallBindings(Bindings main, MainCanvases canvases) => InstallBindings(main, canvases, AppCode.Assemblies);

    internal static void InstallBindings(Bindings main, MainCanvases canvases, params Assembly[] assemblies)
    {
        main.Instance(canvases);
        foreach (var assembly in assemblies)
            Templates.RegisterAll(assembly);
        var mainPoolRoot = new Node("mainPoolRoot", canvases.PanelCanvas) { On = false };
        foreach (var (type, screen) in assemblies.SelectMany(Marked<ScreenAttribute>.In))
        {
            var template = Existing(screen.TemplateOf(type), type);
            BindScreen.MakeGenericMethod(type).CreateDelegate<Action<string, Type?>>(main)(template, screen.OnlyFor);
        }
        foreach (var (type, pool) in assemblies.SelectMany(Marked<WidgetPoolAttribute>.In))
            main.Factory(type, Existing(Widgets + pool.Template, type), pool.Ahead, pool.NoIdleParent ? null : mainPoolRoot);
        AppInstaller.Install(main, inMainScene: true);
        foreach (var currency in Wallet.Shown)
            main.Instance<ICurrency>(currency, currency.Index);
        main.Component<AddressableAssetPool>();
        main.Factory<AlertPopup.Factory>(ScreenAttribute.Panels + "Popups/AlertPopup");
        main.Factory<QueryAlertPopup.Factory>(ScreenAttribute.Panels + "Popups/QueryAlertPopup");
        main.Factory<GenericConfirmationPopup.Factory>(ScreenAttribute.Panels + "Popups/GenericConfirmationPopup");
    }

    /// <summary>
    /// Checks that the template exists. A misspelt key then stops the app at the start and not later at a player's screen.
    /// </summary>
    internal static string Existing(string template, Type user) =>
        Templates.Has(template) ? template : throw new InvalidOperationException($"There is no template '{template}' for {user}");
}
