using R3;

namespace Velmora;

/// <summary>The first scene of the app. Every reload returns to it.</summary>
public static class LoaderScene
{
    /// <summary>Creates the services of the app and its loader.</summary>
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

    /// <summary>Shows why the app could not be built. Otherwise the player would see the splash screen forever.</summary>
    public static void ShowFailure(Exception failure, Action retry)
    {
        Log.Error("The game could not be built", failure);
        App.Scenes.Load("Splash", () => new Node("Splash").Add<LoaderScreen>().ShowClosed(failure, retry));
    }
}
