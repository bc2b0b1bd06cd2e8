/*
 * Checks the widgets that are built from templates, pooled or driven by settings: tabs, toggles,
 * tweeners, asset pools, grids, fonts, safe areas, dropdowns and scrollers. The constructor
 * registers the templates first and then opens a Scope that binds the tab factory and the asset
 * pool, from which injected widgets get what they need. Tests change a setting or tap a node, step
 * the AppHost and compare the result with values that follow from the sizes and seconds given.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class WidgetTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly Node _screen = new("Screen");
    private readonly Scope _scope;

    public WidgetTests()
    {
        _screen.Box.Size = new(Look.Width, Look.Height);
        Templates.RegisterAll(typeof(PillTab).Assembly);
        // A template of the test's own, so that the pool tests do not depend on a real widget.
        Templates.Register(
            "Pin",
            () =>
            {
                var node = new Node("Pin");
                node.Add<Pin>();
                return node;
            }
        );
        _scope = new Scope(
            null,
            bindings =>
            {
                bindings.Factory<PillTab.Factory>("Injected/Widgets/PillTab");
                bindings.Component<AddressableAssetPool>();
            }
        );
    }

    public void Dispose()
    {
        // The scope goes first, as its widgets were created while the host was running.
        _scope.Dispose();
        _host.Dispose();
    }

    /// <summary>
    /// Counts its resets, which shows when the pool takes it back.
    /// </summary>
    private sealed class Pin : AbstractInjectableWidget
    {
        public int Resets;

        public override void Reset() => Resets++;
    }

    // ---- tabs

    private PillTabController Tabs(Action<int> selected, params PillTab.TabData[] tabs)
    {
        var strip = _screen.Put("Tabs", 0, 100, 400, 64);
        var controller = PillTabController.On(strip);
        // The controller takes its tabs from the injected factory, so the injection must come
        // before Setup.
        _scope.Inject(strip);
        controller.Setup(tabs, selected);
        _host.Step();
        return controller;
    }

    /// <summary>
    /// The tabs are the children of the inner node "Tabs", in the order of their data.
    /// </summary>
    private static Node TabNode(PillTabController tabs, int index) => tabs.Node.Find("Tabs")!.Children[index];

    [Fact]
    public void Tabs_report_later_selections_but_not_the_first_one()
    {
        var told = new List<int>();
        var pressed = 0;
        var tabs = Tabs(told.Add, new("One"), new("Two"), new("Do", callback: () => pressed++));
        // Setup selects the first tab by itself. The empty start of the list checked below shows
        // that this is not reported.
        Assert.Equal(0, tabs.SelectedTabIndex);
        _host.Tap(TabNode(tabs, 1));
        _host.Tap(TabNode(tabs, 2));
        // A tab with a callback acts as a button: it runs the callback and leaves the selection
        // where it was.
        Assert.Equal((1, 1), (tabs.SelectedTabIndex, pressed));
        tabs.SelectTab(0);
        // There is no tab 7, so the call changes and reports nothing.
        tabs.SelectTab(7);
        Assert.Equal([1, 0], told);
        Assert.True(TabNode(tabs, 0).Get<PillTab>()!.Toggle.IsOn);
    }

    [Fact]
    public void A_selected_tab_scrolls_into_view_and_hidden_tabs_return_to_their_pool()
    {
        var tabs = Tabs(_ => { }, [.. Enumerable.Range(0, 8).Select(i => new PillTab.TabData("Category " + i))]);
        tabs.SelectTab(7);
        _host.StepFor(0.5);
        var last = TabNode(tabs, 7);
        // The strip is 400 wide with its origin in the middle, so its right edge is at 200. The
        // last tab ends 12 units before it.
        Assert.Equal(200 - 12, tabs.Node.ToLocal(last.ToWorld(new(last.Box.Area.Right, 0))).X, 0.1f);
        tabs.Node.On = false;
        var pool = _scope.Get<PillTab.Factory>();
        // Hiding the strip gives its eight tabs back to the factory.
        Assert.Equal((0, 8), (pool.NumActive, pool.NumInactive));
        tabs.Node.On = true;
        tabs.Setup([new("Again")]);
        // The total is still 8, so the new tab is one of the returned ones.
        Assert.Equal((0, 8), (tabs.SelectedTabIndex, pool.NumTotal));
    }

    [Fact]
    public void A_toggle_switched_twice_during_a_fade_shows_the_right_nodes()
    {
        var toggle = _screen.AddSwitch(0, 0, on: true);
        var (day, night) = (new Node("Day", _screen), new Node("Night", _screen));
        // Only this node can fade, so it is the one that a late end of an earlier fade could leave
        // in a wrong state.
        night.Add<OpacityGroup>();
        var shows = toggle.Node.Add<ToggleController>();
        shows.OnItems.Add(day);
        shows.OffItems.Add(night);
        shows.RefreshControlledItems();
        _host.StepFor(0.3);
        Assert.Equal((true, false), (day.On, night.On));
        // Three switches with one step between them, so each comes while the fade of the one
        // before is still running. Only the last state may count.
        toggle.IsOn = false;
        _host.Step();
        toggle.IsOn = true;
        _host.Step();
        toggle.IsOn = false;
        _host.StepFor(0.5);
        Assert.Equal((false, true, 1), (day.On, night.On, night.Get<OpacityGroup>()!.Alpha));
    }

    // ---- tweeners

    private SimpleTweener Fader(out OpacityGroup group, out Box box)
    {
        // The fader goes evenly from 0.2 to 1 in half a second, so its opacity tells the time
        // since the start: 0.1 seconds add 0.16.
        var node = new Node("Fader", _screen);
        (box, group) = (node.Add<Box>(), node.Add<OpacityGroup>());
        var tweener = node.Add<SimpleTweener>();
        (tweener.Type, tweener.FromFloat, tweener.ToFloat, tweener.Ease, tweener.Duration) = (
            SimpleTweener.TweenType.Fade,
            0.2f,
            1,
            Ease.Linear,
            0.5f
        );
        return tweener;
    }

    [Fact]
    public void A_tweener_restarts_at_its_start_value_and_can_stop_there()
    {
        var tweener = Fader(out var group, out var box);
        (tweener.Delay, tweener.Loops) = (0.2f, 3);
        // The delay counts once and the duration for each loop: 0.2 + 3 × 0.5.
        Assert.Equal(1.7f, tweener.TotalDuration);
        tweener.Play();
        // The start value is set at once and not only after the delay. With both components on the
        // node, the group fades and the colour of the box is left alone.
        Assert.Equal((0.2f, 1), (group.Alpha, box.Color.A));
        _host.StepFor(0.5);
        var before = group.Alpha;
        // 0.5 seconds less the delay are 0.3 seconds of the first loop, so the opacity is about
        // 0.2 + 0.8 × 0.6 = 0.68.
        Assert.InRange(before, 0.5f, 0.9f);
        tweener.GoToStartPosition();
        _host.StepFor(1);
        // A whole second later nothing has moved, so going to the start has also stopped the
        // loops.
        Assert.Equal(0.2f, group.Alpha);
    }

    [Theory]
    [InlineData(RotateMode.Fast, false, -5)]
    [InlineData(RotateMode.FastBeyond360, false, 175)]
    [InlineData(RotateMode.FastBeyond360, true, 195)]
    [InlineData(RotateMode.WorldAxisAdd, false, 180)]
    public void A_rotation_uses_its_mode_and_is_local_or_global(RotateMode mode, bool local, float half)
    {
        // The parent is turned by 20 degrees, which separates local angles from global ones.
        var node = new Node("Wheel", new Node("Car") { Angle = 20 });
        var tweener = node.Add<SimpleTweener>();
        (tweener.Type, tweener.RotateMode, tweener.IsLocal) = (SimpleTweener.TweenType.Rotation, mode, local);
        (tweener.FromVec3, tweener.ToVec3, tweener.Duration, tweener.Delay, tweener.Ease) = (
            new(0, 0, 10),
            new(0, 0, 340),
            1,
            0.5f,
            Ease.Linear
        );
        tweener.Play();
        // With a delay, a rotation does not take its start angle at the call of Play, unlike the
        // fade above.
        Assert.Equal(0, node.Angle);
        _host.StepFor(1);
        // Half of the turn is done. Fast goes the short way from 10 to -20 and is at -5.
        // FastBeyond360 goes from 10 to 340 and is at 175, or at 195 with the 20 of the parent.
        // WorldAxisAdd adds 340 to the 10 and is at 10 + 170.
        Assert.Equal(half, node.WorldAngle, 0.1f);
        tweener.GoToStartPosition();
        Assert.Equal(local ? 30 : 10, node.WorldAngle, 0.1f);
    }

    [Fact]
    public void A_tweener_scrolls_and_fills_pictures()
    {
        var node = new Node("Sky", _screen);
        var (sky, meter) = (node.Add<TexturePicture>(), node.Add<SpritePicture>());
        sky.Window = new(0.5f, 0, 0.25f, 1);
        var (scroll, fill) = (node.Add<SimpleTweener>(), node.Add<SimpleTweener>());
        (scroll.Type, scroll.ToVec3, scroll.Loops, scroll.LoopType) = (SimpleTweener.TweenType.UVScroll, new(1, 0, 0), 2, Loop.Adding);
        (fill.Type, fill.ToFloat, fill.CustomEaseCurve) = (
            SimpleTweener.TweenType.Fill,
            1,
            new Curve(new(0, 0.5f, 0, 0), new(1, 0.5f, 0, 0))
        );
        scroll.Play();
        fill.Play();
        // Scrolling moves only the corner of the window and keeps its size of 0.25 × 1.
        Assert.Equal((new Area(0, 0, 0.25f, 1), 0), (sky.Window, meter.Fill));
        _host.StepFor(0.2);
        // The curve has the value 0.5 from end to end, so this holds at any moment and proves that
        // the curve replaces the ease.
        Assert.Equal(0.5f, meter.Fill);
        _host.StepFor(0.4);
        // Adding continues where the first loop ended, so two loops of 1 end at 2 and do not
        // return to 0.
        Assert.Equal(new Area(2, 0, 0.25f, 1), sky.Window);
    }

    [Fact]
    public void A_tweener_logs_a_missing_component()
    {
        var tweener = new Node("Bare").Add<SimpleTweener>();
        using var log = new LogLines();
        // The node has none of the components that the types work on. Seven types report this in
        // the log, and no type throws.
        foreach (var type in Enum.GetValues<SimpleTweener.TweenType>())
        {
            tweener.Type = type;
            tweener.Play();
        }
        Assert.Equal(7, log.Errors.Count(text => text.EndsWith("SimpleTweener!")));
    }

    [Fact]
    public void A_repeater_plays_at_its_interval_while_it_is_shown()
    {
        var tweener = Fader(out var group, out _);
        // Off until the target and the interval are set, since the repeater starts when it is
        // shown.
        var repeater = new Node("Repeater") { On = false };
        var repeats = repeater.Add<SimpleTweenRepeater>();
        (repeats.Target, repeats.Interval) = (tweener, 2);
        repeater.On = true;
        _host.StepFor(1.9);
        // The first play began at once and was complete after 0.5 seconds.
        Assert.Equal(1, group.Alpha);
        _host.StepFor(0.2);
        // The second play started at 2 seconds and is now 0.1 seconds old, at about 0.36.
        Assert.InRange(group.Alpha, 0.2f, 0.5f);
        repeater.On = false;
        _host.StepFor(2.1);
        // A play that has begun still ends after the repeater is hidden. A third one at 4 seconds
        // would show about 0.52 here.
        Assert.Equal(1, group.Alpha);
    }

    // ---- pools by key

    [Fact]
    public void A_reused_widget_of_a_key_is_visible_in_its_new_parent()
    {
        var pools = _scope.Get<AddressableAssetPool>();
        var pin = pools.Create<Pin>("Pin")!;
        // An odd scale, which must not be carried over to the next use.
        pin.Node.Scale = new(3);
        // Disposing a pooled widget does not destroy it: it is reset, hidden and kept for the next
        // Create.
        pin.Dispose();
        Assert.Equal((false, 1), (pin.Node.On, pin.Resets));
        var again = pools.Create<Pin>("Pin")!;
        Assert.Same(pin, again);
        Assert.Equal((true, Vector2.One, (Node?)null), (pin.Node.OnInTree, pin.Node.Scale, pin.Node.Parent));
        // The first pin is in use again, so the pool has to make another one.
        Assert.NotSame(pin, pools.Create<Pin>("Pin"));
        // A key whose template has no such component gives null, and so does an unknown key.
        Assert.Null(pools.Create<PillTab>("Pin"));
        Assert.Null(pools.Create<Pin>("Nothing"));
        // Only the two pins in use count. The failed calls have left nothing behind.
        Assert.Equal(2, pools.GetPool<Pin>("Pin")!.NumActive);
    }

    // ---- sizes and words

    [Fact]
    public void A_grid_scales_its_original_sizes_each_time()
    {
        var node = new Node("Grid");
        node.Box.Size = new(1080, 500);
        var grid = node.Add<InfiniteGridLayoutGroup>();
        (grid.constraintCount, grid.cellSize, grid.spacing, grid.padding) = (3, new(300, 400), new(20), 30);
        node.Add<AdjustInfiniteGridLayoutCellSize>();
        // The original row needs 3 × 300 + 2 × 20 + 2 × 30 = 1000 units, so the factor is the
        // width divided by 1000. The padding becomes a whole number, 32.4 to 32. The third entry
        // returns to the first width, and its values would be off if each change built on the last
        // one.
        foreach (var (width, factor, padding) in new[] { (1080, 1.08f, 32), (500, 0.5f, 15), (1080, 1.08f, 32) })
        {
            node.Box.Width = width;
            Assert.Equal(300 * factor, grid.cellSize.X, 0.01f);
            Assert.Equal(400 * factor, grid.cellSize.Y, 0.01f);
            Assert.Equal((20 * factor, (Padding)padding), (grid.spacing.X, grid.padding));
        }
    }

    [Theory]
    [InlineData(AdjustGridCellSize_Legacy.RatioMode.Fixed, 50)]
    [InlineData(AdjustGridCellSize_Legacy.RatioMode.Free, 70)]
    public void The_legacy_grid_adjuster_changes_only_the_cells(AdjustGridCellSize_Legacy.RatioMode mode, float width)
    {
        var node = new Node("Grid");
        node.Box.Size = new(300, 100);
        var grid = node.Add<Grid>();
        (grid.Rows, grid.Cell, grid.Spacing) = (4, new(70), new(10));
        var adjuster = node.Add<AdjustGridLayoutCellSize_Legacy>();
        (adjuster.expand, adjuster.ratioMode, adjuster.cellRatio) = (GridAdjuster.Axis.Y, mode, 0.5f);
        // Adding and setting up the adjuster may already have changed the cells, so they are put
        // back before the height changes.
        grid.Cell = new(70);
        node.Box.Height = 430;
        // Four rows with three gaps of 10 leave (430 - 30) / 4 = 100 for each cell. Fixed derives
        // the width from this with the ratio 0.5, while Free keeps the 70.
        Assert.Equal((new Vector2(width, 100), new Vector2(10)), (grid.Cell, grid.Spacing));
        adjuster.Enabled = false;
        node.Box.Height = 800;
        // A disabled adjuster ignores the new height, which would give 192.5.
        Assert.Equal(100, grid.Cell.Y);
    }

    [Fact]
    public void A_font_follows_the_height_of_its_box_within_the_limits()
    {
        var label = new Node("Text", _screen).Add<Label>();
        label.Node.Box.Size = new(300, 48);
        var rule = label.Node.Add<HeightToFontSize>();
        Assert.Equal(48, label.Size);
        label.Node.Box.Height = 48.05f;
        // A change of 0.05 units is too small to set the font again.
        Assert.Equal(48, label.Size);
        (rule.MinFontSize, rule.MaxFontSize) = (60, 40);
        // Hiding and showing applies the new limits. They contradict each other, and the maximum
        // of 40 wins over the minimum of 60.
        label.Node.On = false;
        label.Node.On = true;
        Assert.Equal(40, label.Size);
    }

    [Fact]
    public void A_fitted_text_keeps_its_size_until_the_text_changes()
    {
        var label = new Node("Text", _screen).Add<Label>();
        label.Node.Box.Size = new(120, 40);
        (label.Text, label.Size, label.SmallestSize, label.Wrap) = ("A rather long title", 30, 8, false);
        var element = label.Node.Add<LayoutElement>();
        label.Node.Add<DynamicWidthTextFixer>().AutoUpdate = true;
        _host.Step(2);
        var fitted = label.Size;
        Assert.InRange(fitted, 8, 20);
        // The fixer has taken over from the label, whose own shrinking is off with a smallest size
        // of 0. The layout element keeps the height of 40, so the smaller font does not make the
        // row lower.
        Assert.Equal((0, 40, true), (label.SmallestSize, element.MinHeight, element.Enabled));
        label.Text = "Hi";
        _host.Step(3);
        // Fitting starts again from the original size of 30, not from the last fitted one.
        Assert.Equal(30, label.Size);
    }

    [Fact]
    public void A_shrunk_font_grows_only_when_the_text_changes()
    {
        // Off until the font is set up, so that nothing is fitted with half of the settings.
        var node = new Node("Title") { On = false };
        node.Box.Size = new(120, 40);
        var label = node.Add<DynamicWidthText>();
        (label.Size, label.SmallestSize, label.Wrap) = (30, 8, false);
        node.On = true;
        label.Text = "A rather long title";
        var fitted = label.Size;
        Assert.InRange(fitted, 8, 20);
        node.Box.Width = 900;
        // The wider box has room for 30, but the size waits for a new text, so a title does not
        // jump while its box is resized.
        Assert.Equal(fitted, label.FittedSize);
        label.Text = "A rather long name";
        Assert.Equal(30, label.FittedSize);
    }

    [Fact]
    public void Pages_avoid_a_notch_and_strips_and_backgrounds_cover_it()
    {
        // The lower 90 percent of the screen are free, and the notch takes the upper tenth.
        _host.SafeArea = new(0, 0, 1, 0.9f);
        _screen.Add<CanvasLayer>();
        var page = _screen.Fill("Page");
        page.Add<DeviceBounds>();
        Assert.Equal(Look.Height * 0.9f, page.Box.Height, 0.1f);
        var strip = new Node("Strip");
        strip.Add<ExtendToSafeArea>();
        // The strip gets its component before its parent, so it has to measure when it is moved
        // into the page.
        strip.SetParent(page, Keep.Local);
        // It takes the height of the notch, and the pivot at its lower edge makes it reach upwards
        // out of the page.
        Assert.Equal(
            (Look.Height * 0.1f, 0),
            (strip.Box.Height, strip.Box.Pivot.Y),
            (a, b) => MathF.Abs(a.Item1 - b.Item1) < 0.1f && a.Item2 == b.Item2
        );
        var ground = new Node("Ground", page);
        ground.Add<FullScreenBackground>();
        // The ground is a child of the shorter page and still covers the whole screen.
        Assert.Equal(new Vector2(Look.Width, Look.Height), ground.Box.Size);
    }

    /// <summary>
    /// The unit is chosen before rounding, so 999999 becomes 1000K and not 1M. Text that holds a
    /// whole number is treated like a number. Negative numbers only get separators, and fractions
    /// and words stay as they are.
    /// </summary>
    [Theory]
    [InlineData(999, "999")]
    [InlineData(1000, "1K")]
    [InlineData(1250, "1.3K")]
    [InlineData("12345", "12.3K")]
    [InlineData(999999, "1000K")]
    [InlineData(2500000, "2.5M")]
    [InlineData(-5000, "-5,000")]
    [InlineData(1500.5, "1500.5")]
    [InlineData("many", "many")]
    public void Large_counts_are_abbreviated(object count, string shown) =>
        Assert.Equal(shown + " Plays", string.Format(new AbbreviatedCountFormat(), "{0} Plays", count));

    // ---- choices and scrollers

    private enum Size
    {
        Small,
        Large,
    }

    /// <summary>
    /// The enum values serve as option indexes, so their order must match the list in
    /// GenerateOptions.
    /// </summary>
    private sealed class SizeChoice : DropdownDataWrapper<Size>
    {
        public int Generated;

        protected override Size GetSelectedData() => (Size)Dropdown.SelectedOption;

        protected override void SetSelectedData(Size selectedData) => Dropdown.SetSelection((int)selectedData);

        protected override List<string> GenerateOptions()
        {
            Generated++;
            return ["small", "large"];
        }
    }

    [Fact]
    public void A_typed_dropdown_creates_its_options_once_each_time_it_is_shown()
    {
        var dropdown = DropdownWidget.On(_screen.Put("Size", 25, 100, 400, 72), "Size");
        var choice = dropdown.Node.Add<SizeChoice>();
        // Reading the selection does not create the options yet. The first assignment does.
        Assert.Equal((Size.Small, 0), (choice.SelectedData, choice.Generated));
        choice.SelectedData = Size.Large;
        choice.SelectedData = Size.Large;
        Assert.Equal((Size.Large, "large", 1), (choice.SelectedData, dropdown.MainLabel.Text, choice.Generated));
        // Showing the dropdown again makes the options stale, and the next assignment creates them
        // a second time.
        dropdown.Node.On = false;
        dropdown.Node.On = true;
        choice.SelectedData = Size.Small;
        Assert.Equal((Size.Small, 2), (choice.SelectedData, choice.Generated));
    }

    /// <summary>
    /// Its Invalidate calls Refresh in the middle of a refresh, which would recurse without end if
    /// the scroller let it through.
    /// </summary>
    private sealed class Posters : AbstractWidgetScroller
    {
        public int Built;

        protected override bool Invalidate()
        {
            Built++;
            AddScrollerWidget(new Subscriptions());
            Refresh();
            return false;
        }

        public int Count => widgetCount;
    }

    [Fact]
    public void A_refresh_during_a_refresh_does_nothing()
    {
        var window = _screen.Put("Posters", 0, 0, 300, 300);
        window.AddScrolling<InfiniteVerticalLayoutGroup>();
        var posters = window.Add<Posters>();
        // The scroller is assigned by hand before the first refresh, which fills it.
        posters._scroller = window.Get<ScrollView>()!;
        posters.Refresh();
        posters.Refresh();
        // Two calls build twice, but the second replaces the widget of the first, so one is left.
        Assert.Equal((2, 1), (posters.Built, posters.Count));
    }
}
