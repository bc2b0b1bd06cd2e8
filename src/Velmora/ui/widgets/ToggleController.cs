namespace Velmora;

/// <summary>Shows one set of nodes while the toggle on the same node is on, and another set while it is off.</summary>
public sealed class ToggleController : Component
{
    private readonly List<Tween> _activeTweens = [];
    private Toggle? _toggle;

    public Toggle Toggle => _toggle ??= Node.Get<Toggle>()!;
    public List<Node> OnItems { get; } = [];
    public List<Node> OffItems { get; } = [];

    /// <summary>Played for each node that appears, and for each one that disappears.</summary>
    public List<SimpleTweener> OnAnimations { get; } = [];
    public List<SimpleTweener> OffAnimations { get; } = [];

    /// <summary>Seconds; only for nodes with an opacity group.</summary>
    public float FadeDuration { get; set; } = 0.25f;

    protected override void OnCreate() => Toggle.Shown += _ => RefreshControlledItems();

    protected override void OnShow() => RefreshControlledItems();

    public void RefreshControlledItems()
    {
        foreach (var tween in _activeTweens)
            tween.Complete();
        _activeTweens.Clear();
        foreach (var item in OnItems)
            Show(item, Toggle.IsOn);
        foreach (var item in OffItems)
            Show(item, !Toggle.IsOn);
    }

    private void Show(Node item, bool on)
    {
        if (item.On == on)
            return;
        var group = item.Get<OpacityGroup>();
        if (on)
            item.On = true;
        if (group != null)
        {
            var fade = group.FadeTo(on ? 1 : 0, FadeDuration);
            if (!on)
                fade.OnEnd(() => item.On = false);
            _activeTweens.Add(fade);
        }
        else
        {
            item.On = on;
        }

        foreach (var animation in on ? OnAnimations : OffAnimations)
            animation.Play();
    }
}
