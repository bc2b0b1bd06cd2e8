namespace Velmora.Tests;

public class AnalyticsTests : TestApp
{
    private readonly StandInServer _service = new();
    private readonly SignalBus _bus = new();

    public AnalyticsTests()
    {
        _bus.Declare<ZingwellReloadSignal>();
        // This value comes back as userLevel 7 in the quick reaction event. The field is declared
        // further down, but field initializers run before the constructor body.
        _user.iq = 7;
    }

    private readonly ILocalUser _user = StandIns.Player();

    [Fact]
    public void Events_are_sent_as_a_name_and_a_record()
    {
        using var analytics = new ClientAnalytics(_user, _service, _bus);
        analytics.SendFtueEvent("Welcome");
        analytics.SendFtueEvent("SignUp", null);
        analytics.SendQuickReactionForceEvent("HideAdsRV", "shop");
        Assert.Equal(
            ("processEvent", """{"eventName":"ftueStepCompleted","data":{"stepName":"Welcome","info":"na"}}"""),
            _service.SocketCalls[0]
        );
        // An explicit null is sent as the text null, while a left out argument is sent as na.
        Assert.Contains("\"info\":\"null\"", _service.SocketCalls[1].Data);
        Assert.Contains(
            """
            {"action":"HideAdsRV","info":"shop","kind":"na","placementId":"na","featureID":"na","itemID":"na","userLevel":7,"itemAmount":0}
            """.Trim(),
            _service.SocketCalls[2].Data
        );
    }

    [Fact]
    public void Facts_are_kept_until_the_server_has_them()
    {
        using var analytics = new ClientAnalytics(_user, _service, _bus);
        Dictionary<string, object?> round = new() { ["action"] = "Complete", ["info"] = "round1" };
        analytics.SendFact("clientRound", round);
        Assert.Contains("clientRound", _service.SocketCalls.Single().Data);
        // No reply has been set up yet, so this request fails to deliver the fact and it has to be
        // kept.
        Host.Step(2);
        Assert.Single(_service.Asked);

        // The answer must be in place before the user becomes ready, because that leads to the
        // second attempt.
        _service.Answer = _ => Reply.With(new { });
        _user.Ready();
        Host.Step(2);
        Assert.Equal(2, _service.Asked.Count);
        var sent = RLObject.FromJson(_service.Asked[1])!;
        Assert.Equal(
            ("processEvent", "clientRound", "round1"),
            (sent.GetString("eventKey"), sent.GetString("eventName"), sent.GetObject("data")!.GetString("info"))
        );
        // Two minutes without a third request show that the fact was dropped once the server had
        // replied.
        Host.StepFor(120);
        Assert.Equal(2, _service.Asked.Count);
    }

    [Fact]
    public void Analytics_are_ready_with_the_user()
    {
        using var analytics = new ClientAnalytics(_user, _service, _bus);
        Assert.False(analytics.initComplete);
        _user.Ready();
        Assert.True(analytics.initComplete);
        _bus.Fire<ZingwellReloadSignal>();
        Assert.False(analytics.initComplete);
        // The user is not made ready again, so the analytics recover from the reload by themselves
        // after a short delay.
        Host.StepFor(0.2);
        Assert.True(analytics.initComplete);
    }

    [Fact]
    public void Experiments_come_with_the_account_details_and_are_cleared_by_a_reload()
    {
        using var experiments = new ExperimentManager(_bus);
        Assert.False(experiments.CheckExperimentCohort("HomePageSwap", "Swap"));
        experiments.SetPlayerExperimentCohorts(RLObject.FromJson("""{"HomePageSwap":"Swap"}"""));
        Assert.True(experiments.initComplete && experiments.CheckExperimentCohort("HomePageSwap", "Swap"));
        _bus.Fire<ZingwellReloadSignal>();
        Assert.False(experiments.CheckExperimentCohort("HomePageSwap", "Swap"));
        // Null counts as an empty set of experiments and still completes the start.
        experiments.SetPlayerExperimentCohorts(null);
        Assert.True(experiments.initComplete);
        Assert.Empty(experiments.experimentList);
    }

    [Fact]
    public void Invalid_experiments_do_not_block_the_start()
    {
        using var experiments = new ExperimentManager(_bus);
        // The second entry holds an object where a text is expected. It must not take the valid
        // entry a down with it.
        experiments.SetPlayerExperimentCohorts(RLObject.FromJson("""{"a":"b","HomePageSwap":{"group":"Swap"}}"""));
        Assert.True(experiments.initComplete && experiments.CheckExperimentCohort("a", "b"));
    }

    public sealed class Offer
    {
        /// <summary>
        /// The defaults show what a rejected cache leaves behind. With price 9 and days "soon", the
        /// price alone would be valid, but the whole record is refused, so the price stays 5 and
        /// the cached key is deleted.
        /// </summary>
        public int price = 5,
            days = 3;
    }

    [Theory]
    [InlineData("""{"parameters":{"price":9}}""", true, 9, true)]
    [InlineData("""{"parameters":{"price":9,"days":"soon"}}""", false, 5, false)]
    [InlineData("""{"parameters":{"price":9""", false, 5, false)]
    [InlineData("", false, 5, true)]
    public void A_cached_offer_replaces_the_default_only_if_it_is_valid(string cached, bool loaded, int price, bool kept)
    {
        var store = new PrefsKeyValueStore();
        store.SetString("cache_engagement_sale", cached);
        using var logging = new Logging(Folders, new WebClient());
        var sale = new Engagement<Offer>("sale", true, new Offer(), store, logging);
        sale.LoadIfNecessary();
        Assert.Equal((loaded, price, 3, kept), (sale.isLoaded, sale.data.price, sale.data.days, Prefs.Has("cache_engagement_sale")));
        // With false as the second argument the offer counts as loaded from the beginning, without
        // a call of LoadIfNecessary.
        Assert.True(new Engagement<Offer>("sale", false, new Offer(), store, logging).isLoaded);
    }
}
