using System.Numerics;

namespace Velmora;

/// <summary>An item on the slope: an obstacle, a pickup, a ramp or a checkpoint. Behaviours may animate it.</summary>
public sealed partial class DownhillSkiingTrackItem : ConfigurableMinigameAsset<DownhillSkiingTrackItem.SkiingItemConfig>, IHasWorkspaceItem
{
    public sealed class SkiingItemConfig
        : MinigameAssetConfig,
            ILocalPosition2DConfig,
            ISizeConfig,
            IFlipXYConfig,
            IRotation2DConfig,
            ITintConfig
    {
        public Vector2 localPosition { get; set; }

        /// <summary>Zero means the size of the drawing.</summary>
        public Vector2 size { get; set; }
        public bool flipX { get; set; }
        public bool flipY { get; set; }
        public float rotation { get; set; }
        public Rgba[]? tintColors { get; set; }

        /// <summary>Settings of the behaviours, in their order. "{}" stands for a behaviour without settings.</summary>
        public List<string>? obConfigs;
    }

    private const string NoSettings = "{}";

    private MG_DownhillSkiing.StatusEffect _effect;
    private float _effectValue;
    private bool _isPickup,
        _isInView,
        _hasBeenReached;
    private Node? _onReachTransform;
    private Graphic[] _standing = [];
    private Graphic? _shadow;

    /// <summary>Part that is mirrored and animated.</summary>
    private Node _art = null!;

    private Body _body = null!;
    private Rgba[] _defaultTintColors = [];
    private List<IObstacleBehaviour> _obstacleBehaviours = [];

    public MG_DownhillSkiing.StatusEffect Effect => _effect;

    /// <summary>Speed factor of a boost, or number of points.</summary>
    public float EffectValue => _effectValue;

    /// <summary>Disappears when the skier touches it.</summary>
    public bool IsPickup => _isPickup;

    public bool IsCheckPoint { get; private set; }

    /// <summary>Part that the editor outlines, and where a ramp puts the skier.</summary>
    public Node SelectionTarget => _art;

    /// <summary>Base of the item. A skier below it has passed the item.</summary>
    public Node OnReachTransform => _onReachTransform ?? Node;

    /// <summary>Whether items with this key move.</summary>
    public static bool Moves(string? key) =>
        key != null && (key.Contains("_Slider_") || key.Contains("_Crasher_") || key.Contains("_Yeti"));

    public IReadOnlyList<IObstacleBehaviour> ObstacleBehaviours => _obstacleBehaviours;

    public bool Drifts => Moves(key);

    /// <summary>The skier has passed the item. It is then drawn behind the skier.</summary>
    public bool HasBeenReached
    {
        get => _hasBeenReached;
        set
        {
            _hasBeenReached = value;
            foreach (var graphic in _standing)
                graphic.Order = value ? SlopeOrder.Passed : SlopeOrder.Ahead;
        }
    }

    public bool IsInView
    {
        get => _isInView;
        set
        {
            _isInView = value;
            if (value)
                RunBehaviour(IObstacleBehaviour.ActivationTrigger.OnAwake);
            else
                StopBehaviours();
        }
    }

    /// <summary>Dark snow needs a darker shadow.</summary>
    public bool IsNight
    {
        set => _shadow?.Color = value ? "#40307C" : Rgba.White;
    }

    /// <summary>Whether the item can collide. Only items near the skier are solid, so that a long slope stays fast.</summary>
    public bool IsSolid
    {
        get => _body.Enabled;
        set => _body.Enabled = value;
    }

    /// <summary>Restarts an item that is already in view, as after a fall.</summary>
    public void Rearm()
    {
        _isInView = true;
        RunBehaviour(IObstacleBehaviour.ActivationTrigger.OnAwake);
        HasBeenReached = false;
    }

    protected override void OnCreate()
    {
        _obstacleBehaviours = [.. ChildComponents.OfType<IObstacleBehaviour>()];
        _defaultTintColors =
            ChildComponents
                .OfType<ConfigurableComponent_Tint>()
                .FirstOrDefault()
                ?.ColoredGraphics.Select(set => set.graphics[0].Color)
                .ToArray()
            ?? [];
    }

    protected override void OnShow() => SwitchBehaviours(true);

    protected override void OnHide() => SwitchBehaviours(false);

    private void SwitchBehaviours(bool on)
    {
        foreach (var behaviour in _obstacleBehaviours)
            behaviour.Enabled = on;
    }

    public void Initialize(DownhillSkiingHero hero, float worldExtents)
    {
        foreach (var behaviour in _obstacleBehaviours)
            behaviour.Initialize(hero, worldExtents);
    }

    // ---- configuration

    public override async Task ProcessConfig()
    {
        config ??= new();
        var behaviours = 0;
        foreach (var component in ChildComponents)
        {
            if (component is IObstacleBehaviour behaviour)
            {
                var stored = config.obConfigs?.ElementAtOrDefault(behaviours++);
                if (stored is not (null or "" or NoSettings))
                {
                    var settings = (MinigameAssetConfig)Activator.CreateInstance(behaviour.GetConfigType())!;
                    Json.FillWhatFits(stored, settings);
                    component.SetConfig(settings);
                }
            }
            else
            {
                if (component is ConfigurableComponent_Tint && config.tintColors is null or [])
                    config.tintColors = _defaultTintColors;
                if (component is ConfigurableComponent_Size2D && config.size == default)
                    config.size = Node.Box.Size;
                component.SetConfig(config);
            }
            await component.ProcessConfig();
        }
    }

    public override string GetConfigJson()
    {
        StoreBehaviours();
        if (config!.tintColors is [])
            config.tintColors = null;
        return base.GetConfigJson();
    }

    /// <summary>Writes the settings of the behaviours into the config. Call it after each change.</summary>
    internal void StoreBehaviours()
    {
        config ??= new();
        var stored = _obstacleBehaviours.Select(behaviour => behaviour.GetConfigJson()).ToList();
        while (stored is [.., NoSettings])
            stored.RemoveAt(stored.Count - 1);
        config.obConfigs = stored.Count > 0 ? stored : null;
    }

    public GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<DownhillSkiingTrackWorkspaceItem>().Setup(this);

    // ---- in play

    public void RunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        if (!ActiveAndEnabled)
            return;
        foreach (var behaviour in _obstacleBehaviours)
            behaviour.RunBehaviour(trigger);
    }

    private void StopBehaviours()
    {
        foreach (var behaviour in _obstacleBehaviours)
            behaviour.StopBehaviour();
    }

    public void ResetBehaviours()
    {
        foreach (var behaviour in _obstacleBehaviours)
            behaviour.ResetBehaviour();
    }

    public void OnHeroCollision()
    {
        if (IsPickup)
            Hide();
        RunBehaviour(IObstacleBehaviour.ActivationTrigger.OnHit);
    }

    public void OnHeroReached()
    {
        HasBeenReached = true;
        RunBehaviour(IObstacleBehaviour.ActivationTrigger.OnReached);
    }

    private void Hide()
    {
        Tweens.KillAll(Node);
        foreach (var hull in Node.FindChildren<Collider>())
            hull.Enabled = false;
        Node.ScaleTo(0, 0.15f).Ease(Ease.InBack).OnEnd(() => Node.On = false);
    }
}

public sealed class DownhillSkiingObstaclePreset : ConfigurableMinigameAssetPreset<DownhillSkiingTrackItem.SkiingItemConfig>;
