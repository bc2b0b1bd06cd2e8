/*
 * Runs the duel manager against a fake service that answers with JSON built by the helpers at the
 * top. A test usually calls Load, which sets the reply to the first list request and waits until
 * the manager is ready. It then changes the answer or pushes a message, steps the host so that
 * time passes, and checks the lists, the cached games and the requests that were sent. Time moves
 * only when the host is stepped, so a reply can be kept under way while something else happens.
 * The answer and the stored preferences have to be in place before the manager is first fetched.
 */
namespace Velmora.Tests;

public class DuelTests : PlayerStage
{
    private const string Me = "me0001";

    /// <summary>
    /// The key contains the player's id, so an open turn stored for one player is not found for
    /// another on the same device.
    /// </summary>
    private static string TurnOf(string player) => $"{RetryQueue.Prefix}turn_{player}";

    /// <summary>
    /// Writes one relationship as JSON. The id joins both player ids in ordinal order, so "a" gives
    /// "a.me0001" but "zed" gives "me0001.zed". The {0} in accepted becomes the opponent's id, and
    /// time is an age in milliseconds, so 5000 means changed five seconds ago. The text in more is
    /// added as raw JSON after the last field and must start with a comma.
    /// </summary>
    private static string Duel(
        string other,
        string? game = null,
        string accepted = "\"me0001\",\"{0}\"",
        string next = Me,
        long time = 0,
        string more = ""
    ) =>
        $$"""
            {"relationshipId":"{{string.Join(
                '.',
                new[] { other, Me }.Order(StringComparer.Ordinal)
            )}}","playerOneId":"{{other}}","playerTwoId":"{{Me}}","activePingPongGameId":"{{game}}",
             "acceptedPlayerIds":[{{string.Format(
                accepted,
                other
            )}}],"nextGameSelector":"{{next}}","lastUpdateTime":{{App.Clock.UtcNow.ToUnixTimeMilliseconds() - time}}{{more}}}
            """;

    /// <summary>
    /// Contains no relationshipId. Tests that need one insert it at index 1, right after the
    /// opening brace.
    /// </summary>
    private static string Game(string id, string by, string scores = "", string winner = "") =>
        $$"""{"pingPongGameId":"{{id}}","minigame":"reflex","playerSelected":"{{by}}","scores":[{{scores}}],"winner":"{{winner}}"}""";

    private static string Reply(string[] duels, params string[] games) =>
        $$$"""{"scriptData":{"relationships":[{{{string.Join(',', duels)}}}],"pingPongGames":[{{{string.Join(',', games)}}}]}}""";

    /// <summary>
    /// Requests other than the first list get null from this answer, so a test that needs other
    /// replies must replace it after loading.
    /// </summary>
    private PingPongManager Load(string reply)
    {
        _service.Answer = request => request.GetString("action") == "ListRelationships" ? reply : null;
        var duels = _app.Get<PingPongManager>();
        Assert.True(Host.StepWhileWaiting(() => duels.initComplete));
        return duels;
    }

    [Fact]
    public void Duels_are_sorted_by_the_players_next_action()
    {
        // The names tell who has to play next: a score by me0001 leaves the turn to the opponent,
        // and a score by b leaves it to the player.
        const string theirTurn = """{"playerId":"me0001","score":5}""",
            myTurn = """{"playerId":"b","score":7}""";
        var duels = Load(
            Reply(
                [
                    Duel("a", "ga"),
                    Duel("b", "gb"),
                    Duel("c", next: "c"),
                    Duel("d", "gd", "\"{0}\""),
                    Duel("e", "ge", "\"{0}\""),
                    Duel("f", "gf", "\"me0001\""),
                    Duel("g"),
                    Duel("h", more: ",\"muted\":true"),
                    Duel("i", time: 8L * 24 * 3600 * 1000),
                    """{"relationshipId":"of nobody"}""",
                ],
                Game("ga", Me, theirTurn),
                Game("gb", "b", myTurn),
                Game("gd", "d", """{"playerId":"d","score":1}"""),
                Game("ge", "e"),
                Game("gf", Me, theirTurn)
            )
        );

        // The order is an invitation whose sender has played (d), a turn to play (b), then a game
        // to choose (g). The muted duel h, the eight days old duel i and the record without
        // players are left out.
        Assert.Equal(["d", "b", "g"], duels.ActiveRelationships.Select(duel => duel.Opponent!.velmoraID));
        // This count is read from the record of b but covers the three active duels, not just the
        // one with b.
        Assert.Equal(3, Players.Get("b")!.activePingPongRelationships);
        Assert.Equal(
            [
                ("a", PingPongRelationship.State.OpponentTurn),
                ("c", PingPongRelationship.State.OpponentChoice),
                ("f", PingPongRelationship.State.InvitePending),
            ],
            duels.ShownRelationships.Skip(3).Select(duel => (duel.Opponent!.velmoraID, duel.CurrentState))
        );
        // An invitation is listed only after its sender has played.
        Assert.Null(duels.AllRelationships.FirstOrDefault(duel => duel.Opponent!.velmoraID == "e"));
        // The duel stays known although it is not listed, so a direct lookup by opponent still
        // finds it.
        Assert.NotNull(duels.GetRelationshipByOpponent("e"));
    }

    [Fact]
    public void After_a_lost_connection_pages_are_loaded_back_to_the_last_known_change()
    {
        // In all three duels the opponent picks the next game, so none is active at first. The
        // newest known change is that of a, 5000 ms ago.
        var duels = Load(Reply([Duel("a", next: "a", time: 5000), Duel("b", next: "b", time: 6000), Duel("c", next: "c", time: 7000)]));
        // The reply to the player's own request says nothing about changes by others.
        var own = Duel("b", next: "b", time: 500);
        _service.Answer = _ => Reply([own]);
        _ = duels.MuteRelationship("b.me0001");
        Host.StepFor(0.1);
        // The first page reaches back 500 ms, which is newer than the known 5000, so a second page
        // is needed. That one reaches back 7000 ms and ends the search, although it offers another
        // token. Had the player's own change at 500 counted as the last known one, loading would
        // stop after the first page and the change in a would be missed.
        _service.Answer = request =>
            request.GetObject("params")!.GetString("pagingToken") switch
            {
                null => Reply([Duel("new", "g", "\"{0}\""), own], Game("g", "new", """{"playerId":"new","score":1}"""))
                    .Replace("{\"relationships", "{\"pagingToken\":\"more\",\"relationships"),
                _ => Reply([Duel("a", time: 1000), Duel("c", next: "c", time: 7000)])
                    .Replace("{\"relationships", "{\"pagingToken\":\"old\",\"relationships"),
            };
        var before = Asked("PingPongRequest").Count;
        _service.ComeBack();
        Host.StepFor(1);
        // The duel with a is active now because its newer record on the second page names the
        // player as the next to pick.
        Assert.Equal(["new", "a"], duels.ActiveRelationships.Select(duel => duel.Opponent!.velmoraID));
        Assert.Equal(2, Asked("PingPongRequest").Count - before);
    }

    [Fact]
    public void A_declined_invitation_is_removed()
    {
        var duels = Load(Reply([Duel("a", "ga", "\"me0001\""), Duel("b")], Game("ga", Me)));
        // The list also names an id that the manager does not know, which must not disturb the
        // removal of the other. Read as Unix milliseconds, removedTime lies in the year 2286, so
        // the removal is newer than the stored record.
        _service.Push<ScriptMessage_PingPongUpdate>(
            new { removedRelationships = new[] { "a.me0001", "unknown" }, removedTime = 9_999_999_999_999 }
        );
        Host.StepFor(0.1);
        Assert.Equal(["b"], duels.AllRelationships.Select(duel => duel.Opponent!.velmoraID));
    }

    [Fact]
    public void Several_requests_for_an_unknown_duel_send_one_call()
    {
        var duels = Load(Reply([]));
        // The delay keeps the first call unanswered while the second profile update and the
        // explicit request arrive at 0.5 seconds. Both have to join that call.
        _service.Delay = 1;
        _service.Answer = _ => Reply([Duel("zed")]);
        var zed = Players.Get("zed")!;
        var record = Record("""{"id":"zed","hasPingPongRelationship":true}""");
        zed.UpdateWithProfileResponse(record, null);
        Host.StepFor(0.5);
        zed.UpdateWithProfileResponse(record, null);
        var found = duels.RequestPlayerRelationship(zed);
        Host.StepFor(3);
        // By now the duel is loaded, so the same profile record gives no reason to ask again.
        zed.UpdateWithProfileResponse(record, null);
        Host.StepFor(3);
        Assert.Single(Asked("PingPongRequest"), request => request.GetString("action") == "ListPlayerRelationships");
        // The request yields the very object that the manager keeps, not a second copy of the
        // duel.
        Assert.Same(duels.GetRelationshipByOpponent(zed), found.Result);
    }

    [Fact]
    public void Only_a_game_that_ends_now_changes_the_statistics()
    {
        var stats = _app.Get<ILocalUser>().basicMinigameStats;
        // The game "old" already has a winner when it is first seen, so it belongs to the past and
        // must not count.
        Load(Reply([Duel("a", "running")], Game("running", Me), Game("old", Me, winner: "a")));
        Assert.Equal(0, stats.allTime.pvpTotal);
        // Calls the message listener directly, so the update is handled before the next line runs.
        void Push(string game) =>
            ScriptMessage_PingPongUpdate.Listener!(
                new(Record($$$"""{"data":{"relationships":[{{{Duel("a")}}}],"pingPongGames":[{{{game}}}]}}"""))
            );
        Push(Game("running", Me, winner: Me));
        // The same result may be delivered twice. The winner was already known the second time, so
        // the total stays at one win, which makes 100 percent.
        Push(Game("running", Me, winner: Me));
        Assert.Equal((1, 0, 100), (stats.week.pvpWon, stats.month.pvpLost, stats.allTime.pvpWinPercent));
    }

    [Fact]
    public void A_refused_list_is_retried_and_does_not_block_the_start()
    {
        var refuse = true;
        // A turn was left open in an earlier run. Giving it up needs the game's record, so that
        // step has to wait until a list has been loaded.
        Prefs.Set(TurnOf(Me), "mine");
        _service.Answer = _ =>
            refuse ? """{"error":{}}""" : Reply([Duel("a", "mine")], Game("mine", Me).Insert(1, "\"relationshipId\":\"a.me0001\","));
        var duels = _app.Get<PingPongManager>();
        Host.StepFor(60);
        Assert.True(duels.initComplete);
        // The start is complete despite the refusals. The range proves that retries go on during
        // the minute, but with pauses between them.
        Assert.InRange(Asked("PingPongRequest").Count, 5, 8);
        // Asking for the duels triggers a retry at once.
        var missing = duels.HasDuels();
        Host.StepFor(1);
        // The answer is false when the retry is refused as well, so a caller is not left waiting.
        Assert.False(missing.Result);
        refuse = false;
        var here = duels.HasDuels();
        Host.StepFor(1);
        Assert.True(here.Result);
        Assert.Single(duels.AllRelationships);
        // Steps that needed the list are done now.
        Assert.Equal(["a"], duels.RecentOpponentIds);
        // The surrender was held back through all the refused lists and is sent exactly once after
        // the first good one.
        Assert.Single(Asked("PingPongRequest"), request => request.GetString("action") == "SurrenderGame");
    }

    /// <summary>
    /// Just one case leads to a surrender: a listed game that this player picked, has not played
    /// and that has no winner. The others have a score, a winner, an opponent from botIds, no
    /// record at all, or no stored game. In the last row the turn is stored under the key of player
    /// a.
    /// </summary>
    [Theory]
    [InlineData("mine", 1)]
    [InlineData("played", 0)]
    [InlineData("over", 0)]
    [InlineData("robots", 0)]
    [InlineData("unknown", 0)]
    [InlineData("", 0)]
    // Two opponents may share a device.
    [InlineData("mine", 0, "a")]
    public void A_turn_that_was_open_when_the_app_was_killed_is_given_up_at_the_next_start(string game, int surrenders, string player = Me)
    {
        // Stored before Load, because the manager looks for an open turn while it starts.
        Prefs.Set(TurnOf(player), game);
        _app.Get<Config>().botIds = ["bot"];
        string Of(string duel, string record) => record.Insert(1, $"\"relationshipId\":\"{duel}\",");
        var duels = Load(
            Reply(
                [Duel("a", "mine"), Duel("b", "played"), Duel("c", "over"), Duel("bot", "robots")],
                Of("a.me0001", Game("mine", Me)),
                Of("b.me0001", Game("played", Me, """{"playerId":"me0001","score":5}""")),
                Of("c.me0001", Game("over", Me, winner: "c")),
                Of("bot.me0001", Game("robots", Me))
            )
        );
        Host.StepFor(1);
        Assert.Equal(surrenders, Asked("PingPongRequest").Count(request => request.GetString("action") == "SurrenderGame"));
        // The stored turn is cleared in every case, also when nothing had to be given up.
        // Otherwise the next start would find it again.
        Assert.Equal("", duels.ActiveGameID);
    }

    [Fact]
    public void Games_load_page_by_page_into_the_right_week()
    {
        string Week(string id) => $",\"weeklyTracking\":[{{\"weekId\":\"{id}\"}}]";
        var duels = Load(Reply([Duel("a", more: Week("wa")), Duel("b", more: Week("wb"))]));
        // Builds games in falling order of time, so a0 is the newest. A null token marks the last
        // page of a week.
        string Page(string duel, int from, int count, string? token) =>
            Reply(
                    [],
                    [
                        .. Enumerable
                            .Range(from, count)
                            .Select(i =>
                                $$"""{"pingPongGameId":"{{duel}}{{i}}","relationshipId":"{{duel}}.me0001","lastUpdateTime":{{1000 - i}}}"""
                            ),
                    ]
                )
                .Replace("\"scriptData\":{", $"\"scriptData\":{{\"pagingToken\":{(token == null ? "null" : $"\"{token}\"")},");
        _service.Delay = 1;
        _service.Answer = request =>
        {
            var parameters = request.GetObject("params")!;
            // Week wa has ten games on two pages of eight and two, and week wb has three games on
            // one page.
            return parameters.GetString("weekId") == "wb" ? Page("b", 0, 3, null)
                : parameters.GetString("pagingToken") == null ? Page("a", 0, 8, "next")
                : Page("a", 8, 2, null);
        };
        List<PingPongGame> List(string duel, int offset)
        {
            // The last two arguments are the page size and the offset. The returned list starts at
            // the first game of the week, not at the offset, which is why index 9 can be read
            // after asking from 8.
            var listed = duels.ListRelationshipGames(new($"{duel}.me0001", "w" + duel, 8, offset));
            Host.StepFor(2);
            return listed.Result.games;
        }

        // Request another week before the first one has loaded.
        var first = duels.ListRelationshipGames(new("a.me0001", "wa", 8, 0));
        // Both replies are under way at the same time here. Each has to be filed under the week it
        // was requested for, not under the latest one.
        Assert.Equal(["b0", "b1", "b2"], List("b", 0).Select(game => game.GameId));
        Assert.Equal(8, first.Result.games.Count);
        Assert.False(duels.IsAllDataLoadedForWeek("wa"));
        Assert.Equal("a9", List("a", 8)[9].GameId);
        Assert.True(duels.IsAllDataLoadedForWeek("wa"));
        // The offset lies beyond the end of a week that is fully loaded, so the ten known games
        // are returned without a fourth request.
        Assert.Equal(10, List("a", 16).Count);
        Assert.Equal(3, Asked("PingPongRequest").Count(request => request.GetString("action") == "ListRelationshipGames"));
    }

    [Fact]
    public void The_oldest_cached_games_are_dropped_unless_in_use()
    {
        string Week(string id) => $",\"weeklyTracking\":[{{\"weekId\":\"{id}\"}}]";
        // The duel with a has a1 as its active game, which also has the lowest time of its week.
        var duels = Load(
            Reply(
                [Duel("a", "a1", more: Week("wa")), Duel("b", more: Week("wb"))],
                """{"pingPongGameId":"a1","relationshipId":"a.me0001","lastUpdateTime":1}"""
            )
        );
        // Week wa gets a1 to a3 and week wb gets b1 to b300, each with its number as its time.
        // Together they exceed what the cache keeps, so loading wb pushes out old games of wa.
        _service.Answer = request =>
            request.GetObject("params")!.GetString("weekId") is { } week
                ? Reply(
                    [],
                    [
                        .. Enumerable
                            .Range(1, week == "wa" ? 3 : 300)
                            .Select(i =>
                                $$"""{"pingPongGameId":"{{week[1]}}{{i}}","relationshipId":"{{week[1]}}.me0001","lastUpdateTime":{{i}}}"""
                            ),
                    ]
                )
                : null;
        var old = duels.ListRelationshipGames(new("a.me0001", "wa", 8, 0));
        Host.StepFor(1);
        Assert.Equal(3, old.Result.games.Count);
        _ = duels.ListRelationshipGames(new("b.me0001", "wb", 8, 0));
        Host.StepFor(1);
        // The oldest game is in use, so the next one is dropped.
        Assert.NotNull(duels.GetGame("a1"));
        Assert.Null(duels.GetGame("a2"));
        // The reply for wa had no further page, but with a2 gone the week must count as
        // incomplete. Otherwise its list would be shown with a gap and not be requested again.
        Assert.False(duels.IsAllDataLoadedForWeek("wa"));
    }
}
