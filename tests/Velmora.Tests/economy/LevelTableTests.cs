/*
 * Checks how the level manager turns an XP total into a level, and that it recovers when the table
 * is refused at first. The nested loader answers null once and then hands out a three-level table.
 * The theory checks the empty state, lets the manager ask again, and then reads levels at and
 * around the thresholds 100 and 250.
 */
namespace Velmora.Tests;

public class LevelTableTests : TestApp
{
    [Theory]
    [InlineData(0, 1)]
    [InlineData(99, 1)]
    [InlineData(100, 2)]
    [InlineData(249, 2)]
    [InlineData(250, 3)]
    [InlineData(10000, 3)]
    public void The_level_is_read_from_the_XP_table(int xp, int level)
    {
        var signals = new SignalBus();
        signals.Declare<ZingwellReloadSignal>();
        var connection = Substitute.For<IConnectionManager>();
        var loader = new TableLoader { Refusals = 1 };
        using var levels = new IQXPManager(loader, new Config(), connection, signals);
        Assert.Equal((false, "unknown", 0), (levels.isLoaded, levels.version, levels.XPDeltaForIq(2)));
        connection.Ready();
        Assert.False(levels.isLoaded);
        // The refused request left the manager unloaded. Six seconds give it time to ask again and
        // get the table.
        Host.StepFor(6);
        Assert.Equal(level, levels.CalculateIQForXP(xp));
        // Level 7 is beyond the table and gets the last total, 250. Level 0 is before it and gets
        // a width of 0.
        Assert.Equal((150, 250, 250, 0), (levels.XPDeltaForIq(2), levels.XPTotalForIq(3), levels.XPTotalForIq(7), levels.XPDeltaForIq(0)));
        Assert.Equal(level == 3, ((IIQXPManager)levels).IsLast(level));
    }

    private sealed class TableLoader : IConfigLoader
    {
        public int Refusals;

        /// <summary>
        /// The count drops with each call: 1 gives null, 0 and below give the table. The cast
        /// through object compiles for any T but succeeds just for types the map can be cast to.
        /// </summary>
        public void GetBlob<T>(string key, int reqVersion, Action<T?>? completion)
            where T : class =>
            completion!(
                Refusals-- > 0
                    ? null
                    : (T)
                        (object)
                            new VersionedIQXPMap
                            {
                                // The totals are running sums of the widths: 100, then 100 + 150 =
                                // 250. Level 1 leaves its total at the default of 0.
                                version = "1",
                                IQXPs =
                                [
                                    new() { iq = 1, xp = 100 },
                                    new()
                                    {
                                        iq = 2,
                                        xp = 150,
                                        totalXP = 100,
                                    },
                                    new()
                                    {
                                        iq = 3,
                                        xp = 200,
                                        totalXP = 250,
                                    },
                                ],
                            }
            );

        public void LoadConfig(string json) { }

        public void RequiredConfigList(IReadOnlyList<IRLConfig> requiredConfigs) { }

        public void ListenForAppInitComplete(Action callback) { }

        public IReadOnlyList<IRLConfig>? GetPendingConfigs() => null;
    }
}
