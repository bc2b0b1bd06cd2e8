using Newtonsoft.Json;

namespace Velmora;

/// <summary>Where an asset is shown.</summary>
public enum AssetContext
{
    Default = 0,
    Workspace = 5,
    LiveIcon = 10,
}

/// <summary>Root of every asset's configuration.</summary>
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

/// <summary>A piece of a game whose look comes from a configuration. Made through <see cref="ConfigurableMinigameAssetManager"/>.</summary>
public class ConfigurableMinigameAsset : AbstractInjectableWidget, IMinigameAsset
{
    private const int LongestId = 40;

    private string _instanceId = "";

    public virtual string key { get; set; } = "";

    /// <summary>Identity of this instance, made when first asked for, or when that of a stranger's level is longer than any.</summary>
    public string InstanceId
    {
        get => string.IsNullOrEmpty(_instanceId) ? _instanceId = Guid.NewGuid().ToString() : _instanceId;
        set => _instanceId = value.Length > LongestId ? "" : value;
    }

    /// <summary>Set before the setup.</summary>
    public AssetContext assetContext { get; set; }

    /// <summary>It takes the place of the one before and is no thing of the level. Set before the setup.</summary>
    public bool IsChosen { get; set; }

    public virtual Node AssetGameObject => Node;

    /// <summary>Take their part of the configuration, one after another.</summary>
    public List<ConfigurableComponent> ChildComponents { get; private set; } = [];

    /// <summary>What <see cref="SetSortingOrder"/> moves.</summary>
    public virtual List<Graphic> SpriteRenderers { get; private set; } = [];

    /// <summary>A part that stands for the whole asset in its icon; without one the asset itself is shown.</summary>
    public virtual Node? LiveIconTexture => null;

    /// <summary>Edges and corners have a width of their own: the icon shows the asset as large as it is, and magnified.</summary>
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

    /// <summary>For templates, when all parts stand: everything on the asset and below it.</summary>
    public void DetectSpriteRenderers() => SpriteRenderers = Node.FindChildren<Graphic>(true);

    /// <summary>For templates, when all parts stand: everything on the asset and below it.</summary>
    public void DetectChildComponents() => ChildComponents = Node.FindChildren<ConfigurableComponent>(true);

    /// <summary>Its place among what lies in the same <see cref="SortingGroup"/>.</summary>
    public virtual void SetSortingOrder(int orderInLayer)
    {
        foreach (var renderer in SpriteRenderers)
            renderer.Order = orderInLayer;
    }

    public override void Reset() => _instanceId = "";
}

/// <summary>An asset with a configuration of its own.</summary>
public class ConfigurableMinigameAsset<T> : ConfigurableMinigameAsset
    where T : MinigameAssetConfig, new()
{
    public T? config { get; set; }

    /// <summary>Unreadable text fails; a configuration that cannot be shown is logged and the asset stays as it is.</summary>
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

/// <summary>Shows one part of an asset's configuration.</summary>
public abstract class ConfigurableComponent : Component
{
    public virtual void SetConfig(MinigameAssetConfig? parentConfig) { }

    public abstract Task ProcessConfig();
}

/// <typeparam name="T">The part: an interface that the asset's configuration implements.</typeparam>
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
