namespace Velmora;

/// <summary>The ground beside a race track: one repeated sprite.</summary>
public sealed class CarRacingBackground : ConfigurableMinigameAsset<CarRacingBackground.CarRacingBackgroundConfig>
{
    public const string Key = "CarRacingBackground";

    public class CarRacingBackgroundConfig : MinigameAssetConfig
    {
        public string spriteKey = "CR_Tiled_Grass";
    }

    [Inject]
    private readonly ConfigurableMinigameAssetManager _mgAssetManager = null!;

    private TiledPicture _spriteRenderer = null!;
    private string? _loadedSpriteKey;

    public override async Task ProcessConfig()
    {
        if (config is { } wanted && wanted.spriteKey != _loadedSpriteKey)
        {
            _loadedSpriteKey = wanted.spriteKey;
            _spriteRenderer.Sprite = null;
            var sprite = await _mgAssetManager.LoadSprite(wanted.spriteKey);
            // The player may have chosen another ground while this one was loading.
            if (wanted.spriteKey == _loadedSpriteKey)
                _spriteRenderer.Sprite = sprite;
        }
        await base.ProcessConfig();
    }

    /// <summary>Creates a ground that fills the view of the camera.</summary>
    /// <param name="tile">Side length of the sprite in world units.</param>
    internal static CarRacingBackground Under(Node world, Camera camera, float tile)
    {
        var node = Build();
        node.SetParent(world, Keep.Local);
        node.Get<TiledPicture>()!.Tile = tile;
        var stretch = node.Add<RectTransformCameraStretch>();
        stretch.Overflow = 0.05f;
        stretch.SetTargetCamera(camera);
        return node.Get<CarRacingBackground>()!;
    }

    [Template(Key)]
    internal static Node Build()
    {
        var node = new Node(Key);
        node.Box.Size = new(Look.Width, Look.Height);
        var asset = node.Add<CarRacingBackground>();
        asset._spriteRenderer = node.Add<TiledPicture>();
        asset._spriteRenderer.Hits = false;
        asset.DetectSpriteRenderers();
        return node;
    }
}
