/*
 * Builds tracks and seas that cannot be passed by normal play and checks that the hero still gets
 * through in limited time. Each test takes the stock level as JSON, replaces its obstacles and
 * sometimes its physics, and opens a stage with the changed text. Then a scripted player or plain
 * key strokes drive the hero while the host steps the game.
 */
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Levels of opponents may have no free path. Giving up would cost the player coins.</summary>
public sealed class AntiStuckTests : TestApp
{
    /// <summary>A decoration whose art is a wall.</summary>
    private const string SolidScenery = """
        {"localPosition":{"x":0,"y":2000},"size":{"x":100,"y":100},"artAssetInfo":{"key":"BB_Brick_Wall",
        "configJson":"{\"sizeDelta\":{\"x\":2500,\"y\":400}}"}}
        """;

    [Theory]
    [InlineData("racing", "levelAssets", "CR_Obstacle_HayBale", """{"localPosition":{"x":0,"y":2000},"size":{"x":2500,"y":400}}""")]
    [InlineData("racing", "levelAssets", "Decoration", SolidScenery)]
    [InlineData("rererazov", "LevelAssets", "RR_Reef_Gap", """{"xPos":500,"gapPosition":0,"gapSize":0}""")]
    [InlineData("rererazov", "LevelAssets", "RR_Puffer", """{"xPos":0,"obstaclePosition":0,"obstacleSize":3000}""")]
    public void A_blocked_hero_gets_through(string game, string list, string key, string config)
    {
        var level = JObject.Parse(StockGames.Level(game));
        // The single obstacle replaces the whole list, so nothing else in the level can be what
        // holds the hero up.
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
                    // The player acts inside the condition, so it gets a turn at each check. A
                    // race is over with the first lap in the list, while the squid has to finish
                    // the stage.
                    play();
                    return stage.Game is MG_CarRacing { Laps.Count: > 0 } || stage.Finished.Count > 0;
                },
                150
            )
        );
    }

    /// <summary>Each stroke is so weak that the squid is back on the sea bed before the frame ends.</summary>
    [Fact]
    public void A_squid_that_cannot_swim_gets_through()
    {
        var level = JObject.Parse(StockGames.Level("rererazov"));
        var wall = new JObject { ["key"] = "RR_Reef_Gap", ["configJson"] = """{"xPos":500,"gapPosition":0,"gapSize":0}""" };
        level["LevelAssets"] = new JArray(wall);
        level["physics"] = JObject.Parse("""{"MaxVelocity":728,"Gravity":365,"Thrust":{"x":244,"y":140}}""");
        Host.FrameRate = 10;
        using var stage = new Stage(Host, "rererazov", level.ToString());
        var squid = stage.Get<MG_RereRazov>().Hero.Node;
        // Key down and key up come without a step between them. The 50 strokes with 0.8 seconds
        // each give the squid 40 seconds for the wall at 500, and a position above 600 is behind
        // it.
        for (var i = 0; i < 50; i++)
        {
            Host.Keyboard.KeyDown(Key.Space);
            Host.Keyboard.KeyUp(Key.Space);
            Host.StepFor(0.8);
        }
        Assert.True(squid.Position.X > 600);
    }

    /// <summary>A slow car needs ten seconds for each wall, and a track may have hundreds.</summary>
    [Fact]
    public void Hundreds_of_walls_do_not_take_hours()
    {
        var level = JObject.Parse(StockGames.Level("racing"));
        var tiles = level["trackConfig"]!["trackNodes"]!.Select(node => node["position"]!).ToList();
        // The first two tiles stay free. The others get three walls on a diagonal, because the
        // same offset is added to both coordinates: a tile at (1000, 2000) has them at (667,
        // 1667), (1000, 2000) and (1333, 2333).
        level["levelAssets"] = new JArray(
            from tile in tiles.Skip(2)
            from aside in new[] { -333, 0, 333 }
            let place = new JObject { ["x"] = (float)tile["x"]! + aside, ["y"] = (float)tile["y"]! + aside }
            let config = new JObject
            {
                ["localPosition"] = place,
                ["size"] = new JObject { ["x"] = 1000, ["y"] = 40 },
            }
            select new JObject { ["key"] = "CR_Obstacle_HayBale", ["configJson"] = config.ToString() }
        );
        level["physicsConfig"] = JObject.Parse("""{"defaultSurface":{"maxSpeed":1000,"engineForce":1500,"accelerationTime":10}}""");
        level["lapCount"] = 1;
        using var stage = new Stage(Host, "racing", level.ToString());
        Assert.True(new RacePlayer(Host, stage.Get<MG_CarRacing>()).DrivesALap(130));
    }
}
