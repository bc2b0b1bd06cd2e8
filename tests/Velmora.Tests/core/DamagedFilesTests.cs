/*
 * Plays whole starts of the game with its own server on the same folders and damages the files
 * between them. Start launches the server, points the settings at it, runs the game past the
 * loader and any message, signs up if the welcome screen appears, and returns the player id.
 * Comparing ids from successive starts shows whether the player was kept. The text of a message is
 * left in _told for the test to check.
 */
using System.Text;
using Velmora.Server;

namespace Velmora.Tests;

/// <summary>A power failure or a damaged disk may leave any content in any file.</summary>
public sealed class DamagedFilesTests : TestApp
{
    /// <summary>
    /// Start replaces this static instance, so Dispose has to put it back.
    /// </summary>
    private readonly NakamaSettings _settingsBefore = NakamaSettings.Instance;
    /// <summary>
    /// Message of the latest start, or empty if none was shown.
    /// </summary>
    private string _told = "";

    public override void Dispose()
    {
        NakamaSettings.Instance = _settingsBefore;
        base.Dispose();
    }

    private static T? Shown<T>()
        where T : Component => App.Scenes.All<T>().FirstOrDefault();

    /// <returns>Id of the player.</returns>
    private string Start()
    {
        // The folder is the same for all starts in a test, so the server continues with what the
        // previous one left.
        var options = new ServerOptions { DataFolder = Path.Combine(Folders.Root, "server"), IsPlayersOwn = true };
        var server = GameServer.Start(options).GetAwaiter().GetResult();
        NakamaSettings.Instance = new()
        {
            useCustomClientSettings = true,
            servesItself = true,
            customClientSettings = new(server.Address.Host, server.Address.Scheme, server.Address.Port, server.ServerKey),
        };
        try
        {
            // Create new folders, so that nothing remains from the previous start.
            using var game = new VelmoraApp(new AppFolders(Folders.Root));
            game.LoadLoader();
            // Either screen may follow the loader: the welcome screen for a new player or the game
            // selector for a known one.
            Assert.True(
                Host.StepWhileWaiting(() =>
                    Shown<VelmoraLoader>() == null && (Shown<Welcome>() != null || Shown<PvpGameSelectorPanel>() != null)
                )
            );
            Host.StepFor(1);
            _told = Shown<QueryAlertPopup>()?.Text ?? "";
            if (_told.Length > 0)
                Host.Tap(Shown<QueryAlertPopup>()!.Node, "OK");
            Host.StepFor(1);
            if (Shown<Welcome>() is { } welcome)
            {
                Host.Tap(welcome.Node.FindChildren<Toggle>()[1].Node);
                Host.Tap(welcome.Node.FindChild<RaisedButton>()!.Node);
                Assert.True(Host.StepWhileWaiting(() => Shown<PvpGameSelectorPanel>() != null));
            }
            Host.StepFor(1);
            return VelmoraPrefs.Store.GetString("LoggedInUserID");
        }
        finally
        {
            // The game is already disposed here, because its scope ends before this block. Stop
            // runs on a pool thread, so it does not depend on this thread, which is blocked
            // meanwhile.
            Task.Run(server.Stop).GetAwaiter().GetResult();
            // An empty scene removes the old components, which Shown would otherwise find during
            // the next start.
            App.Scenes.Load("Nothing", static () => { });
            Host.Step();
        }
    }

    [Fact]
    public void If_all_saves_are_lost_the_player_is_told_and_starts_again()
    {
        var player = Start();
        // The pattern also matches the copies of the database, so no backup is left to restore.
        foreach (var file in Directory.GetFiles(Path.Combine(Folders.Root, "server"), "game.db*"))
            File.WriteAllText(file, "damaged");
        var next = Start();
        Assert.NotEqual(player, next);
        Assert.StartsWith("Your saves could not be read", _told);
        // The loss is reported once. The third start keeps the new player and shows no message.
        Assert.Equal(next, Start());
        Assert.Equal("", _told);
    }

    /// <summary>
    /// The third text is valid JSON of an unexpected shape. The word half is not written but cuts
    /// each file, so 101 bytes become the first 50.
    /// </summary>
    public static TheoryData<string> Damages => new("", "\0\0\0\0", "{\"a\":[1,{\"b\":null}]}", "half");

    /// <summary>The copies of the database and the device id are left intact, because they are the only backups.</summary>
    [Theory]
    [MemberData(nameof(Damages))]
    public void Damaged_files_do_not_change_the_player(string damage)
    {
        var player = Start();
        var damaged = 0;
        foreach (
            var file in Directory
                .GetFiles(Folders.Root, "*", SearchOption.AllDirectories)
                // On a slow computer, a file may not have its final name yet.
                .Where(file => Path.GetFileName(file) != "game.db.copy" && Path.GetExtension(file) != ".tmp")
                .Except([Path.Combine(Folders.Persistent, "device")])
        )
        {
            var bytes = File.ReadAllBytes(file);
            File.WriteAllBytes(file, damage == "half" ? bytes[..(bytes.Length / 2)] : Encoding.UTF8.GetBytes(damage));
            damaged++;
        }
        // Guards against a search that finds hardly any files, which would let the test pass
        // without damage.
        Assert.InRange(damaged, 10, int.MaxValue);
        Assert.Equal(player, Start());
    }
}
