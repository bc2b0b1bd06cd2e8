/*
 * Fills a level with 600 copies of one item, opens it twice and compares the positions of the
 * items that were kept. Some copies must be dropped, and the same ones must remain both times.
 */
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Both players of a duel get the same items, however many the level contains.</summary>
public sealed class SameLevelTests : TestApp
{
    [Theory]
    [InlineData("rererazov", "RR_Puffer", """{"xPos":XX,"obstacleSize":700}""")]
    [InlineData("skiing", "DHSkiing_Points_Star", """{"localPosition":{"x":0,"y":-XX},"size":{"x":700,"y":700}}""")]
    [InlineData("skiing", "DHSkiing_Obstacle_Log", """{"localPosition":{"x":0,"y":-1500},"size":{"x":5,"y":5}}""")]
    public void Both_players_get_the_same_items_when_a_level_has_too_many(string game, string key, string config)
    {
        var level = JObject.Parse(StockGames.Level(game));
        // The two games spell this property differently. XX becomes 500, 1500 or 2500 in turn; a
        // config without XX puts all copies in one place.
        level[game == "rererazov" ? "LevelAssets" : "levelAssets"] = new JArray(
            Enumerable
                .Range(0, 600)
                .Select(i => new JObject { ["key"] = key, ["configJson"] = config.Replace("XX", $"{500 + 1000 * (i % 3)}") })
        );
        var maxDrawn = 0;
        Host.Draw += () =>
            maxDrawn = Math.Max(maxDrawn, App.Scenes.Loaded.SelectMany(scene => scene.Roots).SelectMany(Things).Count(IsDrawn));
        var first = Kept();
        Assert.InRange(first.Count, 1, 599);
        // Drawing all of them would take seconds.
        Assert.Equal(first.Count, maxDrawn);
        Assert.Equal(first, Kept());

        List<string> Kept()
        {
            using var stage = new Stage(Host, game, level.ToString());
            // Positions are turned into text while the stage is still open, so the lists can be
            // compared after it is disposed.
            return [.. Things(stage.Game.Node).Select(thing => $"{thing.Node.Position}")];
        }

        IEnumerable<ConfigurableMinigameAsset> Things(Node under) =>
            under.FindChildren<ConfigurableMinigameAsset>(true).Where(thing => thing.key == key);

        // An item without an opacity group counts as drawn, since null does not match Alpha 0.
        static bool IsDrawn(ConfigurableMinigameAsset thing) => thing.Exists() && thing.Node.Get<OpacityGroup>() is not { Alpha: 0 };
    }
}
