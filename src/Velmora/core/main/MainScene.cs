namespace Velmora;

/// <summary>The layers of the main scene, from back to front.</summary>
public sealed record MainCanvases(Node PanelCanvas, Node NavCanvas, Node PopupCanvas);

public static class MainScene
{
    /// <summary>Opens the main scene beside the loader's, with a graph of its own below the app's.</summary>
    public static Scope Load(Scope app)
    {
        Scope? main = null;
        App.Scenes.Load("Main", () =>
        {
            var screen = new Node("Screen");
            screen.Box.Size = new(Look.Width, Look.Height);
            var canvases = new MainCanvases(screen.Fill("PanelCanvas"), screen.Fill("NavCanvas"), screen.Fill("PopupCanvas"));
            main = new Scope(app, bindings => MainInstaller.InstallBindings(bindings, canvases));
            main.Add<BackgroundLimit>(screen);
        }, added: true);
        return main!;
    }
}
