/*
 * Shows the background that its config asks for: a custom picture first, then a sprite or tiles,
 * and otherwise the gradient. On adds a child for each kind and keeps the references, while Build
 * first makes a node a little larger than the screen. ProcessConfig loads what is needed and only
 * then switches the children, so the old background stays in view while a sprite loads. The
 * gradient child is never switched off here, so an unknown type leaves just the gradient.
 */
using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Background of the wall: a gradient with rays, a drawing, a pattern or a picture of the player.</summary>
public sealed class BubbleShooterBackground : ConfigurableMinigameAsset<BubbleShooterBackground.BubbleShooterBackgroundConfig>
{
    public class BubbleShooterBackgroundConfig : MinigameAssetConfig, IArtInfoContainer
    {
        public const string Gradient = "gradient",
            Sprite = "sprite",
            TiledSprite = "tiledsprite";

        public string backgroundType = Gradient;
        public string spriteKey = "CR_Tiled_Grass";

        /// <summary>
        /// Json.NET fills an existing object by default. Replace makes it build a new one, so that
        /// the stored gradient is not mixed with this default.
        /// </summary>
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public Gradient gradient = GameBoard.Numbers;

        /// <summary>Replaces all other backgrounds. Null for none.</summary>
        public ConfigurableMinigameAssetInfo? customArtAssetInfo;

        /// <summary>
        /// Another way to reach customArtAssetInfo. Without JsonIgnore the same picture would be
        /// written twice.
        /// </summary>
        [JsonIgnore]
        public ConfigurableMinigameAssetInfo? ArtAssetInfo
        {
            get => customArtAssetInfo;
            set => customArtAssetInfo = value;
        }
    }

    [Inject]
    private readonly ConfigurableMinigameAssetManager _mgAssetManager = null!;

    private BoardGround _gradientSection = null!;
    private SpritePicture _spriteRenderer = null!;
    private TiledPicture _spriteRendererTiled = null!;
    private ArtSlot _artParentCustomImage = null!;

    public override async Task ProcessConfig()
    {
        // Keeps the config of this call, so that a change of config during the sprite load below
        // can be noticed.
        var record = config!;
        // A picture without a key counts as none, and backgroundType decides instead.
        var custom = !string.IsNullOrEmpty(record.customArtAssetInfo?.key);
        var drawn = !custom && record.backgroundType == BubbleShooterBackgroundConfig.Sprite;
        var tiled = !custom && record.backgroundType == BubbleShooterBackgroundConfig.TiledSprite;
        if (_gradientSection.Gradient != record.gradient)
            _gradientSection.Gradient = record.gradient;
        if (custom)
            await _artParentCustomImage.Show(record.customArtAssetInfo);
        if (drawn || tiled)
        {
            var sprite = await _mgAssetManager.LoadSprite(record.spriteKey);
            // Another background may have been chosen while this one loaded.
            if (record != config)
                return;
            if (drawn)
                _spriteRenderer.Sprite = sprite;
            else
                _spriteRendererTiled.Sprite = sprite;
        }
        _artParentCustomImage.Node.On = custom;
        (_spriteRenderer.Node.On, _spriteRendererTiled.Node.On) = (drawn, tiled);
        await base.ProcessConfig();
    }

    // Overlap beyond the edges of the screen. Without it, a shake would show the area behind.
    private const float Over = 12;

    internal static BubbleShooterBackground Build(Node world)
    {
        var node = new Node("Background", world);
        // Over is added at both ends of each axis, which makes the node 24 units wider and higher
        // than the screen.
        node.Box.Size = new Vector2(Look.Width, Look.Height) + new Vector2(2 * Over);
        return On(node);
    }

    /// <summary>Adds a background that fills the node.</summary>
    internal static BubbleShooterBackground On(Node node)
    {
        var ground = node.Add<BubbleShooterBackground>();
        ground._gradientSection = node.Fill("Gradient").Add<BoardGround>();
        ground._gradientSection.ShowFair(Look.Height, FarView.Balloons, Over);
        ground._spriteRenderer = node.Fill("Sprite").Picture("");
        ground._spriteRenderer.Cover = true;
        ground._spriteRendererTiled = node.Fill("Tiles").Add<TiledPicture>();
        ground._spriteRendererTiled.Hits = false;
        ground._artParentCustomImage = node.Fill("Picture").Add<ArtSlot>();
        return ground;
    }
}
