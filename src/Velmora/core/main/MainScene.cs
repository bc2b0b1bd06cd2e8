namespace Velmora;

/// <summary>The layers of the main scene, from back to front.</summary>
public sealed record MainCanvases(Node PanelCanvas, Node NavCanvas, Node PopupCanvas);

public static class MainScene
{
    // Leaves space for everything that floats above the panels.
    internal const int PopupOrder = 100;

    /// <summary>Opens the main scene beside the loader. The work is spread over several frames.</summary>
    public static IEnumerator<Wait> Load(Scope app)
    {
        var main = OpenEmpty(app);
        yield return Wait.Frame;
        AddBar(main);
        yield return Wait.Frame;
        var loader = new Node("MainSceneLoader");
        main.Add<MainSceneLoader>(loader);
        main.Add<BackgroundLimit>(loader);
        main.Add<PopupListener>(loader);
        loader.Add<SetTargetFramerate>();
        main.Add<ScreenPreloader>(loader);
    }

    /// <summary>Opens only the canvases and the currency bar, with their own services.</summary>
    public static Scope Open(Scope app)
    {
        var main = OpenEmpty(app);
        AddBar(main);
        return main;
    }

    private static Scope OpenEmpty(Scope app)
    {
        Scope? main = null;
        App.Scenes.Load(
            "Main",
            () =>
            {
                var screen = new Node("Screen");
                screen.Box.Size = new(Look.Width, Look.Height);
                var panels = Canvas(screen, "PanelCanvas", 0).Fill("DeviceBounds");
                panels.Add<DeviceBounds>();
                var canvases = new MainCanvases(panels, Canvas(screen, "NavCanvas", 0), Canvas(screen, "PopupCanvas", PopupOrder));
                main = new Scope(app, bindings => MainInstaller.InstallBindings(bindings, canvases));
            },
            added: true
        );
        return main!;
    }

    // Add the bar at once, so that it can show awards from the start.
    private static void AddBar(Scope main) => main.Get<CurrencyBar>().Node.SetParent(main.Get<MainCanvases>().NavCanvas, Keep.Local);

    private static Node Canvas(Node screen, string name, int order)
    {
        var canvas = screen.Fill(name);
        canvas.Add<CanvasLayer>().Order = order;
        return canvas;
    }
}
