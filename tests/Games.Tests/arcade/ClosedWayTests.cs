/*
 * Bars the whole way with one item in a copy of a stock level and checks that a careful player
 * still gets on within 150 seconds. The item replaces the level's own list, so nothing else can
 * stop the player, and the type of the opened game decides which player steers.
 */
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>An opponent's level may have no way through: whoever plays it must not have to give up, which costs coins.</summary>
public sealed class ClosedWayTests : TestApp
{
    /// <summary>It looks like a wall, and is one.</summary>
    private const string SolidScenery = """
        {"localPosition":{"x":0,"y":2000},"size":{"x":100,"y":100},"artAssetInfo":{"key":"BB_Brick_Wall",
        "configJson":"{\"sizeDelta\":{\"x\":2500,\"y\":400}}"}}
        """;

    [Theory]
    [InlineData("racing", "levelAssets", "CR_Obstacle_HayBale", """{"localPosition":{"x":0,"y":2000},"size":{"x":2500,"y":400}}""")]
    [InlineData("racing", "levelAssets", "Decoration", SolidScenery)]
    [InlineData("rererazov", "LevelAssets", "RR_Reef_Gap", """{"xPos":500,"gapPosition":0,"gapSize":0}""")]
    [InlineData("rererazov", "LevelAssets", "RR_Puffer", """{"xPos":0,"obstaclePosition":0,"obstacleSize":3000}""")]
    public void Whoever_gets_no_further_is_let_through(string game, string list, string key, string config)
    {
        var level = JObject.Parse(StockGames.Level(game));
        level[list] = new JArray(new JObject { ["key"] = key, ["configJson"] = config });
        level["lapCount"] = 1;
        using var stage = new Stage(Host, game, level.ToString());
        Action play = stage.Game is MG_CarRacing race
            ? new RacePlayer(Host, race).Play
            : new SquidPlayer(Host, stage.Get<MG_RereRazov>()).Play;
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    play();
                    // A finished lap is enough in the race, because its result is reported only
                    // after a tap on Continue. The other game has to report its end.
                    return stage.Game is MG_CarRacing { Laps.Count: > 0 } || stage.Finished.Count > 0;
                },
                150
            )
        );
    }
}
