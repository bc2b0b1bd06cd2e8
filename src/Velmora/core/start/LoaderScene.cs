namespace Velmora;

/// <summary>The first scene of the app, and the one that every reload returns to.</summary>
public static class LoaderScene
{
    /// <summary>Builds a new graph below the process's, and the loader that brings it up.</summary>
    public static Scope Open(Scope process, params Action<Bindings>[] further)
    {
        Scope? app = null;
        App.Scenes.Load("Loader", () =>
        {
            Bootstrapper.Start();
            app = new Scope(process, [AppInstaller.InstallBindings, .. further]);
            NakamaSender.Init(app.Get<IService>());
            var loader = new Node("Loader") { On = false };
            loader.Add<LoaderScreen>();
            app.Add<VelmoraLoader>(loader);
            loader.On = true;
        });
        return app!;
    }
}
