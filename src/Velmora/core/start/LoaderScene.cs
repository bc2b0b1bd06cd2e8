using R3;

namespace Velmora;

/// <summary>The first scene of the app, and the one that every reload returns to.</summary>
public static class LoaderScene
{
    /// <summary>Builds a new graph below the process's, and the loader that brings it up.</summary>
    public static Scope Open(Scope process, params Action<Bindings>[] further)
    {
        Scope? app = null;
        App.Scenes.Load(
            "Loader",
            () =>
            {
                Bootstrapper.Start();
                app = new Scope(process, [AppInstaller.InstallBindings, .. further]);
                try
                {
                    NakamaSender.Init(app.Get<IService>());
                    var loader = new Node("Loader") { On = false };
                    app.Ending.Add(Disposable.Create(loader.Destroy));
                    loader.Add<LoaderScreen>();
                    app.Add<VelmoraLoader>(loader);
                    loader.On = true;
                }
                catch
                {
                    app.Dispose();
                    throw;
                }
            }
        );
        return app!;
    }

    /// <summary>The game can't be built: says why in the splash's place instead of leaving the player before it for ever.</summary>
    public static void ShowFailure(Exception failure, Action retry)
    {
        Log.Error("The game could not be built", failure);
        App.Scenes.Load("Splash", () => new Node("Splash").Add<LoaderScreen>().ShowClosed(failure, retry));
    }
}
