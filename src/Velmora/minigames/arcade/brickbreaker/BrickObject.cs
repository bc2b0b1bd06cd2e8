using System.Globalization;

namespace Velmora;

/// <summary>Members of a brick that the game needs, whatever its kind.</summary>
public interface IBrickObject : IMinigameAsset
{
    BrickObjectType BrickOType { get; }
    BrickObjectConfig brickObjectConfig { get; }
    ConfigurableMinigameAsset configurableAsset { get; }

    /// <summary>Template of the item that it drops, or null.</summary>
    string? DroppableItem { get; }

    /// <summary>Hits that the brick takes, and hits that are left.</summary>
    int HitCount { get; set; }
    int HitCountLeft { get; set; }
    IReadOnlyList<string> CrackSprites { get; }
    SpritePicture? CrackSpriteRenderer { get; }
    bool CanAddImage { get; }

    /// <summary>Colour of the particles when the brick breaks.</summary>
    Rgba Color { get; }
}

/// <summary>A brick of a level. Derived classes add the behaviour of each kind.</summary>
public abstract class BrickObject<T> : DressedMinigameAsset<T>, IBrickObject, IHasWorkspaceItem
    where T : BrickObjectConfig, new()
{
    public const string ObstacleLayer = "Obstacle";

    private const int CrackStages = 4;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    public abstract BrickObjectType BrickOType { get; }
    public virtual string? DroppableItem => null;
    public override bool HasFixedDetails => true;
    public T Record => config ??= new();
    public BrickObjectConfig brickObjectConfig => Record;
    public ConfigurableMinigameAsset configurableAsset => this;
    public int HitCount { get; set; } = 1;
    public int HitCountLeft { get; set; } = 1;
    public SpritePicture? CrackSpriteRenderer { get; private set; }
    public bool CanAddImage { get; private set; }
    public bool ConfigHasProcessed { get; private set; }
    public virtual Rgba Color => (_artContainer.Art as BrickArt)?.Tint ?? Look.Cream;

    /// <summary>Sprites of the cracks for the size of the brick.</summary>
    public IReadOnlyList<string> CrackSprites =>
        Enumerable
            .Range(1, CrackStages)
            .Select(stage => $"crack-{Cells(Record.sizeDelta.X, 3)}x{Cells(Record.sizeDelta.Y, 2)}-{stage}")
            .ToArray();

    public virtual GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<BrickObjectWorkspaceItem>().Setup(this);

    private static int Cells(float size, int max) => Math.Clamp((int)MathF.Round(size / 50), 1, max);

    public override async Task ProcessConfig()
    {
        ConfigHasProcessed = false;
        var record = config!;
        // Levels of other players may contain any number. An infinite position would move the whole world.
        if (!float.IsFinite(record.localPosition.Length() + record.sizeDelta.Length()))
            throw new FormatException($"Position {record.localPosition} or size {record.sizeDelta} of a brick is not finite");
        Node.Position = record.localPosition;
        Node.Box.Size = record.sizeDelta;
        _artContainer.Node.Scale = new(record.flipX ? -1 : 1, record.flipY ? -1 : 1);
        HitCount = HitCountLeft = Math.Clamp(record.hitBreakCount, 1, CrackStages + 1);
        CanAddImage = record.canAddImage;
        await _artContainer.Show(record.artAssetInfo);
        if (assetContext == AssetContext.Default)
        {
            await _assetManager.LoadAudioClip(record.defaultBrickSound);
            await _assetManager.LoadAudioClip(record.crackedStagesSound);
            await _assetManager.LoadAudioClip(record.droppableCollectSound);
            await _assetManager.LoadAudioClip(record.unbreakableBrickSound);
        }
        await base.ProcessConfig();
        ConfigHasProcessed = true;
    }

    /// <summary>Creates the node for a template, with a collider, a slot for the art and cracks in front of it.</summary>
    protected static TBrick Build<TBrick>(string key)
        where TBrick : BrickObject<T>, new()
    {
        var node = new Node(key) { Layer = ObstacleLayer };
        node.Box.Size = new(100, 50);
        var brick = node.Add<TBrick>();
        var hull = node.Add<Collider>();
        (hull.Bounce, hull.Friction) = (1, 0);
        brick._artContainer = node.Fill("Art").Add<ArtSlot>();
        brick.CrackSpriteRenderer = node.Fill("Cracks").Add<SpritePicture>();
        (brick.CrackSpriteRenderer.Hits, brick.CrackSpriteRenderer.KeepAspect) = (false, false);
        return brick;
    }
}

/// <summary>A brick of old games, which had no kinds of bricks.</summary>
public sealed class BrickObject : BrickObject<BrickObjectConfig>
{
    public override BrickObjectType BrickOType => BrickObjectType.None;

    [Template("BB_Brick")]
    private static Node Build() => Build<BrickObject>("BB_Brick").Node;
}

/// <summary>A plain brick. It may drop a random power.</summary>
public sealed class NormalBrickObject : BrickObject<NormalBrickObject.NormalBrickObjectConfig>
{
    public const string Key = "BB_Brick_Normal";

    private const float MarkSide = 34;

    private Label? _hits;

    public sealed class NormalBrickObjectConfig : BrickObjectConfig;

    public override BrickObjectType BrickOType => BrickObjectType.None;

    /// <summary>Number of hits, shown only in the editor and only above 1.</summary>
    public Node? HitsMark => _hits?.Node.Parent;

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<NormalBrickWorkspaceItem>().Setup(this);

    public override async Task ProcessConfig()
    {
        await base.ProcessConfig();
        if (assetContext == AssetContext.Default || HitCount == 1 && _hits == null)
            return;
        _hits ??= BuildMark();
        (_hits.Text, HitsMark!.On) = (HitCount.ToString(CultureInfo.InvariantCulture), HitCount > 1);
    }

    private Label BuildMark()
    {
        var mark = new Node("Hits", Node);
        mark.Box.Size = new(MarkSide);
        mark.AddBox(new BoxStyle { Fill = Look.Cream, Corner = MarkSide / 2 }).Hits = false;
        return mark.Fill("Number").Write("", TextStyle.BigNumber.At(28), Align.Middle).Tone(Look.Ink);
    }

    [Template(Key)]
    private static Node Build() => Build<NormalBrickObject>(Key).Node;
}

/// <summary>A wall, which reflects every ball and never breaks.</summary>
public sealed class WallBrickObject : BrickObject<WallBrickObject.WallBrickObjectConfig>
{
    public const string Key = "BB_Brick_Wall";

    public sealed class WallBrickObjectConfig : BrickObjectConfig
    {
        public bool bounce;
    }

    public override BrickObjectType BrickOType => BrickObjectType.Wall;

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<WallBrickWorkspaceItem>().Setup(this);

    [Template(Key)]
    private static Node Build()
    {
        var brick = Build<WallBrickObject>(Key);
        var look = brick.Node.Fill("Look");
        look.Index = 0;
        look.Add<WallFace>();
        return brick.Node;
    }
}
