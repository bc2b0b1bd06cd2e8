/*
 * Drives the top players screen against a simulated server and checks scrolling, reloading and
 * board names. Bind installs handlers that compute rows from their rank, and Open shows the screen
 * and steps one second so that the first rows can arrive. The scroll tests then compare positions
 * between steps through Rows and Pinned; time in the game passes by stepping Host. The name test
 * calls a static method: Thursday 2 January 2025 gives Sunday 29 December, written 2024_11_29
 * because months count from zero.
 */
using System.Collections;

namespace Velmora.Tests;

/// <summary>A leaderboard of 100,000 players, with Mei on rank 70.</summary>
public sealed class BoardTests : StageTests
{
    /// <summary>
    /// Rank 70 is below the rows visible at the start, so the player's own row begins pinned, and a
    /// scroll past rank 100 must meet it.
    /// </summary>
    private const int Players = 100_000,
        Own = 70;

    /// <summary>
    /// The handler reads this on each request, so a test can change it while the panel is open.
    /// </summary>
    private bool _down;

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Player.Ready();
        Server.Answer = _ => "{}";
        // The last page is cut short: offset 99,990 with 50 entries takes min(50, 10) and gives
        // ranks 99,991 to 100,000. An offset above Players would make the count negative, and
        // Enumerable.Range throws on that.
        Server.On<LeaderboardDataRequest>(request =>
            _down
                ? Reply.Lost
                : Json.Write(
                    new
                    {
                        data = Enumerable
                            .Range((int)request.Offset! + 1, Math.Min((int)request.EntryCount!, Players - (int)request.Offset))
                            .Select(Entry),
                    }
                )
        );
        Server.On<GetLeaderboardEntriesRequest>(request =>
            Json.Write(new Dictionary<string, object> { [(string)((IList)request.JSONData["leaderboards"]!)[0]!] = Entry(Own) })
        );
    }

    /// <summary>
    /// The XP falls by one per rank, so there are no ties: rank 1 has 999,999 and rank 70 has
    /// 999,930.
    /// </summary>
    private static object Entry(int rank) =>
        new
        {
            rank,
            userId = rank == Own ? StandIns.PlayerId : "p" + rank,
            userName = "P" + rank,
            xpAmount = 1_000_000 - rank,
        };

    private TopPlayersLeaderboardPanel Open()
    {
        var panel = Screens.SetRootPanelGeneric<TopPlayersLeaderboardPanel>(animate: false);
        Host.StepFor(1);
        return panel;
    }

    /// <summary>The visible rows by rank, with their height on the screen.</summary>
    private static Dictionary<long, float> Rows(TopPlayersList list) =>
        list.ListItems!.ToDictionary(row => row.Data!.Rank!.Value, row => row.Node.WorldPosition.Y);

    [Fact]
    public void Scrolling_a_long_leaderboard_both_ways_never_jumps()
    {
        var list = Open().Node.FindChild<TopPlayersList>()!;
        var scroll = list.ScrollRect!;
        Assert.Contains(1, Rows(list).Keys);
        Assert.True(Pinned(list));

        foreach (var way in new[] { 1, -1 })
        {
            var (metOwn, last) = (false, Rows(list));
            for (var step = 0; step < 400; step++)
            {
                scroll.Offset += new System.Numerics.Vector2(0, 40 * way);
                Host.StepFor(0.05);
                var now = Rows(list);
                // While rows load, a visible row must move exactly as far as the player has scrolled.
                foreach (var (rank, y) in now)
                {
                    if (last.TryGetValue(rank, out var before) && scroll.Offset.Y > 0)
                    {
                        // Each step scrolls 40 units. The distance between two converted points
                        // gives the screen height of one unit, and 42 leaves a margin of 2 units.
                        Assert.InRange(
                            MathF.Abs(y - before),
                            0,
                            42 * MathF.Abs(list.Node.ToWorld(new(0, 1)).Y - list.Node.ToWorld(default).Y)
                        );
                    }
                }
                metOwn |= now.ContainsKey(Own);
                // The own row must be either among the list rows or pinned, but not both and not
                // missing.
                Assert.Equal(!now.ContainsKey(Own), Pinned(list));
                last = now;
            }
            Assert.True(metOwn);
            // With the list near rank 100 after the way down, at most 60 entries may be held, so
            // rows left behind have to be dropped.
            Assert.InRange(list.Data!.Count, 1, 60);
            if (way == 1)
                Assert.InRange(last.Keys.Min(), 100, 150);
            else
                Assert.Contains(1, last.Keys);
        }
    }

    /// <summary>New rows must load before a fast scroll reaches the last one.</summary>
    [Fact]
    public void A_fast_scroll_never_stops_before_the_next_rows_have_loaded()
    {
        var list = Open().Node.FindChild<TopPlayersList>()!;
        for (var frame = 0; frame < 360; frame++)
        {
            // The velocity is renewed every 45 frames, 8 times in 360 frames, so the scroll does
            // not run out.
            if (frame % 45 == 0)
                list.ScrollRect!.Velocity = new(0, 20_000);
            var before = Rows(list);
            Host.Step();
            // A row that is new in this frame has no earlier height and passes. One present in
            // both frames must have risen by more than 1.
            Assert.All(
                Rows(list),
                row => Assert.True(!before.TryGetValue(row.Key, out var y) || row.Value > y + 1, $"It stands in frame {frame}")
            );
        }
    }

    private static bool Pinned(TopPlayersList list) =>
        list
            .Node.FindChildren<TopPlayersEntryWidget>()
            .Any(row => row.Data!.Rank == Own && row.Node.OnInTree && !list.ListItems!.Contains(row));

    [Fact]
    public void A_leaderboard_is_loaded_again_only_after_a_failure()
    {
        _down = true;
        var panel = Open();
        _down = false;
        panel.Node.On = false;
        panel.Node.On = true;
        Host.StepFor(1);
        Assert.NotEmpty(panel.Node.FindChild<TopPlayersList>()!.ListItems!);
        var asked = Server.All<LeaderboardDataRequest>().Count;
        // The panel now has its rows, so switching it off and on must not send another request.
        panel.Node.On = false;
        panel.Node.On = true;
        Host.StepFor(1);
        Assert.Equal(asked, Server.All<LeaderboardDataRequest>().Count);
    }

    // a Thursday | country | weeks ago, or null for the month
    [Theory]
    [InlineData("2025-01-02", null, 0, "XPBoardGlobalPartWeekly.week.2024_11_29")]
    [InlineData("2025-01-02", "US", 1, "XPBoardCountryPartWeekly.country.US.week.2024_11_22")]
    [InlineData("2025-01-02", null, null, "XPBoardGlobalMonthly.month.0_2025")]
    [InlineData("2025-01-05", "", 0, "XPBoardCountryPartWeekly.country..week.2025_0_5")]
    [InlineData("2025-04-01", null, 0, "XPBoardGlobalPartWeekly.week.2025_2_30")]
    public void Leaderboard_names_contain_the_Sunday_or_the_month(string date, string? country, int? weeksAgo, string name) =>
        Assert.Equal(name, Leaderboard.XpBoard(DateTime.Parse(date, System.Globalization.CultureInfo.InvariantCulture), country, weeksAgo));
}
