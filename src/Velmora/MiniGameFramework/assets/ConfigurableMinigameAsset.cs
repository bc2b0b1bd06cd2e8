using Newtonsoft.Json;

namespace Velmora;

/// <summary>The place where an asset is shown.</summary>
public enum AssetContext
{
    Default = 0,
    Workspace = 5,
    LiveIcon = 10,
}

/// <summary>Base class of all asset configurations.</summary>
public class MinigameAssetConfig;

public interface IMinigameAsset
{
    string key { get; set; }
    string InstanceId { get; }
    Node AssetGameObject { get; }
    Task Setup(string? configJson);
    Task ProcessConfig();
    string GetConfigJson();
    SegregatedAssetManifest GenerateAssetManifest();
}

/// <summary>A part of a game with a configurable look. Create it with <see cref="ConfigurableMinigameAssetManager"/>.</summary>
public class ConfigurableMinigameAsset : AbstractInjectableWidget, IMinigameAsset
{
    private const int LongestId = 40;

    private string _instanceId = "";

    public virtual string key { get; set; } = "";

    /// <summary>
    /// Id of this instance. A new one is created if it is missing, or if another player's level contains one that is too long.
    /// </summary>
    public string InstanceId
    {
        get => string.IsNullOrEmpty(_instanceId) ? _instanceId = Guid.NewGuid().ToString() : _instanceId;
        set => _instanceId = value.Length > LongestId ? "" : value;
    }

    /// <summary>Set this before the setup.</summary>
    public AssetContext assetContext { get; set; }

    /// <summary>The asset replaces another one and is not an object of the level. Set this before the setup.</summary>
    public bool IsChosen { get; set; }

    public virtual Node AssetGameObject => Node;

    /// <summary>Components that apply their part of the configuration, in this order.</summary>
    public List<ConfigurableComponent> ChildComponents { get; private set; } = [];

    /// <summary>The graphics that <see cref="SetSortingOrder"/> moves.</summary>
    public virtual List<Graphic> SpriteRenderers { get; private set; } = [];

    /// <summary>The node that the icon shows instead of the whole asset, or null.</summary>
    public virtual Node? LiveIconTexture => null;

    /// <summary>
    /// The asset has edges or corners with a fixed width. The icon then shows it at its real size and enlarges the image.
    /// </summary>
    public virtual bool HasFixedDetails => false;

    public ConfigurableMinigameAssetInfo Info =>
        new()
        {
            key = key,
            instanceId = InstanceId,
            configJson = GetConfigJson(),
        };

    public virtual Task Setup(string? configJson) => Task.CompletedTask;

    public virtual Task ProcessConfig() => Task.CompletedTask;

    public virtual string GetConfigJson() => "";

    public virtual SegregatedAssetManifest GenerateAssetManifest() => new() { assetKeys = [key] };

    /// <summary>Finds all graphics of the asset. Call it at the end of a template.</summary>
    public void DetectSpriteRenderers() => SpriteRenderers = Node.FindChildren<Graphic>(true);

    /// <summary>Finds all configurable components of the asset. Call it at the end of a template.</summary>
    public void DetectChildComponents() => ChildComponents = Node.FindChildren<ConfigurableComponent>(true);

    /// <summary>Sets the drawing order within the same <see cref="SortingGroup"/>.</summary>
    public virtual void SetSortingOrder(int orderInLayer)
    {
        foreach (var renderer in SpriteRenderers)
            renderer.Order = orderInLayer;
    }

    public override void Reset() => _instanceId = "";
}

/// <summary>An asset with its own configuration class.</summary>
public class ConfigurableMinigameAsset<T> : ConfigurableMinigameAsset
    where T : MinigameAssetConfig, new()
{
    public T? config { get; set; }

    /// <summary>
    /// Throws if the text is unreadable. If a valid configuration cannot be shown, logs the error and leaves the asset unchanged.
    /// </summary>
    public override async Task Setup(string? configJson)
    {
        var read = ConfigurableMinigameAssetManager.DeserializeConfigJson<T>(configJson) ?? new T();
        try
        {
            await Setup(read);
        }
        catch (Exception e)
        {
            Log.Error($"error processing config: {e.Message}", e);
        }
    }

    public Task Setup(T newConfig)
    {
        config = newConfig;
        return ProcessConfig();
    }

    public override async Task ProcessConfig()
    {
        foreach (var component in ChildComponents)
        {
            component.SetConfig(config);
            await component.ProcessConfig();
        }
    }

    public override string GetConfigJson() => ConfigurableMinigameAssetManager.GetConfigJson(config);

    public override void Reset()
    {
        config = null;
        base.Reset();
    }
}

/// <summary>Applies one part of an asset's configuration.</summary>
public abstract class ConfigurableComponent : Component
{
    public virtual void SetConfig(MinigameAssetConfig? parentConfig) { }

    public abstract Task ProcessConfig();
}

/// <typeparam name="T">The part: an interface of the asset's configuration.</typeparam>
public abstract class ConfigurableComponent<T> : ConfigurableComponent
    where T : class
{
    public T? config { get; set; }

    public override void SetConfig(MinigameAssetConfig? parentConfig)
    {
        if (parentConfig is T part)
            config = part;
        else
            Log.Error($"Failed to convert config to {typeof(T).Name}. Does config for {Node.Name} implement the correct interface?");
    }
}
