/*
 * Tests how PlayerManager and the local player take in server records, choose photos and send
 * changes. The server's reply is set through _service.Answer. Requests that are collected or
 * delayed leave during the host steps, so the tests step first and then count them with Asked.
 * Several checks apply the same data twice, because repeated records and reconnects must not
 * duplicate anything.
 */
namespace Velmora.Tests;

public class PlayerTests : PlayerStage
{
    [Fact]
    public void A_record_updates_the_existing_object_of_its_player()
    {
        var player = Players.Get("abc123456")!;
        Assert.Same(player, Players.Get("abc123456"));
        Assert.Null(Players.Get(""));
        // Without a name, the last six characters of the id follow "Guest".
        Assert.Equal("Guest123456", player.shortenedName);
        var record = Record(
            """
            {"id":"abc123456","displayName":"Blue  Fox","iq":0,"unlockedMinigames":"RefLex,","favoriteGames":["a","b"],"online":1,"xp":120,
             "achievements":[{"key":"x","progress":1}],"wardrobe":{"bg":"sky","ornaments":["o"]},"photoUrl":"http://host/../../Robot_Avatar_1003.png"}
            """
        );
        player.UpdateWithProfileResponse(record, null);
        // The second pass must replace the lists. If it added to them, there would be two
        // achievements and two ornaments.
        player.UpdateWithProfileResponse(record, null);
        // The record is tidied on the way in: the double space does not disturb the short name, an
        // iq of 0 becomes 1 and "RefLex," is stored in lower case.
        Assert.Equal(
            ("Blue F.", 1, "reflex,", true, 120),
            (player.shortenedName, player.iq, player.unlockedMinigames, player.isOnline, player.xp)
        );
        Assert.Single(player.achievements);
        Assert.Single(player.wardrobe!.ornaments!);
        Assert.Equal("avatars/default-player", Players.Get("zzz999")!.portrait);
        Assert.Same(player, Players.GetPlayerByName("Blue F."));
        player.name = "Zoé 🦊Fox";
        // The fox is one character made of two UTF-16 units. Taking one char as the initial would
        // cut it in half.
        Assert.Equal("Zoé 🦊.", player.shortenedName);
    }

    /// <summary>
    /// A width gets the first size whose limit lies above it: 99 gives w_100, 100 gives w_300, and
    /// 300 or more gives w_640. Stock portraits, other hosts and file addresses are not fetched. In
    /// the address with "@", the part before it is user information, so the host is the other one.
    /// </summary>
    [Theory]
    [InlineData("http://images.invalid/upload/v1/face.jpg", 99, "/upload/w_100/v1/face.jpg")]
    [InlineData("http://images.invalid/upload/v1/face.jpg", 100, "/upload/w_300/v1/face.jpg")]
    [InlineData("https://images.invalid/upload/v1/face.jpg", 300, "/upload/w_640/v1/face.jpg")]
    [InlineData("https://images.invalid/upload/v1/face.jpg", 700, "/upload/w_640/v1/face.jpg")]
    [InlineData("https://images.invalid/upload/v1/click.jpg", 99, "/upload/w_100/v1/click.jpg")]
    [InlineData("https://images.invalid/upload/profileStockPhotos/mei.jpg", 99, null)]
    [InlineData("https://elsewhere.example/upload/v1/face.jpg", 99, null)]
    [InlineData("https://images.invalid@elsewhere.example/upload/v1/face.jpg", 99, null)]
    [InlineData("file:///etc/images.invalid/face.jpg", 99, null)]
    [InlineData("", 99, null)]
    public void Photos_are_loaded_in_one_of_three_widths_and_stock_portraits_not_at_all(string address, int width, string? fetched)
    {
        var player = Players.Get("someone")!;
        player.photoUrl = address;
        var photo = player.GetProfilePicture(this, width);
        // The picture finishes only while the host steps, so blocking on the task here could wait
        // forever.
        Assert.True(Host.StepWhileWaiting(() => photo.IsCompleted));
        Assert.Null(photo.Result);
        Assert.Equal(fetched, _fetched.Select(request => new Uri(request).AbsolutePath).SingleOrDefault());
        Assert.Equal(address.Contains("mei") ? "avatars/mei" : "avatars/default-player", player.portrait);
    }

    [Fact]
    public void Robots_do_not_have_the_faces_of_new_players()
    {
        // Being in botIds is what makes this player a robot. The same photo name then leads to a
        // different set of faces.
        _app.Get<Config>().botIds.Add("robot");
        var (robot, newcomer) = (Players.Get("robot")!, Players.Get("newcomer")!);
        for (var number = 1000; number < 1010; number++)
        {
            robot.photoUrl = "profileStockPhotos/Robot_Avatar_" + number;
            newcomer.photoUrl = $"https://images.invalid/upload/{robot.photoUrl}.jpg";
            Assert.Equal(($"avatars/bot-{number}", $"avatars/robot-{number}"), (robot.portrait, newcomer.portrait));
        }
    }

    [Fact]
    public void Profiles_are_requested_in_batches_and_every_caller_gets_an_answer()
    {
        var answers = new List<bool>();
        _service.Answer = _ => """{"scriptData":{"profiles":[{"id":"player0","displayName":"Zero"}]}}""";
        for (var i = 0; i < 25; i++)
            Players.Get("player" + i)!.UpdateProfile(answers.Add, false);
        // Long enough for the first batch and too short for the second.
        Host.StepFor(0.15);
        // 25 players are split into batches of 10, 10 and 5. The first one must leave alone.
        Assert.Equal(10, Assert.Single(Asked("PlayerProfiles")).GetString("playerIDs")!.Split(',').Length);
        // The reply contained one of ten players.
        Assert.Equal((1, 9), (answers.Count(a => a), answers.Count(a => !a)));
        Assert.Equal("Zero", Players.Get("player0")!.name);

        // From here on the server does not reply. The callers of the remaining two batches must
        // still get an answer.
        _service.Answer = _ => null;
        Host.StepFor(1);
        Assert.Equal([10, 10, 5], Asked("PlayerProfiles").Select(request => request.GetString("playerIDs")!.Split(',').Length));
        Assert.Equal(25, answers.Count);
        Players.Get("player3")!.UpdateProfile(answers.Add, false);
        // Answered within the call, without a step of the host.
        Assert.Equal(26, answers.Count);
    }

    [Fact]
    public void Account_details_update_the_signed_in_player()
    {
        var me = _app.Get<ILocalUser>();
        var ready = 0;
        me.NotifyOnInitComplete(_ => ready++);
        me.UpdateLocalPlayerDetails(
            new AccountDetailsResponse(
                Record(
                    """
                    {"currency1":250,"currency5":30,"currency6":7,"currencies":{"ReplayToken":5},"location":{"country":"DE"},"virtualGoods":{"a":2},
                     "scriptData":{"profile":{"velmoraID":"other","displayName":"Mei","AcceptedTOSVersion":3,"favoriteGames":["reflex"]},
                      "favoritePlayers":"\"p1\",\"p2\"","tutorialInfo":["reflex"],"recentInvites":[{"gameKey":"counting"}],"bundles":["starterpack"]}}
                    """
                )
            )
        );
        // The id in the record is "other", but the signed-in player keeps "me0001". Listeners for
        // the end of the start are called once.
        Assert.Equal(("Mei", "me0001", 3, "DE", 1), (me.name, me.velmoraID, me.AcceptedTOSVersion, me.country, ready));
        Assert.Equal((250, 30, 7, 5), (Wallet.Coins.Value, Wallet.Xp.Value, Wallet.Gems.Value, Wallet.Replays.Value));
        Host.Step(2);
        Assert.Equal("country", Assert.Single(Asked("SetStringDataToMyProfile")).GetString("key"));
        // The favourites arrive as quoted ids without the brackets of a list and must still be
        // read.
        Assert.Equal(["p1", "p2"], _app.Get<ISocial>().playerFavorites);
        Assert.False(me.BundleAvailable("starterpack"));
        me.UpdateVirtualGoods("a", -5);
        // Taking 5 from 2 stops at 0 instead of going negative.
        Assert.Equal(0, me.VirtualGoodsOwned("a"));

        _service.userId = me.velmoraID;
        // Without a reply the choice stays unconfirmed. It has to be kept and sent again later.
        _service.Answer = _ => null;
        me.AddFavoriteGame("counting");
        me.AddFavoriteGame("counting");
        // The latest choice comes first, and adding it twice gives one entry and one request.
        Assert.Equal(["counting", "reflex"], me.favMinigames());
        Host.Step(2);
        Assert.Single(Asked("UpdateFavoriteMinigames"));
        me.AddLikedGame("whichsign");
        // At the next start, the account details do not contain the choice yet.
        me.UpdateLocalPlayerDetails(
            new AccountDetailsResponse(Record("""{"scriptData":{"profile":{"favoriteGames":["reflex"]},"likedGames":["reflex"]}}"""))
        );
        // The older list from the server is merged with the unconfirmed choice instead of
        // replacing it.
        Assert.Equal(["counting", "reflex"], me.favMinigames());
        Assert.Equal(["whichsign", "reflex"], me.likedMinigames());
        Host.Step(2);
        var told = Asked("UpdateFavoriteMinigames").Count;
        // The choice is sent once more after the reconnect, and then no more.
        _service.Answer = _ => "{}";
        // The first reconnect delivers the waiting choice. The second must find nothing left to
        // send.
        for (var i = 0; i < 2; i++)
        {
            _service.ComeBack();
            Host.Step(2);
        }
        Assert.Equal(told + 1, Asked("UpdateFavoriteMinigames").Count);
        // A refusal differs from silence: the choice is taken back and not kept for another
        // attempt.
        _service.Answer = _ => Reply.Refused();
        me.AddLikedGame("gone");
        Host.Step(5);
        Assert.DoesNotContain("gone", me.likedMinigames());
        me.UpdateRecentGames("reflex");
        me.UpdateRecentGames("counting");
        Assert.Equal(["counting", "reflex"], me.MiniGameShortCuts);

        // A record in a list of players must not rename the signed-in player, and one without an
        // id must not stop the update.
        Players.UpdatePlayers([Record("""{"id":"me0001","displayName":"Somebody"}"""), Record("""{"displayName":"No id"}""")]);
        Assert.Equal("Mei", me.name);
    }
}
