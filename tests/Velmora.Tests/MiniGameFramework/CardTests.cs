/*
 * Checks which card collections a game receives, how custom pictures are loaded into them, and how
 * single cards display and flip. Manager wires a CardCollectionManager to a TextureManager whose
 * web client is answered by PictureHost, so no network is used and the width of a picture reveals
 * which file it came from. Loads run on other threads while Wait steps the app until they finish.
 * The shared _late task lets a test decide when slow pictures arrive. The last two tests create
 * cards through factories of a scope.
 */
using System.Net;
using SkiaSharp;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

public sealed class CardTests : TestApp
{
    /// <summary>
    /// Pictures whose names start with "late" are held until this is completed. The test framework
    /// creates a new instance of the class for each test, so no test releases the pictures of
    /// another.
    /// </summary>
    private readonly TaskCompletionSource _late = new();

    /// <summary>
    /// Pictures load on other threads. With this frame rate, the app's time does not run ahead while a test waits for them.
    /// </summary>
    public CardTests() => Host.FrameRate = 1000;

    /// <summary>
    /// Indices 0 to 25 are the capitals and 26 to 50 the small letters. Index 36 is k, and 37 would
    /// be l but gives m, which leaves 51 cards in total.
    /// </summary>
    [Theory]
    [InlineData(0, "A")]
    [InlineData(25, "Z")]
    [InlineData(26, "a")]
    [InlineData(36, "k")]
    [InlineData(37, "m")]
    [InlineData(50, "z")]
    public void The_letter_cards_leave_out_the_small_l(int index, string text) =>
        Assert.Equal(text, new AlphabetCardCollection().GetDetails(index).text);

    /// <summary>
    /// Managers built from equal seeds must deal alike, which stands for two devices in one duel.
    /// The signal is declared and the stock collections are registered before Initialize, so that
    /// they are there when it runs.
    /// </summary>
    private CardCollectionManager Manager(string seed)
    {
        var signals = new SignalBus();
        signals.Declare<ZingwellReloadSignal>();
        var content = new ContentStore("none");
        StockCollection.RegisterAll(content);
        var textures = new TextureManager(
            Seeds.Random(seed),
            new ImageDiskCache(Folders, new WebClient(new PictureHost(_late.Task))),
            signals
        )
        {
            playerImageAssetURL = "https://host/upload/",
        };
        var manager = new CardCollectionManager(
            Seeds.Random(seed),
            content,
            textures,
            new ConfigurableMinigameAssetManager(new Scope(), content, signals),
            signals
        );
        manager.Initialize();
        return manager;
    }

    /// <summary>Returns pictures whose width is the length of their name. Names with "missing" fail, and names with "late" wait.</summary>
    private sealed class PictureHost(Task late) : HttpMessageHandler
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            // The extension is dropped, so "four.jpg" becomes a picture 4 pixels wide. The
            // comparison with "missing" is exact, while the one with "late" is a prefix and also
            // covers "later".
            var name = Path.GetFileNameWithoutExtension(request.RequestUri!.AbsolutePath);
            if (name == "missing")
                return new HttpResponseMessage(HttpStatusCode.NotFound);
            if (name.StartsWith("late", StringComparison.Ordinal))
                await late;
            using var surface = SKSurface.Create(new SKImageInfo(name.Length, 10));
            using var image = surface.Snapshot();
            // The content is PNG whatever extension was requested, so the loader has to recognize
            // the format from the data.
            using var data = image.Encode(SKEncodedImageFormat.Png, 100);
            return new HttpResponseMessage(HttpStatusCode.OK) { Content = new ByteArrayContent(data.ToArray()) };
        }
    }

    [Fact]
    public void Both_players_get_the_same_collections_without_direct_repetitions()
    {
        var (mine, theirs) = (Manager("duel"), Manager("duel"));
        CardCollection? last = null;
        for (var i = 0; i < 10; i++)
        {
            var dealt = mine.GetRandomCollection<CardCollection>(40)!;
            // The other manager must draw in every round too, otherwise the two random sequences
            // would drift apart.
            Assert.Equal(dealt.displayName, theirs.GetRandomCollection<CardCollection>(40)!.displayName);
            Assert.NotEqual(last, dealt);
            last = dealt;
        }
        // A minimum of 1000 cards rules out the small collections, so the choice no longer depends
        // on the seed.
        Assert.Equal("Numbers", mine.GetRandomCollection<CardCollection>(1000)!.displayName);
    }

    /// <summary>
    /// Steps the app until the load is complete, because reading Result earlier would block the
    /// thread that runs the frames.
    /// </summary>
    private ICardCollection? Wait(Task<ICardCollection?> load)
    {
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        return load.Result;
    }

    [Fact]
    public void A_selected_collection_is_found_by_name_even_if_it_is_small()
    {
        var manager = Manager("x");
        // Letters has 51 cards although 60 are asked for: a choice by name overrides the minimum.
        // An unknown name falls back to another collection when playing, but gives null for the
        // preview.
        Assert.Equal(
            51,
            Wait(manager.GetCollectionFromModData<CardCollection>(new ModCardCollection { displayName = "Letters" }, 60, this))!.size
        );
        Assert.NotNull(Wait(manager.GetCollectionFromModData<CardCollection>(new ModCardCollection { displayName = "Gone" }, 60, this)));
        Assert.Null(Wait(manager.GetCollectionPreviewFromModData(new ModCardCollection { displayName = "Gone" }, this)));
    }

    [Fact]
    public void Missing_pictures_do_not_change_the_order_of_the_others()
    {
        var manager = Manager("x");
        var chosen = new ModCardCollection
        {
            displayName = "Mine",
            isCustom = true,
            fileNames = ["four.jpg", "missing.jpg", "threes.jpg", "ab.jpg"],
        };
        var cards = Assert.IsType<CustomImageCardCollection>(Wait(manager.GetCollectionFromModData<CardCollection>(chosen, 10, this)));
        Assert.Equal(4, cards.size);
        // Each file keeps its index, so the widths 4, 6 and 2 are at 0, 2 and 3. The failed
        // download at 1 shows a stock picture in place of closing the gap.
        Assert.Equal([4, 6, 2], new[] { 0, 2, 3 }.Select(i => (int)cards.GetSprite(i)!.Width));
        Assert.Same(Sprites.Get("fruits/banana"), cards.GetSprite(1));
        manager.ReleaseCollection(cards, this);
        Assert.Equal(1, Wait(manager.GetCollectionPreviewFromModData(chosen, this))!.size);
        // Without file names the result is an empty collection and not null.
        chosen.fileNames = null;
        Assert.Equal(0, Wait(manager.GetCollectionFromModData<CardCollection>(chosen, 10, this))!.size);
    }

    [Fact]
    public void A_round_starts_without_late_pictures_and_adds_them_to_cards_not_shown_yet()
    {
        var chosen = new ModCardCollection { isCustom = true, fileNames = ["four.jpg", "late.jpg", "later.jpg"] };
        var load = Manager("x").GetCollectionFromModData<CardCollection>(chosen, 2, this);
        // Both late pictures are still held back here. The load has to give up waiting within this
        // time and return the collection.
        Host.StepFor(11);
        var cards = Assert.IsType<CustomImageCardCollection>(Wait(load));
        // Asking for the sprite counts as showing the card. Card 1 therefore keeps its substitute
        // after the download, while card 2, first asked for below, gets the real picture with a
        // width of 5.
        Assert.Same(Sprites.Get("fruits/banana"), cards.GetSprite(1));
        _late.SetResult();
        Assert.True(Host.StepWhileWaiting(() => cards.Pictures.All(picture => picture.IsCompleted)));
        Assert.Same(Sprites.Get("fruits/banana"), cards.GetSprite(1));
        Assert.Equal("later".Length, cards.GetSprite(2)!.Width);
    }

    [Fact]
    public void A_card_of_an_asset_collection_shows_its_own_asset()
    {
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var kites = Manager("x").GetAllCollections<ConfigurableAssetCardCollection>(0).Single();
        var card = scope.Get<ImageCard.Factory>().Create(new Node("table"));
        card.CardCollection = kites;
        // The collection is set before the index, since the index selects an entry of it.
        card.index = 1;
        var first = card.Node.FindChild<MultiTintableMinigameAsset>()!;
        card.index = 999;
        // The replaced asset is checked only after a step, which gives its removal time to take
        // effect.
        Host.Step();
        var last = card.Node.FindChild<MultiTintableMinigameAsset>()!;
        Assert.False(first.Exists());
        Assert.Equal(kites.AssetList[^1].configJson, last.GetConfigJson());
        card.Dispose();
        Assert.False(last.Exists());
    }

    [Fact]
    public void A_card_changes_its_visible_side_halfway_through_the_flip()
    {
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var card = scope.Get<LabelCard.Factory>().Create(new Node("table"));
        card.CardCollection = new NumbersCardCollection();
        card.flipped = true;
        card.index = 7;
        var clicks = 0;
        card.NotifyOnClick(_ => clicks++);

        card.flip(show: true);
        // At 0.1 the card still shows its back, and at 0.5 in total the front. The side thus
        // changes during the animation and not when flip is called.
        Host.StepFor(0.1);
        Assert.True(card.flipped);
        Host.StepFor(0.4);
        Assert.False(card.flipped);
        Assert.Equal("7", card.Node.FindChild<Label>()!.Text);

        Host.Tap(card.Node);
        // The second tap must not reach the callback, so the counter stays at 1.
        card.clickable = false;
        Host.StepFor(0.5);
        Host.Tap(card.Node);
        Assert.Equal(1, clicks);
    }
}
