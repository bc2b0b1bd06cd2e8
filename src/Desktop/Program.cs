using System.Runtime.InteropServices;
using Engine;
using Velmora;
using Velmora.Desktop;

using var host = new AppHost();

// Load what the first picture needs while the window opens.
_ = Fonts.Warm();
_ = Sprites.Warm(["splash"]);
_ = Task.Run(MainInstaller.ReadMarks);
_ = Task.Run(() =>
    LinkProgram.Register(
        HardConfig.Current.linkScheme,
        "Velmora",
        Path.Combine(AppContext.BaseDirectory, "content", "sprites", "appicon.svg")
    )
);
Log.Echo = NakamaSettings.DebugBuild;
HttpClient.DefaultProxy = new OutsideProxy(HttpClient.DefaultProxy);
AppFolders? folders = null;
AppFolders? saves = null;
OpeningLinks? links = null;
OwnServer? server = null;
Exception? noFolders = null;
try
{
    if (!TakeFolders())
        return 0;
}
catch (Exception e) when (e is IOException or UnauthorizedAccessException)
{
    noFolders = e;
}

var firstScene = AppControl.Loader;
#if DEBUG
if (args.Contains("--launcher"))
    firstScene = AppControl.Launcher;
#endif

GameWindow window;
try
{
    window = new GameWindow(
        host,
        new WindowOptions
        {
            Title = "Velmora",
            Surround = "surround",
            Icon = "appicon",
            Id = LinkProgram.IdOf(HardConfig.Current.linkScheme),
            PlaceFile = folders == null ? "" : Path.Combine(folders.Root, "window"),
        }
    );
}
catch (InvalidOperationException noDisplay)
{
    GameWindow.Tell("Velmora", noDisplay.Message);
    return 1;
}
AppControl.Quit = window.Close;
window.MayClose = () => AppControl.MayClose();
using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);

VelmoraApp? game = null;
if (noFolders == null)
    Open();
else
    LoaderScene.ShowFailure(noFolders, TryAgain);
window.Closed += () => links?.Leave();
window.Run();
game?.Dispose();

// On another thread, because no more frames run here in which an await could resume.
if (server != null)
    Task.Run(server.Stop).Wait();
links?.Dispose();
return 0;

// Reserves the app's folders for this process. False when the game is already running.
bool TakeFolders()
{
    if (NakamaSettings.Instance.Fault is { } fault)
    {
        NakamaSettings.Forget();
        throw new IOException(fault);
    }
    folders = AppFolders.ForUser("Velmora");
    // An earlier attempt may have created it before it failed.
    if (links == null)
    {
        var starting = new OpeningLinks(folders, HardConfig.Current.linkScheme);
        starting.StartedAgain += GameWindow.Raise;
        if (!starting.Start(args))
            return false;
        links = starting;
    }
    saves = ServerFolders.Choose(folders, NakamaSettings.ClientSettings);
    server = new OwnServer(folders);
    return true;
}

void TryAgain()
{
    try
    {
        if (TakeFolders())
            Open();
        else
            window.Close();
    }
    catch (Exception e) when (e is IOException or UnauthorizedAccessException)
    {
        LoaderScene.ShowFailure(e, TryAgain);
    }
}

// Draw the splash screen before the work starts. The game is created while its server starts.
void Open()
{
    Frames.EndOfNext(() =>
    {
        _ = Sprites.Warm(["logo"]);
        try
        {
            game ??= new VelmoraApp(saves!, links);
        }
        catch (Exception e)
        {
            Log.Warn("The game could not be created in advance; it is tried again when the server is ready: " + e.Message);
        }
    });
    _ = server!.Open(() => Frames.End(StartGame));
}

void StartGame()
{
    try
    {
        game ??= new VelmoraApp(saves!, links);
        game.LoadScene(firstScene);
    }
    catch (Exception e)
    {
        LoaderScene.ShowFailure(e, StartGame);
    }
}

void End(PosixSignalContext signal)
{
    signal.Cancel = true;
    window.Close();
}
