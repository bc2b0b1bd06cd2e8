/*
 * Builds the launcher page and connects its buttons. Open loads the scene and calls On, which
 * creates the component, sets its fields, lays out the page and starts loading the experiments.
 * Once they arrive, UpdateUI draws one card for each. Choosing a group stores it through
 * currentGroup and draws the list again. Create the component through On, because the other
 * methods need the fields set there.
 */
namespace Velmora;

/// <summary>The first screen of test builds. Testers can start as a new player or device and choose experiment groups.</summary>
public sealed class CloudBuild_Launcher : Component
{
    private ExperimentList _experiments = null!;
    private AppFolders _folders = null!;
    private ISecrets _secrets = null!;
    private Node _list = null!;

    /// <summary>Replaces all open scenes with the launcher.</summary>
    public static void Open(Scope process) =>
        App.Scenes.Load(
            AppControl.Launcher,
            () =>
            {
                var screen = new Node("Screen");
                screen.Box.Size = new(Look.Width, Look.Height);
                On(screen.Fill("Page"), process.Get<AppFolders>(), process.Get<ISecrets>(), process.Get<WebClient>());
            }
        );

    public static CloudBuild_Launcher On(Node page, AppFolders folders, ISecrets secrets, WebClient web)
    {
        var launcher = page.Add<CloudBuild_Launcher>();
        (launcher._folders, launcher._secrets, launcher._experiments) = (folders, secrets, new ExperimentList(web));
        page.Ground();
        page.Text("Test launcher", TextStyle.Title, Look.Margin, 60, Look.Content, 70);
        page.AddButton("Launch app", ButtonKind.Primary, Look.Margin, 160, Look.Content, 88).Clicked += LaunchApp;
        page.AddButton("Sign in again", ButtonKind.Secondary, Look.Margin, 268, 342).Clicked += launcher.QuickReload;
        page.AddButton("New device", ButtonKind.Secondary, 383, 268, 342).Clicked += launcher.SetFakeDeviceId;
        page.AddButton("Reset player", ButtonKind.Destructive, Look.Margin, 360, Look.Content).Clicked += launcher.ResetPlayerInfo;
        page.Text("Experiments", TextStyle.Head, Look.Margin, 480, Look.Content, 50);
        // Must exist before LoadExperiments, which fills it.
        launcher._list = page.Put("Experiments", Look.Margin, 550, Look.Content, 960);
        launcher.LoadExperiments();
        return launcher;
    }

    public static void LaunchApp() => AppControl.LoadScene(AppControl.Loader);

    /// <summary>Deletes the session, so that the next start signs in again.</summary>
    public void QuickReload() => _secrets.Delete("nakama.authToken");

    /// <summary>Deletes the player's data on this device.</summary>
    public void ResetPlayerInfo()
    {
        VelmoraPrefs.Store.DeleteAll();
        // Delete only the files. A folder may still be in use.
        foreach (var file in Directory.EnumerateFiles(_folders.Persistent, "*", SearchOption.AllDirectories))
            File.Delete(file);
        // The cards read currentGroup again, so they show what is stored now.
        UpdateUI();
    }

    /// <summary>Gives this device a new id, which the server does not know.</summary>
    public void SetFakeDeviceId()
    {
        // Must come before the new id is set, or the id would be deleted too.
        VelmoraPrefs.Store.DeleteAll();
        VelmoraPrefs.Store.Set("userGUID", Guid.NewGuid().ToString());
        VelmoraPrefs.Store.Flush();
        UpdateUI();
    }

    private async void LoadExperiments()
    {
        var loaded = await _experiments.LoadExperiments();
        // The tester may have left the launcher during the request. Its nodes must not be touched
        // then.
        if (!this.Exists())
            return;
        if (loaded)
            UpdateUI();
        else
            _list.Text("The server did not name any.", TextStyle.Body, 0, 0, Look.Content, 40).Tone(Look.Mist);
    }

    private void UpdateUI()
    {
        // The old cards last until the end of the frame, so a button is not destroyed while its
        // own click handler is still running.
        _list.DestroyChildren();
        float y = 0;
        foreach (var experiment in _experiments.activeExpList)
        {
            var card = _list.AddCard(experiment.key, 0, y, Look.Content, 150);
            card.Text($"{experiment.key} [{experiment.currentGroup ?? "Default"}]", TextStyle.Name, 20, 14, 660, 36).OneLine();
            float x = 20;
            // Null comes first and stands for no override. Groups A and B give the buttons
            // Default, A and B at x 20, 235 and 450.
            foreach (var group in experiment.groups.Prepend(null))
            {
                // Without an override both sides are null for the first button, so Default is
                // highlighted.
                var kind = group == experiment.currentGroup ? ButtonKind.Positive : ButtonKind.Secondary;
                card.AddButton(group ?? "Default", kind, x, 66, 200, 64).Clicked += () =>
                {
                    // Saves the choice on this device. Null removes the override.
                    experiment.currentGroup = group;
                    UpdateUI();
                };
                x += 215;
            }
            // The card height of 150 plus a gap of 16.
            y += 166;
        }
    }
}
