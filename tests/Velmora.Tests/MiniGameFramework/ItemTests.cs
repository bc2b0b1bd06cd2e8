/*
 * Checks how the items of a minigame are loaded, replaced when unusable, and shown in a slot, and
 * that the random picks of a match can be repeated. The constructor builds a scope whose web
 * requests are answered in memory by PictureHost, and a node on which items are shown. Load starts
 * GameItems.Load and steps the simulated app until the task is done, because loading goes on over
 * several frames. MatchHost plays a real round between two equal random deals.
 */
using System.Net;
using SkiaSharp;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

public sealed class ItemTests : TestApp
{
    private readonly Scope _scope;
    private readonly ConfigurableMinigameAssetManager _assets;
    private readonly Node _ground = new("Ground");

    public ItemTests()
    {
        _scope = new Scope(
            null,
            bindings =>
            {
                DevSceneInstaller.InstallBindings(bindings);
                bindings.Instance(new WebClient(new PictureHost()));
            }
        );
        _assets = _scope.Get<ConfigurableMinigameAssetManager>();
        // PictureHost looks only at the path of a request, so this address does not have to exist.
        _scope.Get<TextureManager>().playerImageAssetURL = "https://host/upload/";
        _ground.Box.Size = new(750, 1600);
    }

    public override void Dispose()
    {
        // The scope goes first, while the app that TestApp provides is still there.
        _scope.Dispose();
        base.Dispose();
    }

    /// <summary>Returns a picture for every name except those with "missing".</summary>
    private sealed class PictureHost : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            if (request.RequestUri!.AbsolutePath.Contains("missing"))
                return Task.FromResult(new HttpResponseMessage(HttpStatusCode.NotFound));
            using var surface = SKSurface.Create(new SKImageInfo(8, 8));
            using var image = surface.Snapshot();
            using var data = image.Encode(SKEncodedImageFormat.Png, 100);
            // ToArray copies the bytes, because the encoded data is disposed when this method
            // returns.
            return Task.FromResult(new HttpResponseMessage(HttpStatusCode.OK) { Content = new ByteArrayContent(data.ToArray()) });
        }
    }

    /// <summary>
    /// Fails the test if loading does not end while the app is stepped. After that, reading Result
    /// cannot block.
    /// </summary>
    private GameItems Load(ConfigurableAssetCollectionInfo? collection, int atLeast, ConfigurableMinigameAssetInfo? background = null)
    {
        var load = GameItems.Load(_assets, _ground, background, collection, atLeast);
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        return load.Result;
    }

    [Fact]
    public void Every_built_in_item_has_a_picture_and_a_unique_key()
    {
        var keys = StockCollection.All.OfType<PictureCollection>().SelectMany(collection => collection.Presets).ToList();
        Assert.Equal(keys.Count, keys.Select(preset => preset.key).Distinct().Count());
        Assert.All(keys, preset => Assert.True(Templates.Has(preset.key) && Sprites.Get(preset.uiIcon!) != null, preset.key));
        Assert.Contains(keys, preset => preset.key == "Grocery_Roll");
    }

    /// <summary>
    /// The grocery collection has 10 items. It is kept when 10 are needed, but with 11 needed the
    /// 33 fruits take its place. An unknown or null name leads to the fruits even if one item would
    /// do.
    /// </summary>
    [Theory]
    [InlineData("Collection_Grocery", 10, 10, "Grocery_Roll")]
    [InlineData("Collection_Grocery", 11, 33, "Fruit_Strawberry")]
    [InlineData("Collection_Nothing", 1, 33, "Fruit_Strawberry")]
    [InlineData(null, 1, 33, "Fruit_Strawberry")]
    public void An_unusable_collection_is_replaced_by_the_fruits(string? collection, int needed, int count, string first)
    {
        // The configuration is deliberately cut off: a background that cannot be read must not
        // stop the items from loading.
        var background = new ConfigurableMinigameAssetInfo { key = PlayerImageMinigameAsset.Rectangle, configJson = "{broken" };
        var items = Load(new() { assetKey = collection }, needed, background);
        Assert.Equal(count, items.Count);
        Assert.Equal(first, items.Key(0));
    }

    [Fact]
    public void A_missing_player_picture_does_not_change_the_numbers_of_other_items()
    {
        var collection = new ConfigurableAssetCollectionInfo
        {
            assetKey = PlayerImageMinigameAsset.Card,
            fileNames = ["one.png", "missing.png", "two.png"],
        };
        var items = Load(collection, 2);
        const string card = PlayerImageMinigameAsset.Card;
        // The request for missing.png gets a 404, so a fruit fills index 1. The third picture
        // keeps index 2 instead of moving up, and the two pictures that did load meet the minimum
        // of 2.
        Assert.Equal([card, "Fruit_Banana", card], Enumerable.Range(0, 3).Select(items.Key));

        // The picture is already loaded.
        var shown = items.Show(_ground.Fill("Cell"), 2);
        Assert.True(shown.IsCompleted);
        Assert.False(((PlayerImageMinigameAsset)shown.Result!).IsEmpty);
    }

    [Fact]
    public void An_item_that_loads_after_the_next_one_is_released()
    {
        var cell = _ground.Fill("Cell");
        var slot = cell.Add<AssetSlot>();
        // The first load cannot finish until late is completed, which happens only after the
        // second Show has been called.
        var (late, made) = (new TaskCompletionSource(), default(ConfigurableMinigameAsset));
        var first = slot.Show(async place =>
        {
            made = await _assets.Create(new() { key = "cactus" }, place).Submit();
            await late.Task;
            return made;
        });
        _ = slot.Show(place => _assets.Create(new() { key = "blueBall" }, place).Submit());
        late.SetResult();
        Assert.True(Host.StepWhileWaiting(() => first.IsCompleted));
        // The slot already belongs to the newer request, so the cactus that arrives late has to be
        // destroyed instead of replacing the blue ball.
        Assert.False(made.Exists());
        Assert.Equal("blueBall", slot.Asset!.key);
        GameItems.Clear(cell);
        Host.Step();
        Assert.Empty(cell.Children);
    }

    private sealed class MatchHost : BaseGameController
    {
        public MiniGameModes Mode;

        /// <summary>
        /// Builds the round without a server. Mode has to be set before Run, since it is read here.
        /// </summary>
        protected override async Task<GameRound> CreateGameRound(string miniGameKey) =>
            new()
            {
                minigameDetails = await _miniGameManager.GetMinigameDetails(miniGameKey),
                mode = Mode,
                matchId = "match",
            };
    }

    [Theory]
    [InlineData(MiniGameModes.PVP)]
    [InlineData(MiniGameModes.Tournament)]
    public void Earlier_rounds_do_not_change_the_random_items_of_a_match(MiniGameModes mode)
    {
        var before = Deal();
        var node = new Node("Host");
        node.Box.Size = new(Look.Width, Look.Height);
        GameControllerView.Build(node);
        node.Add<PointsDisplayManager>();
        var host = _scope.Add<MatchHost>(node);
        host.Mode = mode;
        node.On = true;
        host.Run("reflex");
        Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true }));
        // Deal sets the same seed each time, so a difference could come only from something the
        // round left behind, such as a changed pool of pictures or collections.
        Assert.Equal(before, Deal());

        (string, SKImage) Deal()
        {
            _scope.Get<ISeededRandom>().SetSeed("match");
            var picture = _scope.Get<TextureManager>().GetRandomImage();
            Assert.True(Host.StepWhileWaiting(() => picture.IsCompleted));
            return (_scope.Get<CardCollectionManager>().GetRandomCollection<CardCollection>(0)!.displayName, picture.Result);
        }
    }
}
