/*
 * Tests the tab builder and the gradient list on a bare screen, without the options panel around
 * them. The constructor hands the builder a setup callback that connects a list to the recording
 * fields. Open first loads the game's details, then adds a tab, selects it and starts the list
 * with a callback for picks. Switching the list's node off stands for leaving its tab, which ends
 * the trial of a locked entry.
 */
namespace Velmora.Tests;

/// <summary>The tabs of a game's options, and the picker for gradients, some of which must be bought.</summary>
public sealed class ModPickerTests : StageTests
{
    private const string Dear = "Gradient_Sunset",
        DearToo = "Gradient_Candy";

    /// <summary>
    /// A null key means that the selected entry needs no purchase. With a locked one comes a copy
    /// of its widget, which the receiver must dispose of, as the tests do.
    /// </summary>
    private readonly List<(string? Key, AbstractInjectableWidget? Copy)> _forSale = [];
    /// <summary>
    /// Each reported pick in order, with null when no choice is left.
    /// </summary>
    private readonly List<Gradient?> _picked = [];
    private readonly ToggleGroup _tabs;
    private readonly ModPanelTabBuilder _builder;
    private int _nothingOwned;

    public ModPickerTests()
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(750, 1540);
        _tabs = screen.Put("Tabs", 25, 700, 700, 64).Add<ToggleGroup>();
        _builder = new(
            Main.Get<AddressableAssetPool>(),
            _tabs,
            screen.Put("Content", 0, 800, 750, 700),
            list =>
            {
                // Ties the list to one game, so that purchases made for another game do not unlock
                // its entries.
                list.SetMinigameKey("reflex");
                list.SetLockedItemSelectionCallback((key, copy) => _forSale.Add((key, copy)));
                list.SetNoLastUnlockedSectionCallback(() => _nothingOwned++);
            }
        );
    }

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        // Covers four kinds of price. Just the gems and the coins above zero lock an entry; the
        // one for 0 coins and the one for videos are listed among the free ones.
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => new VersionedMiniGameList())
                .With(() =>
                    new List<GameAssetStoreItem>
                    {
                        new()
                        {
                            key = Dear,
                            unlockType = UnlockType.gems,
                            unlockValue = 20,
                        },
                        new()
                        {
                            key = DearToo,
                            unlockType = UnlockType.coins,
                            unlockValue = 400,
                        },
                        new()
                        {
                            key = "Gradient_Lilac",
                            unlockType = UnlockType.coins,
                            unlockValue = 0,
                        },
                        new()
                        {
                            key = "Gradient_Meadow",
                            unlockType = UnlockType.video,
                            unlockValue = 3,
                        },
                    }
                )
        );
    }

    private GradientAssetList Open()
    {
        Server.On<LogEventRequest_MinigameRequest>(
            Reply.With(new { details = new { playCount = 1, unlockedAssets = Array.Empty<string>() } })
        );
        // The details say what is unlocked, so they must have arrived before the list is built.
        Host.StepUntil(() => Main.Get<MiniGameManager>().GetMinigameDynamicDetails("reflex").IsCompleted);
        var list = Add("Background", 0)!;
        _builder.SelectFirstTab();
        list.Init(_picked.Add);
        Host.Step(3);
        return list;
    }

    private static Gradient Of(string key) => App.Content.Asset<GradientAsset>(key)!.gradient;

    [Fact]
    public void Locked_entries_are_last_and_are_deselected_unless_they_are_bought()
    {
        var list = Open();
        // Free entries keep their stock order and the two locked ones follow. They alone carry a
        // price label.
        Assert.Equal([.. StockGradients.Keys.Except([Dear, DearToo]), Dear, DearToo], list.Data!);
        Assert.Equal(
            ["20", "400"],
            list.Node.FindChildren<ModListItem_LockAddon>().SelectMany(tag => tag.Node.FindChildren<Label>()).Select(l => l.Text)
        );

        Host.Tap(list.GetListItemForData("Gradient_Lilac")!.Node);
        Host.Tap(list.GetListItemForData(Dear)!.Node);
        Assert.Equal([null, Dear], _forSale.Select(offer => offer.Key));
        Assert.Equal(Dear, Assert.IsType<GradientAssetListItem>(_forSale[1].Copy).Data);
        _forSale[1].Copy!.Dispose();

        list.Node.On = false;
        // Picks are reported for trials too. Switching the node off deselects the locked entry and
        // reports the earlier choice again, so _nothingOwned stays 0.
        Assert.Equal([Of("Gradient_Lilac"), Of(Dear), Of("Gradient_Lilac")], _picked);
        Assert.Equal((null, 0), (_forSale[^1].Key, _nothingOwned));

        list.Node.On = true;
        Host.StepFor(0.5);
        Host.Tap(list.GetListItemForData(Dear)!.Node);
        _forSale[^1].Copy!.Dispose();
        // The same gradient bought for another game changes nothing, and the offer stays open.
        Signals.Fire(new GameAssetPurchasedSignal { minigame = "another", assetKey = Dear });
        Assert.Equal(Dear, _forSale[^1].Key);
        // The unlocked key is entered in the cached details before the signal, so the list finds
        // it there when it reacts.
        Main.Get<MiniGameManager>().GetCachedDynamicDetails("reflex")!.unlockedAssets.Add(Dear);
        Signals.Fire(new GameAssetPurchasedSignal { minigame = "reflex", assetKey = Dear });
        Assert.Null(_forSale[^1].Key);
        Assert.Single(list.Node.FindChildren<ModListItem_LockAddon>());
        // The entry is owned now, so leaving the tab no longer deselects it.
        list.Node.On = false;
        Assert.Equal([Dear], list.SelectedData);
    }

    [Fact]
    public void The_current_option_is_marked_without_a_callback_until_the_player_chooses()
    {
        var list = Open();
        const string has = "Gradient_Lagoon";
        // The JSON copy is a different object, so the key has to be found by the gradient's
        // content and not by reference.
        list.ShowPresent(StockGradients.KeyOf(Json.Copy(Of(has))));
        Assert.Equal([has], Framed());
        Assert.Empty(list.SelectedData);
        Assert.Empty(_picked);

        // After trying a locked entry, the current option is marked again.
        Host.Tap(list.GetListItemForData(Dear)!.Node);
        _forSale[0].Copy!.Dispose();
        Assert.Equal([Dear], Framed());
        // Nothing was chosen before the trial, so the mark returns to the current option and not
        // to an earlier pick.
        list.Node.On = false;
        list.Node.On = true;
        Host.StepFor(0.5);
        Assert.Equal([has], Framed());

        Host.Tap(list.GetListItemForData("Gradient_Lilac")!.Node);
        Assert.Equal(["Gradient_Lilac"], Framed());
        // Takes away the mark even though the player has made a choice.
        list.Forget();
        Assert.Empty(Framed());

        IEnumerable<string> Framed() => list.Data!.Where(key => list.GetListItemForData(key)!.Node.Get<PickerCell>()!.IsSelected);
    }

    [Fact]
    public void Deselecting_a_locked_entry_without_an_earlier_choice_leaves_none()
    {
        var list = Open();
        Host.Tap(list.GetListItemForData(DearToo)!.Node);
        _forSale[0].Copy!.Dispose();
        list.Node.On = false;
        // With no earlier choice to return to, null is reported and the callback for that case
        // runs once.
        Assert.Equal([Of(DearToo), null], _picked);
        Assert.Equal(1, _nothingOwned);
    }

    [Fact]
    public void Tabs_are_sorted_and_late_ones_are_not_added()
    {
        // Added out of order on purpose, so that the sorted result cannot come from the order of
        // adding.
        foreach (var place in (ReadOnlySpan<int>)[2, 0, 1])
            Add($"Tab {place}", place);
        _builder.VerifyTabOrder();
        _builder.SelectFirstTab();
        Assert.Equal(["Tab 0", "Tab 1", "Tab 2"], _tabs.Node.Children.Select(tab => tab.FindChild<Label>(true)!.Text));
        Assert.True(_tabs.Members.Single(toggle => toggle.IsOn).Node == _tabs.Node.Children[0]);
        // Once the tabs are ordered and one is selected, the builder gives no list for a further
        // tab. Clearing the tabs does not change that.
        Assert.Null(Add("Late", 1));

        _builder.ClearTabs();
        Assert.Empty(_tabs.Node.Children);
        Assert.Null(Add("Late", 0));
    }

    /// <summary>
    /// Steps time until the tab's content is loaded. The result is null when the builder no longer
    /// accepts tabs, so Open, which expects a list, must run before that point.
    /// </summary>
    private GradientAssetList? Add(string title, int place)
    {
        var tab = _builder.AddTab<GradientAssetList>(title, place, ModWidgetKeys.GRADIENT_LIST);
        Host.StepUntil(() => tab.IsCompleted);
        return tab.Result;
    }
}
