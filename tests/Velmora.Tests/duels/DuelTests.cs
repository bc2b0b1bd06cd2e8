namespace Velmora.Tests;

public class DuelTests : PlayerStage
{
    private const string Me = "me0001";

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

    private static string Game(string id, string by, string scores = "", string winner = "") =>
        $$"""{"pingPongGameId":"{{id}}","minigame":"reflex","playerSelected":"{{by}}","scores":[{{scores}}],"winner":"{{winner}}"}""";

    private static string Reply(string[] duels, params string[] games) =>
        $$$"""{"scriptData":{"relationships":[{{{string.Join(',', duels)}}}],"pingPongGames":[{{{string.Join(',', games)}}}]}}""";

    private PingPongManager Load(string reply)
    {
        _service.Answer = request => request.GetString("action") == "ListRelationships" ? reply : null;
        var duels = _app.Get<PingPongManager>();
        Assert.True(Host.StepWhileWaiting(() => duels.initComplete));
        return duels;
    }

    [Fact]
    public void Duels_are_listed_by_what_the_player_has_to_do()
    {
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
                ],
                Game("ga", Me, theirTurn),
                Game("gb", "b", myTurn),
                Game("gd", "d", """{"playerId":"d","score":1}"""),
                Game("ge", "e"),
                Game("gf", Me, theirTurn)
            )
        );

        Assert.Equal(["d", "b", "g"], duels.ActiveRelationships.Select(duel => duel.Opponent!.velmoraID));
        Assert.Equal(3, Players.Get("b")!.activePingPongRelationships);
        Assert.Equal(
            [
                ("a", PingPongRelationship.State.OpponentTurn),
                ("c", PingPongRelationship.State.OpponentChoice),
                ("f", PingPongRelationship.State.InvitePending),
            ],
            duels.ShownRelationships.Skip(3).Select(duel => (duel.Opponent!.velmoraID, duel.CurrentState))
        );
        // An invitation counts once its sender has played.
        Assert.Null(duels.AllRelationships.FirstOrDefault(duel => duel.Opponent!.velmoraID == "e"));
        Assert.NotNull(duels.GetRelationshipByOpponent("e"));
    }

    [Fact]
    public void A_player_with_an_unknown_duel_is_asked_for_once()
    {
        var duels = Load(Reply([]));
        _service.Delay = 1;
        _service.Answer = _ => Reply([Duel("zed")]);
        var zed = Players.Get("zed")!;
        var record = Record("""{"id":"zed","hasPingPongRelationship":true}""");
        zed.UpdateWithProfileResponse(record, null);
        Host.StepFor(0.5);
        zed.UpdateWithProfileResponse(record, null);
        var found = duels.RequestPlayerRelationship(zed);
        Host.StepFor(3);
        zed.UpdateWithProfileResponse(record, null);
        Host.StepFor(3);
        Assert.Single(Asked("PingPongRequest"), request => request.GetString("action") == "ListPlayerRelationships");
        Assert.Same(duels.GetRelationshipByOpponent(zed), found.Result);
    }

    [Fact]
    public void A_duel_game_counts_when_it_is_decided_and_only_then()
    {
        var stats = _app.Get<ILocalUser>().basicMinigameStats;
        Load(Reply([Duel("a", "running")], Game("running", Me), Game("old", Me, winner: "a")));
        Assert.Equal(0, stats.allTime.pvpTotal);
        void Push(string game) =>
            ScriptMessage_PingPongUpdate.Listener!(
                new(Record($$$"""{"data":{"relationships":[{{{Duel("a")}}}],"pingPongGames":[{{{game}}}]}}"""))
            );
        Push(Game("running", Me, winner: Me));
        Push(Game("running", Me, winner: Me));
        Assert.Equal((1, 0, 100), (stats.week.pvpWon, stats.month.pvpLost, stats.allTime.pvpWinPercent));
    }
}
