using System.Text;
using System.Xml.Linq;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

public class RecordTests : TestApp
{
    /// <summary>A wrong key would hide the game from players without an error.</summary>
    [Fact]
    public void Every_game_has_a_record_and_every_record_a_game() =>
        Assert.Equal(
            new MinigameAssetList().Keys.Order(StringComparer.Ordinal),
            VersionedMiniGameList.Shipped.miniGameList.Select(game => game.assetId!).Distinct().Order(StringComparer.Ordinal)
        );

    /// <summary>With a wrong name, players would get the default value or no picture, without an error.</summary>
    [Fact]
    public void Records_contain_only_known_options_and_existing_pictures()
    {
        var slips = new List<string>();
        var games = VersionedMiniGameList.Shipped.miniGameList.ToLookup(game => game.assetId);
        foreach (var location in new MinigameAssetList().Locations)
        {
            var options = Members(ConfigurationOf(location.BuildController()));
            foreach (var game in games[location.key])
            {
                var texts = JObject.Parse(game.JSON)["gameConfigs"]!.Values<JProperty>().Select(config => (string)config!.Value!);
                var unknown = texts.SelectMany(text => JObject.Parse(text).Properties()).Where(option => !options.Contains(option.Name));
                slips.AddRange(unknown.Select(option => $"{game.key}: {option.Name}"));
                slips.AddRange(Missing(game).Select(picture => $"{game.key}: {picture}"));
            }
        }
        Assert.Empty(slips);
    }

    /// <summary>Levels are written by "gallery levels". Changes in a record alone would be lost at the next run.</summary>
    [Fact]
    public void Levels_in_the_records_match_their_drawings()
    {
        var drawings = Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "levels"));
        Assert.NotEmpty(drawings);
        Assert.All(
            drawings,
            drawing =>
            {
                var game = Path.GetFileNameWithoutExtension(drawing);
                // Compares here instead of with Assert.Equal, because the texts are too long to print.
                var isDrawn = DrawnLevelAttribute.Read(StockGames.Get(game).assetId!, File.ReadAllText(drawing)) == StockGames.Level(game);
                Assert.True(isDrawn, game);
            }
        );
    }

    /// <summary>The program moves the hand separately. Inside a moved group it would tap at another place.</summary>
    [Fact]
    public void The_hand_in_the_tutorial_is_not_inside_a_moved_group()
    {
        var pictures = VersionedMiniGameList
            .Shipped.miniGameList.SelectMany(game => game.tutorialPages)
            .Select(page => Find("tutorials/", page.imageUrl))
            // Missing pictures are reported by another test.
            .OfType<string>()
            .ToHashSet();
        var hands = pictures.ToDictionary(picture => picture, picture => HandIn(App.Content.Sprite(picture)!));
        Assert.True(hands.Values.Count(hand => hand != null) > pictures.Count / 2);
        Assert.Empty(
            hands.Where(hand => hand.Value?.Ancestors().Any(group => group.Attribute("transform") != null) == true).Select(hand => hand.Key)
        );
    }

    private static XElement? HandIn(ContentFile picture) =>
        XDocument
            .Parse(Encoding.UTF8.GetString(picture.Bytes()))
            .Descendants()
            .LastOrDefault(part =>
                (string?)part.Attribute("stroke-linejoin") == "round"
                && (string?)part.Elements().FirstOrDefault()?.Attribute("opacity") == ".3"
            );

    private static Type ConfigurationOf(Node game)
    {
        var type = game.Get<IMiniGameController>()!.GetType();
        while (!type.IsGenericType || type.GetGenericTypeDefinition() != typeof(MiniGameController<>))
            type = type.BaseType!;
        return type.GetGenericArguments()[0];
    }

    private static HashSet<string> Members(Type configuration) =>
        JObject
            .Parse(Json.WriteFull(Activator.CreateInstance(configuration)))
            .Properties()
            .Select(member => member.Name)
            .ToHashSet(StringComparer.OrdinalIgnoreCase);

    private static IEnumerable<string> Missing(MinigameDetails game) =>
        new[] { ("tiles/", game.iconUrl), ("previews/", game.previewImageUrl) }
            .Concat(game.tutorialPages.Select(page => ("tutorials/", page.imageUrl)))
            .Where(picture => !string.IsNullOrEmpty(picture.Item2))
            .Where(picture => Find(picture.Item1, picture.Item2) == null)
            .Select(picture => picture.Item2!);

    /// <summary>Finds a picture. Games without one may use their tile.</summary>
    private static string? Find(string folder, string? path) => MinigameArt.Find(folder, path) ?? MinigameArt.Find("tiles/", path);
}
