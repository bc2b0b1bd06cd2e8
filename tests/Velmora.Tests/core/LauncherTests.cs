/*
 * Drives the testers' launcher page the way a user would. The first test builds the page with a
 * canned experiment reply, taps buttons found by their text and checks what each leaves in
 * preferences, secrets and files. The second checks the component that opens a scene after a
 * delay, with a list in place of the real scene loader.
 */
namespace Velmora.Tests;

public class LauncherTests : TestApp
{
    /// <summary>
    /// Answers any request with the same single experiment, so no network is needed.
    /// </summary>
    private sealed class ExperimentServer : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken) =>
            Task.FromResult(new HttpResponseMessage { Content = new StringContent("""[{"key":"HomePageSwap","groups":["Swap"]}]""") });
    }

    [Fact]
    public void Testers_can_choose_groups_and_start_as_a_new_player()
    {
        var page = new Node("page");
        page.Box.Size = new(Look.Width, Look.Height);
        var secrets = new MemorySecrets();
        CloudBuild_Launcher.On(page, Folders, secrets, new WebClient(new ExperimentServer()));
        // Single makes the test fail if a text is missing or appears on two buttons.
        Node Button(string text) => page.FindChildren<RaisedButton>().Single(slab => slab.Text == text).Node;

        // The group buttons come from the experiment reply, so they cannot be tapped before it has
        // arrived.
        Assert.True(Host.StepWhileWaiting(() => page.FindChildren<RaisedButton>().Any(slab => slab.Text == "Swap")));
        Host.Tap(Button("Swap"));
        Assert.Equal("""[{"key":"HomePageSwap","group":"Swap"}]""", Prefs.GetString("experimentOverride"));
        Host.StepFor(0.5);
        Host.Tap(Button("Default"));
        Assert.Equal("[]", Prefs.GetString("experimentOverride"));

        secrets.Set("nakama.authToken", "x");
        Host.Tap(Button("Sign in again"));
        Assert.Null(secrets.Get("nakama.authToken"));

        Prefs.Set("LoggedInUserID", "me");
        Host.Tap(Button("New device"));
        Assert.False(Prefs.Has("LoggedInUserID"));
        Assert.NotEqual("", Prefs.GetString("userGUID"));

        // A leftover file that the reset must delete from the folder.
        File.WriteAllText(Path.Combine(Folders.Persistent, "buffer1.log"), "x");
        var device = Folders.DeviceId;
        Host.Tap(Button("Reset player"));
        Assert.Empty(Directory.GetFiles(Folders.Persistent));
        // A fresh AppFolders on the same root has to find the same device id, so the id survives
        // the reset.
        Assert.Equal(device, new AppFolders(Folders.Root).DeviceId);
    }

    [Fact]
    public void A_timed_scene_opens_the_next_one_unless_it_was_closed()
    {
        var opened = new List<string>();
        AppControl.LoadScene = opened.Add;
        new Node("intro").Add<TimedLoadLevel>().level = "Launcher";
        var left = new Node("left");
        left.Add<TimedLoadLevel>();
        // The scene opens between 2.9 and 3.1 seconds. The second node is destroyed just before
        // that, so its load never happens.
        Host.StepFor(2.9);
        Assert.Empty(opened);
        left.Destroy();
        Host.StepFor(0.2);
        Assert.Equal(["Launcher"], opened);
    }
}
