namespace Velmora;

/// <summary>Edits one thing about a placed item, on a tab of the attributes panel.</summary>
public abstract class ConfigurableAssetPropertyControl : AbstractInjectableWidget
{
    protected string _title { get; set; } = "";
    protected ConfigurableMinigameAsset? _asset { get; set; }

    /// <summary>Stands on the tab.</summary>
    public string Title => _title;
}

/// <summary>Edits a value. It does not know where the value lives: whoever sets it up reads and writes.</summary>
public abstract class ConfigurableAssetPropertyControl<T> : ConfigurableAssetPropertyControl
{
    protected Func<T>? _getter { get; private set; }
    protected Action<T>? _setter { get; private set; }

    /// <param name="asset">Shows its configuration anew after each change; none where the setter sees to that.</param>
    public ConfigurableAssetPropertyControl<T> Setup(string label, ConfigurableMinigameAsset? asset, Func<T>? getter, Action<T>? setter)
    {
        (_title, _asset, _getter, _setter) = (label, asset, getter, setter);
        InitControlValue();
        return this;
    }

    /// <summary>Shows the present value and tells nobody.</summary>
    protected abstract void InitControlValue();

    protected void SetPropertyValue(T value)
    {
        _setter?.Invoke(value);
        _ = _asset?.ProcessConfig();
    }

    public override void Reset() => (_asset, _getter, _setter) = (null, null, null);
}
