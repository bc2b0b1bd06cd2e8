namespace Velmora;

/// <summary>Pools of the points effects, one for each template.</summary>
public sealed class PointsDisplayManager : Component
{
    public const string DefaultVfx = "Injected/Effects/Points";
    public const string LabeledVfxKey = "Injected/Effects/LabeledPoints";

    /// <summary>
    /// Maximum number of visible effects. Hundreds of objects may explode at once in another player's level, and each effect
    /// takes time.
    /// </summary>
    private const int MaxShown = 60;

    [Inject]
    private readonly Scope _container = null!;

    private readonly Dictionary<string, ObjectPool<DefaultPointsVfx>> _pointsObjectPools = [];
    private Node _overlay = null!;

    [Template(DefaultVfx)]
    private static Node BuildDefault() => DefaultPointsVfx.Build<DefaultPointsVfx>();

    [Template(LabeledVfxKey)]
    private static Node BuildLabeled() => DefaultPointsVfx.Build<LabeledPointsVfx>();

    /// <param name="overlay">Parent node of the effects.</param>
    public void Setup(Node overlay)
    {
        if (_pointsObjectPools.Count > 0)
            return;
        _overlay = overlay;
        AddTemplate(DefaultVfx, 3);
        AddTemplate(LabeledVfxKey, 1);
    }

    /// <summary>Registers a template and creates some effects in advance.</summary>
    public void AddTemplate(string template, int initialSize = 0)
    {
        if (_pointsObjectPools.ContainsKey(template))
            return;
        var pool = _pointsObjectPools[template] = new(
            () => Make(template),
            effect =>
            {
                effect.Node.On = true;
                // Draw the newest points above older ones.
                effect.Node.Index = _overlay.Children.Count - 1;
            },
            effect =>
            {
                effect.Node.On = false;
                effect.Node.SetParent(_overlay, Keep.Local);
                effect.Pooled(this, template);
            },
            effect => effect.Node.Destroy()
        );
        foreach (var effect in Enumerable.Range(0, initialSize).Select(_ => pool.Get()).ToList())
            pool.Release(effect);
    }

    private DefaultPointsVfx Make(string template)
    {
        var effect =
            _container.Instantiate(template, _overlay)?.Get<DefaultPointsVfx>()
            ?? throw new InvalidOperationException($"The template '{template}' has no points effect");
        effect.Pooled(this, template);
        return effect;
    }

    /// <summary>
    /// Gets an effect from a pool. Without a template, uses the default one. Null if the template does not exist or too many
    /// effects are visible.
    /// </summary>
    public DefaultPointsVfx? GetPooledObject(string? template = null)
    {
        if (_overlay.Children.Count(effect => effect.On) >= MaxShown)
            return null;
        if (string.IsNullOrEmpty(template))
            template = DefaultVfx;
        if (Templates.Has(template))
            AddTemplate(template);
        if (_pointsObjectPools.TryGetValue(template, out var pool))
            return pool.Get();
        Log.Error($"No points object added to pool with name {template}");
        return null;
    }

    internal void VfxAnimationComplete(DefaultPointsVfx effect) => _pointsObjectPools.GetValueOrDefault(effect.Template)?.Release(effect);
}
