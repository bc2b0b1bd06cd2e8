using System.Numerics;

namespace Velmora;

/// <summary>
/// Something on the slope: to avoid, to collect, to jump off, or a flag to reach. It may come alive by its behaviours.
/// </summary>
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

        /// <summary>Nothing: as large as it was drawn.</summary>
        public Vector2 size { get; set; }
        public bool flipX { get; set; }
        public bool flipY { get; set; }
        public float rotation { get; set; }
        public Rgba[]? tintColors { get; set; }

        /// <summary>Settings of the behaviours, in their order; "{}" holds the place of one without any.</summary>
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

    /// <summary>What is mirrored, and what moves by itself.</summary>
    private Node _art = null!;

    private Body _body = null!;
    private Rgba[] _defaultTintColors = [];
    private List<IObstacleBehaviour> _obstacleBehaviours = [];

    public MG_DownhillSkiing.StatusEffect Effect => _effect;

    /// <summary>How many times as fast, or how many points.</summary>
    public float EffectValue => _effectValue;

    /// <summary>Gone when it was touched.</summary>
    public bool IsPickup => _isPickup;

    public bool IsCheckPoint { get; private set; }

    /// <summary>What the editor frames, and where a ramp puts the skier.</summary>
    public Node SelectionTarget => _art;

    /// <summary>Where it stands: who is below has passed it.</summary>
    public Node OnReachTransform => _onReachTransform ?? Node;

    /// <summary>By its kind, which its key names.</summary>
    public static bool Moves(string? key) =>
        key != null && (key.Contains("_Slider_") || key.Contains("_Crasher_") || key.Contains("_Yeti"));

    public IReadOnlyList<IObstacleBehaviour> ObstacleBehaviours => _obstacleBehaviours;

    public bool Drifts => Moves(key);

    /// <summary>The skier has passed it. From then on it lies behind the skier.</summary>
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

    /// <summary>On dark snow a shadow is darker still.</summary>
    public bool IsNight
    {
        set => _shadow?.Color = value ? "#40307C" : Rgba.White;
    }

    /// <summary>Only what the skier may soon meet is solid: the rest of a long slope costs nothing.</summary>
    public bool IsSolid
    {
        get => _body.Enabled;
        set => _body.Enabled = value;
    }

    /// <summary>In sight already, as after a fall: it begins anew.</summary>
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

    /// <summary>After a behaviour was set otherwise: the stored settings follow.</summary>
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
