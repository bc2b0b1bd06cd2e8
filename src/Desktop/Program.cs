using System.Runtime.InteropServices;
using Engine;
using Velmora;
using Velmora.Desktop;

using var host = new AppHost();
// What the first picture needs is read while the window opens.
_ = Sprites.Warm(["splash"]);
Log.Echo = NakamaSettings.DebugBuild;
var folders = AppFolders.ForUser("Velmora");
using var links = new OpeningLinks(folders, HardConfig.Current.linkScheme);
if (!links.Start(args)) return 0;

var firstScene = AppControl.Loader;
#if DEBUG
if (args.Contains("--launcher")) firstScene = AppControl.Launcher;
#endif

var server = new OwnServer(folders);
GameWindow window;
try
{
    window = new GameWindow(host, new WindowOptions { Title = "Velmora", Surround = "surround", Icon = "appicon" });
}
catch (InvalidOperationException noDisplay)
{
    Console.Error.WriteLine(noDisplay.Message);
    return 1;
}
AppControl.Quit = window.Close;
using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);

VelmoraApp? game = null;
// The splash is drawn before the work behind it begins.
_ = server.Open(() => Frames.End(() =>
{
    VelmoraApp.ReadAhead();
    StartGame();
}));
window.Run();
game?.Dispose();
// No frame runs any more that an await here could go on in.
Task.Run(server.Stop).Wait();
return 0;

void StartGame()
{
    try
    {
        game = new VelmoraApp(folders);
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
