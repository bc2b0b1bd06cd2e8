/*
 * Plays the shop, the popup for missing currency and the decoration editor against a server with
 * scripted answers, and checks balances, offers and messages. Bind supplies the two JSON
 * catalogues below and puts fixed balances into the currencies, which are static and so shared
 * between tests. A typical test scripts replies with Server.On, opens a panel or popup, presses
 * buttons through Click and then steps the Host, because replies and animations need time to pass.
 * The expected numbers follow from those catalogues and balances, so a change to either shifts the
 * results.
 */
namespace Velmora.Tests;

public class StoreTests : StageTests
{
    /// <summary>
    /// The records separate the rules of the product list: "both" carries two power-up tags,
    /// "nothing" has no price, "capital" writes its tag with a capital letter, "off" is disabled,
    /// and p5 has a coin price beside its gem price. The packs p5, p15 and p40 hold 5, 15 and 40
    /// tokens, and the popup tests rely on these sizes.
    /// </summary>
    private const string Goods = """
        [
          {"shortCode":"both","tags":["powerup","freeze","hint"],"currency1cost":60,"currency3cost":3,"currency4cost":4},
          {"shortCode":"freeze","tags":["powerup","freeze"],"currency1cost":60,"currency4cost":4},
          {"shortCode":"nothing","tags":["powerup"]},
          {"shortCode":"capital","tags":["Replay"],"currency1cost":1},
          {"shortCode":"p5","tags":["replay"],"currency1cost":9,"currency6cost":20,"currencyCosts":{"ReplayToken":5}},
          {"shortCode":"off","tags":["replay"],"currency1cost":9,"disabled":true},
          {"shortCode":"p15","tags":["replay"],"currency1cost":500,"currencyCosts":{"ReplayToken":15}},
          {"shortCode":"p40","tags":["replay"],"currency6cost":120,"currencyCosts":{"ReplayToken":40}},
          {"shortCode":"slots","tags":["gameSlot"],"currency6cost":7,"maxQuantity":1,"bundledGoods":[{"shortCode":"GameSlot","qty":2}]}
        ]
        """;

    /// <summary>
    /// The items hat, ears and halo share location 1, so wearing one has to push out another, while
    /// tent and sky compete as backgrounds. The unlockValue of rose is the number of videos it
    /// takes. The record "undrawn" matches halo in everything but its key and prefabName.
    /// </summary>
    private const string Wearables = """
        [
          {"key":"hat","category":2,"unlockType":1,"unlockValue":100,"location":[1],"prefabName":"hat-party"},
          {"key":"ears","category":2,"unlockType":1,"unlockValue":150,"location":[1],"prefabName":"ears-bunny"},
          {"key":"halo","category":2,"unlockType":0,"location":[1],"prefabName":"halo"},
          {"key":"rose","category":2,"unlockType":3,"unlockValue":2,"location":[3],"prefabName":"side-rose"},
          {"key":"tent","category":1,"unlockType":0,"location":[5],"prefabName":"background-tent"},
          {"key":"sky","category":1,"unlockType":2,"unlockValue":5,"location":[5],"prefabName":"background-balloons"},
          {"key":"undrawn","category":2,"unlockType":0,"location":[1],"prefabName":"nobody-drew-it"}
        ]
        """;

    protected override void Bind(Bindings bindings)
    {
        // The inventory and the balances are static, so they are written anew here. Without that,
        // purchases made in one test would leak into the next.
        DecorationsManager.SetLocalDecorationInventory([]);
        Set(coins: 1000, gems: 30, tokens: 0);
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => Json.Read<RLVirtualGood[]>(Goods)!)
                .With(() => Json.Read<List<DecorationsManager.Decoration>>(Wearables)!)
        );
    }

    /// <summary>
    /// Writes both parts of a balance. With nothing pending, Value equals the server's number; a
    /// leftover pending amount would shift the asserts on Value.
    /// </summary>
    private static void Set(int coins, int gems, int tokens)
    {
        foreach (var (currency, balance) in new[] { (Wallet.Coins, coins), (Wallet.Gems, gems), (Wallet.Replays, tokens) })
            (currency.PendingAmount, currency.LastServerValue) = (0, balance);
    }

    /// <summary>
    /// Finds the button by its node name and calls its click handler directly, so no screen
    /// position or hit test takes part. The first match below the given node is used, and First
    /// throws if there is none. Where several tiles have a "Get" button, pass the node of one tile.
    /// </summary>
    private static void Click(Node below, string slab) =>
        below.FindChildren<RaisedButton>().First(button => button.Node.Name == slab).Click.OnPointerClick(null);

    [Fact]
    public void Tags_and_prices_decide_product_type_and_currency()
    {
        var store = Main.Get<ZingwellStore>();
        // "both" becomes a HintPack although it also has the freeze tag, and its amount of 3 comes
        // from currency3cost, while the FreezePack reads 4 from currency4cost. p5 costs 20 gems
        // and not 9 coins, so the gem price wins when both are set.
        Assert.Equal(
            [
                "both HintPack 60 Coins 3",
                "freeze FreezePack 60 Coins 4",
                "p5 ReplayPack 20 Gems 5",
                "p15 ReplayPack 500 Coins 15",
                "p40 ReplayPack 120 Gems 40",
                "slots SlotGemPack 7 Gems 0",
            ],
            store.GetProducts<ZingwellProduct>().Select(p => $"{p.shortCode} {p.GetType().Name} {p.cost} {p.currencyType} {p.amount}")
        );
        // The 2 in the text is the qty in bundledGoods. As maxQuantity is 1, owning one such good
        // is enough to take the offer off the list, without loading the catalogue again.
        Assert.Equal("Increase Match Limit by 2", store.GetProducts<SlotGemPack>().Single().description);
        Player.VirtualGoodsOwned("slots").Returns(1);
        Assert.Empty(store.GetProducts<SlotGemPack>());
    }

    /// <summary>
    /// The player has 0 tokens, so the whole cost is missing. For 1, the smallest sufficient pack
    /// is p5 and the largest p40; for 12, p5 is too small and p15 takes its place; for 20, only p40
    /// suffices and must be shown once, not twice.
    /// </summary>
    [Theory]
    [InlineData(1, "p5 p40")]
    [InlineData(12, "p15 p40")]
    [InlineData(20, "p40")]
    [InlineData(50, "p40")] // No pack is large enough, so the largest is offered.
    public void Missing_tokens_offer_the_smallest_and_largest_sufficient_pack(int cost, string offered)
    {
        var popup = Screens.OpenPopup<BuyMoreCurrencyPopup>();
        popup.Init(Wallet.Replays, cost, true, _ => { });
        Assert.Equal(offered, string.Join(' ', popup.Node.FindChildren<ZingwellProductWidget>().Select(tile => tile.product!.shortCode)));
    }

    [Fact]
    public void A_low_balance_offers_the_store_for_tokens_and_the_goals_for_other_currencies()
    {
        var popup = Screens.OpenPopup<BuyMoreCurrencyPopup>();
        var covered = new List<bool>();
        // Lists the ways out other than buying a product, so buttons without text and the "Get"
        // buttons are left out. It is a function because each Init changes what the popup
        // contains.
        string[] Ways() =>
            [.. popup.Node.FindChildren<RaisedButton>().Select(slab => slab.Text).Where(text => text.Length > 0 && text != "Get")];
        popup.Init(Wallet.Replays, 500, allowStorePanel: true, covered.Add);
        Assert.Equal(["Go to the store"], Ways());
        popup.Init(Wallet.Coins, 500, allowStorePanel: false, _ => { });
        Assert.Empty(Ways());
        // The first request is cancelled when the popup is reused.
        Assert.Equal([false], covered);
        popup.Init(Wallet.Gems, 500, allowStorePanel: true, _ => { });
        Assert.Equal(["See your goals"], Ways());
        Host.StepFor(1);
        Click(popup.Node, "See your goals");
        Host.StepFor(1);
        Assert.IsType<AchievementsPanel>(Screens.CurrentPanel);
    }

    [Fact]
    public void Tokens_bought_in_the_popup_cover_the_pending_price()
    {
        Server.On<BuyVirtualGoodsRequest>(Reply.With(new { }));
        var covered = new List<bool>();
        Main.Get<CurrencyGateWidget>().CheckOnly(Wallet.Replays, 1, promptPurchase: true, allowStorePanel: false, covered.Add);
        Host.StepFor(1);
        Click(Screens.CurrentPopup!.Node, "Get");
        Host.StepFor(4);
        Assert.Equal([true], covered);
        // The pack costs 20 of the 30 gems and brings 5 tokens. The 5 are still complete at the
        // end, since CheckOnly reports that the price of 1 is covered but does not withdraw it.
        Assert.Equal((10, 5), (Wallet.Gems.Value, Wallet.Replays.Value));
    }

    [Fact]
    public void An_offer_is_animated_when_it_reaches_the_middle()
    {
        Main.Get<IAds>().Start("player");
        Assert.True(Host.StepWhileWaiting(() => Main.Get<AdManager>().isRewardedVideoAvailable));
        var offers = Screens.SetRootPanelGeneric<StorePanel>(animate: false).Node.FindChild<SnapScroller>()!;
        Host.StepFor(1);
        var rest = Turned();
        offers.GoToPanel(1);
        // A tenth of a second is short enough to catch the offer while it moves; a finished
        // animation could have returned to the angles at rest.
        Host.StepFor(0.1);
        Assert.NotEqual(rest, Turned());

        // Adds up absolute angles, so that turns to the left and to the right cannot cancel out.
        // The sum has no meaning of its own and is only compared with the one at rest.
        float Turned() => offers.Panels[1].FindChildren<Component>().Sum(part => MathF.Abs(part.Node.Angle));
    }

    [Fact]
    public void A_double_tap_buys_only_once()
    {
        Server.On<BuyVirtualGoodsRequest>(Reply.With(new { }));
        // 90 gems would pay for four packs at 20 each, so a low balance cannot be the reason why
        // the second click buys nothing.
        Set(coins: 1000, gems: 90, tokens: 0);
        var store = Screens.SetRootPanelGeneric<StorePanel>(animate: false);
        Host.StepFor(1);
        var pack = store.Node.FindChildren<ZingwellProductWidget>().Single(tile => tile.product!.shortCode == "p5").Node;
        Click(pack, "Get");
        Host.StepFor(0.4);
        // This click comes 0.4 seconds after the first and must have no effect: 90 - 20 = 70.
        // Three seconds later the same button has to work again, which gives 50 gems and 10
        // tokens.
        Click(pack, "Get");
        Host.StepFor(3);
        Assert.Equal((70, 5), (Wallet.Gems.Value, Wallet.Replays.Value));
        Click(pack, "Get");
        Host.StepFor(3);
        Assert.Equal((50, 10), (Wallet.Gems.Value, Wallet.Replays.Value));
    }

    [Fact]
    public void A_second_purchase_during_the_first_is_refused_with_a_message()
    {
        Server.On<BuyVirtualGoodsRequest>(Reply.With(new { }));
        // The reply takes 2 seconds, so the first purchase is still open when the alert is checked
        // after 0.5 seconds. p15 would cost 500 coins; the full 1000 at the end show that the
        // refused purchase took nothing, while p5 went through for 20 gems.
        Server.Delay = 2;
        var packs = Screens.SetRootPanelGeneric<StorePanel>(animate: false).Node;
        Host.StepFor(1);
        foreach (var pack in new[] { "p5", "p15" })
            Click(packs.FindChildren<ZingwellProductWidget>().Single(tile => tile.product!.shortCode == pack).Node, "Get");
        Host.StepFor(0.5);
        Assert.Equal("Purchase failed\nPlease try again later", Alert);
        Host.StepFor(4);
        Assert.Equal((1000, 10, 5), (Wallet.Coins.Value, Wallet.Gems.Value, Wallet.Replays.Value));
    }

    [Fact]
    public void A_purchase_is_credited_after_the_player_has_left_the_store()
    {
        Server.On<BuyVirtualGoodsRequest>(Reply.With(new { }));
        Server.Delay = 1;
        var store = Screens.SetRootPanelGeneric<StorePanel>(animate: false);
        Host.StepFor(1);
        Click(store.Node.FindChildren<ZingwellProductWidget>().Single(tile => tile.product!.shortCode == "p5").Node, "Get");
        // The panel is replaced one step after the click, well before the reply that takes 1
        // second. Crediting the tokens must therefore not depend on the store being open.
        Host.Step();
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(4);
        Assert.Equal((10, 5), (Wallet.Gems.Value, Wallet.Replays.Value));
        Screens.SetRootPanelGeneric<StorePanel>(animate: false);
        Host.StepFor(1);
        // The tiles are counted through the reference from the first opening, so products added to
        // that panel a second time would raise the number above 3.
        Assert.Equal(3, store.Node.FindChildren<ZingwellProductWidget>().Count);
    }

    [Fact]
    public void A_new_decoration_replaces_the_one_at_its_position_and_unknown_ones_stay()
    {
        var catalogue = Main.Get<DecorationsManager>();
        var fitting = new Fitting(catalogue, new() { bg = "tent", ornaments = ["halo", "lost"] });
        string Worn() => $"{fitting.Wardrobe.bg}: {string.Join(' ', fitting.Wardrobe.ornaments!)}";

        fitting.Add(catalogue.GetDecoration("hat")!);
        fitting.Add(catalogue.GetDecoration("sky")!);
        // hat has the location of halo and takes its place, and sky replaces tent. The catalogue
        // does not know "lost", which must survive the edit all the same. The new ornament goes to
        // the end, hence "lost hat".
        Assert.Equal("sky: lost hat", Worn());
        // The cart holds what was added, in that order. halo and tent were worn from the start and
        // do not appear in it.
        Assert.Equal(["hat", "sky"], fitting.Cart.Select(item => item.key));
        Assert.True(fitting.Edited);
        fitting.Restore();
        Assert.Equal("tent: halo lost", Worn());
        Assert.False(fitting.Edited);
        // The record exists, but its prefabName alone is enough to make the lookup return null.
        Assert.Null(catalogue.GetDecoration("undrawn"));
    }

    [Fact]
    public void Refused_decorations_are_not_worn()
    {
        Player.wardrobe = new() { ornaments = ["halo"] };
        Server.On<LogEventRequest_SaveProfileDecorations>(Reply.Refused());
        var editor = Screens.SetRootPanelGeneric<DecorationEditorPanel>(animate: false);
        var catalogue = Main.Get<DecorationsManager>();
        // halo is already worn, so this click takes it off. The refused save must leave the
        // player's wardrobe as it was.
        editor.OnDecorationClicked(catalogue.GetDecoration("halo")!);
        editor.Save();
        Host.StepFor(1);
        Assert.Equal("Profile Decorations not saved.\nrefused", Alert);
        Assert.Equal(["halo"], Player.wardrobe!.ornaments!);
        Host.StepFor(3);

        Server.On<LogEventRequest_SaveProfileDecorations>(Reply.With(new { }));
        // Nothing is clicked again before this save, so it succeeds only if the editor has kept
        // the edit from the refused attempt.
        editor.Save();
        Host.StepFor(1);
        Assert.Empty(Player.wardrobe!.ornaments!);
    }

    [Fact]
    public void The_message_that_all_are_owned_waits_for_the_catalogue()
    {
        var catalogue = Main.Get<DecorationsManager>();
        // The signal puts the catalogue back into its loading state, so the panel opens before any
        // decoration is known. An empty list at that moment must not be taken for one where
        // everything is owned.
        Main.Signals.Fire<ZingwellReloadSignal>();
        // With sky in the inventory and no unlockValue on tent, the Backgrounds tab has nothing
        // left to offer once the catalogue is loaded.
        DecorationsManager.SetLocalDecorationInventory(["sky"]);
        var editor = Screens.SetRootPanelGeneric<DecorationEditorPanel>(animate: false);
        bool AllYours() => editor.Node.FindChildren<Label>().Exists(label => label.Text == "All yours!");
        Assert.False(catalogue.initComplete || AllYours());
        Host.StepFor(1);
        Assert.True(catalogue.initComplete);
        Assert.False(AllYours());
        Host.Tap(editor.Node.FindChildren<Toggle>().Single(tab => tab.Node.Name == "Backgrounds").Node);
        Host.StepFor(0.5);
        Assert.True(AllYours());
    }

    [Fact]
    public void The_number_of_columns_stays_after_a_purchase()
    {
        var editor = Screens.SetRootPanelGeneric<DecorationEditorPanel>(animate: false);
        Host.StepFor(1);
        var shop = editor.Node.FindChildren<DecorationList>().Single(list => list.Node.On);
        var grid = shop.Node.FindChild<InfiniteGridLayoutGroup>()!;
        // Cell size and count are noted before the signal and compared right after it, with no
        // step in between, so the list has to drop the item at once. One item fewer must not lead
        // to a different cell size.
        var (cell, offered) = (grid.cellSize, shop.Data!.Count);
        Main.Signals.Fire(new DecorationPurchasedSignal(Main.Get<DecorationsManager>().GetDecoration("rose")!));
        Assert.Equal(offered - 1, shop.Data!.Count);
        Assert.Equal(cell, grid.cellSize);
    }

    [Fact]
    public void A_decoration_is_unlocked_by_several_videos_with_pauses()
    {
        var watched = 0;
        Server.On<LogEventRequest_VideoUnlockRequest>(Reply.With(new { }));
        // Plays the server's part in a video: "Start" is answered with a ticket, and any other
        // action counts as one watched video. The new progress is pushed before the reply is
        // returned.
        Server.On<LogEventRequest_RewardedVideo>(request =>
        {
            if ((string?)request.JSONData["action"] == "Start")
                return Reply.With(new { ticket = "1" });
            Server.Push<ScriptMessage_VideoUnlockProgressUpdate>(
                new
                {
                    progressItems = new[]
                    {
                        new
                        {
                            itemType = "decoration",
                            itemKey = "rose",
                            requirement = 2,
                            progress = ++watched,
                        },
                    },
                }
            );
            return Reply.With(new { });
        });
        Main.Get<IAds>().Start("player");
        Player.Ready();
        var (videos, rose) = (Main.Get<VideoUnlockManager>(), Main.Get<DecorationsManager>().GetDecoration("rose")!);
        Host.StepFor(1);

        // A video must not start before the server knows the item, because it would count for another one.
        Server.On<LogEventRequest_VideoUnlockRequest>(Reply.Lost);
        // The unlock request gets no reply here, so the attempt has to end with false within the
        // 12 seconds, and no video may have been counted.
        var lost = videos.WatchVideoForItem(rose);
        Host.StepFor(12);
        Assert.Equal((false, 0), (lost.Result, watched));
        Server.On<LogEventRequest_VideoUnlockRequest>(Reply.With(new { }));

        var first = videos.WatchVideoForItem(rose);
        Host.StepFor(12);
        Assert.True(first.Result);
        Assert.Equal(1, videos.GetItemProgress(rose)!.progress);
        // After the first of the two videos a pause begins. A new attempt is refused at once, so
        // its result can be read without stepping the Host.
        Assert.False(videos.CanWatchVideo(rose));
        Assert.False(videos.WatchVideoForItem(rose).Result);
        // Moving the calendar ahead by 301 seconds ends the pause without stepping through it. The
        // second video then raises the progress to 2, which meets the requirement and unlocks
        // rose.
        Host.Clock.SetCalendar(Host.Clock.UtcNow.AddSeconds(301));
        Host.StepFor(2);

        var second = videos.WatchVideoForItem(rose);
        Host.StepFor(12);
        Assert.True(second.Result);
        Assert.True(rose.IsUnlocked);
    }

    /// <summary>
    /// Below a minute the text counts seconds, with a singular for 1. Longer pauses go to the
    /// nearest minute: 75 seconds are 1.25 minutes and give 1, while 95 seconds are about 1.58 and
    /// give 2.
    /// </summary>
    [Theory]
    [InlineData(1, "1 second")]
    [InlineData(45, "45 seconds")]
    [InlineData(75, "1 minute")]
    [InlineData(95, "2 minutes")]
    public void The_remaining_pause_is_rounded(float left, string words) => Assert.Equal(words, DecorationListItem_Checkout.TimeText(left));
}
