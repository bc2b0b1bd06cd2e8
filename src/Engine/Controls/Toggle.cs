namespace Engine;

/// <summary>A button that is on or off.</summary>
public sealed class Toggle : Button
{
    private bool _isOn;
    private ToggleGroup? _group;

    public event Action<bool>? Changed;

    /// <summary>Raised by every change, also a silent one. For components that draw the toggle.</summary>
    public event Action<bool>? Shown;

    public bool IsOn
    {
        get => _isOn;
        set => Set(value, notify: true);
    }

    public ToggleGroup? Group
    {
        get => _group;
        set
        {
            _group?.Members.Remove(this);
            _group = value;
            value?.Members.Add(this);
            if (_isOn)
                value?.TurnOthersOff(this, true);
        }
    }

    public void SetSilently(bool value) => Set(value, notify: false);

    private void Set(bool value, bool notify)
    {
        if (_isOn == value)
            return;
        if (!value && _group is { MayBeEmpty: false } && _group.First == this)
            return;
        _isOn = value;
        // Turn the others off before the events, so that listeners find exactly one that is on.
        if (value)
            _group?.TurnOthersOff(this, notify);
        Tell(notify);
    }

    internal void TurnOff(bool notify)
    {
        if (!_isOn)
            return;
        _isOn = false;
        Tell(notify);
    }

    private void Tell(bool notify)
    {
        Shown?.Invoke(_isOn);
        if (notify)
            Changed?.Invoke(_isOn);
    }

    public override void Click()
    {
        IsOn = !IsOn;
        base.Click();
    }

    protected override void OnDestroy() => Group = null;
}

/// <summary>A group of toggles with at most one on.</summary>
public sealed class ToggleGroup : Component
{
    /// <summary>Whether the player may turn off the last one.</summary>
    public bool MayBeEmpty { get; set; }
    public List<Toggle> Members { get; } = [];

    /// <summary>The toggle that is on, or null.</summary>
    public Toggle? First => Members.Find(t => t.IsOn);

    internal void TurnOthersOff(Toggle chosen, bool notify)
    {
        foreach (var other in Members.ToArray())
        {
            if (other != chosen)
                other.TurnOff(notify);
        }
    }
}
