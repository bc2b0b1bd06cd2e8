/*
 * Opens the options panel of one minigame on a screen stage and then operates it with timers. Show
 * prepares records, server reply, player and wallet before it pushes the panel, so the pages can
 * look the panel up as soon as Show returns. WithOptions wraps the game so that a caller can
 * replace its options and keep the rest.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The panel that changes the options of a game, with its preview and tabs.</summary>
internal static class OptionExhibits
{
    [Exhibit("options-on-sale", After = 2, Of = typeof(ModPanel))]
    private static void OnSale(Node page)
    {
        Show(new MinigameAssetList().Locations.First(game => game.key == "counting"));
        var panel = ScreenStage.Scope.Get<DisplayManager>().FindPanel<ModPanel>();
        // Declared before the timer because the callback disposes it. The callback tries every 0.1
        // seconds until the asset list exists, selects one item and then stops itself.
        IDisposable look = null!;
        look = App.Timers.After(
            0.1,
            () =>
            {
                if (panel.Node.FindChild<ModAssetList>() is not { } things)
                    return;
                things.SelectItem("Critter_Fox");
                look.Dispose();
            },
            repeatEvery: 0.1
        );
    }

    /// <summary>A word that cannot be hidden in the grid, with the reason.</summary>
    [Exhibit("options-refused", After = 2, Of = typeof(ModPanel))]
    private static void Refused(Node page)
    {
        Show(new MinigameAssetList().Locations.First(game => game.key == "wordsearch"));
        var panel = ScreenStage.Scope.Get<DisplayManager>().FindPanel<ModPanel>();
        // Tries only once, so the word list and the Play button must be there after a second. The
        // word has to be entered before the tap that makes the panel check it.
        App.Timers.After(
            1,
            () =>
            {
                panel.Node.FindChild<WordInputList>()!.Node.FindChild<InputField>()!.Text = "ice cream";
                App.Host.Tap(panel.Node.FindChildren<RaisedButton>().First(slab => slab.Text == "Play").Node);
            }
        );
    }

    public static void Show(MinigameAssetLocation game) => Show(game, () => game.modPanelBuilder!);

    /// <param name="options">Creates new options each time the panel opens.</param>
    public static void Show(MinigameAssetLocation game, Func<ModPanelBuilder> options)
    {
        var records = new StandInRecords()
            .With(() => VersionedMiniGameList.Shipped)
            .With(() => EconomyExhibits.Shipped<List<GameAssetStoreItem>>("gameAssetStoreList"));
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(records);
            // The stage knows just this one game. Its key is that of the wrapped game, so Setup
            // finds the wrapper and its options.
            bindings.Instance(new MinigameAssetList([new WithOptions(game, options)]));
            ScreenStage.Server.On<LogEventRequest_MinigameRequest>(
                Reply.With(new { details = new { unlockedAssets = Array.Empty<string>() } })
            );
        });
        ScreenStage.Player.Ready();
        (Wallet.Coins.LastServerValue, Wallet.Gems.LastServerValue) = (12480, 86);
        screens.PushGeneric<ModPanel>(animate: false).Setup(game.key, _ => { });
    }

    private sealed class WithOptions(MinigameAssetLocation game, Func<ModPanelBuilder> options) : MinigameAssetLocation
    {
        public override string key => game.key;

        public override Node BuildController() => game.BuildController();

        /// <summary>
        /// Calls the function at each read, so options changed in one panel don't carry over to the
        /// next.
        /// </summary>
        public override ModPanelBuilder modPanelBuilder => options();
    }
}
