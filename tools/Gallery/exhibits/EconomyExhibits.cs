/*
 * Shows the shop, the decoration editor, the currency popups and the level-up popup with known
 * balances. Open is the usual start: it stages the app with shipped records, fills the wallet,
 * sets up replies for purchases and returns the DisplayManager on which the exhibit opens its
 * panel or popup. The wallet is static and Open overwrites it, so an exhibit that wants another
 * balance must set it after Open. Steps that need a finished page run from App.Timers, later than
 * the steps they build on.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The player's balances, the shop and rewards.</summary>
internal static class EconomyExhibits
{
    /// <summary>
    /// The argument is in milliseconds and becomes the player's AdHideExpiryRemainsMs: 42,000 is 42
    /// seconds.
    /// </summary>
    private static DisplayManager Open(long withoutAds = 0)
    {
        var screens = DiscoveryExhibits.Stage(
            12,
            records: new StandInRecords()
                .With(() => Shipped<RLVirtualGood[]>("virtualGoods"))
                .With(() => Shipped<List<DecorationsManager.Decoration>>("decorations"))
                .With(() => Shipped<List<AdManager.InterstitialConfig>>("AdConfig"))
        );
        Wallet.Gems.LastServerValue = 86;
        Wallet.Replays.LastServerValue = 5;
        Wallet.Xp.LastServerValue = 640;
        ScreenStage.Player.AdHideExpiryRemainsMs.Returns(withoutAds);
        ScreenStage.Server.On<BuyVirtualGoodsRequest>(Reply.With(new { }));
        // Returns the requested key as the list of decorations, so the reply fits whichever piece
        // is bought.
        ScreenStage.Server.On<LogEventRequest_PurchaseDecoration>(request =>
            Reply.With(new { decorations = new[] { request.JSONData["decorationKey"] } })
        );
        ScreenStage.Server.On<LogEventRequest_SaveProfileDecorations>(Reply.With(new { }));
        ScreenStage.Server.On<LogEventRequest_VideoUnlockRequest>(Reply.With(new { }));
        ScreenStage.Server.On<LogEventRequest_RewardedVideo>(Reply.With(new { ticket = "1" }));
        ScreenStage.Scope.Get<IAds>().Start("");
        return screens;
    }

    /// <summary>
    /// Reads a record from the shipped folder and parses it as T. A key without a record throws
    /// here, so a renamed record stops the exhibit at once instead of showing an empty shop. The
    /// duel exhibits load their decorations through it too.
    /// </summary>
    internal static T Shipped<T>(string key)
        where T : class => Json.Read<T>(new ShippedRecords(ShippedRecords.Folder, Console.Error.WriteLine).Read(key)!.Value.Text)!;

    [Exhibit("economy/store", After = 2, Of = typeof(StorePanel))]
    private static void Store(Node page) => Open().SetRootPanelGeneric<StorePanel>(animate: false);

    [Exhibit("economy/store-pushed", After = 2)]
    private static void StorePushed(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        screens.PushGeneric<StorePanel>(animate: false);
    }

    /// <summary>
    /// Returns before anything is tried on: the clicks come 0.5 seconds later, in the order of the
    /// keys. Whoever acts on the outcome must wait longer than that, as the callers do with 1 or
    /// 1.5. Each key must be in the shipped decorations.
    /// </summary>
    private static DecorationEditorPanel OpenEditor(params string[] tryOn)
    {
        var panel = Open().SetRootPanelGeneric<DecorationEditorPanel>(animate: false);
        var catalogue = ScreenStage.Scope.Get<DecorationsManager>();
        App.Timers.After(0.5, () => Array.ForEach(tryOn, key => panel.OnDecorationClicked(catalogue.GetDecoration(key)!)));
        return panel;
    }

    [Exhibit("economy/decorations", After = 2, Of = typeof(DecorationEditorPanel))]
    private static void Decorations(Node page) => OpenEditor("hat-party");

    [Exhibit("economy/decorations-bought", After = 3)]
    private static void DecorationsBought(Node page)
    {
        var panel = OpenEditor("hat-party");
        // The buy button is recognised by having an Amount. Single throws unless exactly one
        // button matches, so a second one with an Amount in the checkout item would break this
        // exhibit.
        App.Timers.After(
            1.5,
            () =>
                panel
                    .Node.FindChild<DecorationListItem_Checkout>()!
                    .Node.FindChildren<RaisedButton>()
                    .Single(slab => slab.Amount != null)
                    .Click.OnPointerClick(null)
        );
    }

    [Exhibit("economy/decorations-cart", After = 3)]
    private static void DecorationsCart(Node page)
    {
        var panel = OpenEditor("cap-propeller", "frame-flowers", "side-kite", "side-rose", "background-fireworks");
        App.Timers.After(1, panel.ShowCart);
    }

    [Exhibit("economy/decorations-save", After = 2.5, Of = typeof(SaveDecorationsConfirmationPopup))]
    private static void DecorationsSave(Node page)
    {
        var panel = OpenEditor("bow-coral", "bunting-fair");
        App.Timers.After(1, panel.Save);
    }

    [Exhibit("economy/decorations-own", After = 2)]
    private static void DecorationsOwn(Node page)
    {
        // Set before the editor opens, so that it starts with these three as owned. Of the pieces
        // tried on below, only side-pinwheel is among them.
        DecorationsManager.SetLocalDecorationInventory(["top-crown", "frame-rainbow", "side-pinwheel"]);
        var panel = OpenEditor("beanie-blue", "ring-mint", "side-flag", "side-pinwheel", "background-tent");
        // The toggle is chosen by position, so another toggle found ahead of it would be switched
        // instead.
        App.Timers.After(1, () => panel.Node.FindChildren<Toggle>()[0].IsOn = true);
    }

    [Exhibit("economy/replay-packs", After = 2, Of = typeof(ReplayStorePopup))]
    private static void ReplayPacks(Node page)
    {
        var screens = Open();
        // Must follow Open, which sets this balance to 5.
        Wallet.Replays.LastServerValue = 0;
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        screens.OpenPopup<ReplayStorePopup>();
    }

    [Exhibit("economy/free-token", After = 2, Of = typeof(ReplayForVideoAdPopup))]
    private static void FreeToken(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        screens.OpenPopup<ReplayForVideoAdPopup>();
    }

    [Exhibit("economy/no-tokens", After = 3)]
    private static void NoTokens(Node page)
    {
        var screens = Open();
        Wallet.Replays.LastServerValue = 0;
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        App.Timers.After(1, () => screens.OpenPopup<BuyMoreCurrencyPopup>().Init(Wallet.Replays, 1, true, _ => { }));
    }

    [Exhibit("economy/award", After = 2.05)]
    private static void Award(Node page)
    {
        // Calls Stage without the records, balances and replies that Open would add. The prize
        // node has to exist before the timer fires, as the signal carries it.
        var host = DiscoveryExhibits.Stage(12).SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        var prize = host.Node.Put("Prize", 275, 800, 200, 200);
        prize.Sprite("icons/gift-box", 0, 0, 200, 200);
        App.Timers.After(1, () => ScreenStage.Signals.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Coins, 25, prize, true)));
    }

    [Exhibit("economy/tooltip", After = 2, Of = typeof(CurrencyToolTipPopup))]
    private static void ToolTip(Node page) => ToolTip(Wallet.CurrencyType.Gems);

    [Exhibit("economy/tooltip-replays", After = 2)]
    private static void ReplayToolTip(Node page) => ToolTip(Wallet.CurrencyType.ReplayToken);

    /// <summary>
    /// Fires two signals for the same currency: first an animation of 5 with no node, then the
    /// tooltip 0.5 seconds later. The panel is opened before both.
    /// </summary>
    private static void ToolTip(Wallet.CurrencyType type)
    {
        DiscoveryExhibits.Stage(12).SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup("counting", MiniGameContext.Discover);
        ScreenStage.Signals.Fire(new AnimateCurrencySignal(type, 5, null, false));
        App.Timers.After(0.5, () => ScreenStage.Signals.Fire(new CurrencyToolTipSignal { CurrencyType = type }));
    }

    [Exhibit("economy/no-ads", After = 2)]
    private static void NoAds(Node page) => OpenMenu(-1);

    [Exhibit("economy/no-ads-running", After = 2)]
    private static void NoAdsRunning(Node page) => OpenMenu(42_000);

    private static void OpenMenu(long withoutAds)
    {
        var screens = Open(withoutAds);
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        screens.OpenPopup<SlidingMenuPopup>();
    }

    [Exhibit("economy/too-few", After = 2, Of = typeof(BuyMoreCurrencyPopup))]
    private static void TooFew(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        // Open sets 86 gems, so the 120 passed here is more than the player has.
        screens.OpenPopup<BuyMoreCurrencyPopup>().Init(Wallet.Gems, 120, true, _ => { });
    }

    /// <summary>
    /// The level is set before the popup opens, so it is in place when the popup is created. With
    /// claim, the popup is also sent on after one second by running its CheckForNextFeature;
    /// without it, the popup is left alone.
    /// </summary>
    private static void LevelUp(int level, bool claim)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        ScreenStage.Player.iq = level;
        var popup = screens.OpenPopup<LevelUpPopup>();
        if (claim)
            App.Timers.After(1, () => popup.Run(popup.CheckForNextFeature()));
    }

    [Exhibit("economy/level-up", After = 2.5, Of = typeof(LevelUpPopup))]
    private static void LevelUp(Node page) => LevelUp(2, false);

    [Exhibit("economy/level-up-feature", After = 3.2)]
    private static void LevelUpFeature(Node page) => LevelUp(6, false);

    [Exhibit("economy/level-up-next", After = 4)]
    private static void LevelUpNext(Node page) => LevelUp(2, true);
}
