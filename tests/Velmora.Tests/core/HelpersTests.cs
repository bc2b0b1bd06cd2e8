/*
 * Pins down the small helper functions. HelpersTests covers plain functions for texts, dates,
 * arrays and lists, which need no running app. SceneHelpersTests derives from TestApp because its
 * helpers work on nodes and routines: it builds a small tree, calls the helper and then steps the
 * host, since fades, moves, web replies and destruction finish in later frames.
 */
namespace Velmora.Tests;

public class HelpersTests
{
    /// <summary>
    /// Quoted names, address literals and umlaut domains pass. Double or trailing dots in the name,
    /// a domain without a dot and a last label of 25 letters fail, and empty or null text gives
    /// false instead of throwing.
    /// </summary>
    [Theory]
    [InlineData("anna@mail.de", true)]
    [InlineData("ANNA.B@MAIL.DE", true)]
    [InlineData("anna@[192.168.0.1]", true)]
    [InlineData("\"a b\"@mail.de", true)]
    [InlineData("anna@bücher.de", true)]
    [InlineData("an..na@mail.de", false)]
    [InlineData("anna.@mail.de", false)]
    [InlineData("anna@mail", false)]
    [InlineData("anna@mail..de", false)]
    [InlineData("anna@mail.abcdefghijklmnopqrstuvwxy", false)]
    [InlineData("anna", false)]
    [InlineData("", false)]
    [InlineData(null, false)]
    public void E_mail_addresses(string? text, bool valid) => Assert.Equal(valid, EmailUtilities.IsValidEmail(text));

    [Fact]
    public void Short_passwords_are_padded_before_they_are_sent()
    {
        // Five characters get three zeros to reach eight, the length from which IsValidPassword
        // accepts a password. Longer ones stay as they are.
        Assert.Equal("abcde000", PasswordUtilities.SafePassword("abcde"));
        Assert.Equal("abcdefghijkl", PasswordUtilities.SafePassword("abcdefghijkl"));
        Assert.False(PasswordUtilities.IsValidPassword("1234567"));
        Assert.True(PasswordUtilities.IsValidPassword("12345678"));
    }

    /// <summary>
    /// Case does not matter in the lookup. A code without an entry, an empty one and null all give
    /// an empty name.
    /// </summary>
    [Theory]
    [InlineData("us", "USA")]
    [InlineData("BS", "Bahamas (the)")]
    [InlineData("ZW", "Zimbabwe")]
    [InlineData("MK", "Republic of North Macedonia")]
    [InlineData("XK", "")]
    [InlineData("", "")]
    [InlineData(null, "")]
    public void Country_names(string? code, string name) => Assert.Equal(name, CountryCodes.GetName(code));

    /// <summary>
    /// The hour appears from 3,600,000 ms on, and minutes are padded once it does: 3,723,004 ms is
    /// 1 h, 2 min, 3 s and 4 ms.
    /// </summary>
    [Theory]
    [InlineData(0, "0:00.000")]
    [InlineData(83456, "1:23.456")]
    [InlineData(3599999, "59:59.999")]
    [InlineData(3723004, "1:02:03.004")]
    public void Game_times(int ms, string text) => Assert.Equal(text, DateUtilities.FormatGameTime(TimeSpan.FromMilliseconds(ms)));

    /// <summary>
    /// The expiration text drops units that are zero and ends in a space, while the timer text
    /// keeps them: 86,700 s is one day and five minutes, so "1d 05m " against "1d 00h 05m 00s". A
    /// negative time gives an empty expiration, but the timer still prints it.
    /// </summary>
    [Theory]
    [InlineData(86400 + 300, "1d 05m ", "1d 00h 05m 00s")]
    [InlineData(7230, "02h 30s ", "2h 00m 30s")]
    [InlineData(86399, "23h 59m 59s ", "23h 59m 59s")]
    [InlineData(-5, "", "0h 00m -05s")]
    public void Times_left(int seconds, string expiration, string timer)
    {
        Assert.Equal(expiration, DateUtilities.FormatTimeSpanExpiration(TimeSpan.FromSeconds(seconds)));
        Assert.Equal(timer, DateUtilities.FormatTimeSpanDHMMSS(TimeSpan.FromSeconds(seconds)));
    }

    [Fact]
    public void Unix_times_are_converted_and_invalid_ones_give_1970()
    {
        var date = new DateTime(2026, 12, 22, 19, 30, 0, DateTimeKind.Utc);
        // The round trip is exact in both units because the date has no fraction of a second.
        Assert.Equal(date, DateUtilities.DateTimeFromUnixTimeMilliseconds(DateUtilities.DateTimeToUnixTimeMilliseconds(date)));
        Assert.Equal(date, DateUtilities.DateTimeFromUnixTime(DateUtilities.DateTimeToUnixTime(date)));
        // Halves round to the even second: 1.5 s goes up to 2 and 2.5 s goes down to 2.
        Assert.Equal(2, DateUtilities.DateTimeToUnixTime(DateTime.UnixEpoch.AddMilliseconds(1500)));
        Assert.Equal(2, DateUtilities.DateTimeToUnixTime(DateTime.UnixEpoch.AddMilliseconds(2500)));
        // The smallest of these is over 31,000 years after 1970, beyond what DateTime can hold.
        // Such values give the epoch instead of an exception.
        foreach (var absurd in new[] { 1_000_000_000_000_000, long.MaxValue, long.MinValue })
            Assert.Equal(DateTime.UnixEpoch, DateUtilities.DateTimeFromUnixTimeMilliseconds(absurd));
        Assert.Equal("Dec '09", DateUtilities.FormatAsAbbreviatedMonth(new DateTime(2009, 12, 1)));
    }

    [Fact]
    public void Levels_above_the_end_of_a_table_use_its_last_entry()
    {
        // An index past the end takes the last entry; a negative index or an empty array gives 0.
        // The text variant also trims the entry it returns.
        Assert.Equal(30, ArrayUtilities.BestIntValueInArray([10, 20, 30], 7));
        Assert.Equal(0, ArrayUtilities.BestIntValueInArray([10, 20, 30], -1));
        Assert.Equal(0, ArrayUtilities.BestIntValueInArray([], 0));
        Assert.Equal("b", ArrayUtilities.BestStringValueInArray(["a", " b "], 5));
    }

    [Fact]
    public void Random_picks_avoid_the_previous_item_if_possible()
    {
        // The pick is random, so one draw could be right by luck. Fifty draws make it practically
        // certain that "a" is excluded.
        for (var i = 0; i < 50; i++)
            Assert.Equal("b", ArrayUtilities.RandomDifferent(["a", "b"], "a"));
        // With a single item there is no alternative, so the previous one is returned again.
        Assert.Equal("a", ArrayUtilities.RandomDifferent(["a"], "a"));
    }

    [Fact]
    public void Shuffling_keeps_every_element_and_the_given_array()
    {
        int[] given = [.. Enumerable.Range(0, 100)];
        var shuffled = ArrayUtilities.Shuffle(given);
        // The input must keep its order, so Shuffle has to work on a copy. Sorting the result then
        // shows that no element was lost or doubled.
        Assert.Equal(Enumerable.Range(0, 100), given);
        Assert.NotEqual(given, shuffled);
        Assert.Equal(given, shuffled.Order());
    }

    [Fact]
    public void Missing_predicates_match_nothing_and_ranges_are_clipped()
    {
        List<int> list = [1, 2, 3, 4, 5];
        // A null predicate gives false or 0 here, where the LINQ methods of the same names would
        // throw.
        Assert.False(list.All(null));
        Assert.False(list.Any(null));
        Assert.Equal(0, list.Count(null));
        // Ten items from index 3 are cut to the two that exist. A start at or behind the end gives
        // an empty list.
        Assert.Equal([4, 5], list.GetRangeSafe(3, 10));
        Assert.Empty(list.GetRangeSafe(5, 1));
        Assert.Empty(list.GetRangeSafe(9, 1));
        // Returns a new array without the element at index 1, as arrays cannot shrink.
        Assert.Equal([1, 3], new[] { 1, 2, 3 }.RemoveAt(1));
        var sum = 0;
        foreach (var item in list.Each())
            sum += item;
        Assert.Equal(15, sum);
    }

    [Fact]
    public void Unneeded_reusable_items_stay_in_the_list_and_are_marked()
    {
        var needed = new List<bool>();
        // The list is not cut down to three. The callback runs for all five items and tells for
        // each whether it is needed, so surplus ones can be hidden and used again.
        var items = ListUtilities.SizeList([1, 2, 3, 4, 5], 3, () => 0, (_, _, wanted) => needed.Add(wanted));
        Assert.Equal(5, items.Count);
        Assert.Equal([true, true, true, false, false], needed);
        // A null list counts as empty and is filled by the factory.
        Assert.Equal(2, ListUtilities.SizeList(null, 2, () => 0, (_, _, _) => { }).Count);
    }

    [Fact]
    public void The_first_of_equal_scores_wins()
    {
        (string Name, int Score)[] scores = [("a", 3), ("b", 7), ("c", 7), ("d", 3)];
        // "b" and "c" both have 7, and "a" and "d" both have 3; the earlier one must win, so a
        // later equal score may not replace it.
        Assert.Equal("b", scores.Highest(s => s.Score).Name);
        Assert.Equal("a", scores.Lowest(s => s.Score).Name);
        // An empty sequence gives the default value, null for a string, and does not throw.
        Assert.Null(Array.Empty<string>().Highest(s => s.Length));
    }
}

public class SceneHelpersTests : TestApp
{
    [Fact]
    public void Children_are_found_at_any_depth_and_destroyed_at_the_end_of_the_frame()
    {
        var root = new Node("root");
        var first = new Node("first", root);
        var second = new Node("second", root);
        new Node("wanted", second);
        // This node lies deeper than the other "wanted" but under the first child. Finding it
        // shows that the search goes down one branch completely before it tries the next.
        var deepest = new Node("wanted", new Node("between", first));
        Assert.Equal(deepest, root.FindChildRecursive("wanted"));
        Assert.Equal(deepest, root.FindChildRecursive("between/wanted"));
        // The search covers descendants, not the node it starts from.
        Assert.Null(root.FindChildRecursive("root"));

        root.DestroyChildren();
        // Destruction is deferred: both children are still listed until the frame has ended.
        Assert.Equal(2, root.Children.Count);
        Host.Step();
        Assert.Empty(root.Children);
    }

    [Fact]
    public void Anchors_move_to_the_corners_without_moving_the_rectangle()
    {
        var parent = new Node("parent");
        parent.Box.Size = new(200, 100);
        var child = new Node("child", parent);
        child.Box.Size = new(100, 50);
        // The centred child spans 50 to 150 of 200 and 25 to 75 of 100, hence anchors of 0.25 and
        // 0.75 on both axes. From then on it scales with the parent: at width 400 it is 200 wide,
        // and its height stays 50.
        child.AnchorsToCorners();
        Assert.Equal((new(0.25f, 0.25f), new(0.75f, 0.75f)), (child.Box.AnchorMin, child.Box.AnchorMax));
        parent.Box.Size = new(400, 100);
        Assert.Equal(new(200, 50), child.Box.Size);
    }

    [Fact]
    public void Only_the_given_coordinates_are_set()
    {
        // Position and Z are relative to the parent, which sits at (10, 10) with Z 1.
        var node = new Node("n", new Node("p") { Position = new(10, 10), Z = 1 }) { Position = new(1, 2), Z = 3 };
        AMHelper.SetLocal(node, x: 5);
        Assert.Equal((new(5, 2), 3), (node.Position, node.Z));
        // Set takes scene coordinates: y 0 is -10 below a parent at 10, and z 0 is -1 below a
        // parent at 1. The omitted x keeps its local 5.
        AMHelper.Set(node, y: 0, z: 0);
        Assert.Equal((new(5, -10), -1), (node.Position, node.Z));
    }

    [Fact]
    public void Numbers_as_texts()
    {
        // At most two decimals are shown and trailing zeros are dropped; 0.125 comes out as 0.12,
        // not 0.13.
        Assert.Equal(["1.23", "0.12", "2"], new[] { 1.234f, 0.125f, 2f }.Select(AMHelper.ToTimeString));
        Assert.Equal("26%", AMHelper.DecimalToPercentageString(0.256f));
        Assert.Equal("1.5", AMHelper.MSToTimeString(1500));
    }

    [Fact]
    public void A_group_fades_in_and_out_with_its_node()
    {
        var node = new Node("group") { On = false };
        var group = node.Add<OpacityGroup>();
        group.Alpha = 0;
        // The routine switches the node on itself, so callers need not do so before a fade-in.
        AMHelper.PerformRoutine(AMGUIHelper.FadeInRoutine(group, 1));
        Assert.True(node.On);
        Host.StepFor(0.5);
        Assert.InRange(group.Alpha, 0.4f, 0.6f);
        Host.StepFor(0.6);
        Assert.Equal(1, group.Alpha);
        // A duration of 0 finishes inside PerformRoutine without a frame step, and the node is off
        // again at the end.
        AMHelper.PerformRoutine(AMGUIHelper.FadeOutRoutine(group, 0));
        Assert.Equal((0, false), (group.Alpha, node.On));
        AMHelper.PerformRoutine(AMGUIHelper.FadeInRoutine(group, 1));
        // Destroying the node ends its running fade, so the alpha stays at 0 even after twice the
        // fade's duration.
        node.Destroy();
        Host.StepFor(2);
        Assert.Equal(0, group.Alpha);
    }

    [Fact]
    public void A_node_moves_to_its_goal()
    {
        var node = new Node("n") { Position = new(2, 0) };
        // The third number of the goal is Z. Halfway from x 2 to x 12 is 7, and the range leaves
        // room for the length of a frame.
        AMHelper.PerformRoutine(AMGUIHelper.AnimateLocalTo(node, new(12, 4, 1), 1));
        Host.StepFor(0.5);
        Assert.InRange(node.Position.X, 6, 8);
        Host.StepFor(0.6);
        Assert.Equal((new(12, 4), 1), (node.Position, node.Z));
    }

    [Fact]
    public void Setting_a_button_colour_keeps_the_disabled_colour()
    {
        var button = new Node("b").Add<Button>();
        GUIUtilities.SetButtonColor(button, new(1, 0, 0));
        var colors = button.Node.Get<ButtonTint>()!.Colors;
        // Pressed is derived as 0.6 of the given colour, while Disabled must equal the default of
        // a new ButtonColors.
        Assert.Equal(
            (new Rgba(1, 0, 0), new Rgba(0.6f, 0, 0), new ButtonColors().Disabled),
            (colors.Normal, colors.Pressed, colors.Disabled)
        );
    }

    [Fact]
    public void A_web_request_calls_exactly_one_handler()
    {
        var answers = new List<string>();
        // Nothing is expected to listen on that port, so the connection fails and the fault
        // handler has to run.
        AmRequest.Raw("http://127.0.0.1:1/", _ => answers.Add("reply"), _ => answers.Add("fault"));
        // The request ends outside the frame loop, so the host must keep stepping until a handler
        // has been called.
        Assert.True(Host.StepWhileWaiting(() => answers.Count > 0));
        Assert.Equal(["fault"], answers);
    }

    [Fact]
    public void All_texts_on_the_screen_are_listed_with_their_positions()
    {
        var page = new Node("page");
        new Node("title", page).Add<Label>().Text = "Hello";
        new Node("hidden", page) { On = false }
            .Add<Label>()
            .Text = "secret";
        var spit = page.Add<SpitLabelsIntoTextFile>();
        spit.Parse();
        // Each line holds the node names joined by dots and the label's text. The label on the
        // switched-off node is missing.
        Assert.Equal("Localization Data \npage.title : Hello\n", spit.parsedData);
    }
}
