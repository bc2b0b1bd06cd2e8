using System.ComponentModel;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Names one asset: what it is, which one it is, and how it looks.</summary>
public sealed class ConfigurableMinigameAssetInfo
{
    public string? key;

    [DefaultValue("")]
    public string instanceId = "";
    public string? configJson;

    public ConfigurableMinigameAssetInfo() { }

    /// <summary>A copy that is another instance.</summary>
    public ConfigurableMinigameAssetInfo(ConfigurableMinigameAssetInfo other) => (key, configJson) = (other.key, other.configJson);

    public bool EqualsKeyAndInfo(ConfigurableMinigameAssetInfo? other) =>
        other is not null && other.key == key && other.configJson == configJson;

    // Left out when empty under any settings.
    public bool ShouldSerializeinstanceId() => !string.IsNullOrEmpty(instanceId);
}

/// <summary>
/// A set of assets that are made together: a stock collection by its key, or one asset for each of the player's pictures.
/// </summary>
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

/// <summary>What a saved game needs to have at hand.</summary>
public sealed class SegregatedAssetManifest
{
    public HashSet<string> assetKeys = [];

    /// <summary>File names of the players' pictures.</summary>
    public HashSet<string> imageURLs = [];

    /// <summary>Each sound object counts by itself.</summary>
    public HashSet<ModSound> audio = new(ReferenceEqualityComparer.Instance);

    public void UnionWith(SegregatedAssetManifest other)
    {
        assetKeys.UnionWith(other.assetKeys);
        imageURLs.UnionWith(other.imageURLs);
        audio.UnionWith(other.audio);
    }
}
