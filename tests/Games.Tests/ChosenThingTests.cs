using System.Net;
using System.Net.Sockets;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Options choose a thing and its look. A changed program of an opponent can send any thing with any numbers.</summary>
public sealed class ChosenThingTests : TestApp
{
    /// <summary>Number of tried choices, from VELMORA_CHOICES.</summary>
    private static readonly int Choices = int.Parse(Environment.GetEnvironmentVariable("VELMORA_CHOICES") ?? "40");

    private static readonly JToken[] Numbers = [0, -1, 1e-30, 1e5, 1e7, 1e9, -1e9, 1e38, "NaN", "Infinity"];

    [Fact]
    public void A_round_with_any_chosen_thing_can_be_drawn_and_left()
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
            // Shows the choice if the round hangs.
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

    /// <summary>
    /// Players cannot leave before a round begins, so pictures of an opponent that never load must not delay it for long.
    /// </summary>
    [Theory]
    [InlineData("latinsquares", "gridItems")]
    [InlineData("lightbeams", "laserInfo", "brickInfo")]
    [InlineData("targetsmadness", "backgroundInfo", "basketInfo")]
    public void Several_pictures_that_never_load_delay_a_round_only_once(string game, params string[] chosen)
    {
        // This server accepts connections and never answers.
        using var host = new TcpListener(IPAddress.Loopback, 0);
        host.Start();
        var picture = new JObject { ["key"] = PictureShapes.Square, ["configJson"] = """{"fileId":"slow"}""" };
        var level = JObject.Parse(StockGames.Level(game));
        foreach (var member in chosen)
            level[member] = member.EndsWith('s') ? new JArray(picture, picture, picture) : picture;
        var begin = 0.0;
        using var stage = new Stage(Host, game, level.ToString(), pictures: $"http://{host.LocalEndpoint}/", before: Choose);
        Assert.InRange(Host.Clock.RawTime - begin, 10, 18);

        // Other pictures are loading too. They must not extend the delay.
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
