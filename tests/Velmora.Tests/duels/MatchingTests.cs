/*
 * Checks how suggested opponents are fetched, handed out and reported back as viewed. A fake
 * service answers RequestPVPMatches with the players in _matches and other requests with an empty
 * relationship list. The tests ask the pool, the smart match service or the suggestion manager for
 * players, let time pass with Host.StepFor so that replies arrive, then compare what the callbacks
 * got with what the service was asked.
 */
namespace Velmora.Tests;

public sealed class MatchingTests : PlayerStage
{
    private string[] _matches = [];

    public MatchingTests()
    {
        // The delay leaves requests waiting for a while, so that a test can add more or reset the
        // pool before the reply.
        _service.Delay = 1;
        // _matches is read when a request is answered, so a test may set it after this
        // constructor.
        _service.Answer = request =>
            request.GetString("eventKey") == "RequestPVPMatches"
                ? Json.Write(new { scriptData = new { matches = _matches } })
                : """{"scriptData":{"relationships":[]}}""";
    }

    private List<RLData> Fetches => Asked("RequestPVPMatches");

    private static string Names(IEnumerable<IPlayer?>? players) =>
        string.Join(' ', players?.Select(player => player?.velmoraID ?? "-") ?? []);

    [Fact]
    public void Waiting_requests_share_one_call_and_get_different_players()
    {
        _matches = ["a", "b", "c", "d", "e", "f", "g", "h"];
        var pool = _app.Get<PVPMatchesPool>();
        List<string> answers = [];
        // The eight players are given out in order: 2, then 1, then the 5 that remain for the
        // request of 9.
        foreach (var count in new[] { 2, 1, 9 })
            pool.GetMatches(count, players => answers.Add(Names(players)), markUsed: true);
        Host.StepFor(1.5);
        Assert.Equal(["a b", "c", "d e f g h"], answers);
        Host.StepFor(2);
        // Each shown player is reported once. Another request was sent when few players were left.
        Assert.Equal((null, 1), (Fetches[0].GetStringList("viewedPlayers"), Fetches[0].GetInt("flushViewedPlayers")));
        Assert.Equal(0, Fetches[1].GetInt("flushViewedPlayers"));
        Assert.Equal("a", Fetches[1].GetStringList("viewedPlayers")![0]);
        Assert.Equal(2, Fetches.Count);
    }

    [Fact]
    public void A_reload_completes_waiting_requests_and_allows_new_ones()
    {
        _matches = ["a"];
        var pool = _app.Get<PVPMatchesPool>();
        List<string> answers = [];
        pool.GetMatches(1, players => answers.Add(Names(players)));
        pool.Reset();
        // Reset calls the waiting callback itself, before time passes. The last assertion shows
        // that no late reply calls it again.
        Assert.Equal([""], answers);
        pool.GetMatches(1, players => answers.Add(Names(players)));
        Host.StepFor(2);
        Assert.Equal(["", "a"], answers);
    }

    [Fact]
    public void Without_a_reply_the_request_completes_empty()
    {
        _service.Answer = _ => null;
        var answered = false;
        _app.Get<SmartMatchService>().FetchMinigameMatches("reflex", "Easy", 1, players => answered = players.Length == 0);
        Host.StepFor(2);
        Assert.True(answered);
    }

    [Fact]
    public void Suggestions_repeat_in_a_cycle_and_are_reported_when_the_player_leaves()
    {
        _matches = ["a", "b"];
        _app.Get<LocalUser>().RLInitComplete();
        var suggestions = _app.Get<SuggestedPlayerManager>();
        Host.StepFor(2);
        List<IPlayer?> shown = [];
        for (var i = 0; i < 4; i++)
        {
            suggestions.GetNextPlayer(shown.Add);
            Host.StepFor(2);
        }
        Assert.Equal("a b a b", Names(shown));
        _app.Signals.Fire(new PanelWasPresentedSignal { panel = Substitute.For<IAppPanel>() });
        Host.StepFor(2);
        suggestions.RequestMorePlayers();
        Host.StepFor(2);
        // Both players were shown twice but may be reported only once over all the fetches.
        Assert.Equal(["a", "b"], Fetches.SelectMany(fetch => fetch.GetStringList("viewedPlayers") ?? []));
    }
}
