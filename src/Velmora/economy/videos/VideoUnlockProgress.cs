using Newtonsoft.Json;

namespace Velmora;

/// <summary>Something that videos unlock.</summary>
public interface IVideoUnlockable
{
    string ItemType { get; }
    string ItemKey { get; }

    /// <summary>How many videos it takes.</summary>
    int Requirement { get; }
}

/// <summary>How many of its videos have been watched.</summary>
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
