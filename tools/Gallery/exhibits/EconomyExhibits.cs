using Engine;
using NSubstitute;

namespace Velmora.Gallery;

/// <summary>The balances and what happens to them.</summary>
internal static class EconomyExhibits
{
    private static DisplayManager Open(long withoutAds = 0)
    {
        VelmoraPrefs.Store = new MemoryPreferences();
        Wallet.Coins.LastServerValue = 12480;
        Wallet.Gems.LastServerValue = 86;
        Wallet.Replays.LastServerValue = 5;
        Wallet.Xp.LastServerValue = 640;
        return ScreenStage.Open(_ => ScreenStage.Player.AdHideExpiryRemainsMs.Returns(withoutAds));
    }

    [Exhibit("economy/award", After = 2.05)]
    private static void Award(Node page)
    {
        var screens = Open();
        var host = screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        var prize = host.Node.Put("Prize", 275, 800, 200, 200);
        prize.Sprite("icons/gift-box", 0, 0, 200, 200);
        App.Timers.After(1, () => ScreenStage.Signals.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Coins, 25, prize, false)));
    }

    [Exhibit("economy/tooltip", After = 2, Of = typeof(CurrencyToolTipPopup))]
    private static void ToolTip(Node page)
    {
        Open().SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        ScreenStage.Signals.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Gems, 5, null, false));
        App.Timers.After(0.5, () => ScreenStage.Signals.Fire(new CurrencyToolTipSignal { CurrencyType = Wallet.CurrencyType.Gems }));
    }

    [Exhibit("economy/no-ads", After = 2)]
    private static void NoAds(Node page) => OpenMenu(-1);

    [Exhibit("economy/no-ads-running", After = 2)]
    private static void NoAdsRunning(Node page) => OpenMenu(42_000);

    private static void OpenMenu(long withoutAds)
    {
        var screens = Open(withoutAds);
        ScreenStage.Scope.Get<IAds>().Start("");
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        screens.OpenPopup<SlidingMenuPopup>();
    }

    [Exhibit("economy/too-few", Of = typeof(BuyMoreCurrencyPopup))]
    private static void TooFew(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        screens.OpenPopup<BuyMoreCurrencyPopup>().Init(Wallet.Gems, 120, true, _ => { });
    }

    private static void LevelUp(int level, bool claim)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        ScreenStage.Player.iq = level;
        var popup = screens.OpenPopup<LevelUpPopup>();
        if (claim) App.Timers.After(1, () => popup.Run(popup.CheckForNextFeature()));
    }

    [Exhibit("economy/level-up", After = 2.5, Of = typeof(LevelUpPopup))]
    private static void LevelUp(Node page) => LevelUp(2, false);

    [Exhibit("economy/level-up-feature", After = 3.2)]
    private static void LevelUpFeature(Node page) => LevelUp(6, false);

    [Exhibit("economy/level-up-next", After = 4)]
    private static void LevelUpNext(Node page) => LevelUp(2, true);
}
