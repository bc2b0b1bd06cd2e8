using Newtonsoft.Json;

namespace Velmora;

/// <summary>An item that can be unlocked by videos.</summary>
public interface IVideoUnlockable
{
    string ItemType { get; }
    string ItemKey { get; }

    /// <summary>Number of videos needed.</summary>
    int Requirement { get; }
}

/// <summary>Number of videos that were watched for an item.</summary>
[method: JsonConstructor]
public sealed class VideoUnlockProgress(string itemType, string itemKey, int requirement, int progress)
{
    public VideoUnlockProgress(IVideoUnlockable item)
        : this(item.ItemType, item.ItemKey, item.Requirement, 0) { }

    public string itemType { get; } = itemType;
    public string itemKey { get; } = itemKey;
    public int requirement { get; } = requirement;
    public int progress { get; set; } = progress;

    [JsonIgnore]
    public bool IsComplete => progress >= requirement;

    [JsonIgnore]
    internal string LookupKey => KeyOf(itemType, itemKey);

    internal static string KeyOf(string itemType, string itemKey) => $"{itemType}.{itemKey}";
}
