/*
 * Tests level loading, the summary page, weighted picking and moving decorations on a running test
 * host. Small private subclasses stand at the extension points: RockSpawner loads RockAsset
 * objects, and Summary fills a GameSummary with fixed rows. Tests that need injected services open
 * a Scope with the development bindings, and time passes only when the host is stepped.
 */
using NSubstitute;

namespace Velmora.Tests;

public sealed class WorldTests : TestApp
{
    private const string Rock = "Test_Rock";

    private sealed class RockConfig : MinigameAssetConfig
    {
        public int frames { get; set; }
        public string? name { get; set; }
    }

    /// <summary>An asset that needs some frames to load.</summary>
    private sealed class RockAsset : ConfigurableMinigameAsset<RockConfig>
    {
        /// <summary>
        /// Holds the frame in which each asset began loading. It is static and outlives a test, so
        /// it must be cleared before a level is loaded.
        /// </summary>
        public static readonly List<long> Begun = [];

        public override async Task ProcessConfig()
        {
            Begun.Add(App.Clock.Frame);
            Node.Name = config!.name ?? Rock;
            for (var i = 0; i < config.frames; i++)
                await Task.Yield();
            if (config.frames < 0)
                throw new InvalidOperationException("on purpose");
        }
    }

    private sealed class RockSpawner : GameLabLevelSpawner
    {
        /// <summary>
        /// Must be set before Load, because each spawned asset is moved into it.
        /// </summary>
        public Node Layer = null!;

        protected override void OnAssetSpawned(ConfigurableMinigameAsset asset) => asset.Node.SetParent(Layer, Keep.Local);
    }

    private sealed class Summary : GameSummary
    {
        public static Summary New(Node page) => New<Summary>(page, 400, 600);

        public void Setup(Action done)
        {
            // The rows add up to the total given to Play: 1200 + 3000 = 4200.
            Add("Brick points", 1200, special: true);
            Add("Ball bonus", 3000);
            Play(4200, done);
        }
    }

    [Fact]
    public void A_level_loads_in_batches_and_keeps_its_order()
    {
        using var log = new LogLines();
        Templates.Register(Rock, () => new Node(Rock).Add<RockAsset>().Node);
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var spawner = scope.Add<RockSpawner>(new Node("Spawner"));
        spawner.Layer = new Node("Layer").Add<WorldRoot>().Node;
        RockAsset.Begun.Clear();
        // The frame counts run 0, 2, 4, 1, 3 and repeat, so assets finish in another order than
        // they were listed.
        var level = Enumerable
            .Range(0, 25)
            .Select(i => new ConfigurableMinigameAssetInfo { key = Rock, configJson = $$"""{"name":"{{i}}","frames":{{i * 7 % 5}}}""" })
            .ToList();
        // One entry has unreadable JSON and one an unknown key. Both must be left out without
        // stopping the other 23.
        level[4].configJson = "{ broken";
        level[13].key = "Test_NoSuchThing";
        var loading = spawner.Load(level);
        Assert.True(Host.StepUntil(() => loading.IsCompleted, 2));

        var expected = Enumerable.Range(0, 25).Where(i => i is not (4 or 13)).Select(i => i.ToString(Invariant)).ToList();
        Assert.Equal(expected, loading.Result.Select(asset => asset.Node.Name));
        Host.Step();
        Assert.Equal(expected, spawner.Layer.Children.Select(node => node.Name));
        // The spawned nodes have all moved to the layer.
        Assert.Empty(spawner.Node.Children);
        // Exactly three different starting frames show that the level was split into batches.
        Assert.Equal(3, RockAsset.Begun.Distinct().Count());
    }

    private static System.Globalization.CultureInfo Invariant => System.Globalization.CultureInfo.InvariantCulture;

    [Fact]
    public void A_summary_shows_its_button_only_after_counting_up()
    {
        var page = new Node("Screen");
        page.Box.Size = new(Look.Width, Look.Height);
        var summary = Summary.New(page);
        var pressed = 0;
        summary.Setup(() => pressed++);
        var total = summary.Node.Find("Block/Text")!.Get<Label>()!;
        var button = summary.Node.FindChild<RaisedButton>()!.Node;
        Host.StepFor(1);
        // Halfway, the text already has a thousands separator, which NumberStyles.Number accepts.
        Assert.InRange(int.Parse(total.Text, System.Globalization.NumberStyles.Number, Invariant), 1000, 4000);
        Assert.Equal(0, button.Scale.X);
        Host.StepFor(1.2);
        Assert.Equal("4,200", total.Text);
        Host.Tap(button);
        Assert.Equal(1, pressed);

        // Each Setup adds two rows. Only two may exist at the end, so the second run must replace
        // the first rows, even on a node that is switched off.
        summary.Node.On = false;
        summary.Setup(() => { });
        Host.StepFor(2.5);
        Assert.Equal(2, summary.Node.FindChildren<BonusPointsWidget>().Count(row => row.Exists()));
    }

    /// <summary>Random numbers that return the given values in order.</summary>
    private static ISeededRandom Draws(params int[] draws)
    {
        // After the last given value, the substitute keeps returning that value. At least one
        // value is required.
        var random = Substitute.For<ISeededRandom>();
        random.Range(Arg.Any<int>(), Arg.Any<int>()).Returns(draws[0], draws[1..]);
        return random;
    }

    [Fact]
    public void A_picked_item_becomes_less_likely_and_the_others_more_likely()
    {
        var assist = new Node("Assist").Add<StreakAssist>();
        StreakAssist.Item a = new("a", 50, 100),
            b = new("b", 50, 60),
            c = new("c", 50, 100);
        // Picking an item takes 50 from its weight, and the others gain 20 up to their own limit.
        assist.SetUp([a, b, c], 50, 20, null);
        assist.InvalidateItem("c");
        Assert.Equal([a, b], assist.ValidItems);
        // With a and b at 50 each, a draw of 50 still falls to a.
        Assert.Same(a, assist.GetItem(Draws(50)));
        // a: 50 - 50 = 0. b: 50 + 20 is cut to its limit of 60. c gains 20 although it is invalid
        // and cannot be picked.
        Assert.Equal((0, 60, 70), (a.Weight, b.Weight, c.Weight));
        // a has no weight now, so even the lowest draw gives b.
        Assert.Same(b, assist.GetItem(Draws(1)));
        Assert.Equal((20, 10, 90), (a.Weight, b.Weight, c.Weight));

        // If no item has any weight left, the default is returned and no number is drawn.
        (a.Weight, b.Weight) = (-50, 0);
        Assert.Null(assist.GetItem(Draws(0)));
        var unused = Draws(0);
        assist.SetUp([a, b, c], 50, 20, b);
        (a.Weight, b.Weight, c.Weight) = (-90, 0, 0);
        Assert.Same(b, assist.GetItem(unused));
        // A default pick also raises the others: a goes from -90 to -70 and c from 0 to 20, while
        // b stays at 0.
        Assert.Equal((-70, 0, 20), (a.Weight, b.Weight, c.Weight));
        Assert.Empty(unused.ReceivedCalls());
    }

    [Fact]
    public void Decoration_uses_its_layer_and_art_and_moves()
    {
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var layers = new[] { new Node("Back"), new Node("Front") };
        // Layer 7 is beyond the two layers, so the last one is used.
        var art = new ConfigurableMinigameAssetInfo { key = BrickArt.Key, configJson = """{"tintColors":["#FF0000"]}""" };
        var config = new MovingDecorationMinigameAsset.MovingDecorationConfig
        {
            layer = 7,
            localPosition = new(30, 40),
            size = new(80, 60),
            moveSpeed = 50,
            artAssetInfo = art,
        };
        var cloud = (MovingDecorationMinigameAsset)
            scope
                .Get<ConfigurableMinigameAssetManager>()
                .Create(new() { key = MovingDecorationMinigameAsset.Key, configJson = Json.Write(config) }, null)
                .Submit()
                .Result!;
        // The layers must be there before the configuration is processed, which picks the parent
        // node from them.
        cloud.ProvideLayers(layers);
        cloud.ProcessConfig().Wait();
        Assert.Equal((layers[1], new(30, 40), new(80, 60)), (cloud.Node.Parent, cloud.Node.Position, cloud.Node.Box.Size));

        var inside = cloud.Node.FindChild<BrickArt>()!;
        // A colour changed on the inner art must appear in the JSON of the decoration around it.
        inside.SetColors(["#00FF00"]);
        Assert.Contains("#00FF00", cloud.GetConfigJson());
        Assert.Contains(BrickArt.Key, cloud.GenerateAssetManifest().assetKeys);

        cloud.Init();
        Host.StepFor(2);
        // Two seconds at speed 50 move it 100 units to the left, with a tolerance of 2 for the
        // frame steps.
        Assert.Equal(30 - 100, cloud.Node.Position.X, 2f);
    }
}
