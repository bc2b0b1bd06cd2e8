/*
 * Drives the picker lists by scrolling, taps, typed text and library signals, and checks their
 * entries and what they report. Open creates a list from the asset pool below _screen, and the
 * test then calls Init with the entries and a callback that collects the choices. Pictures of the
 * player live in the shared Library: those added before a list opens need no signal, while later
 * changes must alter allAssets and then fire the matching signal. The last test builds whole tabs
 * through a small panel builder instead of a single list.
 */
namespace Velmora.Tests;

/// <summary>The pickers of the options panel: scrolling, taps and typed text.</summary>
public sealed class PickerTests : StageTests
{
    private readonly Node _screen;

    public PickerTests()
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(750, 1540);
        _screen = screen.Put("Content", 0, 800, 750, 700);
    }

    /// <summary>
    /// The config loader answers with empty lists for both record types, so the entries come from
    /// the tests and from Library.
    /// </summary>
    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        bindings.Instance<IConfigLoader>(
            new StandInRecords().With(() => new VersionedMiniGameList()).With(() => new List<GameAssetStoreItem>())
        );
    }

    private PlayerAssetLibraryManager Library => Main.Get<PlayerAssetLibraryManager>();

    /// <summary>
    /// The list takes the size of _screen and gets one frame before the caller fills it with Init.
    /// </summary>
    private T Open<T>(string key)
        where T : AbstractInjectableWidget
    {
        var list = Main.Get<AddressableAssetPool>().Create<T>(key)!;
        list.Node.SetParent(_screen, Keep.Local);
        list.Node.StretchToParent();
        Host.Step();
        return list;
    }

    /// <summary>
    /// The asset is in the library before the signal fires, so a listener that looks it up will
    /// find it.
    /// </summary>
    private void Add(PlayerAsset asset)
    {
        Library.allAssets.Add(asset);
        Signals.Fire(new PlayerAssetAddedSignal(asset));
    }

    [Fact]
    public void A_reused_cell_never_shows_the_asset_of_another_entry()
    {
        // Distinct keys let the checks below tell from the key alone whether a cell shows the
        // asset of its own entry.
        string[] things = [.. StockCollection.All.SelectMany(collection => collection.Presets).Select(preset => preset.key).Distinct()];
        var list = Open<ModAssetList>(ModWidgetKeys.ASSET_LIST);
        list.Init(things, null, null);
        // Scroll faster than assets can load.
        for (var i = 0; i < 40; i++)
        {
            // Jumps back and forth instead of scrolling evenly: the offsets begin with 0, 1919,
            // 838 and 2757. One frame per jump gives the cells new entries while older assets are
            // still loading.
            list.ScrollRect!.Offset = new(0, i * 7919 % 3000);
            Host.Step();
        }
        // Assets that load too late are never visible, but exist until they are ready.
        Assert.True(Host.StepWhileWaiting(() => list.ListItems!.All(item => Shown(item) is [var one] && one.key == item.Data)));
        // The wait above ends at the first correct moment. Another second gives late assets the
        // chance to appear in the wrong cell, which Single and the key would reveal.
        Host.StepFor(1);
        Assert.All(list.ListItems!, item => Assert.Equal(item.Data, Assert.Single(Shown(item)).key));

        static List<ConfigurableMinigameAsset> Shown(ModAssetListItem item) => item.Node.FindChildren<ConfigurableMinigameAsset>(true);
    }

    [Fact]
    public void A_colour_that_is_used_in_another_list_cannot_be_picked()
    {
        var picked = new List<Rgba>();
        var list = Open<ModColorList_Exclusive>(ModWidgetKeys.COLOR_LIST_EXCLUSIVE);
        list.Init(["Color_Coral", "Color_Gold", "Color_Mint"], picked.Add);
        list.SelectItem(Look.Gold, animate: false);
        // Only Mint gets a mark: Gold is excluded too but is the selection of this list, and
        // #123456 is not among its entries.
        list.SetExclusions([Look.Gold, Look.Mint, "#123456"]);
        Host.Step(2);
        var marked = Assert.Single(list.Node.FindChildren<ListItemAddon_Excluded>());
        Assert.Equal("Color_Mint", marked.Node.Parent!.Get<ColorAssetListItem>()!.Data);

        Host.Tap(list.GetListItemForData("Color_Mint")!.Node);
        Assert.StartsWith("This item is already assigned", Alert);
        // The refused tap did not reach the callback. Gold is there from SelectItem.
        Assert.Equal([Look.Gold], picked);
        Screens.CurrentPopup!.Close(animated: false);
        // Mint is no longer excluded, so the same tap now selects it.
        list.SetExclusions([Look.Gold]);
        Host.StepFor(0.5);
        Host.Tap(list.GetListItemForData("Color_Mint")!.Node);
        Assert.Equal([Look.Gold, Look.Mint], picked);
    }

    [Fact]
    public void A_new_picture_is_first_and_selected_and_disappears_with_its_library_entry()
    {
        var picked = new List<ConfigurableMinigameAssetInfo?>();
        Library.allAssets.Add(new PlayerImageAsset { id = "old", fileName = "old" });
        var list = Open<ModAssetList>(ModWidgetKeys.ASSET_LIST);
        // The list puts the player's pictures before the keys given to Init, and SingleOrNone lets
        // the selection become empty later.
        list.SetSelectionType(InfiniteListItemSelectionType.SingleOrNone).UsePlayerImages().Init(["Fruit_Kiwi"], null, picked.Add);
        Assert.Equal(["old", "Fruit_Kiwi"], list.Data!);

        Add(new PlayerImageAsset { id = "new", fileName = "new" });
        Assert.Equal(["new", "old", "Fruit_Kiwi"], list.Data!);
        // The signal alone selected the new picture, since nothing was tapped. A picture is
        // reported as the card asset with its file in the config.
        Assert.Equal((PlayerImageMinigameAsset.Card, "{\"fileId\":\"new\"}"), (picked[0]!.key, picked[0]!.configJson));
        Host.Step(2);
        // Cells that are switched off are skipped, and the rest are sorted by their place on
        // screen because the order of the children need not match it. The cell for adding is still
        // to the left of the new picture.
        var places = list.Layout.Node.Children.Where(child => child.On).OrderBy(child => child.Position.X).Select(child => child.Name);
        Assert.StartsWith("Add", places.First());

        // Index 1 is the new picture: the library appends, although the list shows the newest
        // first.
        var removed = Library.allAssets[1];
        Library.allAssets.Remove(removed);
        Signals.Fire(new PlayerAssetRemovedSignal(removed));
        Assert.Equal(["old", "Fruit_Kiwi"], list.Data!);
        // Losing the selected entry is reported as null, so the panel does not keep a picture that
        // is gone.
        Assert.Null(picked[^1]);
    }

    [Fact]
    public void No_background_in_the_list_is_marked_after_the_player_used_a_photo()
    {
        var picked = new List<BackgroundMixedInfo?>();
        Library.allAssets.Add(new PlayerImageAsset { id = "photo", fileName = "photo" });
        var list = Open<BackgroundMixedList>(ModWidgetKeys.MOD_MIXEDBACKGROUND_LIST);
        list.Init([new() { key = "Fruit_Kiwi" }], picked.Add, new([], new(), Substitute.For<IArtInfoContainer>()));
        list.ShowPresent(list.Data![^1]);
        Host.Step();
        // Makes sure that a mark exists at first, or its absence at the end would prove nothing.
        Assert.True(list.Node.FindChildren<PickerCell>().Exists(cell => cell.IsSelected));

        Host.Tap(list.Node, "Photo");
        Host.StepFor(0.5);
        var popup = Screens.CurrentPopup!.Node;
        // The tap only chooses the photo. The test waits until an asset with this file exists
        // before it taps Done.
        Host.Tap(popup.FindChild<CustomImageList_AssetLibrary>()!.GetListItemForData("photo")!.Node);
        Assert.True(
            Host.StepWhileWaiting(() => App.Scenes.All<AdvancedPlayerImageMinigameAsset>().Any(photo => photo.config?.fileId == "photo"))
        );
        Host.Tap(popup, "Done");
        Host.StepFor(1);
        Assert.Contains("photo", picked[^1]!.customImage!.configJson);
        Assert.DoesNotContain(list.Node.FindChildren<PickerCell>(), cell => cell.IsSelected);
    }

    [Fact]
    public void A_long_press_removes_a_picture_after_a_confirmation()
    {
        // The library request gets an empty object as its reply, and the removal has to work with
        // no more than that.
        Server.On<LogEventRequest_AssetLibraryRequest>(Reply.With(new { }));
        Library.allAssets.Add(new PlayerImageAsset { id = "mine", fileName = "mine" });
        var list = Open<BackgroundList>(ModWidgetKeys.MOD_BACKGROUND_LIST);
        list.Init(_ => { });
        Host.Step(2);
        var own = list.ListItems![0].Node.Get<ClickReaction>()!;
        own.OnPointerDown(null);
        // Holding for 0.8 seconds makes this a long press. The picture is removed only after the
        // tap in the popup.
        Host.StepFor(0.8);
        own.OnPointerUp(null);
        Assert.StartsWith("Would you like to remove this image", Alert);
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, "Remove");
        Assert.True(Host.StepUntil(() => Library.allAssets.Count == 0, 3));
        // The stock backgrounds have a gradient key, so an entry without one would be the removed
        // picture.
        Assert.All(list.Data!, ground => Assert.NotNull(ground.gradientKey));
    }

    [Fact]
    public void A_collection_with_too_few_pictures_cannot_be_picked()
    {
        var picked = new List<ConfigurableAssetCollectionInfo>();
        var own = new PlayerImageCollectionAsset { id = "own", fileNames = ["a"] };
        Library.allAssets.Add(own);
        var list = Open<AssetCollectionList>(ModWidgetKeys.ASSET_COLLECTION_LIST);
        // At least two pictures are required, and the player's collection has one.
        list.SetStyle(AssetCollectionList.Style.Floating).Init([Fruits.Collection], "CardPlayerImageAsset", 2, picked.Add);
        Host.Step(2);
        Host.Tap(list.GetListItemForData("own")!.Node);
        Assert.Equal("This collection does not contain enough items.", Alert);
        Assert.Empty(picked);
        Screens.CurrentPopup!.Close(animated: false);
        Host.StepFor(0.5);

        // No signal is fired here, so the tap must count the pictures as they are at that moment.
        // Two are just enough.
        own.fileNames = ["a", "b"];
        Host.Tap(list.GetListItemForData("own")!.Node);
        Assert.Equal(("CardPlayerImageAsset", 2), (picked[0].assetKey, picked[0].Size));
        // The editor removes all pictures while the collection is selected.
        own.fileNames = [];
        Signals.Fire(new PlayerAssetUpdatedSignal(own));
        // The update leaves 0 of the 2 required pictures, so the list drops the selection by
        // itself.
        Assert.Empty(list.SelectedData);
        Host.Step();
        Screens.CurrentPopup!.Close(animated: false);
        Host.StepFor(0.5);
        Host.Tap(list.GetListItemForData(Fruits.Collection)!.Node);
        // The player's collection is reported under the asset key given to Init, a stock
        // collection under its own key and with its full size of 33.
        Assert.Equal((Fruits.Collection, 33), (picked[^1].assetKey, picked[^1].Size));
    }

    [Fact]
    public void Typed_words_keep_their_position_while_the_list_scrolls()
    {
        var heard = new List<(int Place, string Word)>();
        var list = Open<WordInputList>(ModWidgetKeys.WORD_INPUT_LIST);
        list.Init(40, "Type a word", (place, word) => heard.Add((place, word.ToString())));
        Host.Step(2);
        // The same word at two places shows that entries are told apart by position and not by
        // text.
        Type(2, "apple");
        Type(3, "apple");
        list.ScrollRect!.Offset = new(0, 2000);
        Host.Step(2);
        // Place 30 has a cell only after scrolling, and Type needs one.
        Type(30, "pear");
        list.ScrollRect.Offset = default;
        Host.Step(2);
        // The cells were used for other places in between, so they must get their own words back
        // and not keep the pear.
        Assert.Equal(["", "", "apple", "apple", ""], list.ListItems!.Take(5).Select(item => item.Node.FindChild<InputField>()!.Text));
        Type(2, "");
        // Four entries for four typed texts: filling a reused cell with its stored word must not
        // count as typing.
        Assert.Equal([(2, "apple"), (3, "apple"), (30, "pear"), (2, "")], heard);

        void Type(int place, string word) => list.GetListItemForData(list.Data![place])!.Node.FindChild<InputField>()!.Text = word;
    }

    [Fact]
    public void The_current_colour_or_gradient_is_added_only_if_the_list_lacks_it()
    {
        var picked = new List<Rgba>();
        var colors = ColorList.On(_screen.Fill("Colors"), [Look.Coral, Look.Gold]);
        Main.Inject(colors.Node);
        // Red is off by 5e-6, which must still count as Gold. The first value in picked shows the
        // match.
        colors.Init(Look.Gold with { R = Look.Gold.R - 5e-6f }, picked.Add);
        colors.Init("#123456", picked.Add);
        Assert.Equal([Look.Coral, Look.Gold, "#123456"], colors.Data!);
        // A colour from outside the list replaces the previous one of that kind, so such colours
        // do not pile up.
        colors.Init("#654321", picked.Add);
        Assert.Equal([Look.Coral, Look.Gold, "#654321"], colors.Data!);
        // The default colour removes the extra entry and selects nothing. It is not reported
        // either, as picked holds three values after four calls.
        colors.Init(default, picked.Add);
        Assert.Equal([Look.Coral, Look.Gold], colors.Data!);
        Assert.Empty(colors.SelectedData);
        Assert.Equal([Look.Gold, "#123456", "#654321"], picked);

        var gradients = GradientList.On(_screen.Fill("Gradients"), [new(Look.Coral, Look.Gold)]);
        Main.Inject(gradients.Node);
        // Both gradients are missing from the list and differ only in alpha. The second replaces
        // the first, which leaves two entries with the added one at index 1.
        foreach (var alpha in new[] { 1, 0.5f })
            gradients.Init(new([new(Look.Mint, 0)], [new(alpha, 0)]), null);
        Assert.Equal(2, gradients.Data!.Count);
        Assert.Equal(gradients.Data[1], Assert.Single(gradients.SelectedData));
    }

    [Fact]
    public void Tabs_store_each_choice_and_then_update_the_panel()
    {
        var told = 0;
        using var options = new Options();
        Main.Inject(options);
        options.Setup(new MinigameDetails { key = "reflex" }, () => told++);
        Library.allAssets.Add(new PlayerImageAsset { id = "photo", fileName = "photo" });
        var tabs = new ModPanelTabBuilder(
            Main.Get<AddressableAssetPool>(),
            _screen.Fill("Tabs").Add<ToggleGroup>(),
            _screen.Fill("Content"),
            null
        );
        var built = options.BuildTabs(tabs);
        // A build that fails never completes successfully, so it fails here instead of leaving
        // half the tabs.
        Assert.True(Host.StepUntil(() => built.IsCompletedSuccessfully));
        // Showing the initial state of the tabs must not count as a change.
        Assert.Equal(0, told);

        _screen.FindChild<ColorAssetList>(true)!.SelectItem("Color_Coral", animate: false);
        // Clearing is not a choice: Picked gets no entry for it and the count stays the same.
        _screen.FindChild<ColorAssetList>(true)!.ClearSelections();
        var grounds = _screen.FindChild<BackgroundList>(true)!;
        foreach (var ground in grounds.Data!.Take(2).ToList())
            grounds.SelectItem(ground, animate: false);
        var pictures = _screen.FindChild<ModImageList>(true)!;
        pictures.SelectItem(Assert.Single(pictures.Data!), animate: false);
        const string picture = "RectanglePlayerImageAsset {\"fileId\":\"photo\"}";
        // The first background is the photo, with no gradient before the space. The second is a
        // gradient, with no image after it. The last text comes from the tab for the back image.
        Assert.Equal(["#FF6D63", $" {picture}", "#0CCCAD ", picture], options.Picked);
        Assert.Equal(4, told);
        Assert.Contains("Back Image", _screen.FindChildren<Label>(true).Select(label => label.Text));
    }

    private sealed class Options : ModPanelBuilder<MG_reflex.ReflexConfig, MG_reflex.IModData>
    {
        /// <summary>
        /// The choices of all three tabs as text, in the order in which they were made.
        /// </summary>
        public readonly List<string> Picked = [];

        public override Task BuildTabs(ModPanelTabBuilder tabs) =>
            Task.WhenAll(
                BuildColorTab(tabs, "Color", 0, color => Picked.Add(color.ToHex())),
                BuildBackgroundTab(
                    tabs,
                    "Background",
                    1,
                    (gradient, image) =>
                        Picked.Add($"{gradient?.Colours[0].Colour.ToHex()} {image?.key}{(image == null ? "" : " " + image.configJson)}")
                ),
                BuildBackgroundImageTab(tabs, 2, image => Picked.Add($"{image.key} {image.configJson}"))
            );
    }
}
