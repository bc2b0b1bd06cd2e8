/*
 * Runs games in an AppHost that is stepped by hand and compares the configuration that a round
 * plays with the one that the options should give. A ModPanelBuilder turns options into JSON,
 * GamePreview.Setup starts a round with such a text, and the tests wait until a playing game
 * carries the same text in modConfigJSON. Other tests put damaged values into options or levels,
 * or check what a preview shows. Offered finds the options by reflection, Another picks new values
 * for them, and Show places a preview on a screen. Tests that use Show set Details before they
 * call Setup.
 */
using System.Reflection;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>
/// Players can change the options of a game, send them to others and play with them. This is checked for every game with options.
/// </summary>
public class OptionTests
{
    private const BindingFlags Inner = BindingFlags.Instance | BindingFlags.NonPublic;

    /// <summary>
    /// Games without a panel builder are left out, because the tests that use this list read the
    /// options from the type of the builder.
    /// </summary>
    public static TheoryData<string> Games =>
        [.. new MinigameAssetList().Locations.Where(game => game.modPanelBuilder != null).Select(game => game.key)];

    [Theory, MemberData(nameof(Games))]
    public void Changed_options_are_stored_and_played_and_others_keep_their_defaults(string key)
    {
        using var app = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var details = scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!;
        using var builder = scope.Get<MinigameAssetList>().ModPanelBuilder(key)!;
        scope.Inject(builder);
        builder.Setup(details, () => { });

        var (panel, options) = Offered(builder);
        // Both configurations are non-public properties of the generic base class, so they are
        // read through the type that Offered returns and not through the type of the builder.
        var stock = (BaseGameConfig)panel.GetProperty("_stockConfig", Inner)!.GetValue(builder)!;
        var changed = panel.GetProperty("_moddedConfig", Inner)!.GetValue(builder)!;
        // Changes the configuration inside the builder directly, as no panel is open. An option
        // keeps its value if Another has no case for it, if it is already true, or if it is an
        // array with fewer than two elements.
        foreach (var option in options)
            option.SetValue(changed, Another(option.PropertyType, option.GetValue(changed)));

        var json = builder.GetModdedConfigJson();
        // The JSON must leave out options that hold the default of their type, even if they were
        // changed: a number raised from -1 to 0 is not expected in it. The names must also come in
        // the order in which Offered lists them.
        var written = options.Where(option => !IsDefault(option.GetValue(changed))).ToList();
        Assert.Equal(written.Select(option => option.Name), JObject.Parse(json).Properties().Select(member => member.Name));
        // Reading the text back and writing it again must give the same text, otherwise options
        // would change on their way to another player.
        builder.SetModdedConfigJson(json);
        Assert.Equal(json, builder.GetModdedConfigJson());

        // The preview accepts the options.
        var screen = new Node("Screen");
        screen.Box.Size = new(700, 560);
        var building = builder.BuildPreview(screen, new());
        // The preview is built while the app is stepped, so Result is read only after the task has
        // completed. Reading it earlier would block the thread that does the stepping.
        Assert.True(app.StepWhileWaiting(() => building.IsCompleted));
        var taking = building.Result.Setup(json);
        Assert.True(app.StepWhileWaiting(() => taking.IsCompletedSuccessfully));

        // First all options together, then each alone.
        var preview = Show(scope, scope.Get<MinigameAssetList>().Locations.First(game => game.key == key));
        preview.Details = details;
        AssertPlays(json, written);
        // A round with a single option shows whether it works without the others and whether it
        // changes a setting that was not sent.
        foreach (var option in written)
            AssertPlays(new JObject(JObject.Parse(json).Property(option.Name)!).ToString(), [option]);

        // The last part of the board in the preview is completely visible.
        Assert.All(
            preview.Game!.Node.FindChildren<PreviewEnd>(true),
            end => Assert.InRange(preview.Node.ToLocal(end.Node.ToWorld(new(0, end.Node.Box.Area.Y))).Y, -280, 0)
        );

        void AssertPlays(string modification, List<PropertyInfo> ofThese)
        {
            // Starts from the stock configuration and copies just the options under test, so every
            // other member must still have its stock value in the round.
            var expected = Json.Copy(stock);
            foreach (var option in ofThese)
                option.SetValue(expected, option.GetValue(changed));
            // The expected values are clamped too, so a number that Another has raised beyond a
            // limit does not count as a difference.
            expected.Clamp();
            preview.Setup(modification);
            // The preview is used for many rounds, and the game of the previous one may still be
            // playing. Comparing the text makes sure that the new round is the one examined.
            Assert.True(
                app.StepWhileWaiting(() => preview.Game is { GamePlaying: true } game && game.currentRound!.modConfigJSON == modification)
            );
            var round = preview.Game!.currentRound!;
            // If no cards were chosen, the stored choice is empty.
            Assert.Equal(Json.WriteFull(expected), Json.WriteFull(Json.Copy(round.GetMinigameConfig<BaseGameConfig>()!)));
        }
    }

    /// <summary>Values that no panel writes, such as those of a changed program.</summary>
    private static readonly JToken[] Hostile =
    [
        int.MaxValue,
        int.MinValue,
        1e300,
        "NaN",
        "x",
        true,
        JValue.CreateNull(),
        new JArray(),
        new JArray(JValue.CreateNull(), 7),
        new JObject(),
        Torn,
        new JArray(Torn, Torn, Torn, Torn),
    ];

    /// <summary>An existing thing with settings that cannot be read.</summary>
    private static JObject Torn => new(new JProperty("key", "PictureShape_Star"), new JProperty("configJson", "{"));

    /// <summary>
    /// Plays a round without modification for comparison, then one for each hostile value. Members
    /// that are no options must come out as in the first round, while for the options themselves it
    /// is enough that the round starts.
    /// </summary>
    [Theory, MemberData(nameof(Games))]
    public void Invalid_options_of_an_opponent_change_no_other_setting_and_the_round_starts(string key)
    {
        using var app = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var details = scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!;
        var game = scope.Get<MinigameAssetList>().Locations.First(game => game.key == key);
        // Names are enough here, because the options are written into the JSON directly and no
        // builder is set up.
        var options = Offered(game.modPanelBuilder!).Options.Select(option => option.Name).ToHashSet();
        var preview = Show(scope, game);
        preview.Details = details;

        var stock = Played("{}");
        // Numbers and booleans that are no options get a valid value that differs from the stock
        // one, so that accepting it would show: 3 is sent as 4 and true as false. Everything else
        // gets the hostile value.
        foreach (var value in Hostile)
        {
            // Changes all members of the configuration, such as points, time and lives.
            var sent = new JObject(
                stock
                    .Properties()
                    .Select(member => new JProperty(
                        member.Name,
                        options.Contains(member.Name) ? value.DeepClone()
                            : member.Value.Type is JTokenType.Integer or JTokenType.Float ? (double)member.Value + 1
                            : member.Value.Type == JTokenType.Boolean ? !(bool)member.Value
                            : value.DeepClone()
                    ))
            );
            var played = Played(sent.ToString());
            foreach (var member in stock.Properties().Where(member => !options.Contains(member.Name)))
                Assert.True(JToken.DeepEquals(member.Value, played[member.Name]), $"{member.Name} was changed by {value}");
        }

        // Starts a round with the modification and returns the configuration that it really uses.
        // If the round does not start, the test fails and shows the modification.
        JObject Played(string modification)
        {
            preview.Setup(modification);
            Assert.True(
                app.StepWhileWaiting(() => preview.Game is { GamePlaying: true } game && game.currentRound!.modConfigJSON == modification),
                modification
            );
            return JObject.Parse(Json.WriteFull(preview.Game!.currentRound!.GetMinigameConfig<BaseGameConfig>()!));
        }
    }

    [Theory]
    [InlineData("swipeme", true)]
    [InlineData("arrowswipe", true)]
    [InlineData("cardmemory", true)]
    [InlineData("reflex", false)]
    public void Previews_of_games_with_moving_questions_play_by_themselves(string key, bool goesOn)
    {
        using var app = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var preview = Show(scope, scope.Get<MinigameAssetList>().Locations.First(game => game.key == key));
        preview.Details = scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!;
        preview.Setup("");
        Assert.True(app.StepWhileWaiting(() => preview.Game is { GamePlaying: true }));
        // Kept to recognise the restart: a preview that starts again has another game object.
        var first = preview.Game!;
        app.StepFor(6);
        // Nothing is tapped in these six seconds, so points can come only from the preview playing
        // by itself. In reflex the score must stay at zero.
        Assert.Equal(goesOn, first.ScoreEarned > 0);
        // The preview starts again after the last question.
        if (goesOn)
            Assert.True(app.StepWhileWaiting(() => preview.Game is { GamePlaying: true } game && game != first));
    }

    [Theory]
    [InlineData("racing", "heroInfo", "CarRacingHero_Car001")]
    [InlineData("bubbleshooter", "backgroundConfig.customArtAssetInfo", PictureShapes.Screen)]
    public void The_preview_shows_the_chosen_car_or_photo(string key, string option, string chosen)
    {
        using var app = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        using var builder = scope.Get<MinigameAssetList>().ModPanelBuilder(key)!;
        scope.Inject(builder);
        builder.Setup(scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!, () => { });
        JToken options = new JObject { ["key"] = chosen };
        // Wraps the choice from the inside out, so the path is walked backwards. The second case
        // becomes {"backgroundConfig":{"customArtAssetInfo":{"key":...}}}.
        foreach (var member in option.Split('.').Reverse())
            options = new JObject { [member] = options };
        builder.SetModdedConfigJson(options.ToString());
        var building = builder.BuildPreview(new("Screen"), new());
        Assert.True(app.StepWhileWaiting(() => building.IsCompleted));
        Assert.Contains(building.Result.Node.FindChildren<ConfigurableMinigameAsset>(true), asset => asset.key == chosen);
    }

    [Fact]
    public void The_preview_shows_pairs_and_the_trail_at_once()
    {
        using var app = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var pairs = Begin<MG_PairMemory>("pairmemory");
        // Two distinct values mean that some cards are flipped and others are not. This must be so
        // within a second and still hold five seconds later, so the pairs may not all be turned
        // back.
        Assert.True(app.StepUntil(() => pairs.cards.Select(card => card.flipped).Distinct().Count() == 2, 1));
        app.StepFor(5);
        Assert.Equal(2, pairs.cards.Select(card => card.flipped).Distinct().Count());
        var trail = Begin<MG_trailTracker2>("trailtracker");
        // The end of the trail must already be marked when the round begins, so no time passes
        // between the start and this check.
        Assert.Same(trail.Correct.Face, trail._endPointIndicator.Parent);

        // Shows a preview of the game with its stock options, waits until it plays and returns its
        // controller. T must be the controller type of that key, or the cast fails.
        T Begin<T>(string key)
            where T : class
        {
            var preview = Show(scope, scope.Get<MinigameAssetList>().Locations.First(game => game.key == key));
            preview.Details = scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!;
            preview.Setup("");
            Assert.True(app.StepWhileWaiting(() => preview.Game is { GamePlaying: true }));
            return (T)preview.Game!;
        }
    }

    [Fact]
    public void Both_parts_of_a_board_stay_visible_when_the_preview_is_resized()
    {
        using var app = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var preview = Show(scope, scope.Get<MinigameAssetList>().Locations.First(game => game.key == "tileswipe"));
        preview.Details = scope.Get<DevMiniGameManager>().GetMinigameDetails("tileswipe").Result!;
        preview.Setup("");
        Assert.True(app.StepWhileWaiting(() => preview.Game is { GamePlaying: true }));
        foreach (var width in new[] { 700, 600 })
        {
            // Show stretches the preview to its parent, so resizing the screen resizes the
            // preview. The short step afterwards gives the board time to adapt.
            preview.Node.Parent!.Box.Size = new(width, 560);
            app.StepFor(0.1);
            var middles = preview.Node.FindChildren<PreviewSide>().Select(side => preview.Node.ToLocal(side.Node.WorldPosition).X).ToList();
            Assert.Equal(2, middles.Count);
            // One part must have its middle in the left half and the other in the right half. With
            // a width of 700 these are -350 to 0 and 0 to 350.
            Assert.InRange(middles.Min(), -width / 2f, 0);
            Assert.InRange(middles.Max(), 0, width / 2f);
        }
    }

    /// <summary>
    /// Replaces one member of a level after another by each hostile value and expects that the
    /// round still starts.
    /// </summary>
    [Fact]
    public void A_level_with_an_invalid_value_can_be_played()
    {
        using var app = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var game = scope.Get<MinigameAssetList>().Locations.First(game => game.key == "brickbreaker");
        const string level = """
            {"levelAssets":[{"key":"BB_Brick_Normal","configJson":"{\"localPosition\":{\"x\":75,\"y\":975},\"sizeDelta\":{\"x\":50,\"y\":50},
            \"hitBreakCount\":1,\"artAssetInfo\":{\"key\":\"BB_Brick_Flat\",\"configJson\":\"{\\\"tintColors\\\":[\\\"#FF6D63\\\"]}\"},\"xCount\":1,\"yCount\":1}"},
            {"key":"BB_Brick_Normal","configJson":"{\"localPosition\":{\"x\":175,\"y\":975},\"sizeDelta\":{\"x\":50,\"y\":50}}"}],
            "ballSpeed":70000,"totalLives":3,"randomPowerPercent":30,"paddleConfig":{"artAssetInfo":{"key":"BB_Paddle_Flat"},
            "paddleWidth":110,"paddleHeight":44},"ballConfig":{"artAssetInfo":{"key":"BB_Ball_Flat"}},
            "backgroundConfig":{"isSprite":true,"spriteKey":"dusk-hills"},"lifeLostSound":{"fileName":"SFX_LoseBall_01"}}
            """;
        var preview = Show(scope, game);
        var names = new HashSet<string>();
        // This first pass changes nothing and collects the names of the members. Finding
        // tintColors, which lies two configJson texts deep, proves that the pass reaches nested
        // configurations.
        Change(level, member => names.Add(member.Name));
        // Failures are collected instead of ending the test, so one run lists every combination
        // that keeps a round from starting.
        var broken = new List<string>();
        Assert.Contains("tintColors", names);
        foreach (var name in names)
        {
            foreach (var value in Hostile)
            {
                // Many names occur more than once, such as localPosition in both bricks. Just the
                // first occurrence is replaced, so the rest of the level stays valid.
                var isChanged = false;
                var changed = Change(
                    level,
                    member =>
                    {
                        if (isChanged || member.Name != name)
                            return;
                        member.Value = value.DeepClone();
                        isChanged = true;
                    }
                );
                // The damaged level goes in as the Easy configuration of the details, not as a
                // modification. Setup gets only the text that identifies the round.
                preview.Details = Json.Read<MinigameDetails>(Json.WriteFull(new { gameConfigs = new { Easy = changed } }));
                // Identifies this round. The game has no such option.
                var modification = $$"""{"{{name}}{{Array.IndexOf(Hostile, value)}}":1}""";
                // The name and the index of the value make the text unique, as in {"ballSpeed3":1}
                // for "NaN" as ballSpeed.
                preview.Setup(modification);
                if (
                    !app.StepWhileWaiting(() =>
                        preview.Game is { GamePlaying: true } played && played.currentRound!.modConfigJSON == modification
                    )
                )
                {
                    broken.Add($"{name}={value.ToString(Newtonsoft.Json.Formatting.None)}");
                }
            }
        }
        Assert.True(broken.Count == 0, string.Join("\n", broken));

        // Pieces store their configuration as text, which may contain the text of another one.
        static string Change(string json, Action<JProperty> change)
        {
            var record = JObject.Parse(json);
            // The list is complete before anything is replaced, because changing the tree would
            // disturb the enumeration. It also keeps the walk out of inserted values: the
            // configJson of Torn is no valid JSON, and parsing it here would throw.
            foreach (var member in record.Descendants().OfType<JProperty>().ToList())
            {
                // Text in configJson is parsed, changed and stored as text again. Such a member is
                // never passed to the change itself, so its name is not among the collected ones.
                if (member.Name == "configJson" && member.Value.Type == JTokenType.String)
                    member.Value = Change((string)member.Value!, change);
                else
                    change(member);
            }
            return record.ToString(Newtonsoft.Json.Formatting.None);
        }
    }

    /// <summary>The base class of the panel with its configurations, and the options that players can change.</summary>
    private static (Type Panel, List<PropertyInfo> Options) Offered(ModPanelBuilder builder)
    {
        // Climbs from the builder's own type to ModPanelBuilder<,>. Reflection does not find
        // private members of a base class through a derived type, so callers need exactly this
        // type. The builder must derive from it, or the loop runs out of base types.
        var panel = builder.GetType();
        while (!panel.IsGenericType || panel.GetGenericTypeDefinition() != typeof(ModPanelBuilder<,>))
            panel = panel.BaseType!;
        // The second type argument lists the options. For an interface, GetProperties leaves out
        // what it inherits, so the properties of the interfaces above it are added.
        var offered = panel.GetGenericArguments()[1];
        return (panel, [.. offered.GetProperties(), .. offered.GetInterfaces().SelectMany(above => above.GetProperties())]);
    }

    /// <summary>
    /// Builds a preview that fills a screen of 700 by 560. Callers still have to set Details and
    /// call Setup before a game appears.
    /// </summary>
    private static GamePreview Show(Scope scope, MinigameAssetLocation game)
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(700, 560);
        var preview = GamePreview.Build(game).Get<GamePreview>()!;
        scope.Inject(preview.Node);
        preview.Node.SetParent(screen, Keep.Local);
        preview.Node.StretchToParent();
        return preview;
    }

    /// <summary>
    /// The value arrives boxed, so it is compared by Equals with a new instance of its own type.
    /// Objects and arrays are default only if they are null; an empty array is not.
    /// </summary>
    private static bool IsDefault(object? value) =>
        value == null || value.GetType().IsValueType && value.Equals(Activator.CreateInstance(value.GetType()));

    /// <summary>Another valid value for the option.</summary>
    private static object? Another(Type type, object? value) =>
        value switch
        {
            int number => number + 1,
            float number => number + 1,
            bool => true,
            Rgba => new Rgba(0.5f, 0.2f, 0.9f),
            Array { Length: > 1 } several => Reversed(several),
            _ when type == typeof(Gradient) => new Gradient([new("#FF9AC8", 0), new("#FFC53D", 0.4f), new("#1F8F6B", 1)]),
            _ when type == typeof(ConfigurableMinigameAssetInfo) => new ConfigurableMinigameAssetInfo { key = "cactus" },
            _ when type == typeof(ConfigurableAssetCollectionInfo) => new ConfigurableAssetCollectionInfo
            {
                assetKey = "Collection_Fruits_Cards",
            },
            _ when type == typeof(IModCardCollection) => new ModCardCollection
            {
                displayName = "Animals",
                id = "Animals",
                fileNames = [],
            },
            _ when type == typeof(IModImage) => new ModImage { fileName = "harbour" },
            _ => value,
        };

    private static Array Reversed(Array values)
    {
        // Array.Reverse works in place, so a copy is reversed and the array that the configuration
        // still holds keeps its order.
        var reversed = (Array)values.Clone();
        Array.Reverse(reversed);
        return reversed;
    }
}
