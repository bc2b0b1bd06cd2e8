namespace Velmora;

/// <summary>The layers of the main scene, from back to front.</summary>
public sealed record MainCanvases(Node PanelCanvas, Node NavCanvas, Node PopupCanvas);

public static class MainScene
{
    /// <summary>Opens the main scene beside the loader's, and its first screen when all is ready.</summary>
    public static void Load(Scope app)
    {
        var main = Open(app);
        var loader = new Node("MainSceneLoader");
        main.Add<MainSceneLoader>(loader);
        main.Add<BackgroundLimit>(loader);
    }

    /// <summary>The canvases alone, with a graph of their own below the app's.</summary>
    public static Scope Open(Scope app)
    {
        Scope? main = null;
        App.Scenes.Load("Main", () =>
        {
            var screen = new Node("Screen");
            screen.Box.Size = new(Look.Width, Look.Height);
            var canvases = new MainCanvases(screen.Fill("PanelCanvas"), screen.Fill("NavCanvas"), screen.Fill("PopupCanvas"));
            main = new Scope(app, bindings => MainInstaller.InstallBindings(bindings, canvases));
        }, added: true);
        return main!;
    }
}
