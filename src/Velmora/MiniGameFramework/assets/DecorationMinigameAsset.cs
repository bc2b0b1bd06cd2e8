/*
 * Places the art of another asset in a level as decoration, either still or drifting without end.
 * ProvideLayers has to come before ProcessConfig, which moves the node under its configured layer,
 * lets the base class apply the configuration, then shows the art and sets the sorting order. Both
 * concrete assets get their node tree from the shared Build method. Drifting starts only with
 * Init, which reads the configuration and the node's angle at that moment.
 */
using System.Numerics;

namespace Velmora;

public class DecorationConfig
    : MinigameAssetConfig,
        ILocalPosition2DConfig,
        ISizeConfig,
        IFlipXYConfig,
        IRotation2DConfig,
        IArtInfoContainer
{
    /// <summary>Index of the layer in the level.</summary>
    public int layer;
    public Vector2 localPosition { get; set; }
    public Vector2 size { get; set; }
    public bool flipX { get; set; }
    public bool flipY { get; set; }
    public float rotation { get; set; }
    public ConfigurableMinigameAssetInfo? artAssetInfo;

    /// <summary>
    /// Exposes the same field to code that knows only IArtInfoContainer, such as
    /// DressedMinigameAsset when it saves the look of the art.
    /// </summary>
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => artAssetInfo;
        set => artAssetInfo = value;
    }
}

/// <summary>Decoration in a level.</summary>
public interface IDecorationAsset
{
    DecorationConfig Record { get; }

    /// <summary>The decoration can be in front of the level or behind it.</summary>
    bool HasLayers { get; }

    /// <summary>Sets the parent nodes of the layers, from back to front.</summary>
    void ProvideLayers(IReadOnlyList<Node> layers);
    Task ProcessConfig();
}

public class DecorationMinigameAsset<T> : DressedMinigameAsset<T>, IDecorationAsset, IHasWorkspaceItem
    where T : DecorationConfig, new()
{
    private IReadOnlyList<Node> _layers = [];

    /// <summary>
    /// Stores the new configuration when there is none, so changes made through the returned object
    /// stay with the asset.
    /// </summary>
    public DecorationConfig Record => config ??= new();

    /// <summary>
    /// Collected anew on each read, because the art can be missing or replaced.
    /// </summary>
    public override List<Graphic> SpriteRenderers => [.. base.SpriteRenderers, .. _artContainer.Art?.SpriteRenderers ?? []];

    public bool HasLayers => _layers.Count > 1;

    public void ProvideLayers(IReadOnlyList<Node> layers) => _layers = layers;

    public virtual GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<DecorationWorkspaceItem>().Setup(this);

    public override async Task ProcessConfig()
    {
        var order = 0;
        if (_layers.Count > 0)
        {
            // Limits the saved index to the existing layers: with three layers, 7 becomes 2 and -1
            // becomes 0. Without the count check above, an empty list would make Clamp throw.
            var layer = _layers[Math.Clamp(config!.layer, 0, _layers.Count - 1)];
            Node.SetParent(layer, Keep.Place);
            order = layer.Get<SortingGroup>()?.Order ?? 0;
        }
        await base.ProcessConfig();
        await _artContainer.Show(config!.artAssetInfo);
        // Follows the loading of the art, because SpriteRenderers contains the art's graphics only
        // once it is shown.
        SetSortingOrder(order);
    }

    protected static Node Build<TAsset>(string key)
        where TAsset : DecorationMinigameAsset<T>, new()
    {
        var node = new Node(key);
        node.Box.Size = new(100);
        var asset = node.Add<TAsset>();
        var art = node.Fill("Art");
        asset._artContainer = art.Add<ArtSlot>();
        node.AddPlacement(art);
        asset.DetectChildComponents();
        return node;
    }
}

public sealed class DecorationMinigameAsset : DecorationMinigameAsset<DecorationConfig>
{
    public const string Key = "Decoration";

    [Template(Key)]
    private static Node Build() => Build<DecorationMinigameAsset>(Key);
}

/// <summary>Decoration that moves sideways without end, such as clouds or birds.</summary>
public sealed class MovingDecorationMinigameAsset : DecorationMinigameAsset<MovingDecorationMinigameAsset.MovingDecorationConfig>
{
    public const string Key = "MovingDecoration";

    public class MovingDecorationConfig : DecorationConfig
    {
        /// <summary>Units per second.</summary>
        public float moveSpeed;
    }

    [Template(Key)]
    private static Node Build() => Build<MovingDecorationMinigameAsset>(Key);

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<MovingDecorationWorkspaceItem>().Setup(this);

    /// <summary>
    /// False without a configuration, so Init can use config and divide by moveSpeed after this
    /// check.
    /// </summary>
    public bool Drifts => config is { moveSpeed: > 0 };

    /// <summary>Starts the movement. Call it when the round starts.</summary>
    public void Init()
    {
        if (!Drifts)
            return;
        var (sin, cos) = MathF.SinCos(Node.Angle * MathF.PI / 180);
        // Each loop adds one unit in 1 / moveSpeed seconds, so a speed of 4 takes 0.25 seconds per
        // unit. At angle 0 the decoration moves towards negative x, or positive x if flipped.
        Node.MoveBy(new Vector2(cos, sin) * (config!.flipX ? 1 : -1), 1 / config.moveSpeed)
            .Ease(Ease.Linear)
            .Loops(-1, Loop.Adding)
            .RealTime();
    }
}
