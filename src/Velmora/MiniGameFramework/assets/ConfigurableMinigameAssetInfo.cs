using System.ComponentModel;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>The key, instance id and look of one asset.</summary>
public sealed class ConfigurableMinigameAssetInfo
{
    public string? key;

    [DefaultValue("")]
    public string instanceId = "";
    public string? configJson;

    public ConfigurableMinigameAssetInfo() { }

    /// <summary>Copies the key and look, but not the instance id.</summary>
    public ConfigurableMinigameAssetInfo(ConfigurableMinigameAssetInfo other) => (key, configJson) = (other.key, other.configJson);

    public bool EqualsKeyAndInfo(ConfigurableMinigameAssetInfo? other) =>
        other is not null && other.key == key && other.configJson == configJson;

    // Called by the JSON library. Skips an empty id, whatever its settings.
    public bool ShouldSerializeinstanceId() => !string.IsNullOrEmpty(instanceId);
}

/// <summary>A group of assets: either a built-in collection with a key, or one asset for each of the player's pictures.</summary>
public sealed class ConfigurableAssetCollectionInfo
{
    private int _size;

    public string? assetKey;
    public string[]? fileNames;

    [JsonProperty("Size")]
    public int Size
    {
        get => fileNames is { Length: > 0 } ? fileNames.Length : _size;
        set => _size = value;
    }
}

/// <summary>Everything that must be loaded for a saved game.</summary>
public sealed class SegregatedAssetManifest
{
    public HashSet<string> assetKeys = [];

    /// <summary>File names of the players' pictures.</summary>
    public HashSet<string> imageURLs = [];

    /// <summary>Sounds. Two objects count as different even if their content is equal.</summary>
    public HashSet<ModSound> audio = new(ReferenceEqualityComparer.Instance);

    public void UnionWith(SegregatedAssetManifest other)
    {
        assetKeys.UnionWith(other.assetKeys);
        imageURLs.UnionWith(other.imageURLs);
        audio.UnionWith(other.audio);
    }
}
