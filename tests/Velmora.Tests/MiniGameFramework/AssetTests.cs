/*
 * Checks how configurable minigame assets are built from a key and a JSON configuration, tinted,
 * written back to JSON, grouped into collections and turned into icons. The constructor registers
 * a three-part template and then builds a scope, whose asset manager creates instances from the
 * keys that Info wraps. Some tests skip the manager and put components directly on nodes, calling
 * Setup themselves. Work that needs frames is driven by Host.Step, and expected errors are read
 * from _log.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class AssetTests : TestApp
{
    private const string Bow = "Test_Bow";

    private readonly Scope _scope;
    private readonly ConfigurableMinigameAssetManager _assets;
    /// <summary>
    /// Field initializers run before the constructor body, so this log exists before the scope is
    /// built and sees what happens during the installation of the bindings.
    /// </summary>
    private readonly LogLines _log = new();

    public AssetTests()
    {
        Templates.Register(Bow, BuildBow);
        _scope = new Scope(null, DevSceneInstaller.InstallBindings);
        _assets = _scope.Get<ConfigurableMinigameAssetManager>();
    }

    /// <summary>
    /// The scope goes before base.Dispose because it was built after the base constructor had run
    /// and must not outlive what that set up.
    /// </summary>
    public override void Dispose()
    {
        _log.Dispose();
        _scope.Dispose();
        base.Dispose();
    }

    /// <summary>Builds three parts with different colours. The whole is twice as wide as high.</summary>
    private static Node BuildBow()
    {
        var node = new Node(Bow);
        node.Box.Size = new(200, 100);
        var asset = node.Add<MultiTintableMinigameAsset>();
        // The parts are children of the bow itself, so they are created and removed together with
        // it. Their order here is the order in which colours are assigned.
        asset.ColoredGraphics = Enumerable.Range(0, 3).Select(i => new GraphicSet(new Node($"Part {i}", node).Add<Shape>())).ToArray();
        // This must follow the creation of the shapes, because it looks for what is already
        // attached.
        asset.DetectSpriteRenderers();
        return node;
    }

    private static ConfigurableMinigameAssetInfo Info(string key, string configJson = "") => new() { key = key, configJson = configJson };

    /// <summary>Other players' levels list the assets to preload. Loading all screens of the app would delay the game.</summary>
    [Fact]
    public async Task Only_assets_can_be_preloaded()
    {
        // The factory increments this counter, so a value of 0 after the preload proves that the
        // screen was refused without being built.
        var built = 0;
        Templates.Register("Test/Screen", () => new Node($"Screen {++built}"));
        Assert.Null(await _assets.PreloadAsset(Info("Test/Screen")));
        Assert.Equal(0, built);
        Assert.NotNull(await _assets.PreloadAsset(Info(Bow)));
    }

    [Fact]
    public async Task Parts_without_a_colour_are_white_and_the_configuration_keeps_all_colours()
    {
        var asset = (
            await _assets.Create<MultiTintableMinigameAsset>(Info(Bow, """{"tintColors":["#ED555D","#6BDEF9"]}"""), null).Submit()
        )!;
        // Three parts meet two colours: parts 0 and 1 take theirs and part 2 falls back to
        // #FFFFFF. The fallback is not written to the configuration, which still lists two.
        Assert.Equal(["#ED555D", "#6BDEF9", "#FFFFFF"], asset.GetGraphics().Select(part => part.Color.ToHex()));
        Assert.Equal("""{"tintColors":["#ED555D","#6BDEF9"]}""", asset.GetConfigJson());

        // Now there are more colours than parts. The fourth one has nothing to tint, but it must
        // survive in the list.
        asset.SetColors(["#111111", "#222222", "#333333", "#444444"]);
        Assert.Equal(4, asset.GetColors().Count);
        asset.SetSortingOrder(3);
        Assert.All(asset.SpriteRenderers, part => Assert.Equal(3, part.Order));

        // The id belongs to one use of the asset. It is left out of the JSON and does not affect
        // the comparison of key and configuration, and Reset replaces it.
        var id = asset.Info.instanceId;
        Assert.Equal(id, asset.InstanceId);
        var copy = new ConfigurableMinigameAssetInfo(asset.Info);
        Assert.True(copy.EqualsKeyAndInfo(asset.Info));
        Assert.DoesNotContain("instanceId", Json.WriteFull(copy));
        asset.Reset();
        Assert.NotEqual(id, asset.InstanceId);
    }

    [Theory]
    [InlineData("bubble", true)]
    [InlineData("musicMain", false)]
    public void A_level_may_use_any_sound_except_music(string key, bool isTaken)
    {
        var load = _assets.LoadAudioClip(new(key));
        // Stepping comes first because reading Result of an unfinished task would block the very
        // thread that has to run the frames.
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        Assert.Equal(isTaken, load.Result);
    }

    [Fact]
    public async Task A_tintable_asset_without_a_configuration_is_white()
    {
        ConfigurableMinigameAsset asset = new Node("Asset").Add<TintableMinigameAsset>();
        await asset.Setup("");
        Assert.Equal("""{"tintColor":"#FFFFFF"}""", asset.GetConfigJson());
        Assert.Equal("{}", Json.Write(new ModSound()));
    }

    private sealed class BrickConfig : MinigameAssetConfig
    {
        /// <summary>
        /// The attribute names the value that is treated as unchanged. It has to match the
        /// initializer, otherwise an untouched configuration would be written with its sound.
        /// </summary>
        [DefaultModSoundValue("SFX_BrickCrack_01")]
        public ModSound? hit = new("SFX_BrickCrack_01");
    }

    /// <summary>
    /// The default sound and null both give an empty object, so the JSON cannot tell a removed
    /// sound from an unchanged one.
    /// </summary>
    [Theory]
    [InlineData("SFX_BrickCrack_01", "{}")]
    [InlineData("bubble", """{"hit":{"fileName":"bubble"}}""")]
    [InlineData(null, "{}")]
    public void A_sound_is_stored_only_if_it_was_changed(string? file, string json) =>
        Assert.Equal(json, ConfigurableMinigameAssetManager.GetConfigJson(new BrickConfig { hit = file == null ? null : new(file) }));

    /// <summary>
    /// The configuration offers size and rotation but no flipping. The test below relies on that
    /// gap to provoke the conversion error.
    /// </summary>
    private sealed class PlacedConfig : MinigameAssetConfig, ISizeConfig, IRotation2DConfig
    {
        public Vector2 size { get; set; }
        public float rotation { get; set; }
    }

    private sealed class Placed : ConfigurableMinigameAsset<PlacedConfig>;

    [Fact]
    public async Task Components_get_their_part_of_the_configuration_and_a_wrong_type_is_logged()
    {
        var node = new Node("Crate");
        var asset = node.Add<Placed>();
        node.Add<ConfigurableComponent_Size2D>();
        // The rotation component sits on the child, so the 30 degrees turn Inner and not the
        // crate, while the size goes to the crate's own box.
        new Node("Inner", node).Add<ConfigurableComponent_Rotation2D>();
        // Components are collected at this call and not when they are added, which is why it is
        // repeated after the flip component joins.
        asset.DetectChildComponents();
        await asset.Setup("""{"size":{"x":256.0,"y":301.0},"rotation":30}""");
        Assert.Equal(new Vector2(256, 301), node.Box.Size);
        Assert.Equal(30, node.Children[0].Angle);
        Assert.Equal("""{"size":{"x":256.0,"y":301.0},"rotation":30.0}""", asset.GetConfigJson());

        node.Add<ConfigurableComponent_FlipXY>();
        asset.DetectChildComponents();
        // An unsuitable configuration type is logged and Setup still completes. Malformed JSON, in
        // contrast, throws to the caller.
        await asset.Setup("{}");
        Assert.Contains(_log.Errors, text => text.Contains("Failed to convert config to IFlipXYConfig. Does config for Crate implement"));
        Assert.Contains(_log.Errors, text => text.StartsWith("error processing config: "));
        await Assert.ThrowsAnyAsync<Newtonsoft.Json.JsonException>(() => asset.Setup("{"));
    }

    [Fact]
    public async Task A_collection_keeps_its_order_and_skips_missing_assets()
    {
        // One of the four presets uses a key without a template. The result has three entries in
        // the original order, with no null in the gap.
        _scope
            .Get<ContentStore>()
            .Add(
                "Bows",
                () =>
                    new ConfigurableAssetPresetCollection([
                        .. new[] { "#FF0000", "", "#00FF00", "#0000FF" }.Select(
                            color => new ConfigurableMinigameAssetPreset<MultiTintableMinigameAsset.Config>
                            {
                                key = color == "" ? "Test_Nothing" : Bow,
                                config = new() { tintColors = [color] },
                            }
                        ),
                    ])
            );
        var all = await _assets.CreateCollection(new() { assetKey = "Bows" }, null).Submit();
        Assert.Equal(["#FF0000", "#00FF00", "#0000FF"], all.Select(made => ((IMultiTintable)made).GetColors()[0].ToHex()));

        // Object initializers assign in the written order, so fileNames is known when Size is set,
        // and the requested 10 is cut to the 3 names.
        var pictures = new ConfigurableAssetCollectionInfo
        {
            assetKey = Bow,
            fileNames = ["a", "b", "c"],
            Size = 10,
        };
        Assert.Equal(3, pictures.Size);
        Assert.Equal(2, (await _assets.CreateCollection(pictures, null).SetLimit(2).Submit()).Count);
    }

    [Fact]
    public void Two_icons_are_created_at_a_time_and_a_failed_one_does_not_block_others()
    {
        // Five requests are handled as 2 + 2 + 1 over three steps. The two unknown keys report
        // null in the first step and so free their places for the bows.
        var icons = new List<LiveAssetIcon?>();
        foreach (var key in new[] { "Test_Nothing", "Test_Nothing", Bow, Bow, Bow })
            _assets.RequestAssetIcon(Info(key), icons.Add);
        Host.Step();
        Assert.Equal([null, null], icons);
        Host.Step();
        Assert.Equal(4, icons.Count);
        Host.Step();
        Assert.Equal(5, icons.Count);

        var icon = icons[^1]!;
        Assert.Equal(AssetContext.LiveIcon, icon.asset.assetContext);
        // The 200 by 100 box is enlarged by 7.7 in both directions, so the icon keeps the
        // proportions of the asset.
        Assert.Equal(new Vector2(1540, 770), icon.asset.Node.Box.Size);
        // Releasing one icon removes its asset by the next step and leaves the neighbour alone. A
        // second release of the same texture is logged as an error and does not throw.
        _assets.ReleaseAssetIcon(icon.texture);
        Host.Step();
        Assert.True(icon.isReleased && !icon.asset.Exists() && icons[^2]!.asset.Exists());
        _assets.ReleaseAssetIcon(icon.texture);
        Assert.Contains("Error: Could not find Asset Icon with the provided texture!", _log.Errors);
    }
}
