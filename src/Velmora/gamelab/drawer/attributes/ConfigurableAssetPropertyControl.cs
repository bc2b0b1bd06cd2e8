namespace Velmora;

/// <summary>Edits one property of an object in the level, on a tab of the <see cref="ItemAttributesPanel"/>.</summary>
public abstract class ConfigurableAssetPropertyControl : AbstractInjectableWidget
{
    protected string _title { get; set; } = "";
    protected ConfigurableMinigameAsset? _asset { get; set; }

    /// <summary>The title of the tab.</summary>
    public string Title => _title;
}

/// <summary>Edits a value through a getter and a setter.</summary>
public abstract class ConfigurableAssetPropertyControl<T> : ConfigurableAssetPropertyControl
{
    protected Func<T>? _getter { get; private set; }
    protected Action<T>? _setter { get; private set; }

    /// <param name="asset">The object to update after each change; null if the setter does that.</param>
    public ConfigurableAssetPropertyControl<T> Setup(string label, ConfigurableMinigameAsset? asset, Func<T>? getter, Action<T>? setter)
    {
        (_title, _asset, _getter, _setter) = (label, asset, getter, setter);
        InitControlValue();
        return this;
    }

    /// <summary>Shows the current value without calling the setter.</summary>
    protected abstract void InitControlValue();

    protected void SetPropertyValue(T value)
    {
        _setter?.Invoke(value);
        _ = _asset?.ProcessConfig();
    }

    public override void Reset() => (_asset, _getter, _setter) = (null, null, null);
}
