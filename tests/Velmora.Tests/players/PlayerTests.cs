/*
 * Tests how player records, the signed-in account and the level table are filled from server data.
 * PlayerStage builds the app's own bindings but puts fakes in place of the service, the web and
 * the connection; its tests set an answer, let simulated time pass so that queued requests go out,
 * and read them back with Asked. Players are shared objects, one for each id, so a test can hold
 * one and watch it change. LevelTableTests needs none of this and makes its level manager directly
 * with a small loader.
 */
namespace Velmora.Tests;

/// <summary>The managers of the app for a signed-in player, before a server that answers what a test tells it to.</summary>
public abstract class PlayerStage : TestApp
{
    internal readonly FakeService _service = new();
    private protected readonly Scope _app;
    private readonly IIQXPManager _levels = Stub.Of<IIQXPManager>();

    /// <summary>The web addresses asked for; none has anything.</summary>
    protected readonly List<string> _fetched = [];

    /// <summary>
    /// Notes each address and answers 404, so photo tests can check what was asked for without
    /// using the network.
    /// </summary>
    private sealed class EmptyWeb(List<string> asked) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            asked.Add(request.RequestUri!.AbsoluteUri);
            return Task.FromResult(new HttpResponseMessage(System.Net.HttpStatusCode.NotFound));
        }
    }

    protected PlayerStage()
    {
        // Written before the scope is built, so the id is there for whatever reads it on creation.
        // The account test expects this id.
        Prefs.Set("LoggedInUserID", "me0001");
        _app = new Scope(null, CorvantaFrameworkInstaller.InstallBindings, AppInstaller.InstallBindings, app =>
        {
            app.Instance<IService>(_service);
            app.Instance(_levels);
            app.Instance(Folders);
            app.Instance(new RecordCache(Path.Combine(Folders.Persistent, "cache"), Path.Combine(AppContext.BaseDirectory, "content", "cache")));
            app.Instance(new Engine.WebClient(new EmptyWeb(_fetched)));
            app.Instance(Stub.Of<IConnectionManager>());
            app.Instance(Stub.Of<IAttribution>());
        });
        Players = _app.Get<PlayerManager>();
        // The levels become ready only after the player manager exists, so it has to cope with
        // getting them late.
        Stub.Ready(_levels);
    }

    protected PlayerManager Players { get; }

    public override void Dispose()
    {
        // The scope goes first, while the host and folders of the base class still exist.
        _app.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// Covers the requests since the test began, in the order sent, so counts grow over a test and
    /// are not reset between its steps.
    /// </summary>
    protected List<RLData> Asked(string eventKey) =>
        _service.Asked.Select(json => (RLData)RLObject.FromJson(json)!).Where(request => request.GetString("eventKey") == eventKey).ToList();

    protected static RLData Record(string json) => RLObject.FromJson(json)!;
}

public class PlayerTests : PlayerStage
{
    [Fact]
    public void A_record_fills_the_one_object_of_its_player()
    {
        var player = Players.Get("abc123456")!;
        Assert.Same(player, Players.Get("abc123456"));
        Assert.Null(Players.Get(""));
        // Before a record arrives, the name is made from the id: abc123456 keeps 123456.
        Assert.Equal("Guest123456", player.shortenedName);
        var record = Record("""
            {"id":"abc123456","displayName":"Blue  Fox","iq":0,"unlockedMinigames":"RefLex,","favoriteGames":["a","b"],"online":1,"xp":120,
             "achievements":[{"key":"x","progress":1}],"wardrobe":{"bg":"sky","ornaments":["o"]},"photoUrl":"http://host/../../Robot_Avatar_1003.png"}
            """);
        player.UpdateWithProfileResponse(record, null);
        // Applying the same record twice shows that lists are replaced, not added to: one
        // achievement and one ornament remain. The values are also tidied: an iq of 0 becomes 1,
        // RefLex turns to lower case, and the double space in the name does not spoil the initial.
        player.UpdateWithProfileResponse(record, null);
        Assert.Equal(("Blue F.", 1, "reflex,", true, 120), (player.shortenedName, player.iq, player.unlockedMinigames, player.isOnline, player.xp));
        Assert.Single(player.achievements);
        Assert.Single(player.wardrobe!.ornaments!);
        Assert.Equal("avatars/default-player", Players.Get("zzz999")!.portrait);
        Assert.Same(player, Players.GetPlayerByName("Blue F."));
        // The fox takes two chars in a C# string, so cutting after the first char of the second
        // word would leave half a character.
        player.name = "Zoé 🦊Fox";
        Assert.Equal("Zoé 🦊.", player.shortenedName);
    }

    /// <summary>
    /// The width asked for picks the next larger size: 99 gives 100, but 100 already gives 300, and
    /// 700 is held at 640. Plain http becomes https. A stock portrait or an empty address causes no
    /// request.
    /// </summary>
    [Theory]
    [InlineData("http://host/upload/v1/face.jpg", 99, "https://host/upload/w_100/v1/face.jpg")]
    [InlineData("http://host/upload/v1/face.jpg", 100, "https://host/upload/w_300/v1/face.jpg")]
    [InlineData("https://host/upload/v1/face.jpg", 300, "https://host/upload/w_640/v1/face.jpg")]
    [InlineData("https://host/upload/v1/face.jpg", 700, "https://host/upload/w_640/v1/face.jpg")]
    [InlineData("https://host/upload/v1/click.jpg", 99, "https://host/upload/w_100/v1/click.jpg")]
    [InlineData("https://host/upload/profileStockPhotos/mei.jpg", 99, null)]
    [InlineData("", 99, null)]
    public void A_photo_is_fetched_in_one_of_three_widths_unless_it_is_a_portrait_of_ours(string address, int width, string? fetched)
    {
        var player = Players.Get("someone")!;
        player.photoUrl = address;
        var photo = player.GetProfilePicture(this, width);
        Assert.True(Host.StepWhileWaiting(() => photo.IsCompleted));
        // The web has nothing, so the photo is null in each case and only the address tells the
        // cases apart.
        Assert.Null(photo.Result);
        // Also fails when more than one address was fetched, because SingleOrDefault throws then.
        Assert.Equal(fetched, _fetched.SingleOrDefault());
        Assert.Equal(address.Contains("mei") ? "avatars/mei" : "avatars/default-player", player.portrait);
    }

    [Fact]
    public void Profiles_are_asked_for_in_batches_and_every_caller_is_answered()
    {
        var answers = new List<bool>();
        _service.Answer = _ => """{"scriptData":{"profiles":[{"id":"player0","displayName":"Zero"}]}}""";
        for (var i = 0; i < 25; i++) Players.Get("player" + i)!.UpdateProfile(answers.Add, false);
        // Long enough for the first batch only: ten of the 25 players, in a single request.
        Host.StepFor(0.15);
        Assert.Equal(10, Assert.Single(Asked("PlayerProfiles")).GetString("playerIDs")!.Split(',').Length);
        // One was in the reply, nine were not.
        Assert.Equal((1, 9), (answers.Count(a => a), answers.Count(a => !a)));
        Assert.Equal("Zero", Players.Get("player0")!.name);

        // From here the server gives no answer, and the other 15 callers must still hear back, in
        // batches of 10 and 5.
        _service.Answer = _ => null;
        Host.StepFor(1);
        Assert.Equal([10, 10, 5], Asked("PlayerProfiles").Select(request => request.GetString("playerIDs")!.Split(',').Length));
        Assert.Equal(25, answers.Count);
        // There is no step after this call, so a player already asked for in vain is answered
        // within the call itself.
        Players.Get("player3")!.UpdateProfile(answers.Add, false);
        Assert.Equal(26, answers.Count);
    }

    [Fact]
    public void The_account_fills_the_signed_in_player()
    {
        var me = _app.Get<ILocalUser>();
        var ready = 0;
        me.NotifyOnInitComplete(_ => ready++);
        // The favourite players arrive as one string of quoted ids, not as a list, and have to be
        // taken apart. The id in the profile differs from the signed-in one on purpose; the
        // signed-in one must stay.
        me.UpdateLocalPlayerDetails(new AccountDetailsResponse(Record("""
            {"currency1":250,"currency5":30,"currency6":7,"currencies":{"ReplayToken":5},"location":{"country":"DE"},"virtualGoods":{"a":2},
             "scriptData":{"profile":{"velmoraID":"other","displayName":"Mei","AcceptedTOSVersion":3,"favoriteGames":["reflex"]},
              "favoritePlayers":"\"p1\",\"p2\"","tutorialInfo":["reflex"],"recentInvites":[{"gameKey":"counting"}],"bundles":["starterpack"]}}
            """)));
        Assert.Equal(("Mei", "me0001", 3, "DE", 1), (me.name, me.velmoraID, me.AcceptedTOSVersion, me.country, ready));
        Assert.Equal((250, 30, 7, 5), (Wallet.Coins.Value, Wallet.Xp.Value, Wallet.Gems.Value, Wallet.Replays.Value));
        Host.Step(2);
        // The country found in the account is sent back to the profile, once.
        Assert.Equal("country", Assert.Single(Asked("SetStringDataToMyProfile")).GetString("key"));
        Assert.Equal(["p1", "p2"], _app.Get<ISocial>().playerFavorites);
        // A bundle listed in the account is no longer on offer.
        Assert.False(me.BundleAvailable("starterpack"));
        // Two are owned, so taking five stops at 0 and does not go negative.
        me.UpdateVirtualGoods("a", -5);
        Assert.Equal(0, me.VirtualGoodsOwned("a"));

        me.AddFavoriteGame("counting");
        // Adding a game again neither repeats it in the list nor sends a second update. The newest
        // favourite comes first.
        me.AddFavoriteGame("counting");
        Assert.Equal(["counting", "reflex"], me.favMinigames());
        Host.Step(2);
        Assert.Single(Asked("UpdateFavoriteMinigames"));
        me.UpdateRecentGames("reflex");
        me.UpdateRecentGames("counting");
        Assert.Equal(["counting", "reflex"], me.MiniGameShortCuts);

        // A public record with the signed-in player's id must not overwrite the account's name,
        // and a record without an id must do no harm.
        Players.UpdatePlayers([Record("""{"id":"me0001","displayName":"Somebody"}"""), Record("""{"displayName":"No id"}""")]);
        Assert.Equal("Mei", me.name);
    }
}

public class LevelTableTests : TestApp
{
    /// <summary>
    /// The table starts level 2 at 100 points and level 3 at 100 + 150 = 250, so 99 and 249 are the
    /// last points of their levels. Points beyond the table stay at its last level.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(99, 1)]
    [InlineData(100, 2)]
    [InlineData(249, 2)]
    [InlineData(250, 3)]
    [InlineData(10000, 3)]
    public void Levels_follow_from_the_table(int xp, int level)
    {
        var signals = new SignalBus();
        signals.Declare<ZingwellReloadSignal>();
        var connection = Stub.Of<IConnectionManager>();
        // The first request is refused, so the manager is still not loaded once the connection is
        // ready. It has to ask again by itself within the six seconds stepped below.
        var loader = new TableLoader { Refusals = 1 };
        using var levels = new IQXPManager(loader, new Config(), connection, signals);
        Assert.Equal((false, "unknown", 0), (levels.isLoaded, levels.version, levels.XPDeltaForIq(2)));
        Stub.Ready(connection);
        Assert.False(levels.isLoaded);
        Host.StepFor(6);
        Assert.Equal(level, levels.CalculateIQForXP(xp));
        // Level 7 is beyond the table and gets the total of the last level, 250. Level 0 has no
        // entry and gives 0.
        Assert.Equal((150, 250, 250, 0), (levels.XPDeltaForIq(2), levels.XPTotalForIq(3), levels.XPTotalForIq(7), levels.XPDeltaForIq(0)));
    }

    private sealed class TableLoader : IConfigLoader
    {
        public int Refusals;

        /// <summary>
        /// Answers within the call. With Refusals at 1, the first call gives null and lowers it to
        /// 0, and later calls give the table. The cast goes through object because T is not known
        /// here; asking for any other type would throw.
        /// </summary>
        public void GetBlob<T>(string key, int reqVersion, Action<T?>? completion) where T : class => completion!(Refusals-- > 0 ? null : (T)(object)new VersionedIQXPMap
        {
            version = "1", IQXPs = [new() { iq = 1, xp = 100 }, new() { iq = 2, xp = 150, totalXP = 100 }, new() { iq = 3, xp = 200, totalXP = 250 }],
        });

        public void LoadConfig(string json) { }
        public void RequiredConfigList(IReadOnlyList<IRLConfig> requiredConfigs) { }
        public void ListenForAppInitComplete(Action callback) { }
        public IReadOnlyList<IRLConfig>? GetPendingConfigs() => null;
    }
}
