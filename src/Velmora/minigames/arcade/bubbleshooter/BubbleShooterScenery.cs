using System.Numerics;

namespace Velmora;

/// <summary>Shows one sprite of the content by its key.</summary>
public abstract class SpriteMinigameAsset<T> : ConfigurableMinigameAsset<T>
    where T : MinigameAssetConfig, new()
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _mgAssetManager = null!;

    private string? _loadedSpriteKey;

    protected abstract string SpriteKey { get; }
    protected abstract void Show(Sprite? sprite);

    public override async Task ProcessConfig()
    {
        var wanted = SpriteKey;
        if (wanted != _loadedSpriteKey)
        {
            _loadedSpriteKey = wanted;
            var sprite = await _mgAssetManager.LoadSprite(wanted);
            // Another sprite may have been chosen while this one loaded.
            if (wanted == _loadedSpriteKey)
                Show(sprite);
        }
        await base.ProcessConfig();
    }
}

public sealed class BubbleShooterShooterConfig : MinigameAssetConfig
{
    public string sprite = "BS_ShooterArt_Glossy";
}

/// <summary>The shooter. Its origin is the position of the bubble that flies next.</summary>
public sealed class BubbleShooterShooterAsset : SpriteMinigameAsset<BubbleShooterShooterConfig>
{
    private const float Size = 400;
    private static readonly Vector2 Pivot = new(0.5f, 0.69f);

    public SpritePicture _spriteRenderer { get; private set; } = null!;

    protected override string SpriteKey => config!.sprite;

    protected override void Show(Sprite? sprite) => _spriteRenderer.Sprite = sprite;

    internal static BubbleShooterShooterAsset Build(Node world, Vector2 place)
    {
        var node = new Node("Shooter", world);
        (node.Box.Pivot, node.Box.Size, node.Position) = (Pivot, new(Size), place);
        var shooter = node.Add<BubbleShooterShooterAsset>();
        shooter._spriteRenderer = node.Picture("");
        return shooter;
    }
}

public sealed class CeilingConfig : MinigameAssetConfig
{
    public string sprite = "BS_CeilingArt_Default";

    /// <summary>Height that the maker has chosen. In play the ceiling lies on the wall.</summary>
    public float position = 1050;
}

/// <summary>The beam from which the wall hangs.</summary>
public sealed class CeilingMinigameAsset : SpriteMinigameAsset<CeilingConfig>
{
    // The drawing has free space below the beam.
    private const float BelowBeam = 0.16f * BubbleArt.Size;

    private TiledPicture _spriteRenderer = null!;

    /// <summary>Height of the beam's lower edge.</summary>
    public float LowerEdge
    {
        get => Node.Position.Y + BelowBeam;
        set => Node.Position = new(0, value - BelowBeam);
    }

    protected override string SpriteKey => config!.sprite;

    protected override void Show(Sprite? sprite) => _spriteRenderer.Sprite = sprite;

    internal static CeilingMinigameAsset Build(Node parent)
    {
        var node = new Node("Ceiling", parent);
        (node.Box.Pivot, node.Box.Size) = (Vector2.Zero, new(Look.Width, BubbleArt.Size));
        var ceiling = node.Add<CeilingMinigameAsset>();
        // Give the tiles a node that keeps still in its parent. Otherwise they would not move with the ceiling.
        ceiling._spriteRenderer = node.Fill("Beam").Add<TiledPicture>();
        (ceiling._spriteRenderer.Tile, ceiling._spriteRenderer.Hits) = (BubbleArt.Size, false);
        return ceiling;
    }
}
