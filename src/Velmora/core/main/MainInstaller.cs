using System.Reflection;

namespace Velmora;

/// <summary>Names everything that lives as long as the main scene: screens, widget pools and the services between them.</summary>
public static class MainInstaller
{
    private const string Panels = "Injected/Panels/", Widgets = "Injected/Widgets/";

    private static readonly MethodInfo BindScreen = typeof(Bindings).GetMethod(nameof(Bindings.FromTemplate))!;
    private static readonly MethodInfo BindFactory = typeof(Bindings).GetMethod(nameof(Bindings.Factory))!;

    public static void InstallBindings(Bindings main, MainCanvases canvases) => InstallBindings(main, canvases, typeof(MainInstaller).Assembly);

    internal static void InstallBindings(Bindings main, MainCanvases canvases, Assembly screens)
    {
        main.Instance(canvases);
        var mainPoolRoot = new Node("mainPoolRoot", canvases.PanelCanvas) { On = false };
        foreach (var type in screens.GetTypes())
        {
            if (type.GetCustomAttribute<ScreenAttribute>() is { } screen)
            {
                string template = $"{Panels}{screen.Folder}/{type.Name}";
                Register(template, Builder(type) ?? (() => NotThereYet.Build(type)));
                BindScreen.MakeGenericMethod(type).Invoke(main, [template, screen.OnlyFor]);
            }
            if (type.GetCustomAttribute<WidgetPoolAttribute>() is { } pool)
            {
                string template = Widgets + pool.Template;
                Register(template, Builder(type) ?? Builder(type.DeclaringType)
                    ?? throw new InvalidOperationException($"{type} has no method Build for its template"));
                BindFactory.MakeGenericMethod(type).Invoke(main, [template, pool.Ahead, pool.NoIdleParent ? null : mainPoolRoot]);
            }
        }
        main.Single<AdManager>();
        main.Single<DisplayManager>();
        Alert<AlertPopup.Factory>(main, "AlertPopup", AlertPopup.Build);
        Alert<QueryAlertPopup.Factory>(main, "QueryAlertPopup", QueryAlertPopup.Build);
        Alert<GenericConfirmationPopup.Factory>(main, "GenericConfirmationPopup", GenericConfirmationPopup.Build);
        main.Signal<RewardsGrantedSignal>();
        main.Signal<AnimateCurrencySignal>();
        main.Signal<CurrencyToolTipSignal>();
    }

    // Each request for an alert makes a new one.
    private static void Alert<T>(Bindings main, string name, Func<Node> build) where T : Factory, new()
    {
        Register($"{Panels}Popups/{name}", build);
        main.Factory<T>($"{Panels}Popups/{name}");
    }

    private static void Register(string template, Func<Node> build)
    {
        if (!Templates.Has(template)) Templates.Register(template, build);
    }

    private static Func<Node>? Builder(Type? type) => type
        ?.GetMethod("Build", BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly, [])
        ?.CreateDelegate<Func<Node>>();
}
