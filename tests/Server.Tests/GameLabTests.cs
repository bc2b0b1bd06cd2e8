/*
 * Tests how players make, save, publish, remix, hide and delete their own games, and how other
 * players then see and play them. Most steps go through Lab, which sends an action and returns the
 * games in the reply, or through Refused, which returns the error text. The usual path is Create,
 * then Save with a Record in the state Complete, then Publish, and a new maker needs server.Grow()
 * before the last step. The later tests use these games in duels, where PlayFirst sets up a duel
 * and plays its first turn. Times identify versions of a game, so tests move the clock when two
 * saves must differ.
 */
using System.Globalization;
using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class GameLabTests
{
    /// <summary>
    /// A level is itself JSON text and is stored as a string inside the record, so it is compared
    /// character by character.
    /// </summary>
    private const string Template = "brickbreaker",
        RobotsGame = "brickbreaker-duck",
        Level = """{"totalLives":2}""";

    /// <summary>
    /// Tests usually take element 0 as the game that the action made or changed. For List, the
    /// result is the player's own games.
    /// </summary>
    private static async Task<List<JsonObject>> Lab(Player player, string action, JsonObject? parameters = null) =>
        [
            .. (await player.Ask("GameLabRequest", Player.Action(action, parameters)))["miniGameList"]!
                .AsArray()
                .Select(game => game!.AsObject()),
        ];

    /// <summary>
    /// Returns null when the server accepts the action, so a test can assert either outcome.
    /// </summary>
    private static Task<string?> Refused(Player player, string action, JsonObject parameters) =>
        player.Refused("GameLabRequest", Player.Action(action, parameters));

    private static JsonObject Named(string key) => new() { ["key"] = key };

    /// <summary>
    /// The key names the game to copy from, and the title is for the new game.
    /// </summary>
    private static JsonObject Copy(string key, string title) => new() { ["key"] = key, ["title"] = title };

    /// <summary>
    /// The title has spaces around it because the server is expected to trim them. Each call builds
    /// a new tree, so a test can replace members without touching another record.
    /// </summary>
    private static JsonObject Record(string key, string state = "Complete") =>
        new()
        {
            ["key"] = key,
            ["title"] = " Up, Up ",
            ["iconUrl"] = Template + ".png",
            ["cellColor"] = "FF6D63",
            ["previewImageUrl"] = "",
            ["description"] = "Pop it",
            ["gameConfigs"] = new JsonObject { ["Easy"] = Level },
            ["state"] = state,
            ["presetMapping"] = new JsonObject { ["1"] = "Bomb" },
            ["favoritePresetsJson"] = """[{"presetName":"Bomb"}]""",
            ["assetManifest"] = new JsonArray("asset:BB_Brick_Bomb"),
            ["isRemixable"] = true,
        };

    /// <summary>
    /// The new game is still a draft in the state Modified. It has to be saved as Complete before
    /// it can be published.
    /// </summary>
    internal static async Task<string> Create(Player player) =>
        (string)(await Lab(player, "Create", new() { ["templateId"] = Template, ["trackSource"] = "GameLabCreatePanel" }))[0]["key"]!;

    /// <summary>
    /// The save in the middle is needed, because a draft that was only created is refused. The
    /// maker must have been through server.Grow() by then.
    /// </summary>
    internal static async Task<string> Publish(Player player, bool remixable = true)
    {
        var key = await Create(player);
        await Lab(player, "Save", Record(key));
        await Lab(player, "Publish", new() { ["key"] = key, ["isRemixable"] = remixable });
        return key;
    }

    /// <summary>
    /// The paging token is the position of the first entry, written as text, and one call asks for
    /// up to 50 keys. Games from other makers can be among them, so callers look for their own keys
    /// or just at the front.
    /// </summary>
    internal static async Task<string[]> Listed(Player player, string list, string subtype = "", int from = 0) => [.. (
                await player.Ask(
                    "ListMinigameRequest",
                    new()
                    {
                        ["type"] = list,
                        ["subtype"] = subtype,
                        ["entries"] = 50,
                        ["pagingToken"] = $"{from}",
                    }
                )
            )["SurfacingLists"]![0]!["minigameKeys"]!.AsArray().Select(key => (string)key!)];

    /// <summary>
    /// Gives null when the server leaves the game out of its reply, which is how tests see that a
    /// player may not know about it.
    /// </summary>
    private static async Task<JsonNode?> Details(Player player, string key) =>
        (await player.Ask("MinigameRequest", Player.Action("Details", new() { ["minigameKeys"] = new JsonArray(key) })))["miniGameList"]!
            .AsArray()
            .SingleOrDefault();

    [Fact]
    public async Task A_game_is_made_saved_published_found_played_and_hidden()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();

        var made = (await Lab(mei, "Create", new() { ["templateId"] = Template }))[0];
        var key = (string)made["key"]!;
        Assert.Matches("^New_.*[a-zA-Z]_[0-9]{4,5}$", (string)made["title"]!);
        Assert.Equal(("Modified", mei.Id, Template), ((string)made["state"]!, (string)made["creatorId"]!, (string)made["assetId"]!));
        Assert.Contains(Template, (string)made["iconUrl"]!);

        // A saved game is unchanged after a restart.
        await Lab(mei, "Save", Record(key));
        // Both players join again after the restart and get their accounts back, so Mei's list
        // must still contain the game.
        await server.Restart();
        (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var saved = (await Lab(mei, "List")).Single();
        // The record was sent with a space at each end of the title.
        Assert.Equal("Up, Up", (string?)saved["title"]);
        foreach (var member in new[] { "gameConfigs", "presetMapping", "favoritePresetsJson", "assetManifest", "state", "cellColor" })
            Assert.Equal(Record(key)[member]!.ToJsonString(), saved[member]!.ToJsonString());
        // Saving as Complete does not show the game to others. That takes the publication below.
        Assert.DoesNotContain(key, await Listed(ben, "MadeByPlayers"));

        Assert.Equal("Published", (string?)(await Lab(mei, "Publish", new() { ["key"] = key, ["isRemixable"] = false }))[0]["state"]);
        Assert.Equal(key, (await Listed(ben, "MadeByPlayers"))[0]);
        // The record said that the game may be remixed, but the value sent with Publish counts, so
        // it is missing from this list.
        Assert.DoesNotContain(key, await Listed(ben, "Remix"));
        Assert.Equal(Level, (string?)(await Details(ben, key))!["gameConfigs"]!["Easy"]);
        await ben.Play(key, 700);
        var profile = await ben.Ask("PlayerProfiles", new() { ["playerIDs"] = mei.Id });
        Assert.Equal(key, (string?)profile["profiles"]![0]!["publishedGameIds"]![0]);

        // Update changes a published game in place. Title and permission to remix take effect for
        // Ben without another publication.
        await Lab(
            mei,
            "Update",
            new()
            {
                ["key"] = key,
                ["title"] = "Up!",
                ["description"] = "",
                ["isRemixable"] = true,
            }
        );
        Assert.Equal("Up!", (string?)(await Details(ben, key))!["title"]);
        Assert.Equal(key, (await Listed(ben, "Remix", Template))[0]);

        // A player in the middle of a round can finish it and is told that the game is hidden. No list shows it any more.
        await Lab(mei, "Hide", Named(key));
        // Hiding the game a second time, as a retry would, has to be accepted too.
        await Lab(mei, "Hide", Named(key));
        var played = await ben.Play(key, 900);
        Assert.DoesNotContain(key, await Listed(ben, "MadeByPlayers"));
        Assert.Empty(await Lab(mei, "List"));
        var counters = await ben.Ask("MinigameRequest", Player.Action("GetDynamicDetails", new() { ["gameId"] = key }));
        // Both the reply to the finished round and the counters carry the game with its new state,
        // so a client learns of it either way.
        Assert.All([played, counters], reply => Assert.Equal("Hidden", (string?)reply["miniGameList"]![0]!["state"]));
    }

    /// <summary>Makers try their own games many times.</summary>
    [Fact]
    public async Task A_trial_round_does_not_count_as_a_play()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        server.Grow();
        var key = await Publish(mei);
        foreach (var mode in new[] { "Preview", "Solo" })
        {
            await mei.Ask(
                "processEvent",
                new()
                {
                    ["eventName"] = "clientRound",
                    ["data"] = new JsonObject
                    {
                        ["action"] = "Complete",
                        ["gameMode"] = mode,
                        ["miniGame"] = key,
                        ["minigameType"] = "Published",
                        ["info"] = mode,
                    },
                }
            );
        }
        // The two events differ in nothing but their mode, so a count of 1 means that one of them
        // was left out.
        var counters = await mei.Ask("MinigameRequest", Player.Action("GetDynamicDetails", new() { ["gameId"] = key }));
        Assert.Equal(1, (int)counters["details"]!["playCount"]!);
    }

    [Fact]
    public async Task Robots_play_a_new_game_the_next_day()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        await Play(mei, "reflex", 900);
        var key = await Publish(mei);
        // No day has passed yet, so the game must have neither plays nor entries on its board.
        await InTheMorning(0);
        Assert.Equal((0, 0), await Visits());
        await InTheMorning(1);
        var (plays, onBoard) = await Visits();
        Assert.InRange(plays, 2, 3);
        // Each play by a robot must also appear on the leaderboard.
        Assert.Equal(plays, onBoard);
        // Mei has started no duel herself, yet one of her duels must now use the new game.
        var duels = await mei.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 20 }));
        Assert.Single(duels["pingPongGames"]!.AsArray(), game => (string)game!["minigame"]! == key);

        // The level can still be changed, because only robots have played it.
        var other = Record(key);
        // This level differs from the published one. The save goes through because no person has
        // played the game so far.
        other["gameConfigs"] = new JsonObject { ["Easy"] = "{}" };
        await Lab(mei, "Save", other);
        await Lab(mei, "Publish", Named(key));
        await Play(ben, key, 7);
        Assert.Contains(ben.Id, (await Board()).Select(entry => (string)entry!["userId"]!));
        // Ben's round fixes the level: going back to the first one is now refused, although the
        // same kind of change was accepted before he played.
        Assert.NotNull(await Refused(mei, "Save", Record(key)));
        await InTheMorning(1);
        // The total is the robots' plays from the first morning plus Ben's single round, so
        // another morning adds nothing.
        Assert.Equal(plays + 1, (await Visits()).Plays);

        // Sessions are renewed after the clock has moved, so that the following calls use ones
        // issued at the new time. Zero days goes through the same steps and serves as the
        // comparison.
        async Task InTheMorning(int days)
        {
            server.Clock.Ahead += TimeSpan.FromDays(days);
            foreach (var player in new[] { mei, ben })
                player.Session = await player.Client.SessionRefreshAsync(player.Session);
            await mei.Ask("AccountDetailsRequest");
        }

        async Task<(int Plays, int OnBoard)> Visits()
        {
            var counters = await ben.Ask("MinigameRequest", Player.Action("GetDynamicDetails", new() { ["gameId"] = key }));
            return ((int)counters["details"]!["playCount"]!, (await Board()).Count);
        }

        async Task<JsonArray> Board() =>
            (await ben.Ask("MinigameRequest", Player.Action("GetLeaderboard", new() { ["gameId"] = key, ["entries"] = 20 })))[
                "leaderboard"
            ]!["records"]!.AsArray();

        // A new roundId makes each call a round of its own and not a repeat of an earlier one.
        static Task Play(Player player, string game, int score) =>
            player.Ask(
                "SubmitPracticeEntry",
                new()
                {
                    ["minigameKey"] = game,
                    ["msTaken"] = score,
                    ["roundId"] = Guid.NewGuid().ToString(),
                }
            );
    }

    /// <summary>A duplicate keeps pictures that its maker chose. A remix gets new ones.</summary>
    [Fact]
    public async Task A_game_knows_whether_its_maker_chose_its_pictures()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        server.Grow();
        var key = await Publish(mei);
        // Null means that the record never said who chose the pictures, which differs from a plain
        // false.
        Assert.Null(Chosen((await Details(mei, key))!));
        var record = Record(key);
        record["iconIsChosen"] = true;
        Assert.True(Chosen((await Lab(mei, "Save", record))[0]));
        await Lab(mei, "Publish", new() { ["key"] = key, ["isRemixable"] = true });
        Assert.True(Chosen((await Lab(mei, "Duplicate", Copy(key, "Twin")))[0]));
        // The remix must say false, not null, although its source says true.
        Assert.False(Chosen((await Lab(mei, "Remix", Copy(key, "Remix")))[0]));

        static bool? Chosen(JsonNode game) => (bool?)game["iconIsChosen"];
    }

    [Fact]
    public async Task A_remix_lists_its_earlier_versions_oldest_first_even_hidden_ones()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        // A game made by robots is the first ancestor, so the chain has two earlier versions once
        // Ben remixes Mei's remix.
        var first = (string)(await Lab(mei, "Remix", Copy(RobotsGame, "Second Duck")))[0]["key"]!;
        Assert.Equal("Modified", (string?)(await Details(mei, first))!["state"]);
        await Lab(mei, "Save", Record(first));
        await Lab(mei, "Publish", new() { ["key"] = first, ["isRemixable"] = true });

        var remix = (await Lab(ben, "Remix", Copy(first, "Third Duck")))[0];
        // Hiding comes after Ben's remix, so the reply checked next was written while the game was
        // still public. The twin made later shows that the history also survives the hiding.
        await Lab(mei, "Hide", Named(first));

        Assert.Equal([RobotsGame, first], remix["remixHistory"]!.AsArray().Select(key => (string)key!));
        Assert.Equal(
            ("Third Duck", ben.Id, Level),
            ((string)remix["title"]!, (string)remix["creatorId"]!, (string)remix["gameConfigs"]!["Easy"]!)
        );
        // The source was saved with favorite presets, but they are not handed on to the remix.
        Assert.Null(remix["favoritePresetsJson"]);
        Assert.Equal("Hidden", (string?)(await Details(ben, first))!["state"]);
        // Ben can still read the hidden game, but cannot make another remix of it.
        Assert.NotNull(await Refused(ben, "Remix", Copy(first, "Fourth Duck")));

        var twin = (await Lab(ben, "Duplicate", Copy((string)remix["key"]!, "Twin")))[0];
        // A duplicate takes over the history unchanged. It counts as a sibling of the remix, so
        // the remix itself is not added as an ancestor.
        Assert.Equal(remix["remixHistory"]!.ToJsonString(), twin["remixHistory"]!.ToJsonString());
        Assert.Equal(2, (await Lab(ben, "List")).Count);
    }

    [Fact]
    public async Task Only_the_maker_can_change_a_game_and_only_in_the_right_order()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        // The two games cover both sides of publication: one was just created, the other is public
        // but closed to remixes.
        var draft = await Create(mei);
        var open = await Publish(mei, remixable: false);

        // The whole record is sent with each action, so the key and the members of a game are
        // present whichever of them the action reads.
        foreach (var action in new[] { "Save", "Update", "Publish", "Hide", "Delete", "Duplicate" })
        {
            Assert.NotNull(await Refused(ben, action, Record(open)));
            Assert.NotNull(await Refused(ben, action, Record(draft)));
        }
        // Three sources that cannot be remixed: a published game whose maker forbids it, a draft
        // of someone else, and a game that was not made from a template.
        Assert.NotNull(await Refused(ben, "Remix", Copy(open, "Mine")));
        Assert.NotNull(await Refused(ben, "Remix", Copy(draft, "Mine")));
        Assert.NotNull(await Refused(ben, "Remix", Copy("reflex", "Mine")));
        Assert.NotNull(await Refused(mei, "Create", new() { ["templateId"] = "reflex" }));

        // From here on the maker is the one refused. A draft must be saved as Complete before
        // publication, and updating or hiding needs a published game.
        Assert.NotNull(await Refused(mei, "Publish", Named(draft)));
        Assert.NotNull(await Refused(mei, "Update", Record(draft)));
        Assert.NotNull(await Refused(mei, "Hide", Named(draft)));
        // A published game can be hidden but not deleted.
        Assert.NotNull(await Refused(mei, "Delete", Named(open)));
        // A save cannot publish by claiming the state, so the checks made by Publish cannot be
        // skipped.
        Assert.NotNull(await Refused(mei, "Save", Record(draft, "Published")));
        await Lab(mei, "Delete", Named(draft));
        // This record names no version to build on, so after the deletion it is refused and does
        // not become a new game, unlike the outdated copies in the next test.
        Assert.NotNull(await Refused(mei, "Save", Record(draft)));
        Assert.Equal(open, (string?)(await Lab(mei, "List")).Single()["key"]);
    }

    /// <summary>Two devices edit the same version. The second save, or one after a deletion, loses no work and overwrites none.</summary>
    [Theory]
    [InlineData("saved")]
    [InlineData("deleted")]
    [InlineData("forgotten")]
    public async Task An_outdated_copy_is_saved_as_a_game_of_its_own(string meanwhile)
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var key = await Create(mei);
        // Both devices start from this version, and its time is what makes the later save
        // outdated.
        var began = (await Lab(mei, "Save", Record(key)))[0];
        // Builds what a device sends that edited the given version. The reply has the time as
        // text, while the request carries it in milliseconds. The template goes along as assetId,
        // which the new game must show even after the server has lost the old one.
        JsonObject Copy(int lives, JsonObject of)
        {
            var record = Record(key);
            record["gameConfigs"] = new JsonObject { ["Easy"] = $$"""{"totalLives":{{lives}}}""" };
            record["modified"] = ((DateTimeOffset)of["modified"]!).ToUnixTimeMilliseconds();
            record["assetId"] = Template;
            return record;
        }
        static string Lives(JsonNode game) => (string)game["gameConfigs"]!["Easy"]!;

        // Two calls could come in the same millisecond.
        server.Clock.Ahead += TimeSpan.FromSeconds(1);
        // The first device builds on the current version, so the save keeps the key and the reply
        // holds this one game.
        if (meanwhile == "saved")
            Assert.Equal(key, (string?)(await Lab(mei, "Save", Copy(3, began))).Single()["key"]);
        else
            await Lab(mei, "Delete", Named(key));
        // Here the rows are gone entirely, so the server has nothing left that tells it about the
        // key. A normal deletion keeps the row for a while.
        if (meanwhile == "forgotten")
        {
            using var database = server.OpenDatabase();
            database.Run("DELETE FROM lab_game");
        }

        var reply = await Lab(mei, "Save", Copy(4, began));
        // The second call is a retry.
        Assert.Equal((string?)reply[0]["key"], (string?)(await Lab(mei, "Save", Copy(4, began)))[0]["key"]);
        // The work lands in a new game, so the version saved in the meantime is not overwritten.
        Assert.NotEqual(key, (string?)reply[0]["key"]);
        Assert.Equal(
            ("Complete", "Up, Up", Template),
            ((string?)reply[0]["state"], (string?)reply[0]["title"], (string?)reply[0]["assetId"])
        );
        var left = (await Lab(mei, "List")).Select(Lives);
        // In the saved case both versions stay side by side. After a deletion there is just the
        // copy, and the retry above has not added another.
        Assert.Equal(meanwhile == "saved" ? ["""{"totalLives":3}""", """{"totalLives":4}"""] : ["""{"totalLives":4}"""], left);
        // The reply to the outdated save lists the remaining games as well, so that the second
        // device also learns of the other version. The order may differ, so both sides are sorted.
        Assert.Equal(left.Order(), reply.Select(Lives).Order());
        // While the server still has the row, it knows that the key belongs to Mei and refuses
        // Ben's copy. In the forgotten case there is no owner left to compare with, so this is not
        // checked.
        if (meanwhile != "forgotten")
            Assert.NotNull(await Refused(ben, "Save", Copy(5, began)));
    }

    /// <summary>The client compares versions by their time, and the game's own server runs in the language of the player's machine.</summary>
    [Theory]
    [InlineData("da-DK")]
    [InlineData("th-TH")]
    [InlineData("ar-SA")]
    public async Task A_time_is_written_the_same_in_every_language(string language)
    {
        // The three cultures differ where a careless format would show it: Danish writes times
        // with dots, and the Thai and Saudi defaults count years by other calendars.
        CultureInfo.CurrentCulture = new(language);
        Assert.Equal("2026-12-25T22:10:05.123Z", Velmora.Server.Reply.Time(1798236605123L));
    }

    [Fact]
    public async Task Saving_again_after_a_lost_reply_creates_no_second_game()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var key = await Create(mei);
        var began = (await Lab(mei, "Save", Record(key)))[0];
        // Both saves build on the same old version, as if the reply to the first had been lost.
        // Their common saveId marks them as the work of one editor, so the second replaces the
        // first.
        foreach (var lives in new[] { 3, 4 })
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(1);
            var record = Record(key);
            record["gameConfigs"] = new JsonObject { ["Easy"] = $$"""{"totalLives":{{lives}}}""" };
            record["modified"] = ((DateTimeOffset)began["modified"]!).ToUnixTimeMilliseconds();
            (record["assetId"], record["saveId"]) = (Template, "id");
            await Lab(mei, "Save", record);
        }
        // One game under the old key with the later level means that nothing was split off, unlike
        // with two devices.
        var game = (await Lab(mei, "List")).Single();
        Assert.Equal((key, """{"totalLives":4}"""), ((string?)game["key"], (string?)game["gameConfigs"]!["Easy"]));
    }

    /// <summary>Records that a modified client could send, and that would break the clients of other players.</summary>
    [Theory]
    [InlineData("gameConfigs", """{"Easy":"{\"totalLives\":"}""")]
    [InlineData("gameConfigs", """{"Easy":"[1]"}""")]
    [InlineData("gameConfigs", """{"Easy":"{\"\\ud800\":1}"}""")]
    [InlineData("gameConfigs", """{"Easy":"{\"totalLives\":1,\"totalLives\":1}"}""")]
    [InlineData("gameConfigs", """{"Easy":"{\"totalLives\":DIGITS}"}""")]
    [InlineData("iconUrl", "\"../../other/place.png\"")]
    [InlineData("previewImageUrl", "\"http://elsewhere/picture.png\"")]
    public async Task An_invalid_record_is_refused_and_the_saved_one_stays(string member, string value)
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var key = await Create(mei);
        await Lab(mei, "Save", Record(key));
        var broken = Record(key);
        // A number with 400 digits is too large for a double, whose limit has 309. It is put in
        // here to keep the test data readable.
        broken[member] = JsonNode.Parse(value.Replace("DIGITS", new string('1', 400)));

        Assert.NotNull(await Refused(mei, "Save", broken));

        // The refused save must not have been applied in part, so the level from the first save is
        // still there.
        Assert.Equal(Level, (string?)(await Lab(mei, "List")).Single()["gameConfigs"]!["Easy"]);
    }

    [Fact]
    public async Task The_size_of_a_players_games_is_limited()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var large = Record(await Create(mei));
        large["gameConfigs"] = new JsonObject { ["Easy"] = $$"""{"a":"{{new string('x', 800_000)}}"}""" };
        await Lab(mei, "Save", large);
        var copies = 0;
        // Duplicate works without a title. The bound of 40 ends the loop even if no refusal comes,
        // and the range below then fails. The expected 26 to 32 copies amount to roughly 21 to 26
        // million characters of levels.
        while (copies < 40 && await Refused(mei, "Duplicate", Named((string)large["key"]!)) == null)
            copies++;
        // That is more than a hundred long slopes need.
        Assert.InRange(copies, 26, 32);

        // Deleted games are kept for a while, but make room for new ones.
        for (var i = 0; i < 10; i++)
        {
            // The player is at the limit here, so each duplicate needs the room of the deletion
            // before it. Ten rounds show that deleted games do not add up until they block new
            // ones.
            await Lab(mei, "Delete", Named((string)(await Lab(mei, "List"))[^1]["key"]!));
            await Lab(mei, "Duplicate", Named((string)large["key"]!));
        }
    }

    [Fact]
    public async Task A_maker_has_three_games_in_front_and_can_publish_ten_a_day()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var early = await Create(ben);
        await Lab(ben, "Save", Record(early));
        // Without server.Grow() a new player cannot publish, although the game is saved and
        // complete.
        Assert.NotNull(await Refused(ben, "Publish", Named(early)));
        server.Grow();
        // Ben's game is published before Mei's ten, so by time alone it would stand behind them
        // all.
        await Lab(ben, "Publish", new() { ["key"] = early, ["isRemixable"] = true });

        var flood = new List<string>();
        for (var i = 0; i < 10; i++)
        {
            // Games that are published in the same millisecond have no order.
            server.Clock.Ahead += TimeSpan.FromMilliseconds(1);
            // Inserting at the front keeps the newest first: flood[0] is the last one published
            // and flood[9] the first.
            flood.Insert(0, await Publish(mei));
        }
        var more = await Create(mei);
        await Lab(mei, "Save", Record(more));
        // This is Mei's eleventh new game of the day, one over the limit.
        Assert.NotNull(await Refused(mei, "Publish", Named(more)));
        // Hiding a game does not allow another new one. A game that was published before can be published again.
        await Lab(mei, "Publish", new() { ["key"] = flood[0], ["isRemixable"] = true });
        await Lab(mei, "Hide", Named(flood[9]));
        Assert.NotNull(await Refused(mei, "Publish", Named(more)));

        foreach (var list in new[] { "MadeByPlayers", "Remix" })
        {
            var shown = await Listed(ben, list);
            // Mei's three newest games come first and Ben's older one follows directly, so her
            // other games cannot push him down.
            Assert.Equal([.. flood[..3], early], shown[..4]);
        }

        // The assignment replaces the few milliseconds added above and puts the clock one day
        // ahead, where the daily count starts afresh.
        server.Clock.Ahead = TimeSpan.FromDays(1);
        // Mei joins again to get a session from the new day, and the game refused twice yesterday
        // is accepted.
        await Lab(await server.Join("mei"), "Publish", Named(more));
    }

    [Fact]
    public async Task Games_of_blocked_makers_are_left_out()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, eve) = (await server.Join("mei"), await server.Join("ben"), await server.Join("eve"));
        server.Grow();
        var (his, hers) = (await Publish(ben), await Publish(eve));
        await mei.Ask("BlockListRequest", Player.Action("Add", new() { ["playerId"] = eve.Id }));
        foreach (var list in new[] { "MadeByPlayers", "Remix" })
        {
            // The lists can hold other games too, so Intersect reduces them to the two in
            // question. Mei must be left with Ben's game.
            Assert.Equal([his], (await Listed(mei, list)).Intersect([his, hers]));
            // Ben has blocked nobody and sees both. The keys are sorted because the two
            // publications can fall into the same millisecond.
            Assert.Equal(new[] { hers, his }.Order(), (await Listed(ben, list)).Intersect([his, hers]).Order());
        }
    }

    /// <summary>Removed games keep their title for the history of remixes, but not their level, even if their duels are never finished.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Removed_games_make_room_for_new_ones(bool inDuels)
    {
        await using var server = await TestServer.Start();
        var (mei, eve) = (await server.Join("mei"), await server.Join("eve"));
        server.Grow();
        string? key = null;
        // Nine games stay below the limit of ten publications a day, so a failure here would come
        // from the space they take.
        for (var i = 0; i < 9; i++)
        {
            key = await Create(mei);
            var large = Record(key);
            large["gameConfigs"] = new JsonObject { ["Easy"] = $$"""{"a":"{{new string('x', 800_000)}}"}""" };
            await Lab(mei, "Save", large);
            await Lab(mei, "Publish", Named(key));
            // Each guest is new and never plays the second turn, so the duels stay open and the
            // hidden games remain in use.
            if (inDuels)
                await PlayFirst(eve, await server.Join("guest" + i), key);
            await Lab(mei, "Hide", Named(key));
        }
        // Ben has never met this game, yet its title can still be read after it was hidden. That
        // is what the history of a remix needs.
        Assert.Equal("Up, Up", (string?)(await Details(await server.Join("ben"), key!))!["title"]);
    }

    /// <summary>Twenty strangers may send invitations with the longest levels. Loading them all would delay the player's other calls.</summary>
    [Fact]
    public async Task Lists_leave_out_long_levels_of_other_makers()
    {
        await using var server = await TestServer.Start();
        server.Grow();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var (shortOne, longOne) = (await Create(mei), await Create(mei));
        var level = $$"""{"a":"{{new string('x', 800_000)}}"}""";
        foreach (var (key, text) in new[] { (shortOne, Level), (longOne, level) })
        {
            var record = Record(key);
            record["gameConfigs"] = new JsonObject { ["Easy"] = text };
            await Lab(mei, "Save", record);
        }
        using var database = server.OpenDatabase();
        // Setting the state directly makes both games public without going through Publish, so the
        // test needs no server.Grow() for Mei.
        database.Run("UPDATE lab_game SET state = 'Published', published = modified");

        // Returns the level as null when the reply has none, together with whether the reply says
        // so. This tells a level left out on purpose from one that is lost.
        async Task<List<(string? Title, string? Level, bool IsLeftOut)>> Seen(Player player, bool forList) =>
            [
                .. (
                    await player.Ask(
                        "MinigameRequest",
                        Player.Action("Details", new() { ["minigameKeys"] = new JsonArray(shortOne, longOne), ["forList"] = forList })
                    )
                )["miniGameList"]!
                    .AsArray()
                    .Select(game => ((string?)game!["title"], (string?)game["gameConfigs"]?["Easy"], game["levelIsLeftOut"] != null)),
            ];

        // In a list, the long level gives way to the mark and the short one stays. A request for
        // the full details gets both.
        Assert.Equal([("Up, Up", Level, false), ("Up, Up", null, true)], await Seen(ben, forList: true));
        Assert.Equal([("Up, Up", Level, false), ("Up, Up", level, false)], await Seen(ben, forList: false));
        // The maker gets the level.
        Assert.Equal([("Up, Up", Level, false), ("Up, Up", level, false)], await Seen(mei, forList: true));

        // The maker's own list follows a stricter rule than Details: with forList it drops even
        // the short level.
        var own = await Lab(mei, "List", new() { ["forList"] = true });
        Assert.Equal(["Up, Up", "Up, Up"], own.Select(game => (string?)game["title"]));
        Assert.All(own, game => Assert.True(game["gameConfigs"] == null && (bool)game["levelIsLeftOut"]!));
        // Older clients save the list's record again, so they get the levels.
        Assert.Equal([Level, level], (await Lab(mei, "List")).Select(game => (string?)game["gameConfigs"]!["Easy"]));
    }

    [Theory]
    [InlineData("racing", """{"levelAssets":LIST}""")]
    [InlineData("racing", """{"TRACKCONFIG":{"tracknodes":LIST}}""")]
    [InlineData("skiing", """{"levelAssets":[],"levelassets":LIST}""")]
    [InlineData("rererazov", """{"\u004cevelAssets":LIST}""")]
    public async Task A_level_with_too_many_things_is_refused(string template, string level)
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        // The templates differ because each keeps its things under other names. The test data also
        // varies upper and lower case, repeats a name in another case and escapes a letter, and
        // the count must still be found.
        var record = Record((string)(await Lab(mei, "Create", new() { ["templateId"] = template }))[0]["key"]!);
        async Task<string?> Save(int things)
        {
            var list = $"[{string.Join(',', Enumerable.Repeat("{}", things))}]";
            record["gameConfigs"] = new JsonObject { ["Easy"] = level.Replace("LIST", list) };
            // The record is used for two saves, so a clone is sent and the original stays free of
            // a parent.
            return await Refused(mei, "Save", record.DeepClone().AsObject());
        }
        Assert.Null(await Save(150));
        // The message must name the things as the reason. Another rule that happened to refuse the
        // level would not pass.
        Assert.Contains("things", await Save(3000));
        // The list still shows the level with 150 things, so the refused save replaced nothing.
        Assert.Contains("{},{}", (string?)(await Lab(mei, "List")).Single()["gameConfigs"]!["Easy"]);
    }

    [Fact]
    public async Task Too_many_presets_or_pictures_beside_a_level_are_refused()
    {
        await using var server = await TestServer.Start();
        var mei = await server.Join("mei");
        var key = await Create(mei);
        // Favorites are JSON text inside a string, while the other two members are a real object
        // and a real array. Each therefore needs its own builder.
        string Favorites(int count) => $"[{string.Join(',', Enumerable.Repeat("{}", count))}]";
        // D36 pads the number to 36 digits, so the names are distinct and equally long.
        JsonObject Things(int count) =>
            new(Enumerable.Range(0, count).Select(i => KeyValuePair.Create($"{i:D36}", (JsonNode?)"Obstacle_TreeLarge")));
        JsonArray Pieces(int count) => new([.. Enumerable.Range(0, count).Select(i => JsonValue.Create("asset:tree"))]);
        // Each row has an amount that must still be accepted and a heap that must not. Two of the
        // accepted amounts come from LevelLimits.SlopeThings, so they follow that constant when it
        // changes.
        foreach (
            var (member, most, heap) in new (string, JsonNode, JsonNode)[]
            {
                ("favoritePresetsJson", Favorites(400), Favorites(200_000)),
                ("presetMapping", Things(Velmora.LevelLimits.SlopeThings), Things(10_000)),
                ("assetManifest", Pieces(Velmora.LevelLimits.SlopeThings), Pieces(50_000)),
            }
        )
        {
            var record = Record(key);
            record[member] = most;
            Assert.Null(await Refused(mei, "Save", record.DeepClone().AsObject()));
            record[member] = heap;
            Assert.Contains("too large", await Refused(mei, "Save", record));
        }

        // In a long level each quotation mark is escaped. It is still accepted.
        var slope = Record(key);
        // The level has 50,000 entries of nine characters plus commas, about 500,000 in all. Its
        // 200,000 quotation marks need at least one more character each in the request, so a limit
        // on the size sent must leave room for the escapes.
        slope["gameConfigs"] = new JsonObject
        {
            ["Easy"] = $$"""{"a":[{{string.Join(',', Enumerable.Repeat("""{"a":"b"}""", 50_000))}}]}""",
        };
        Assert.Null(await Refused(mei, "Save", slope));
    }

    [Fact]
    public async Task Uploaded_icons_belong_to_their_maker()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        var icon = await Upload(server, mei) + ".png";
        // Makes a new game, saves it with Mei's icon and returns the icon that the server actually
        // stored.
        async Task<string?> SaveWith(Player player)
        {
            var record = Record(await Create(player));
            record["iconUrl"] = icon;
            return (string?)(await Lab(player, "Save", record))[0]["iconUrl"];
        }

        // Ben's save is not refused. The server puts the template's picture in place of an icon
        // that is not his.
        Assert.Equal(Template + ".png", await SaveWith(ben));
        Assert.Equal(icon, await SaveWith(mei));

        using var http = new HttpClient { BaseAddress = server.Address };
        Assert.True((await http.GetAsync("/zingwell/image/upload/w_256/minigames/" + icon)).IsSuccessStatusCode);

        // Hiding Mei's last game with the icon allows the server to delete it for room, although Ben's remix shows it too.
        server.Grow();
        var shown = (string)(await Lab(mei, "List"))[0]["key"]!;
        await Lab(mei, "Publish", new() { ["key"] = shown, ["isRemixable"] = true });
        // A remix may show the icon of its source, although Ben could not choose it for a game of
        // his own.
        Assert.Equal(icon, (string?)(await Lab(ben, "Remix", Copy(shown, "Mine")))[0]["iconUrl"]);
        using var database = server.OpenDatabase();
        // The command is run twice, before and after the hiding, to show that the mark on the
        // picture comes from that step. The count is a 64-bit number, hence 0L and 1L.
        using var needless = database.CreateCommand();
        needless.CommandText = "SELECT count(*) FROM picture WHERE removed IS NOT NULL";
        Assert.Equal(0L, needless.ExecuteScalar());
        await Lab(mei, "Hide", Named(shown));
        Assert.Equal(1L, needless.ExecuteScalar());
    }

    /// <summary>The game was closed before the reply to the first save arrived, so it saves again from the older version.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_remix_is_saved_even_when_its_first_version_or_picture_is_gone(bool isForgotten)
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        var icon = await Upload(server, ben) + ".png";
        var record = Record(await Create(ben));
        record["iconUrl"] = icon;
        await Lab(ben, "Save", record.DeepClone().AsObject());
        await Lab(ben, "Publish", new() { ["key"] = (string)record["key"]!, ["isRemixable"] = true });
        // Mei's remix takes over the icon that Ben uploaded, so the game and its picture have
        // different owners.
        var remix = (await Lab(mei, "Remix", Copy((string)record["key"]!, "Mine")))[0]!;

        // From here the record plays the part of Mei's editor, which still holds the first version
        // of the remix. It is sent as a clone each time because more saves follow.
        record["key"] = (string)remix["key"]!;
        record["modified"] = ((DateTimeOffset)remix["modified"]!).ToUnixTimeMilliseconds();
        record["assetId"] = Template;
        server.Clock.Ahead += TimeSpan.FromSeconds(1);
        record["saveId"] = "first";
        await Lab(mei, "Save", record.DeepClone().AsObject());
        // Removing Mei's rows also removes the remix that connected her with Ben's icon.
        if (isForgotten)
        {
            using var database = server.OpenDatabase();
            database.Run($"DELETE FROM lab_game WHERE creator = '{mei.Id}'");
        }
        // The new saveId stands for the game after its restart, while the version it builds on is
        // unchanged.
        record["saveId"] = "second";
        record["description"] = "Another hour of work";
        var saved = (await Lab(mei, "Save", record.DeepClone().AsObject()))[0]!;
        // The work is kept in both cases. The icon survives while the server still has the remix
        // and comes back as null when the remix was forgotten.
        Assert.Equal(("Another hour of work", isForgotten ? null : icon), ((string?)saved["description"], (string?)saved["iconUrl"]));

        // Ben uses the icon as a photo and then replaces it. The remix still shows it.
        foreach (var photo in new[] { icon, await Upload(server, ben) + ".png" })
        {
            await ben.Ask(
                "SetStringDataToMyProfile",
                new() { ["key"] = "photoUrl", ["value"] = "https://images.invalid/zingwell/image/upload/v1/" + photo }
            );
        }
        using var http = new HttpClient { BaseAddress = server.Address };
        // The icon was a profile photo for a moment and has been replaced, but it must still be
        // served because games use it.
        Assert.True((await http.GetAsync("/zingwell/image/upload/" + icon)).IsSuccessStatusCode);

        // The editor of the remix still sends the old picture.
        record["key"] = (string)saved["key"]!;
        record["modified"] = ((DateTimeOffset)saved["modified"]!).ToUnixTimeMilliseconds();
        // The record still names the icon that the server may have dropped. The save must be
        // accepted even then, or the editor could not save any more.
        Assert.Null(await Refused(mei, "Save", record.DeepClone().AsObject()));
    }

    private static async Task<string> Upload(TestServer server, Player player)
    {
        using var http = new HttpClient { BaseAddress = server.Address };
        var reply = await ImageTests.Upload(http, ImageTests.Png(8, 8), player.Session.AuthToken);
        // The reply gives the name with its folders in front. Records hold just the last part, to
        // which callers add the extension.
        return ((string)JsonNode.Parse(await reply.Content.ReadAsStringAsync())!["public_id"]!).Split('/')[^1];
    }

    [Fact]
    public async Task Only_the_maker_and_opponents_can_see_an_unpublished_game()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, eve) = (await server.Join("mei"), await server.Join("ben"), await server.Join("eve"));
        server.Grow();
        // Mei ends up with two games that nobody else can find in a list: one never published, one
        // published and then hidden.
        var (draft, shown) = (await Create(mei), await Publish(mei));
        await Lab(mei, "Save", Record(draft));
        foreach (var key in new[] { draft, shown })
        {
            await mei.Play(key, 700);
            await mei.Ask("UpdateFavoriteMinigames", Player.Action("Add", new() { ["minigame"] = key }));
        }
        await Lab(mei, "Hide", Named(shown));
        async Task<string> Seen(Player by) =>
            (await by.Ask("PlayerProfiles", new() { ["playerIDs"] = mei.Id }))["profiles"]![0]!.ToJsonString();

        // Rounds of the draft count in the profile that others see, but without its name.
        Assert.Contains("\"roundCount\":2", await Seen(eve));
        // The hidden game was public before, so its name may stay in the profile. The draft's name
        // must not appear there, nor in the suggested matches.
        Assert.Contains(shown, await Seen(eve));
        Assert.DoesNotContain(draft, await Seen(eve));
        Assert.DoesNotContain(draft, (await eve.Call("RequestPVPMatches")).ToJsonString());
        // Mei's own account still names the draft in her statistics and favorites, so the name is
        // held back from others, not lost.
        Assert.Contains(draft, (await mei.Ask("AccountDetailsRequest"))["profile"]!["detailedGameStats"]!.ToJsonString());
        Assert.Contains(draft, (await mei.Ask("AccountDetailsRequest"))["profile"]!["favoriteGames"]!.ToJsonString());

        var duel = (string)
            (await mei.Ask("PingPongRequest", Player.Action("CreateRelationship", new() { ["opponentId"] = ben.Id })))["relationships"]![
                0
            ]!["relationshipId"]!;
        // Picking the draft for the duel is what allows Ben to see it, even before he accepts the
        // invitation.
        await mei.Ask("PingPongRequest", Player.Action("PickGame", new() { ["relationshipId"] = duel, ["minigame"] = draft }));
        await Lab(mei, "Delete", Named(draft));
        // The maker and the opponent know the draft even after its deletion. Eve has no tie to it,
        // but may look at the hidden game, which was public once.
        foreach (var (player, key, knows) in new[] { (mei, draft, true), (ben, draft, true), (eve, draft, false), (eve, shown, true) })
        {
            Assert.Equal(knows, await Details(player, key) != null);
            foreach (var action in new[] { "GetDynamicDetails", "GetLeaderboard", "GetComments" })
                Assert.Equal(knows, await player.Refused("MinigameRequest", Player.Action(action, new() { ["gameId"] = key })) == null);
            // A score can be sent exactly when the game can be seen. Otherwise a refusal or its
            // absence would tell Eve whether a key exists.
            Assert.Equal(knows, await player.Refused("SubmitPracticeEntry", Player.Round(key, 100, "trial")) == null);
        }
    }

    /// <summary>An unpublished game can be played in a duel, which goes on after the maker has deleted the game.</summary>
    [Fact]
    public async Task Duels_can_use_games_made_by_players()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        var key = await Create(mei);
        async Task<JsonNode> Duel(Player player, string action, JsonObject parameters) =>
            await player.Ask("PingPongRequest", Player.Action(action, parameters));
        var duel = (string)
            (await Duel(mei, "CreateRelationship", new() { ["opponentId"] = ben.Id }))["relationships"]![0]!["relationshipId"]!;
        JsonObject Choice(string game) => new() { ["relationshipId"] = duel, ["minigame"] = game };

        var hidden = await Publish(ben);
        await Lab(ben, "Hide", Named(hidden));
        // Mei cannot pick a hidden game of someone else, although her own draft is allowed next.
        Assert.NotNull(await mei.Refused("PingPongRequest", Player.Action("PickGame", Choice(hidden))));
        var game = (await Duel(mei, "PickGame", Choice(key)))["pingPongGames"]![0]!;
        Assert.Equal("Private", (string?)game["minigameGameType"]);
        // Mei plays her turn before Ben has accepted, and the game is deleted between the two
        // turns.
        await Duel(mei, "SubmitScore", new() { ["pingPongGameId"] = (string?)game["pingPongGameId"], ["score"] = 100 });
        await Lab(mei, "Delete", Named(key));

        await Duel(ben, "AcceptRelationship", new() { ["relationshipId"] = duel });
        Assert.NotNull(await Details(ben, key));
        var decided = await Duel(ben, "SubmitScore", new() { ["pingPongGameId"] = (string?)game["pingPongGameId"], ["score"] = 200 });
        // Ben's 200 beats Mei's 100, so the duel was decided normally without the deleted game.
        Assert.Equal(ben.Id, (string?)decided["pingPongGames"]![0]!["winner"]);
    }

    private static async Task<JsonNode> Duel(Player player, string action, JsonObject parameters) =>
        await player.Ask("PingPongRequest", Player.Action(action, parameters));

    /// <summary>Begins a duel that the second player accepts, and plays the first turn.</summary>
    private static async Task<string> PlayFirst(Player first, Player second, string game, Func<Task>? meanwhile = null)
    {
        var made = await Duel(first, "CreateRelationship", new() { ["opponentId"] = second.Id });
        var duel = (string)made["relationships"]![0]!["relationshipId"]!;
        await Duel(second, "AcceptRelationship", new() { ["relationshipId"] = duel });
        var picked = await Duel(first, "PickGame", new() { ["relationshipId"] = duel, ["minigame"] = game });
        var id = (string)picked["pingPongGames"]![0]!["pingPongGameId"]!;
        if (meanwhile != null)
            await meanwhile();
        await Duel(first, "SubmitScore", new() { ["pingPongGameId"] = id, ["score"] = 100 });
        return id;
    }

    [Fact]
    public async Task An_opponent_cannot_see_later_changes_of_a_draft()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        var draft = await Create(mei);
        var game = await PlayFirst(mei, ben, draft);
        // Ben's score finishes the game, so no running duel holds on to the draft any longer.
        await Duel(ben, "SubmitScore", new() { ["pingPongGameId"] = game, ["score"] = 200 });
        Assert.NotNull(await Details(ben, draft));
        await Lab(mei, "Save", Record(draft));
        // The duel let Ben see the version that he played. Once Mei saves again, the draft is hers
        // alone, although the level in this record was all that changed.
        Assert.Null(await Details(ben, draft));
    }

    /// <summary>Likes, comments and scores belong to the level that earned them.</summary>
    [Theory]
    [InlineData("play")]
    [InlineData("like")]
    [InlineData("talk")]
    public async Task A_level_that_others_played_liked_or_commented_on_cannot_be_changed(string how)
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        var key = await Publish(mei);
        // Each case adds the member that its action needs, so one object serves both the like and
        // the comment.
        var game = new JsonObject { ["gameId"] = key };
        switch (how)
        {
            case "play":
                await ben.Play(key, 700);
                break;
            case "like":
                game["type"] = "Add";
                await ben.Ask("MinigameRequest", Player.Action("Like", game));
                break;
            case "talk":
                game["message"] = "Lovely";
                await ben.Ask("MinigameRequest", Player.Action("PostComment", game));
                break;
        }
        var harder = Record(key);
        harder["gameConfigs"] = new JsonObject { ["Easy"] = """{"totalLives":1}""" };
        // The clone leaves the record free for the later saves, where it gets another key.
        Assert.NotNull(await Refused(mei, "Save", harder.DeepClone().AsObject()));

        // Saving the game as a draft first does not help.
        await Lab(mei, "Save", Record(key, "Saved"));
        // The save just before was accepted because its level was unchanged. Its new state must
        // not open a way to change the level afterwards.
        Assert.NotNull(await Refused(mei, "Save", harder.DeepClone().AsObject()));
        Assert.Equal(Level, (string?)(await Details(ben, key))!["gameConfigs"]!["Easy"]);

        // A duplicate has a key of its own and no plays, likes or comments, so the harder level
        // can be saved there.
        harder["key"] = (string)(await Lab(mei, "Duplicate", Copy(key, "Harder")))[0]["key"]!;
        await Lab(mei, "Save", harder);
    }

    /// <param name="whilePlaying">Whether the maker changes the level before the first score arrives, which an offline player sends later.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public async Task Both_players_of_a_duel_get_the_same_level_even_when_its_maker_changes_it(bool published, bool whilePlaying)
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        // In the published case the steps below save and publish the same level again, which
        // leaves a public game. In the other case they leave a complete but unpublished one.
        var key = published ? await Publish(mei) : await Create(mei);
        await Lab(mei, "Save", Record(key));
        if (published)
            await Lab(mei, "Publish", Named(key));
        var harder = Record(key);
        harder["gameConfigs"] = new JsonObject { ["Easy"] = """{"totalLives":1}""" };
        // Ben's socket is opened before the save, so that a message caused by the change cannot be
        // missed.
        async Task Change()
        {
            await ben.OpenSocket();
            await Lab(mei, "Save", harder);
        }

        var game = await PlayFirst(mei, ben, key, whilePlaying ? Change : null);
        if (!whilePlaying)
            await Change();

        var told = (await ben.Pushed("PingPongUpdate"))["data"]!["pingPongGames"]![0]!;
        Assert.Equal(game, (string?)told["pingPongGameId"]);
        // The key is taken from the message and not from the variable, because the duel may refer
        // to the old level under another key than the maker's game.
        Assert.Equal(Level, (string?)(await Details(ben, (string)told["minigame"]!))!["gameConfigs"]!["Easy"]);
        // Mei's list has one game with the new level, so whatever keeps the old level for the duel
        // does not show up among her games.
        Assert.Equal(harder["gameConfigs"]!.ToJsonString(), (await Lab(mei, "List")).Single()["gameConfigs"]!.ToJsonString());
        // Ben answers with the id from before the change, and his 200 beats Mei's 100.
        var decided = await Duel(ben, "SubmitScore", new() { ["pingPongGameId"] = game, ["score"] = 200 });
        Assert.Equal(ben.Id, (string?)decided["pingPongGames"]![0]!["winner"]);
    }

    [Fact]
    public async Task A_level_in_a_running_duel_stays_when_its_maker_needs_room()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        server.Grow();
        // Saves a level of about 850,000 characters into the given game and returns the refusal,
        // or null while there is room.
        async Task<string?> Fill(string key)
        {
            var large = Record(key);
            large["gameConfigs"] = new JsonObject { ["Easy"] = $$"""{"name":"{{new string('x', 850_000)}}"}""" };
            return await Refused(mei, "Save", large);
        }
        var key = await Create(mei);
        await Fill(key);
        await Lab(mei, "Publish", Named(key));
        var game = await PlayFirst(ben, mei, key);
        // Mei replaces the long level while Ben's turn is already played, so from now on the old
        // one is needed by the duel alone.
        await Lab(mei, "Save", Record(key));
        // Creates and fills games until the limit on a player's games refuses one. This puts the
        // server under pressure to drop what it can.
        while (await Fill(await Create(mei)) == null) { }

        var decided = await Duel(mei, "SubmitScore", new() { ["pingPongGameId"] = game, ["score"] = 50 });
        // Ben's 100 from the first turn beats Mei's 50, so the duel could still be finished after
        // the room ran out.
        Assert.Equal(ben.Id, (string?)decided["pingPongGames"]![0]!["winner"]);
    }

    [Fact]
    public async Task A_duel_goes_on_when_the_maker_of_its_game_is_deleted()
    {
        await using var server = await TestServer.Start();
        var (mei, ben, eve) = (await server.Join("mei"), await server.Join("ben"), await server.Join("eve"));
        server.Grow();
        // Neither player made the game. Mei has played her turn and Ben's is open when Eve's
        // account goes.
        await PlayFirst(mei, ben, await Publish(eve));
        await ben.OpenSocket();

        await eve.Call("DeleteAccount");
        // The message clears the active game of the duel, so Ben's client does not wait for a turn
        // on a level that is gone.
        Assert.Null((string?)(await ben.Pushed("PingPongUpdate"))["data"]!["relationships"]![0]!["activePingPongGameId"]);

        // Ben loses neither coins nor the duel, and Mei picks again.
        var left = await Duel(ben, "ListRelationships", new() { ["entries"] = 50 });
        Assert.Empty(left["pingPongGames"]!.AsArray());
        Assert.Equal(mei.Id, (string?)left["relationships"]![0]!["nextGameSelector"]);
        var duel = (string)left["relationships"]![0]!["relationshipId"]!;
        // The duel itself is still there and accepts another game from the player named as the
        // next to pick.
        await Duel(mei, "PickGame", new() { ["relationshipId"] = duel, ["minigame"] = "reflex" });
    }
}
