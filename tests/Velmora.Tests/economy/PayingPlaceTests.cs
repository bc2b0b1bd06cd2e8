/*
 * Drives each paying place through its real screen or manager against a scripted server. Places
 * describes what a place sends, what it changes and what it says on failure, and Bind supplies the
 * matching catalogue records. A test sets _call and _answer, triggers the place through Ask, and
 * steps the clock. The server side keeps its own balances in _coins and _tokens, which are
 * compared with the wallet at the end, and _asked counts the requests that matched _call.
 */
namespace Velmora.Tests;

/// <summary>
/// All places where the player pays or claims. A refusal shows the server's reason, a lost reply is retried without a second charge, and
/// the balance ends at the server's.
/// </summary>
public sealed class PayingPlaceTests : StageTests
{
    /// <summary>
    /// The rewards here must equal the amounts in the "goal" and "day" entries of Places: 20 coins
    /// and 5 replays, and 10 coins.
    /// </summary>
    private const string Why = "This player takes no gifts from you.",
        NoLine = "Connection error.\nPlease try again later.",
        Goals =
            """[{"key":"1_Daily_PVP_Play","name":"Play","details":{"tags":["daily"],"category":"pvp","count":3,"rewards":{"coins":20,"replays":5}}}]""",
        Day = """[ { "id": "day_1", "state": "available", "reward": { "coins": 10 } }, { "id": "day_2", "state": "future" } ]""";

    /// <summary>
    /// Call is compared with the request's event key, or with its class if it has no key. Coins and
    /// Tokens are signed changes to the balance. What is a heading put above the server's reason,
    /// or null if the reason stands alone. Lost is the complete text after a lost reply.
    /// </summary>
    private sealed record Place(string Call, int Coins, int Tokens, string? What, string Lost, Action<PayingPlaceTests> Ask);

    /// <summary>
    /// The table is static while the services belong to one test, so every action receives the
    /// running test as its argument.
    /// </summary>
    private static readonly Dictionary<string, Place> Places = new()
    {
        ["pack"] = new(
            ".BuyVirtualGoodsRequest",
            -40,
            5,
            "Purchase failed",
            "Purchase failed\nPlease try again later",
            test =>
            {
                var tile = test.Main.Get<ZingwellProductWidget.Factory>().Create(test.Page);
                // Single works because the catalogue in Bind holds one replay pack, priced at 40
                // coins for 5 tokens. The button is found by that price.
                tile.product = test.Main.Get<ZingwellStore>().GetProducts<ReplayPack>().Single();
                test.Host.Tap(tile.Node, "40");
            }
        ),
        ["look"] = new(
            "PurchaseDecoration",
            -100,
            0,
            null,
            NoLine,
            test =>
            {
                var ticket = test.Main.Get<DecorationListItem_Checkout.Factory>().Create(test.Page);
                ticket.SetData(test.Main.Get<DecorationsManager>().GetDecoration("hat")!);
                test.Host.Tap(ticket.Node, "100");
            }
        ),
        ["gift"] = new(
            "BuyGift",
            -30,
            0,
            null,
            "Your gift could not be sent.",
            test =>
            {
                // The list has to be loaded before the gift can be looked up by its key.
                var gifts = test.Main.Get<GiftManager>();
                gifts.LoadList();
                var ann = test.Main.Get<PlayerManager>().Get("ann");
                test.Main.Get<GiftSender>()
                    .Send(gifts.GetGiftConfig("rose"), ann, test.Page.AddButton("Send", ButtonKind.Primary, 0, 0, 200, 80), () => { });
            }
        ),
        ["replay"] = new(
            "ReplayMinigame",
            0,
            -1,
            null,
            NoLine,
            test =>
            {
                var round = new Dictionary<string, object?> { ["@class"] = ".LogEventRequest", ["eventKey"] = "ReplayMinigame" };
                test.Main.Get<CurrencyGateWidget>().Withdraw(Wallet.Replays, 1, (_, _) => { }, new(round));
            }
        ),
        ["goal"] = new(
            "CollectAchievement",
            20,
            5,
            null,
            NoLine,
            test =>
            {
                // Progress 3 meets the goal's count of 3, and the goal is marked as complete and
                // collectable, so the panel offers a Collect button.
                test.Main.Get<AchievementManager>()
                    .SetLocalUserAchievementProgress(
                        [
                            new()
                            {
                                key = "1_Daily_PVP_Play",
                                progress = 3,
                                complete = 1,
                                collect = 1,
                            },
                        ],
                        false,
                        true
                    );
                test.Screens.PushGeneric<AchievementsPanel>(animate: false);
                test.Host.StepFor(0.5);
                test.Host.Tap(test.Screens.CurrentPanel!.gameObject, "Collect");
            }
        ),
        ["day"] = new(
            "LoginRewardRequest",
            10,
            0,
            null,
            "Your reward could not be claimed.\nPlease try again later.",
            test =>
            {
                // The calendar is filled before the popup opens, so day_1 is there to claim. The
                // second of stepping lets the popup settle before the tap.
                test.Main.Get<LoginRewardManager>().UpdateCalendar("Weekly", RLObject.FromJson($$"""{ "Weekly": {{Day}} }"""));
                test.Screens.OpenPopup<DailyRewardsPopup>();
                test.Host.StepFor(1);
                test.Host.Tap(test.Screens.CurrentPopup!.Node, "Claim");
            }
        ),
    };

    /// <summary>
    /// The theory passes names and looks the place up itself, which keeps delegates out of the test
    /// data and gives each case a readable name.
    /// </summary>
    public static TheoryData<string> Names => [.. Places.Keys];

    private Func<Reply>? _answer;
    private string _call = "";
    /// <summary>
    /// These are the server's balances. Bind copies them into the wallet, so both sides start
    /// equal, and from then on Change alone alters them.
    /// </summary>
    private int _coins = 1000,
        _tokens = 7,
        _asked;

    private Node Page => Screens.CurrentPanel!.gameObject;

    protected override void Bind(Bindings bindings)
    {
        Player.Ready().iq.Returns(9);
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        DecorationsManager.SetLocalDecorationInventory([]);
        Wallet.Coins.Take(_coins);
        Wallet.Replays.Take(_tokens);
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => new List<Leagues.LeagueDivision>())
                .With(() =>
                    Json.Read<RLVirtualGood[]>(
                        """[{"shortCode":"p5","tags":["replay"],"currency1cost":40,"currencyCosts":{"ReplayToken":5}}]"""
                    )!
                )
                .With(() =>
                    Json.Read<List<DecorationsManager.Decoration>>(
                        """[{"key":"hat","category":2,"unlockType":1,"unlockValue":100,"location":[1],"prefabName":"hat-party"}]"""
                    )!
                )
                .With(() => Json.Read<VersionedGiftList>("""{"giftList":[{"key":"rose","name":"Rose","coins":30}]}""")!)
                .With(() => new List<AchievementManager.AchievementConfig>())
        );
        // The lambda reads the fields when it is called, so a balance query reports charges made
        // after Bind.
        Server.Balances = () => new { Coins = _coins, ReplayToken = _tokens };
        Server.Answer = request =>
        {
            // Goals and calendar are served whatever the test is about, so a screen that reloads
            // them keeps its Collect or Claim button. These queries are not counted.
            if (request.GetString("eventKey") == "GetDailyAchievements" || request.GetString("action") == "Details")
                return $$"""{ "scriptData": { "achievements": {{Goals}}, "resetTime": {{long.MaxValue / 2}}, "Weekly": {{Day}} } }""";
            if ((request.GetString("eventKey") ?? request.GetString("@class")) != _call)
                return "{}";
            // Counted before the answer is made, so the answer sees 1 during the first request and
            // 2 during its repeat.
            _asked++;
            return _answer!();
        };
    }

    /// <summary>
    /// Updates the server's balance through the reference and then pushes the new value. A zero
    /// amount sends nothing, as for the tokens of a gift.
    /// </summary>
    private void Change(int currency, ref int balance, int amount)
    {
        if (amount == 0)
            return;
        balance += amount;
        Server.Push<ScriptMessage_WalletUpdate>(
            new
            {
                currency,
                balance,
                amount,
            }
        );
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void A_failed_payment_is_charged_at_most_once_and_shows_the_reason(string name)
    {
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Host.StepFor(1);
        var place = Places[name];
        _call = place.Call;
        var before = (_coins, _tokens);
        foreach (
            var (answer, words) in new[]
            {
                (Reply.Refused(Why), place.What == null ? Why : $"{place.What}\n{Why}"),
                (Reply.Lost, place.Lost),
            }
        )
        {
            _answer = () => answer;
            place.Ask(this);
            // Waits up to 8 seconds for the exact text, since a lost reply may be reported only
            // after retries.
            Assert.True(Host.StepUntil(() => Alert == words, 8), $"\"{Alert}\" instead of \"{words}\"");
            // Further time lets a late retry or refund show up before the balances are compared.
            // Nothing was charged in either case, so they must be as before.
            Host.StepFor(8);
            Assert.Equal(before, (Wallet.Coins.Value, Wallet.Replays.Value));
        }

        // The server has done it, but the reply was lost.
        _asked = 0;
        // The first request changes the balances and loses its reply. The repeat gets an empty
        // success and changes nothing, so the wallet must learn the new balance from the push. For
        // "pack" that is 1000 - 40 = 960 coins and 7 + 5 = 12 tokens.
        _answer = () =>
        {
            if (_asked > 1)
                return "{}";
            Change(1, ref _coins, place.Coins);
            Change(7, ref _tokens, place.Tokens);
            return Reply.Lost;
        };
        place.Ask(this);
        Host.StepFor(8);
        // One request and one repeat: fewer would mean no retry, more would mean that the success
        // was not accepted.
        Assert.Equal(2, _asked);
        Assert.Equal((before._coins + place.Coins, before._tokens + place.Tokens), (_coins, _tokens));
        Assert.Equal((_coins, _tokens), (Wallet.Coins.Value, Wallet.Replays.Value));
        Assert.DoesNotContain("again later", Alert);
    }

    /// <summary>The game closed before the reply came, and the player then sends the gift to another friend.</summary>
    [Fact]
    public void A_gift_without_an_answer_can_be_sent_to_another_friend()
    {
        _call = "BuyGift";
        _answer = () => Reply.Lost;
        var gifts = Main.Get<GiftManager>();
        gifts.LoadList();
        foreach (var friend in new[] { "ann", "ben" })
        {
            gifts.BuyChatGift("rose", _ => { }, friend);
            // A minute is meant to outlast the retries for one friend before the next is tried.
            Host.StepFor(60);
        }
        var calls = Server.All<LogEventRequest_BuyGift>().Select(call => call.JSONData).ToList();
        Assert.Equal(["ann", "ben"], calls.Select(call => call["recipientId"]).Distinct());
        // Both sends must carry the same purchase id. The server may have charged the first one,
        // and a new id would let it charge again.
        Assert.Single(calls.Select(call => call["purchaseId"]).Distinct());
    }

    [Fact]
    public void A_double_tap_sends_one_gift()
    {
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Host.StepFor(1);
        _call = "BuyGift";
        _answer = () => "{}";
        Places["gift"].Ask(this);
        // The button is kept in a variable because Page follows the current panel, which becomes
        // the chat once the gift is sent.
        var button = Page.FindChildren<RaisedButton>().Last(slab => slab.Text == "Send");
        // The gift is paid, but its price is still being animated.
        Host.StepFor(0.3);
        // The single request has been made, but the button must stay busy so that another tap
        // can't start a second purchase.
        Assert.Equal((1, true), (_asked, button.Busy));
        Host.StepFor(1);
        Assert.Equal((false, typeof(ChatPanel)), (button.Busy, Screens.CurrentPanel?.GetType()));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Sending_a_gift_opens_the_conversation_unless_the_player_has_left(bool goesOn)
    {
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Host.StepFor(1);
        _call = "BuyGift";
        _answer = () => "{}";
        // The reply takes 2 seconds, so the page change after 1 second falls between the request
        // and its answer.
        Server.Delay = 2;
        Places["gift"].Ask(this);
        Host.StepFor(1);
        if (goesOn)
            Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(5);
        Assert.Equal(goesOn ? typeof(PvpGameSelectorPanel) : typeof(ChatPanel), Screens.CurrentPanel?.GetType());
        // The chat message for the gift must go out in both cases; leaving the page affects just
        // the navigation.
        Assert.Contains(Server.All<LogEventRequest_ChatRequest>(), sent => sent.Text == "__rose");
    }
}
