namespace Velmora;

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
            var panelCanvas = screen.Fill("PanelCanvas");
            main = new Scope(app, bindings => MainInstaller.InstallBindings(bindings, panelCanvas));
            main.Add<BackgroundLimit>(screen);
        }, added: true);
        return main!;
    }
}
