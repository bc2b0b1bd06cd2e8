/*
 * Draws the background of a level from four stacked layers that Build creates once. ProcessConfig
 * loads what the config asks for and then switches the layers: custom art together with the
 * gradient, else a sprite, plain or tiled, else the gradient alone. It can be called again while
 * an earlier sprite still loads; _loadedSpriteKey decides which result counts.
 */
using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Background of a level: a gradient, a drawing, a pattern or a picture of the player.</summary>
public sealed class BrickBreakerBackground : ConfigurableMinigameAsset<BrickBreakerBackground.BrickBreakerBackgroundConfig>
{
    /// <summary>
    /// Custom art takes precedence over isSprite, and isTiledSprite matters only when isSprite is
    /// set.
    /// </summary>
    public class BrickBreakerBackgroundConfig : MinigameAssetConfig
    {
        public bool isSprite;
        public bool isTiledSprite;
        public string spriteKey = "CR_Tiled_Grass";

        /// <summary>
        /// Json.NET would otherwise reuse the object already in the field and read the stored
        /// values into the default gradient.
        /// </summary>
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public Gradient gradient = new([new("#191927", 0), new("#666666", 1)]);
        public ConfigurableMinigameAssetInfo? customArtAssetInfo;
    }

    [Inject]
    private readonly ConfigurableMinigameAssetManager _mgAssetManager = null!;

    private SpritePicture _spriteRenderer = null!;
    private TiledPicture _spriteRendererTiled = null!;
    private GradientMesh _gradientMesh = null!;
    private ArtSlot _artParentCustomImage = null!;
    /// <summary>
    /// Key of the sprite requested last. It is set before the load, so that a finished load can
    /// tell whether it is still wanted.
    /// </summary>
    private string? _loadedSpriteKey;

    public override async Task ProcessConfig()
    {
        var record = config!;
        var custom = record.customArtAssetInfo != null;
        if (custom)
            await _artParentCustomImage.Show(record.customArtAssetInfo);
        if (custom || !record.isSprite)
        {
            if (_gradientMesh.Gradient != record.gradient)
                _gradientMesh.Setup(record.gradient);
        }
        else if (record.spriteKey != _loadedSpriteKey)
        {
            _loadedSpriteKey = record.spriteKey;
            // Both are cleared, as the earlier sprite may be in the other layer.
            _spriteRenderer.Sprite = _spriteRendererTiled.Sprite = null;
            var sprite = await _mgAssetManager.LoadSprite(record.spriteKey);
            // Another background may have been chosen while this one loaded.
            if (record.spriteKey != _loadedSpriteKey)
                return;
            if (record.isTiledSprite)
                _spriteRendererTiled.Sprite = sprite;
            else
                _spriteRenderer.Sprite = sprite;
        }
        // Switched only after the loads, so a gradient stays visible until the new sprite is
        // there. An outdated sprite load has returned before this and leaves the layers alone.
        _artParentCustomImage.Node.On = custom;
        _gradientMesh.Node.On = custom || !record.isSprite;
        _spriteRenderer.Node.On = !custom && record.isSprite && !record.isTiledSprite;
        _spriteRendererTiled.Node.On = !custom && record.isSprite && record.isTiledSprite;
        await base.ProcessConfig();
    }

    internal static BrickBreakerBackground Build(Node world)
    {
        var node = new Node("Background", world);
        // Slightly larger than the screen. Otherwise a shake would show the area behind.
        node.Box.Size = new Vector2(Look.Width, Look.Height) + new Vector2(24);
        var ground = node.Add<BrickBreakerBackground>();
        ground._gradientMesh = node.Fill("Gradient").Add<GradientMesh>();
        ground._spriteRenderer = node.Fill("Sprite").Add<SpritePicture>();
        (ground._spriteRenderer.Hits, ground._spriteRenderer.Cover) = (false, true);
        ground._spriteRendererTiled = node.Fill("Tiles").Add<TiledPicture>();
        ground._spriteRendererTiled.Hits = false;
        // Added last, so the picture lies above the gradient that is shown with it.
        ground._artParentCustomImage = node.Fill("Picture").Add<ArtSlot>();
        return ground;
    }
}
