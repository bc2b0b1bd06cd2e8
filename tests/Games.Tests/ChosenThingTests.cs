using System.Net;
using System.Net.Sockets;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Options name things and say how they look. An opponent may name any thing that there is, with numbers that no panel writes.</summary>
public sealed class ChosenThingTests : TestApp
{
    /// <summary>VELMORA_CHOICES tries more of them.</summary>
    private static readonly int Choices = int.Parse(Environment.GetEnvironmentVariable("VELMORA_CHOICES") ?? "40");

    private static readonly JToken[] Numbers = [0, -1, 1e-30, 1e5, 1e7, 1e9, -1e9, 1e38, "NaN", "Infinity"];

    [Fact]
    public void Whatever_an_opponent_chooses_is_drawn_and_can_be_left()
    {
        var random = new Random(Choices);
        AppCode.RegisterTemplates();
        var things = Templates.Keys.Where(key => Templates.Sample<ConfigurableMinigameAsset>(key) != null).Order().ToArray();
        using var screen = new SkiaSharp.SKBitmap(75, 154);
        using var canvas = new SkiaSharp.SKCanvas(screen);
        for (var i = 0; i < Choices; i++)
        {
            var key = things[random.Next(things.Length)];
            var config = Config(Templates.Sample<ConfigurableMinigameAsset>(key)!.GetType());
            var number = Numbers[random.Next(Numbers.Length)];
            foreach (var value in config.Descendants().Where(value => value.Type is JTokenType.Integer or JTokenType.Float).ToList())
                value.Replace(number.DeepClone());
            // A round that stands still names what it was.
            TestContext.Current.SendDiagnosticMessage($"{key} with {number}");
            var level = JObject.Parse(StockGames.Level("counting"));
            level["shapeInfo"] = new JObject { ["key"] = key, ["configJson"] = config.ToString() };
            using var stage = new Stage(Host, "counting", level.ToString());
            Host.StepFor(0.5);
            Renderer.Draw(canvas, 0.1f);
            stage.Host.RoundComplete(false);
            Assert.Single(stage.Finished);
        }
    }

    /// <summary>Nobody can leave before a round begins, and an opponent may have chosen several pictures that take for ever.</summary>
    [Theory]
    [InlineData("latinsquares", "gridItems")]
    [InlineData("lightbeams", "laserInfo", "brickInfo")]
    [InlineData("targetsmadness", "backgroundInfo", "basketInfo")]
    public void Pictures_that_do_not_come_hold_a_round_up_once(string game, params string[] chosen)
    {
        // It takes every call and answers none.
        using var host = new TcpListener(IPAddress.Loopback, 0);
        host.Start();
        var picture = new JObject { ["key"] = PictureShapes.Square, ["configJson"] = """{"fileId":"slow"}""" };
        var level = JObject.Parse(StockGames.Level(game));
        foreach (var member in chosen)
            level[member] = member.EndsWith('s') ? new JArray(picture, picture, picture) : picture;
        var begin = 0.0;
        using var stage = new Stage(Host, game, level.ToString(), pictures: $"http://{host.LocalEndpoint}/", before: Choose);
        Assert.InRange(Host.Clock.RawTime - begin, 10, 18);

        // Those beside the chosen one are still on their way, and say nothing about how long it takes.
        void Choose(TextureManager textures)
        {
            _ = textures.GetModImageSprite(new ModImage { fileName = "other", isCustom = true }, ModImageSize.Thumbnail, this);
            Host.StepFor(12);
            begin = Host.Clock.RawTime;
        }
    }

    private static JObject Config(Type? asset)
    {
        while (asset != null && !(asset.IsGenericType && asset.GetGenericTypeDefinition() == typeof(ConfigurableMinigameAsset<>)))
            asset = asset.BaseType;
        return asset == null ? [] : JObject.Parse(Json.WriteFull(Activator.CreateInstance(asset.GetGenericArguments()[0])));
    }
}
