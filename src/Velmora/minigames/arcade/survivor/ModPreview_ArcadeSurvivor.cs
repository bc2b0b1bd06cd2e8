/*
 * Shows a still scene of the game dressed in the art that the player has chosen. Build lays out
 * empty slots for sky, points, hazards and hero, plus two bullets whose sprite is fixed.
 * ProcessConfig then loads the art of the four configs into those slots.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Preview of the options: a moment of the game.</summary>
public sealed class ModPreview_ArcadeSurvivor : ConfigurableMinigameAsset<ModPreview_ArcadeSurvivor.Config>
{
    public sealed class Config : MinigameAssetConfig
    {
        public ArcadeSurvivorHeroConfig HeroModConfig { get; set; } = new();
        public ArcadeSurvivorHazardConfig HazardModConfig { get; set; } = new();
        public ArcadeSurvivorBackgroundConfig BackgroundModConfig { get; set; } = new();
        public ArcadeSurvivorPointsPickupConfig PointsModConfig { get; set; } = new();
    }

    private const float Width = 700,
        Height = 560;

    private ArtSlot _heroPreview = null!,
        _backgroundPreview = null!;
    private ArtSlot[] _hazardPreview = [],
        _pointsPreview = [];

    public override Node LiveIconTexture => Node;

    public override async Task ProcessConfig()
    {
        await Task.WhenAll([
            _heroPreview.Show(config!.HeroModConfig.ArtAssetInfo),
            _backgroundPreview.Show(config.BackgroundModConfig.ArtAssetInfo),
            .. _hazardPreview.Select(enemy => enemy.Show(config.HazardModConfig.ArtAssetInfo)),
            .. _pointsPreview.Select(points => points.Show(config.PointsModConfig.ArtAssetInfo)),
        ]);
        // This has to wait for the loading above, because Art is there only afterwards. With two
        // looks, enemies 0, 1 and 2 show looks 0, 1 and 0. Art without a SpriteChoice is left as
        // it is.
        foreach (var (number, enemy) in _hazardPreview.Index())
            enemy.Art?.Node.Get<SpriteChoice>()?.Choose(number);
        await base.ProcessConfig();
    }

    [Template("ModPreview_ArcadeSurvivor")]
    private static Node Build()
    {
        var node = new Node("Preview");
        node.Box.Size = new(Width, Height);
        var preview = node.Add<ModPreview_ArcadeSurvivor>();
        // The sky fills the whole box, so it is added first and the other parts lie over it.
        preview._backgroundPreview = Slot(0, 0, Width, Height);
        preview._pointsPreview = [Slot(420, 60, 76, 76), Slot(250, 420, 76, 76), Slot(90, 250, 76, 76)];
        foreach (var (x, y) in (ReadOnlySpan<(float, float)>)[(428, 200), (482, 158)])
        {
            var shot = Part(x, y, 56, 56);
            (shot.Add<SpritePicture>().Key, shot.Angle) = ("survivor/bullet", 38);
        }
        preview._hazardPreview = [Slot(530, 20, 150, 150), Slot(30, 60, 140, 140), Slot(520, 380, 140, 140)];
        preview._heroPreview = Slot(240, 190, 210, 210);
        preview._heroPreview.Node.Angle = 38;
        return node;

        ArtSlot Slot(float x, float y, float width, float height) => Part(x, y, width, height).Add<ArtSlot>();

        // Use relative positions, because the preview may have any size.
        Node Part(float x, float y, float width, float height)
        {
            // Here y counts down from the top, but anchors count up from the bottom. The slot at
            // (420, 60) with size 76 gets anchors from about (0.6, 0.757) to (0.709, 0.893).
            var part = node.Fill("Part");
            part.Box.AnchorMin = new(x / Width, 1 - (y + height) / Height);
            part.Box.AnchorMax = new((x + width) / Width, 1 - y / Height);
            // With zero insets the part follows its anchors exactly at any size of the preview.
            part.Box.InsetMin = part.Box.InsetMax = Vector2.Zero;
            return part;
        }
    }
}
