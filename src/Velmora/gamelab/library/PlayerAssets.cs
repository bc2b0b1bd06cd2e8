using Newtonsoft.Json;

namespace Velmora;

/// <summary>Type of an entry in the player's library. Sent to the server by name.</summary>
public enum AssetType
{
    Image,
    Audio,
    ImageCollection,
}

/// <summary>An entry of the player's own library.</summary>
public abstract class PlayerAsset(AssetType kind)
{
    public AssetType assetType { get; set; } = kind;

    /// <summary>Assigned by the server. Empty before that.</summary>
    public virtual string id { get; set; } = "";

    public DateTime created { get; set; }

    /// <summary>The last time that a game with this asset was started.</summary>
    public DateTime used { get; set; }

    /// <summary>The entry in the form that is sent to the server.</summary>
    [JsonIgnore]
    public RLData AssetData
    {
        get
        {
            var entry = new RLRequestData().AddString("id", id.Length == 0 ? null : id).AddString("assetType", assetType.ToString());
            AddParams(entry);
            return entry;
        }
    }

    protected virtual void AddParams(RLRequestData dataParams) { }
}

/// <summary>A picture that the player uploaded. Its id is its file name.</summary>
public sealed class PlayerImageAsset() : PlayerAsset(AssetType.Image), IModImage
{
    public string fileName { get; set; } = "";
    public bool isCustom => true;

    protected override void AddParams(RLRequestData dataParams) => dataParams.AddString("fileName", fileName);
}

/// <summary>A set of the player's pictures that a game uses together.</summary>
public sealed class PlayerImageCollectionAsset() : PlayerAsset(AssetType.ImageCollection), IModCardCollection
{
    public string displayName { get; set; } = "";
    public string[]? fileNames { get; set; } = [];
    public bool isCustom => true;
    public int size => fileNames?.Length ?? 0;

    protected override void AddParams(RLRequestData dataParams) =>
        dataParams.AddStringList("fileNames", fileNames ?? []).AddString("displayName", displayName);
}
