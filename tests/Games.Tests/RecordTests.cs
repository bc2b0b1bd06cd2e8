using System.Text;
using System.Xml.Linq;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

public class RecordTests : TestApp
{
    /// <summary>A slip in a key would hide the game from players without a word.</summary>
    [Fact]
    public void Every_game_has_its_record_and_every_record_its_game() =>
        Assert.Equal(
            new MinigameAssetList().Keys.Order(StringComparer.Ordinal),
            VersionedMiniGameList.Shipped.miniGameList.Select(game => game.assetId!).Distinct().Order(StringComparer.Ordinal)
        );

    /// <summary>Players would get the game's own value or no picture, and nobody would hear of it.</summary>
    [Fact]
    public void Records_hold_no_misspelt_option_and_no_missing_picture()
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

    /// <summary>What was changed in a record alone would be lost when the levels are drawn again: "gallery levels" writes them.</summary>
    [Fact]
    public void Levels_are_what_their_drawings_say()
    {
        var drawings = Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "levels"));
        Assert.NotEmpty(drawings);
        Assert.All(
            drawings,
            drawing =>
            {
                var game = Path.GetFileNameWithoutExtension(drawing);
                // The texts are long: their names say enough.
                var isDrawn = DrawnLevelAttribute.Read(StockGames.Get(game).assetId!, File.ReadAllText(drawing)) == StockGames.Level(game);
                Assert.True(isDrawn, game);
            }
        );
    }

    /// <summary>The hand is taken out and moved by itself: inside a moved group it would tap somewhere else.</summary>
    [Fact]
    public void The_hand_in_the_rules_taps_where_it_is_drawn()
    {
        var pictures = VersionedMiniGameList
            .Shipped.miniGameList.SelectMany(game => game.tutorialPages)
            .Select(page => Find("tutorials/", page.imageUrl))
            // One that is missing has been named above.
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

    /// <summary>A game without pictures of its own may show its tile.</summary>
    private static string? Find(string folder, string? path) => MinigameArt.Find(folder, path) ?? MinigameArt.Find("tiles/", path);
}
