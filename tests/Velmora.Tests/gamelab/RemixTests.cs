/*
 * Checks that a player can build on another player's published ski level even when it is stuffed
 * with wasteful items. Ben creates, saves and publishes the level through requests, so the
 * stuffing does not pass through an editor first. The main player then remixes it, adds ten
 * hurdles, leaves, reopens the unsaved level, saves it and duplicates it. After the reopening, the
 * saving and the duplication, the sorted list from Places must equal the one taken right after
 * building. Trap supplies the stuffing, and Open waits until an editor is ready.
 */
using Newtonsoft.Json.Linq;

namespace Velmora.Tests;

public sealed class RemixTests : TwoPlayerTests
{
    private const string Pine = "DHSkiing_Obstacle_TreePine";

    protected override void Bind(Bindings bindings)
    {
        base.Bind(bindings);
        // The answer is dropped: the call is made for its effect on the first-time state of the
        // popup, before the test opens an editor.
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
    }

    private static JObject At(float x, float y, float size = 20) =>
        new()
        {
            ["localPosition"] = new JObject { ["x"] = x, ["y"] = y },
            ["size"] = new JObject { ["x"] = size, ["y"] = size },
        };

    private static JObject Photo(JObject config, string key, string name)
    {
        // The inner configJson is JSON kept as text, and the name goes in without escaping, so it
        // must not contain quotes or backslashes.
        config["artAssetInfo"] = new JObject { ["key"] = key, ["configJson"] = $$"""{"fileId":"{{name}}"}""" };
        return config;
    }

    /// <summary>
    /// Builds the i-th wasteful item of a case. "ids" has no branch of its own: it gets the plain
    /// distant pine, and the test adds the long id.
    /// </summary>
    private static (string Key, JObject Config) Trap(string trap, int i)
    {
        var far = At(100_000, -1500 - 100 * i);
        switch (trap)
        {
            // Each colour takes two characters here, but nine when the editor writes it again.
            case "colours":
                far["tintColors"] = new JArray(Enumerable.Repeat("", 180));
                return (Pine, far);
            case "names":
                // The index in front keeps the 440 long names distinct, so they cannot be stored
                // as one shared name.
                return (DecorationMinigameAsset.Key, Photo(far, PictureShapes.Presets[0].key, i + new string('a', 1500)));
            case "frames":
                return (
                    DecorationMinigameAsset.Key,
                    Photo(At(i % 40 * 90 - 1800, -1500 - i / 40 * 500), PictureShapes.Presets[0].key, i + new string('a', 96))
                );
            // Invisible photos that fill the slope.
            case "ghosts":
                // There are only 32 heights, from 0 to -31000, so 300 photos lie nine or ten deep.
                // Each is 2000 high at steps of 1000, so neighbouring heights overlap too.
                return (DecorationMinigameAsset.Key, Photo(At(0, -1000 * (i % 32), 2000), PlayerImageMinigameAsset.Rectangle, "gone"));
            // Only some of them fit into the level.
            case "forest":
                // Ten pines to a row and 380 between rows: i = 11 gives x = -1400 and y = -1880.
                var pine = At(i % 10 * 400 - 1800, -1500 - i / 10 * 380, 300);
                pine["tintColors"] = new JArray(Enumerable.Repeat("#12345678", 16));
                return (Pine, pine);
            default:
                return (Pine, far);
        }
    }

    /// <summary>The level contains items that waste space, some of them where the player cannot see or reach them.</summary>
    [Theory]
    [InlineData("colours", 430)]
    [InlineData("names", 440)]
    [InlineData("frames", 1380)]
    [InlineData("ghosts", 300)]
    [InlineData("ids", 78)]
    [InlineData("forest", 1380)]
    public void Items_added_to_a_remix_are_saved_whatever_the_level_contains(string trap, int count)
    {
        var level = JObject.Parse(StockGames.Level("skiing"));
        var presets = new RLRequestData();
        for (var i = 0; i < count; i++)
        {
            var (key, config) = Trap(trap, i);
            var thing = new JObject { ["key"] = key, ["configJson"] = config.ToString(Newtonsoft.Json.Formatting.None) };
            if (trap == "ids")
            {
                // Two digits and 1911 letters make 1913 characters, unique for the 78 items. The
                // id is sent twice, in the level and as a key of the preset mapping.
                thing["instanceId"] = $"{i:00}{new string('a', 1911)}";
                presets.AddString((string)thing["instanceId"]!, "Pine");
            }
            ((JArray)level["levelAssets"]!).Add(thing);
        }
        var made = BenCalls("GameLabRequest", "Create", ("templateId", "skiing")).GetRLDataList("miniGameList")![0].GetString("key")!;
        var levels = new RLRequestData().AddString("Easy", level.ToString(Newtonsoft.Json.Formatting.None));
        BenCalls(
            "GameLabRequest",
            "Save",
            ("key", made),
            ("title", "Nice slope"),
            ("state", "Complete"),
            ("gameConfigs", levels),
            ("presetMapping", presets)
        );
        BenCalls("GameLabRequest", "Publish", ("key", made), ("isRemixable", true));

        var mine = Get(Main.Get<GameLabManager>().RemixGame(made, "My slope"))!;
        var editor = Open(mine);
        var workspace = editor.Controls.Workspace;
        for (var i = 0; i < 10; i++)
        {
            var there = workspace.SpawnedItems.Count;
            workspace.SpawnWorkspaceItem(SkiPresets.Hurdles[i % 2]);
            Until(() => workspace.SpawnedItems.Count > there);
            Host.StepFor(0.6);
            // The extra 0.6 seconds before this check would reveal a hurdle that is taken away
            // again or added twice.
            Assert.Equal(there + 1, workspace.SpawnedItems.Count);
        }
        var built = Places(editor);
        Host.Tap(editor.Controls.ExitButton.Node);
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, "Finish it later");
        Host.StepFor(1);
        editor = Open(Main.Get<UnsavedLevel>().Find(mine.key)!);
        // Items arrive over several frames, so the test waits for the full list instead of
        // comparing at once.
        Until(() => Places(editor).SequenceEqual(built));
        Host.StepFor(1);
        editor.Save(null);
        Until(() => !editor.Node.Find("Blocker")!.On);
        Host.StepFor(2);
        Assert.Null(Screens.CurrentPopup);

        Screens.SetRootPanelGeneric<GameLabCreatePanel>(animate: false);
        Host.StepFor(1);
        // The saved level is taken from a fresh List answer, not from the editor that has just
        // saved it.
        var saved = Truth("GameLabRequest", "List").GetRLDataList("miniGameList")!.Single(game => game.GetString("key") == mine.key);
        Assert.Equal(built, Places(Open(Json.Read<MinigameDetails>(saved.JSON)!)));

        editor = Open(Get(Main.Get<GameLabManager>().DuplicateGame(mine.key, "My other slope"))!);
        Host.StepFor(2);
        Until(() => Places(editor).SequenceEqual(built));
    }

    private GameLabBasePanel Open(MinigameDetails game)
    {
        Main.Get<GameMaking>().OpenGameLabPanel(game);
        Until(() => Screens.CurrentPanel is GameLabBasePanel);
        var editor = (GameLabBasePanel)Screens.CurrentPanel!;
        Host.Step();
        Until(() => !editor.Node.Find("Blocker")!.On);
        Host.StepFor(1);
        return editor;
    }

    /// <summary>
    /// Sorting makes the comparison independent of the order in which items load, while items with
    /// equal key and position still count separately.
    /// </summary>
    private static List<string> Places(GameLabBasePanel editor) =>
        [.. editor.Controls.Workspace.SpawnedItems.Select(item => $"{item.WorkspaceAsset!.key} {item.Node.Position}").Order()];
}
