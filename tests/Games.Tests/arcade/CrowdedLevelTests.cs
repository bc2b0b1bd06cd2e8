using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Levels come from other players, also from those who want to see how much a game bears.</summary>
public sealed class CrowdedLevelTests(ITestOutputHelper output) : TestApp
{
    /// <summary>Seconds of processor time: others may keep the machine busy.</summary>
    private static double Work => Environment.CpuUsage.TotalTime.TotalSeconds;

    [Theory]
    [InlineData("racing", "CR_Points_Star", """{"localPosition":{"x":0,"y":600},"size":{"x":140,"y":140}}""")]
    [InlineData("racing", "CR_Obstacle_HayBale", """{"localPosition":{"x":0,"y":600},"size":{"x":140,"y":140}}""")]
    [InlineData("skiing", "DHSkiing_Slider_Bear", """{"localPosition":{"x":0,"y":-1500}}""")]
    [InlineData("skiing", "DHSkiing_Obstacle_Snowman", """{"localPosition":{"x":0,"y":-1500}}""")]
    [InlineData("rererazov", "RR_Puffer", """{"localPosition":{"x":600,"y":0}}""")]
    [InlineData("brickbreaker", "BB_Brick_Bomb", """{"localPosition":{"x":0,"y":300}}""")]
    public void A_round_begins_and_goes_on_whatever_lies_on_one_spot(string game, string key, string config)
    {
        var level = JObject.Parse(VersionedMiniGameList.Shipped.miniGameList.Find(shipped => shipped.key == game)!.GetGameConfigJson()!);
        var things = new JArray(Enumerable.Range(0, 5000).Select(_ => new JObject { ["key"] = key, ["configJson"] = config }));
        level[game == "rererazov" ? "LevelAssets" : "levelAssets"] = things;
        if (game == "racing")
        {
            level["trackConfig"]!["trackNodes"] = new JArray(
                Enumerable.Range(0, 5000).Select(i => JObject.Parse($$$"""{"position":{"x":0,"y":{{{1000 * i}}}}}"""))
            );
        }

        var before = Work;
        using var stage = new Stage(Host, game, level.ToString());
        var loaded = Work;
        Host.StepFor(5);
        output.WriteLine($"{game} {key}: ready after {loaded - before:N1} s, five seconds took {Work - loaded:N1}");
        // It was for ever, or nearly.
        Assert.InRange(Work - before, 0, 60);
    }

    [Fact]
    public void A_piece_of_road_at_the_end_of_the_world_does_not_slow_a_race_down()
    {
        var level = JObject.Parse(
            VersionedMiniGameList.Shipped.miniGameList.Find(shipped => shipped.key == "racing")!.GetGameConfigJson()!
        );
        level["trackConfig"]!["trackNodes"]![10]!["position"]!["y"] = double.MaxValue;
        using var stage = new Stage(Host, "racing", level.ToString());
        var before = Work;
        Host.StepFor(2);
        // It was half a minute.
        Assert.InRange(Work - before, 0, 10);
    }
}
