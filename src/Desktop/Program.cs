using System.Runtime.InteropServices;
using Engine;
using Velmora;
using Velmora.Desktop;

Log.Echo = NakamaSettings.DebugBuild;
using var host = new AppHost();
var folders = AppFolders.ForUser("Velmora");
using var links = new OpeningLinks(folders, HardConfig.Current.linkScheme);
if (!links.Start(args)) return 0;

// Both come up while the window opens.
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

using var game = new VelmoraApp(folders);
_ = server.Open(game.LoadLoader);
window.Run();
game.Dispose();
// No frame runs any more that an await here could go on in.
Task.Run(server.Stop).Wait();
return 0;

void End(PosixSignalContext signal)
{
    signal.Cancel = true;
    window.Close();
}
