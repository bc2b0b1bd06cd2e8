using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Both players of a duel meet the same things, however many the maker of its level has heaped up.</summary>
public sealed class SameLevelTests : TestApp
{
    [Theory]
    [InlineData("rererazov", "RR_Puffer", """{"xPos":XX,"obstacleSize":700}""")]
    [InlineData("skiing", "DHSkiing_Points_Star", """{"localPosition":{"x":0,"y":-XX},"size":{"x":700,"y":700}}""")]
    [InlineData("skiing", "DHSkiing_Obstacle_Log", """{"localPosition":{"x":0,"y":-1500},"size":{"x":5,"y":5}}""")]
    public void Heaps_are_cut_alike_for_both(string game, string key, string config)
    {
        var level = JObject.Parse(StockGames.Level(game));
        level[game == "rererazov" ? "LevelAssets" : "levelAssets"] = new JArray(
            Enumerable
                .Range(0, 600)
                .Select(i => new JObject { ["key"] = key, ["configJson"] = config.Replace("XX", $"{500 + 1000 * (i % 3)}") })
        );
        var most = 0;
        Host.Draw += () => most = Math.Max(most, App.Scenes.Loaded.SelectMany(scene => scene.Roots).SelectMany(Things).Count(IsDrawn));
        var first = Kept();
        Assert.InRange(first.Count, 1, 599);
        // A frame with all of the heap would take seconds.
        Assert.Equal(first.Count, most);
        Assert.Equal(first, Kept());

        List<string> Kept()
        {
            using var stage = new Stage(Host, game, level.ToString());
            return [.. Things(stage.Game.Node).Select(thing => $"{thing.Node.Position}")];
        }

        IEnumerable<ConfigurableMinigameAsset> Things(Node under) =>
            under.FindChildren<ConfigurableMinigameAsset>(true).Where(thing => thing.key == key);

        static bool IsDrawn(ConfigurableMinigameAsset thing) => thing.Exists() && thing.Node.Get<OpacityGroup>() is not { Alpha: 0 };
    }
}
