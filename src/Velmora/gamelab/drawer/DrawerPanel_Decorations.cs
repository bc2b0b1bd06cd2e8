/*
 * Builds the presets that a decoration panel offers and registers the stock art behind part of
 * them. Scenery, critters and picture shapes are turned into presets whose config names the art by
 * key. SceneryItems makes its keys with KeyOf, both for the presets here and for the templates it
 * registers, so a title has to be the same in both places for a preset to find its drawing.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A panel with decorations. Each editor that supports them has its own subclass, which needs no code.</summary>
public abstract class DrawerPanel_Decorations : DrawerPanel_SpawnablePresetList
{
    private sealed class DecorationPreset : ConfigurableMinigameAssetPreset<DecorationConfig>;

    private sealed class MovingDecorationPreset : ConfigurableMinigameAssetPreset<MovingDecorationMinigameAsset.MovingDecorationConfig>;

    private const float Side = 150;

    private IReadOnlyList<PresetCategory>? _categories;

    /// <summary>The initial layer of new decorations.</summary>
    protected virtual int Layer => 0;

    /// <summary>
    /// Built on the first read and then kept, so Layer is read only at that moment and a later
    /// change of it would not reach these presets.
    /// </summary>
    protected override IReadOnlyList<PresetCategory> PresetCategories =>
        _categories ??= [
            new(
                "Scenery",
                [
                    Moving("Cloud", "weather/cloud", 12),
                    .. SceneryItems.Drawings.Select(item => Still(item.Title, SceneryItems.KeyOf(item.Title), item.Sprite)),
                ]
            ),
            new(
                "Friends",
                [.. new Critters().Presets.Select(critter => Still(VelmoraPrefs.ToTitleCase(critter.name), critter.key, critter.uiIcon!))]
            ),
            new("Photos", [.. PictureShapes.Presets.Select(Photo)]),
        ];

    private DecorationPreset Still(string name, string art, string icon) =>
        new()
        {
            name = name,
            key = DecorationMinigameAsset.Key,
            uiIcon = icon,
            config = new()
            {
                size = new(Side),
                layer = Layer,
                artAssetInfo = new() { key = art },
            },
        };

    /// <summary>
    /// The art key comes from the name, not from the icon: "Cloud" gives "Scenery_Cloud", so the
    /// name must be a title that SceneryItems registers.
    /// </summary>
    private MovingDecorationPreset Moving(string name, string icon, float speed) =>
        new()
        {
            name = name,
            key = MovingDecorationMinigameAsset.Key,
            uiIcon = icon,
            config = new()
            {
                size = new Vector2(Side),
                moveSpeed = speed,
                layer = Layer,
                artAssetInfo = new() { key = SceneryItems.KeyOf(name) },
            },
        };

    private DecorationPreset Photo(AdvancedPlayerImageMinigameAssetPreset shape)
    {
        // Drops the folder from the sprite's path, so "shapes/round" would give "round". Without a
        // slash, IndexOf returns -1 and the whole text is kept.
        var photo = Still(VelmoraPrefs.ToTitleCase(shape.uiIcon![(shape.uiIcon!.IndexOf('/') + 1)..]), shape.key, shape.uiIcon);
        // Still fills in only the art's key. The shape's own settings have to be copied as well.
        photo.config.artAssetInfo!.configJson = shape.Info.configJson;
        return photo;
    }
}

/// <summary>Stock decorations for levels.</summary>
public sealed class SceneryItems : StockCollection
{
    private const string Cloud = "weather/cloud";

    /// <summary>
    /// The title is also the source of the key, so renaming a drawing changes the key of its
    /// template.
    /// </summary>
    public static readonly (string Title, string Sprite)[] Drawings =
    [
        ("Sun", "weather/sun"),
        ("Rainbow", "weather/rainbow"),
        ("Storm", "weather/storm"),
        ("Balloon", "toys/balloon"),
        ("Kite", "toys/kite"),
        ("Rocket", "toys/rocket"),
        ("Train", "toys/train"),
        ("Drum", "toys/drum"),
        ("Boat", "toys/boat"),
        ("Teddy", "toys/teddy"),
        ("Flag", "decorations/flag-fair"),
        ("Cactus", "plants/cactus"),
    ];

    public override string Key => "Collection_Scenery";

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> Presets =>
        [
            .. Drawings.Select(item => new ConfigurableMinigameAssetPreset
            {
                name = item.Title,
                key = KeyOf(item.Title),
                uiIcon = item.Sprite,
            }),
        ];

    public static string KeyOf(string title) => "Scenery_" + title;

    protected override void RegisterTemplates()
    {
        // The cloud is not in Drawings, but the moving preset of the panel refers to its key, so
        // it is added here. Each pass of the loop has its own sprite variable, so each template
        // keeps its own drawing.
        foreach (var (title, sprite) in Drawings.Append(("Cloud", Cloud)))
            Templates.Register(KeyOf(title), () => PictureAsset.New(sprite));
    }
}
