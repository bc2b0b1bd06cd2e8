/*
 * Drives a game's options panel by taps, key presses and selections, and checks what it hands back
 * to its caller. The constructor prepares the server reply and 50 gems, then pushes the panel on
 * top of the game selector. A test then calls Open or the panel's Setup with callbacks: playing
 * adds a string to _answers, leaving raises _left. Actions are followed by stepping Host, since
 * animations, server replies and newly built widgets need simulated time. xUnit creates a new
 * instance for each test, so the lists and counters start empty.
 */
using Newtonsoft.Json.Linq;

namespace Velmora.Tests;

/// <summary>The panel with a game's options, and the ticket on which the player buys locked ones.</summary>
public sealed class ModPanelTests : StageTests
{
    private const string Free = "Gradient_Lilac",
        Dear = "Gradient_Sunset",
        DearToo = "Gradient_Candy";
    /// <summary>
    /// The 50 gems of the constructor would cover this price twice, so a double purchase would show
    /// in the balance and not be refused for lack of gems.
    /// </summary>
    private const int Price = 20;

    /// <summary>
    /// One entry for each round started: the changed options as JSON, or an empty string when the
    /// player changed nothing.
    /// </summary>
    private readonly List<string> _answers = [];
    private readonly ModPanel _panel;
    /// <summary>
    /// Counts calls of the leave callback. Tests that call Setup without that callback leave it at
    /// 0.
    /// </summary>
    private int _left;

    public ModPanelTests()
    {
        // No asset is unlocked at the start, so the priced gradients are locked. Purchases are
        // answered through this same request type, which is why a test can replace this reply to
        // have one refused.
        Server.On<LogEventRequest_MinigameRequest>(Reply.With(new { details = new { unlockedAssets = Array.Empty<string>() } }));
        Wallet.Gems.PendingAmount = 0;
        Wallet.Gems.LastServerValue = 50;
        // The selector lies below the options panel, so it is the panel that shows once the
        // options are left.
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        _panel = Screens.PushGeneric<ModPanel>(animate: false);
    }

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        Player.iq = 12;
        // The two priced gradients cost the same, so a test can switch between them without a
        // change in price. Gradient_Lilac has no entry here and can be played at once.
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => VersionedMiniGameList.Shipped)
                .With(() =>
                    new List<GameAssetStoreItem>
                    {
                        new()
                        {
                            key = Dear,
                            unlockType = UnlockType.gems,
                            unlockValue = Price,
                        },
                        new()
                        {
                            key = DearToo,
                            unlockType = UnlockType.gems,
                            unlockValue = Price,
                        },
                    }
                )
        );
    }

    /// <summary>
    /// Passes both callbacks, then steps half a second so that the list exists when it is returned.
    /// The game must have a gradient list, as reflex does.
    /// </summary>
    private GradientAssetList Open(string game = "reflex")
    {
        _panel.Setup(game, _answers.Add, () => _left++);
        Host.StepFor(0.5);
        return List;
    }

    /// <summary>
    /// Searched for on each access, so it follows the panel's current widgets even after a visit to
    /// another panel.
    /// </summary>
    private GradientAssetList List => _panel.Node.FindChild<GradientAssetList>()!;
    private ModPanelCheckoutWidget Ticket => _panel.Node.FindChild<ModPanelCheckoutWidget>(true)!;
    /// <summary>
    /// The type argument is the class Ticket, not the property of that name above. An offer counts
    /// as open while the checkout widget has such a child.
    /// </summary>
    private bool IsForSale => Ticket.Node.FindChild<Ticket>() != null;

    /// <summary>
    /// Selects through the list and not by a tap, so the entry need not be scrolled into view. The
    /// wait lets the panel react.
    /// </summary>
    private void Choose(string key)
    {
        List.SelectItem(key);
        Host.StepFor(0.4);
    }

    private void Press(string word)
    {
        // Only the start of the label is compared, so text after the word does not matter. Single
        // throws when no button or more than one matches, which makes a missing button fail the
        // test here.
        Host.Tap(_panel.Node.FindChildren<RaisedButton>().Single(slab => slab.Text.StartsWith(word, StringComparison.Ordinal)).Node);
        Host.StepFor(0.4);
    }

    /// <summary>
    /// Serializes a config in which just the gradient is set, so the result equals an answer
    /// exactly when the player changed nothing else.
    /// </summary>
    private string Chosen(string key) =>
        Json.WriteOnly<IBackgroundModData>(new MG_reflex.ReflexConfig { gradient = App.Content.Asset<GradientAsset>(key)!.gradient });

    private int Purchases => Server.Asked.Count(request => request.Contains("PurchaseGameAsset"));

    [Fact]
    public void Play_passes_the_changed_options_or_an_empty_string()
    {
        // Play leaves the panel open, so one test can press it three times: untouched gives an
        // empty string, after a choice the gradient, after a reset the original options.
        Open();
        Press("Play");
        Choose(Free);
        Press("Play");
        Press("Reset");
        Press("Play");
        Assert.Equal("", _answers[0]);
        Assert.Equal(Chosen(Free), _answers[1]);
        // After a reset, all options of the original game are passed, not an empty string.
        Assert.NotEqual(Chosen(Free), _answers[2]);
        // For reflex the original options consist of the gradient alone.
        Assert.Equal(["gradient"], JObject.Parse(_answers[2]).Properties().Select(option => option.Name));
        Assert.Equal(0, _left);
    }

    [Theory]
    [InlineData(MiniGameContext.Discover, 3, false)]
    [InlineData(MiniGameContext.Discover, 2, true)]
    [InlineData(MiniGameContext.AutoTutorial, 12, true)]
    public void New_players_skip_the_options(MiniGameContext context, int level, bool plays)
    {
        Player.iq = level;
        // No time is stepped before the check. A step that is complete at once has skipped the
        // panel and answers with an empty string, while an open one waits for the player. In
        // Discover, level 2 skips and level 3 waits; AutoTutorial skips even at level 12.
        var step = ModStep.ModGame("reflex", context, Main.Get<MiniGameManager>(), Screens);
        Assert.Equal(plays, step.IsCompleted);
        if (plays)
            Assert.Equal("", step.Result);
    }

    [Fact]
    public void Leaving_by_Escape_reports_it_and_starts_no_round()
    {
        Open();
        // A choice is pending when Escape is pressed, which shows that leaving discards it and
        // does not pass it on.
        Choose(Free);
        Host.Keyboard.KeyDown(Key.Escape);
        Host.StepFor(1);
        Assert.IsType<PvpGameSelectorPanel>(Screens.CurrentPanel);
        Assert.Equal((0, 1), (_answers.Count, _left));
        Assert.Equal("", Alert);
    }

    [Fact]
    public void Choices_are_kept_after_a_visit_to_the_store()
    {
        Open();
        Choose(Free);
        // The locked gradient is only tried. Leaving for the store drops it and its ticket, and
        // the free one chosen before it becomes the choice again.
        Choose(Dear);
        Screens.PushGeneric<StorePanel>();
        Host.StepFor(1);
        Screens.Pop();
        Host.StepFor(1);
        Assert.False(IsForSale);
        Press("Play");
        Assert.Equal([Chosen(Free)], _answers);

        // Another panel on top does not count as leaving, so _left stays 0. Replacing the root
        // removes the options panel for good and reports it once.
        Screens.PushGeneric<StorePanel>();
        Host.StepFor(1);
        Assert.Equal(0, _left);
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>();
        Host.StepFor(1);
        Assert.Equal(1, _left);
    }

    [Fact]
    public void Choices_are_not_carried_over_to_a_panel_that_a_popup_delays()
    {
        Open();
        Choose(Free);
        Screens.Pop(animate: false);
        // The alert is open when the next panel is pushed, so that panel has to wait. Setup is
        // called on it right away, and the empty answer shows that the earlier Free choice has not
        // leaked into it.
        Signals.Fire(new AlertSignal("Your turn"));
        Host.StepFor(0.5);
        Screens.PushGeneric<ModPanel>().Setup("reflex", _answers.Add);
        Host.StepFor(1.5);
        Press("Play");
        Assert.Equal([""], _answers);
    }

    /// <summary>
    /// Covers the panel with the store and returns. Each half gets a full second so that the
    /// transition is over before the test goes on.
    /// </summary>
    private void VisitTheStore()
    {
        Screens.PushGeneric<StorePanel>();
        Host.StepFor(1);
        Screens.Pop();
        Host.StepFor(1);
    }

    /// <summary>
    /// Returns one option of the newest answer as compact JSON, or an empty string if the answer
    /// lacks it. The newest answer must be a JSON object: parsing throws on the empty string of an
    /// unchanged game. If Play is refused, the answer before it is read.
    /// </summary>
    private string Played(string option)
    {
        Press("Play");
        return JObject.Parse(_answers[^1])[option]?.ToString(Newtonsoft.Json.Formatting.None) ?? "";
    }

    [Fact]
    public void Typed_words_are_kept_after_a_visit_to_the_store()
    {
        _panel.Setup("wordsearch", _answers.Add);
        Host.StepFor(0.5);
        Assert.All(Fields(), field => Assert.Equal("", field.Text));
        Fields()[1].Text = "tiger";
        VisitTheStore();
        // The word returns to the second field and the blank ones stay blank, so position is kept
        // as well as text.
        Assert.Equal(["", "tiger", ""], Fields().Take(3).Select(field => field.Text));
        Fields()[2].Text = "a";
        Press("Play");
        Assert.StartsWith("Oops! a is too short!", Seen());
        Screens.CurrentPopup!.Close(animated: false);
        Host.StepFor(0.5);
        // The message must show this input as typed. If it were taken for markup, it would be
        // missing from the plain text compared below.
        Fields()[2].Text = "<b>";
        Press("Play");
        Assert.StartsWith("Oops! <b> cannot be hidden!", Seen());
        Screens.CurrentPopup!.Close(animated: false);
        Host.StepFor(0.5);
        Fields()[2].Text = "horse";
        // The first field is still blank and is left out of the answer, so two words are passed
        // and not three.
        Assert.Equal("[\"tiger\",\"horse\"]", Played("words"));

        // Zero-width spaces are removed, since they would break the comparison without being
        // visible in the message.
        string Seen() => ((BaseAlertPopup)Screens.CurrentPopup!)._messageLabel!.PlainText.Replace("\u200B", "");

        List<InputField> Fields() => _panel.Node.FindChild<WordInputList>()!.Node.FindChildren<InputField>();
    }

    [Fact]
    public void Chosen_shapes_are_kept_after_a_visit_to_the_store()
    {
        _panel.Setup("latinsquares", _answers.Add);
        Host.StepFor(0.5);
        Assert.All(Lists(), list => Assert.Empty(list.SelectedData));
        // Takes as many different presets as there are lists, so each list gets a key of its own
        // and a mix-up of positions shows.
        string[] keys = [.. new ShapeItems().Presets.Take(Lists().Count).Select(shape => shape.key)];
        // Fills the lists from last to first, so the gap is at the front until the end. With three
        // lists, the first two rounds are refused with the alert and the third, with i = 0, is
        // played.
        for (var i = keys.Length - 1; i >= 0; i--)
        {
            Lists()[i].SelectItem(keys[i]);
            Press("Play");
            Assert.Equal(i > 0 ? $"Oops!  You have to select {keys.Length} shapes" : "", Alert);
            Screens.CurrentPopup?.Close(animated: false);
            Host.StepFor(0.5);
            // Each shape keeps its position while others are missing, also after the player has tried a locked background.
            foreach (var ground in new[] { Dear, Free })
                _panel.Node.FindChild<GradientAssetList>(true)!.SelectItem(ground);
            VisitTheStore();
            // The first check proves that the chosen keys and their order survive, the second that
            // they were not moved up into the empty lists before them.
            Assert.Equal(keys[i..], Lists().SelectMany(list => list.SelectedData));
            Assert.Equal(i, Lists().FindIndex(list => list.SelectedData.Count > 0));
        }
        Assert.Equal(keys, Lists().Select(list => Assert.Single(list.SelectedData)));
        // Replacing the first shape after all are set must leave the others in place.
        Lists()[0].SelectItem("Critter_Frog");
        Press("Play");
        var played = Json.Read<MG_latinSquares.LatinSquaresConfig>(_answers[^1])!.gridItems!;
        Assert.Equal(["Critter_Frog", .. keys[1..]], played.Select(item => item!.key));

        List<ModAssetList_Exclusive> Lists() => _panel.Node.FindChildren<ModAssetList_Exclusive>(true);
    }

    [Fact]
    public void The_background_is_the_gradient_or_picture_that_was_chosen_last()
    {
        // The picture must be in the library before Setup, because the test takes the first entry
        // of the picture list below.
        Main.Get<PlayerAssetLibraryManager>().allAssets.Add(new PlayerImageAsset { id = "mine", fileName = "mine" });
        _panel.Setup("counting", _answers.Add);
        // The content of the tabs appears some time after Setup, so time is stepped until the
        // first list is there.
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<ModAssetList>() != null));
        var gradients = _panel.Node.FindChild<GradientAssetList>(true)!;
        var pictures = _panel.Node.FindChild<ModImageList>(true)!;
        ShowTab("Background");
        Choose(Free);
        ShowTab("Back Image");
        pictures.SelectItem(pictures.Data![0]);
        Assert.Contains("mine", Played("backgroundInfo"));
        // Gradient and picture are two ways to set one background, so choosing a picture clears
        // the gradient.
        Assert.Empty(gradients.SelectedData);

        // The player only tries it, without buying it.
        ShowTab("Background");
        Choose(Dear);
        ShowTab("Back Image");
        // Leaving the tab ends the trial of the locked gradient, and the picture chosen before it
        // is selected again.
        Assert.Single(pictures.SelectedData);
        Assert.Contains("mine", Played("backgroundInfo"));

        ShowTab("Background");
        Choose(Free);
        Assert.Empty(pictures.SelectedData);
        // The answer now has a gradient but no backgroundInfo, which Played returns as an empty
        // string.
        Assert.Equal("", Played("backgroundInfo"));

        void ShowTab(string name)
        {
            Host.Tap(
                _panel.Node.FindChildren<ModPanelTab>().Single(tab => tab.Node.FindChildren<Label>().Any(label => label.Text == name)).Node
            );
            Host.StepFor(0.4);
        }
    }

    /// <summary>Each of these games has options that no other game has, or a random choice.</summary>
    [Theory]
    [InlineData("lowpop")]
    [InlineData("pairfinder")]
    [InlineData("imagepuzzle")]
    [InlineData("curvemaze")]
    [InlineData("colorcircle")]
    [InlineData("latinsquares")]
    [InlineData("trailtracker")]
    [InlineData("knivesout")]
    [InlineData("bubbleshooter")]
    public void Every_tab_marks_the_current_option(string game)
    {
        _panel.Setup(game, _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<PickerCell>() != null));
        foreach (var tab in _panel.Node.FindChildren<ModPanelTab>())
        {
            tab.Toggle.IsOn = true;
            Host.StepFor(0.3);
            // The player has no own pictures yet, so some tabs are empty.
            if (_panel.Node.FindChildren<PickerCell>() is { Count: > 0 } cells)
                Assert.Single(cells, cell => cell.IsSelected);
        }
        // Looking through the tabs is not a choice. Though an option was marked in each filled
        // tab, the answer is still empty.
        Press("Play");
        Assert.Equal([""], _answers);
    }

    [Fact]
    public void The_players_own_pictures_stay_marked_after_a_visit_to_the_store()
    {
        Main.Get<PlayerAssetLibraryManager>()
            .allAssets.AddRange([
                new PlayerImageAsset { id = "face", fileName = "face" },
                new PlayerImageAsset { id = "sky", fileName = "sky" },
            ]);
        _panel.Setup("counting", _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<ModAssetList>() != null));
        _panel.Node.FindChild<ModAssetList>()!.SelectItem("face");
        var pictures = _panel.Node.FindChild<ModImageList>(true)!;
        // This list belongs to a tab that is not shown yet, so it is selected in directly.
        pictures.SelectItem(pictures.Data!.Single(picture => picture.fileName == "sky"));
        VisitTheStore();
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<PickerCell>() != null));
        // Collects the marked entries of three kinds of lists over all tabs. Comparing the whole
        // list also shows that no gradient is marked beside the chosen picture.
        List<string> framed = [];
        foreach (var tab in _panel.Node.FindChildren<ModPanelTab>())
        {
            tab.Toggle.IsOn = true;
            Host.StepFor(0.3);
            framed.AddRange(_panel.Node.FindChildren<ModAssetListItem>().Where(IsFramed).Select(item => item.Data!));
            framed.AddRange(_panel.Node.FindChildren<GradientAssetListItem>().Where(IsFramed).Select(item => item.Data!));
            framed.AddRange(_panel.Node.FindChildren<ModImageListItem>().Where(IsFramed).Select(item => item.Data!.fileName));
        }
        Assert.Equal(["face", "sky"], framed);

        static bool IsFramed(Component item) => item.Node.Get<PickerCell>()!.IsSelected;
    }

    [Fact]
    public void The_games_original_colour_can_be_chosen_again()
    {
        _panel.Setup("curvemaze", _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<PickerCell>() != null));
        Colors().SelectItem("Color_Gold");
        VisitTheStore();
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<PickerCell>() != null));
        // Relies on the order of the tabs for this game.
        _panel.Node.FindChildren<ModPanelTab>()[3].Toggle.IsOn = true;
        Host.StepFor(0.3);
        Assert.True(Colors().GetListItemForData("Color_Gold")!.Node.Get<PickerCell>()!.IsSelected);
        Assert.Equal("\"#FFC53D\"", Played("tileColor"));
        // The first entry is the original colour. Chosen after another one, it is passed with its
        // value and not left out of the answer.
        Host.Tap(Colors().GetListItemForData(Colors().Data![0])!.Node);
        Assert.Equal("\"#A891FF\"", Played("tileColor"));

        ColorAssetList Colors() => _panel.Node.FindChild<ColorAssetList>(true)!;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_picture_removed_from_the_library_is_removed_from_the_options(bool whileAnotherIsTried)
    {
        var library = Main.Get<PlayerAssetLibraryManager>();
        var mine = new PlayerImageAsset { id = "mine", fileName = "mine" };
        library.allAssets.Add(mine);
        _panel.Setup("counting", _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<ModAssetList>() != null));
        var pictures = _panel.Node.FindChild<ModImageList>(true)!;
        pictures.SelectItem(pictures.Data![0]);
        Assert.Contains("mine", Played("backgroundInfo"));
        var gradients = _panel.Node.FindChild<GradientAssetList>(true)!;
        // In the second case the picture is no longer the visible choice but the one to return to
        // after the trial, and the removal must reach it there too.
        if (whileAnotherIsTried)
            gradients.SelectItem(Dear);
        Host.StepFor(0.4);

        // The asset leaves the library before the signal is fired, so whoever handles the signal
        // finds it gone.
        library.allAssets.Remove(mine);
        Signals.Fire(new PlayerAssetRemovedSignal(mine));
        Host.StepFor(0.4);
        // Play gives no answer while a locked gradient is tried, and Played would then read the
        // earlier answer, which still names the picture. A free gradient makes a new answer
        // possible.
        if (whileAnotherIsTried)
            gradients.SelectItem(Free);
        Assert.Equal("", Played("backgroundInfo"));
    }

    [Fact]
    public void A_card_collection_stays_chosen_when_one_of_its_pictures_is_removed()
    {
        var library = Main.Get<PlayerAssetLibraryManager>();
        var pictures = Enumerable.Range(0, 8).Select(i => new PlayerImageAsset { id = $"mine{i}", fileName = $"mine{i}" }).ToList();
        var set = new PlayerImageCollectionAsset { id = "set", fileNames = [.. pictures.Select(picture => picture.fileName)] };
        library.allAssets.AddRange([.. pictures, set]);
        _panel.Setup("pairfinder", _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<ModImageCollectionList>() != null));
        Host.StepFor(0.4);
        _panel.Node.FindChild<ModImageCollectionList>()!.SelectItem(set);
        Remove(pictures[0]);
        // The collection holds file names of its own, so it still names the removed picture. Only
        // removing the collection itself ends the choice.
        Assert.Contains("mine0", Played("modCardCollection"));
        Remove(set);
        Assert.DoesNotContain("mine0", Played("modCardCollection"));

        void Remove(PlayerAsset asset)
        {
            library.allAssets.Remove(asset);
            Signals.Fire(new PlayerAssetRemovedSignal(asset));
            Host.StepFor(0.4);
        }
    }

    [Fact]
    public void The_tip_about_own_card_collections_covers_none_of_them()
    {
        var set = new PlayerImageCollectionAsset { id = "set", fileNames = [.. Enumerable.Range(0, 8).Select(i => $"mine{i}")] };
        Main.Get<PlayerAssetLibraryManager>().allAssets.Add(set);
        _panel.Setup("pairfinder", _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<FTUE_EditImageCollection>() != null));
        Host.StepFor(0.4);
        var tip = _panel.Node.FindChild<FTUE_EditImageCollection>()!;
        var list = _panel.Node.FindChild<ModImageCollectionList>()!;
        var own = list.GetListItemForData(set)!.Node;
        // The lower edge of the bubble in world coordinates, where Y grows upwards. It is measured
        // once, while the tip is shown, and used again after the tip is hidden.
        var lowest = tip.Node.Find("Bubble")!.ToWorld(tip.Node.Find("Bubble")!.Box.Area.Min).Y;
        float Highest() => list.ListItems!.Max(item => item.Node.ToWorld(new(0, item.Node.Box.Area.Top)).Y);
        Assert.True(lowest > Highest());
        // The point at 220 in the bubble must meet the right edge of the player's own collection,
        // within one unit.
        Assert.Equal(own.ToWorld(new(own.Box.Area.Right, 0)).X, tip.Node.Find("Bubble")!.ToWorld(new(220, 0)).X, 1f);
        tip.Hide();
        Host.StepFor(0.6);
        // Without the tip the list moves up into the freed space, above where the bubble ended.
        Assert.True(lowest < Highest());
    }

    [Fact]
    public void A_long_list_is_scrolled_to_its_top_after_a_reset()
    {
        _panel.Setup("latinsquares", _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<ModAssetList>() != null));
        Scroll.Offset = new(0, 40);
        Host.StepFor(0.4);
        // Makes sure the list is long enough to stay scrolled. Otherwise the check after the reset
        // would pass without proving anything.
        Assert.True(Scroll.Offset.Y > 0);
        Press("Reset");
        Assert.Equal(0, Scroll.Offset.Y);
    }

    private ScrollView Scroll => _panel.Node.FindChild<ModAssetList>()!.ScrollRect!;

    [Fact]
    public void A_new_picture_is_added_also_to_lists_that_were_never_shown()
    {
        _panel.Setup("counting", _answers.Add);
        Assert.True(Host.StepWhileWaiting(() => _panel.Node.FindChild<ModAssetList>() != null));
        Assert.Empty(_panel.Node.FindChild<ModImageList>(true)!.Data!);
        var mine = new PlayerImageAsset { id = "mine", fileName = "mine" };
        Main.Get<PlayerAssetLibraryManager>().allAssets.Add(mine);
        Signals.Fire(new PlayerAssetAddedSignal(mine));
        // Checked without stepping time, so the lists must take in the picture while the signal is
        // handled. The list that is shown also selects it.
        Assert.Equal([mine], _panel.Node.FindChild<ModImageList>(true)!.Data);
        Assert.Contains("mine", _panel.Node.FindChild<ModAssetList>()!.SelectedData);
    }

    [Fact]
    public void A_deleted_game_shows_a_message_and_returns()
    {
        // No game has this key, so the panel closes by itself: the message appears, leaving is
        // reported once and no round starts.
        _panel.Setup("unknown", _answers.Add, () => _left++);
        Host.StepFor(2);
        Assert.IsType<PvpGameSelectorPanel>(Screens.CurrentPanel);
        Assert.Equal("This game is gone.", Alert);
        Assert.Equal((0, 1), (_answers.Count, _left));
    }

    [Fact]
    public void A_locked_option_is_bought_once_and_can_be_played_only_then()
    {
        Open();
        Choose(Dear);
        Press("Play");
        Assert.Empty(_answers);
        Assert.True(IsForSale);

        // The three presses take 1.2 seconds, less than the delay, so they all come before the
        // answer. They must lead to one request and a balance of 50 - 20 = 30.
        Server.Delay = 2;
        for (var press = 0; press < 3; press++)
            Press("Get");
        Host.StepFor(1);
        Assert.Equal((1, 50 - Price), (Purchases, Wallet.Gems.Value));
        Host.StepFor(2.5);
        Assert.False(IsForSale);
        Press("Play");
        Assert.Equal([Chosen(Dear)], _answers);
    }

    [Fact]
    public void An_option_chosen_during_a_purchase_stays_locked()
    {
        Open();
        Choose(Dear);
        Server.Delay = 1;
        Press("Get");
        // The answer for the first gradient arrives while the second is selected. It must unlock
        // the one that was paid for and leave the ticket for the other open.
        Choose(DearToo);
        Host.StepFor(1);
        Assert.Equal(1, Purchases);
        Assert.True(IsForSale);
        Press("Play");
        Assert.Empty(_answers);
        // The first gradient is now owned and can be played without another request.
        Choose(Dear);
        Press("Play");
        Assert.Equal([Chosen(Dear)], _answers);
    }

    [Fact]
    public void A_refused_purchase_costs_nothing_and_can_be_retried()
    {
        Open();
        Choose(Dear);
        Server.On<LogEventRequest_MinigameRequest>(Reply.Refused("Not Enough Currency"));
        Press("Get");
        Assert.Equal("Not Enough Currency", Alert);
        // The ticket stays open after the refusal, and the button is pressed again after this
        // pause. Two requests are then counted, with the balance still at 50.
        Host.StepFor(5);
        Assert.True(IsForSale);
        Press("Get");
        Assert.Equal((2, 50), (Purchases, Wallet.Gems.Value));
        Host.StepFor(5);
        // The player selects another option while the server has not answered yet.
        Server.Delay = 1;
        Press("Get");
        Choose(Free);
        // The refusal arrives during this wait, when a free gradient is selected, and must not
        // bring the ticket back.
        Host.StepFor(2);
        Assert.False(IsForSale);
    }
}
