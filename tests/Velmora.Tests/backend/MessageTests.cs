/*
 * Checks the message layer without a server: the JSON that request builders write, the typed
 * reading of leaderboard replies, and the delivery of pushed messages. Requests are compared as
 * exact text, so the order of keys matters too. Replies are parsed with RLObject.FromJson and
 * wrapped in response classes. Pushes go through PushedMessages or RLMessage to the static
 * Listener of their class, which outlives a test, so tests that add handlers must remove them.
 */
namespace Velmora.Tests;

public class MessageTests
{
    /// <summary>
    /// Pairs the JSON a builder writes with the text expected. A value that was never set is left
    /// out, while one set to null is written as null. Setting a value again replaces it but keeps
    /// its first position: recipientId is set to "a", then to "b" after text, and still comes
    /// before lastTimestamp. The same happens to entryCount, which ends as 60 ahead of offset.
    /// </summary>
    public static TheoryData<string, string> Requests =>
        new()
        {
            {
                new LogEventRequest_GetDailyAchievements().JSONString,
                """{"@class":".LogEventRequest","eventKey":"GetDailyAchievements"}"""
            },
            {
                new LogEventRequest_ChatRequest()
                    .Set_action("Send")
                    .Set_recipientId("a")
                    .Set_lastTimestamp(0)
                    .Set_text(null)
                    .Set_recipientId("b")
                    .JSONString,
                """{"@class":".LogEventRequest","eventKey":"ChatRequest","action":"Send","recipientId":"b","lastTimestamp":0,"text":null}"""
            },
            {
                new LogChallengeEventRequest_ChatRequest().SetChallengeInstanceId("c").JSONString,
                """{"@class":".LogChallengeEventRequest","eventKey":"ChatRequest","challengeInstanceId":"c"}"""
            },
            {
                new BuyVirtualGoodsRequest().SetShortCode("hints").SetQuantity(1).JSONString,
                """{"@class":".BuyVirtualGoodsRequest","shortCode":"hints","quantity":1}"""
            },
            {
                new GetLeaderboardEntriesRequest().SetLeaderboards(["LeaguePoints"]).SetSocial(false).JSONString,
                """{"@class":".GetLeaderboardEntriesRequest","leaderboards":["LeaguePoints"],"social":false}"""
            },
            {
                new LeaderboardDataRequest_Tournaments().SetEntryCount(5).SetOffset(20).SetEntryCount(60).JSONString,
                """{"@class":".LeaderboardDataRequest","leaderboardShortCode":"Tournaments","entryCount":60,"offset":20}"""
            },
            {
                new LogEventRequest_SubmitMinigameBoardEntry().Set_msTaken(7).Set_MGkey_diff("a").JSONString,
                """{"@class":".LogEventRequest","eventKey":"SubmitMinigameBoardEntry","msTaken":7,"MGkey_diff":"a"}"""
            },
            {
                new SignInWithAppleConnectRequest("code", "app").JSONString,
                """{"@class":".SignInWithAppleConnectRequest","authorizationCode":"code","clientId":"app","switchIfPossible":true}"""
            },
            {
                new LogEventRequest()
                    .SetEventKey("E")
                    .SetEventAttribute("n", 3)
                    .SetEventAttribute("l", new List<RLData> { new RLRequestData().AddNumber("a", 1) })
                    .JSONString,
                """{"@class":".LogEventRequest","eventKey":"E","n":3,"l":[{"a":1}]}"""
            },
            {
                new RelaycastSender("LogEventRequest")
                    .addParameter("eventKey", "ReplayMinigame")
                    .addScriptData("a", "1")
                    .addScriptData("b", "2")
                    .build()
                    .JSONString,
                """{"@class":".LogEventRequest","eventKey":"ReplayMinigame","scriptData":{"a":"1","b":"2"}}"""
            },
        };

    [Fact]
    public void Leaderboard_entries_read_the_fields_of_their_board()
    {
        var page = new LeaderboardDataRequest_LeaguePoints().BuildResponse(
            RLObject.FromJson("""{"data":[{"points":35.5,"week":7,"ownerId":"a"},null,{"points":34.5,"week":"2024-50"}]}""")!
        );
        // Halves round to the even neighbour: 35.5 gives 36 and 34.5 gives 34. The null row is
        // skipped. A week sent as the number 7 reads as null because the field is a string, and a
        // missing ownerId also gives null.
        Assert.Equal(
            [(36, null, "a"), (34, "2024-50", null)],
            page.Data_LeaguePoints.Select(entry => (entry.points, entry.week, entry.UserId))
        );
        // The reply has no list of first entries, which reads as empty and not as null.
        Assert.Empty(page.First_LeaguePoints);
        var total = new AroundMeLeaderboardRequest_XPBoardGlobalAllTime().BuildResponse(
            RLObject.FromJson("""{"data":[{"SUM-xpAmount":1200},{"SUM_xpAmount":5}]}""")!
        );
        // The field is sent with a hyphen, as "SUM-xpAmount". The second row uses an underscore
        // and therefore yields null.
        Assert.Equal([1200, null], total.Data_XPBoardGlobalAllTime.Select(entry => entry.SUM_xpAmount));
    }

    [Theory]
    [MemberData(nameof(Requests))]
    public void A_request_contains_only_the_values_that_were_set(string json, string expected) => Assert.Equal(expected, json);

    [Fact]
    public void Adding_an_entry_twice_to_a_raw_request_throws()
    {
        // Unlike the typed setters, which overwrite, the raw sender refuses a name it already has.
        // The text at the end shows that the refused calls changed nothing.
        var sender = new RelaycastSender("X").addParameter("a", 1).addScriptData("b", 2);
        Assert.Throws<ArgumentException>(() => sender.addParameter("a", 3));
        Assert.Throws<ArgumentException>(() => sender.addScriptData("b", 3));
        Assert.Equal("""{"@class":".X","a":1,"scriptData":{"b":2}}""", sender.build().JSONString);
    }

    [Fact]
    public void Leaderboard_rows_accept_both_names_of_the_player_field()
    {
        var reply = RLObject.FromJson(
            """{"data":[{"ownerId":"p1","username":"Ann","userName":null},7,{"userId":"","ownerId":"p2","score":2.5}]}"""
        )!;
        var page = new LeaderboardDataResponse(reply);
        // The 7 is no object and is skipped. ownerId is used only if userId is missing: the last
        // row has an empty userId, so the result is "" and not "p2".
        Assert.Equal(["p1", ""], page.Data.Select(row => row.UserId));
        // The row has "username" with a value and "userName" with null; the one with a value is
        // used.
        Assert.Equal("Ann", page.Data.First().UserName);
        Assert.Equal(2, page.Data.Last().GetNumberValue("score"));
        Assert.Empty(page.First);
        // Changes a row that was read from the page. The next read still gives "p1", so such
        // changes don't reach the page.
        page.Data.First().JSONData["ownerId"] = "changed";
        Assert.Equal("p1", page.Data.First().UserId);
        // This response class doesn't fall back to ownerId, so the same first row has no player id
        // here.
        Assert.Null(new AroundMeLeaderboardResponse(reply).Data.First().UserId);
    }

    /// <summary>
    /// For a ScriptMessage, extCode names the kind and its case must match. For other types the
    /// type itself is the name and extCode is ignored. A name in the wrong place gives null:
    /// WalletUpdate as a type, or ChallengeWonMessage as an extCode.
    /// </summary>
    [Theory]
    [InlineData("ScriptMessage", "WalletUpdate", MessageName.WalletUpdate)]
    [InlineData("ScriptMessage", "walletupdate", null)]
    [InlineData("ScriptMessage", "GiftReceived", null)]
    [InlineData("ScriptMessage", "ChallengeWonMessage", null)]
    [InlineData("ScriptMessage", null, null)]
    [InlineData("ChallengeWonMessage", "anything", MessageName.ChallengeWonMessage)]
    [InlineData("FriendMessage", null, null)]
    [InlineData("WalletUpdate", null, null)]
    public void Only_known_pushes_are_delivered(string type, string? extCode, MessageName? expected) =>
        Assert.Equal(expected, PushedMessages.KindOf(type, extCode));

    [Fact]
    public void Every_handler_gets_a_push_even_if_one_throws()
    {
        var heard = new List<long?>();
        Action<ScriptMessage_Poke> failing = _ => throw new InvalidOperationException("a handler's own fault");
        Action<ScriptMessage_Poke> listening = message => heard.Add(message.Data?.GetNumber("n"));
        // The failing handler is added first, so it runs before the listening one. A plain call of
        // the combined delegate would stop at its exception.
        ScriptMessage_Poke.Listener += failing;
        ScriptMessage_Poke.Listener += listening;
        PushedMessages.Create(MessageName.Poke, RLObject.FromJson("""{"data":{"n":4}}""")!)!.NotifyListeners();
        ScriptMessage_Poke.Listener -= listening;
        ScriptMessage_Poke.Listener -= failing;
        Assert.Equal([4], heard);
        // Null shows that no handler is left on the static event, neither from this test nor from
        // an earlier one.
        Assert.Null(ScriptMessage_Poke.Listener);
    }

    [Fact]
    public void A_screen_that_opens_again_gets_each_push_only_once()
    {
        var untilHidden = new Subscriptions();
        var (heard, others) = (0, 0);
        // Stays subscribed throughout and hears all four pokes, which proves that the ones missed
        // by the other handler were really sent.
        using var other = ScriptMessage_Poke.Subscribe(_ => others++);
        for (var showing = 0; showing < 2; showing++)
        {
            ScriptMessage_Poke.Subscribe(_ => heard++).In(untilHidden);
            Poke();
            // Ends the handler of this pass, and the same object is used again in the next.
            // Without this step heard would be 6 and not 2: two pokes with one handler, then two
            // with both.
            untilHidden.Dispose();
            Poke();
        }
        Assert.Equal((2, 4), (heard, others));

        static void Poke() => PushedMessages.Create(MessageName.Poke, new RLObject(".ScriptMessage"))!.NotifyListeners();
    }

    [Fact]
    public void A_record_becomes_the_most_specific_registered_class()
    {
        Assert.False(RL.Available);
        var record = RLObject.FromJson("""{"@class":".ScriptMessage","extCode":"MemoReceived"}""")!;
        Assert.IsType<ScriptMessage>(RLMessage.CreateMessageFromObject(record));
        // Null adds no handler; what matters is that the class is touched, after which the same
        // record becomes the specific type. The check above must therefore come first, and would
        // fail if something in the process had used this class before.
        ScriptMessage_MemoReceived.Listener = null;
        Assert.IsType<ScriptMessage_MemoReceived>(RLMessage.CreateMessageFromObject(record));
        Assert.Null(RLMessage.CreateMessageFromObject(new RLObject(".Unknown")));
    }
}
