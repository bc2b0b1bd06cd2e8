using System.Globalization;

namespace Velmora;

public sealed class ChatEmoji
{
    public string key = "";

    /// <summary>Position in the picker.</summary>
    public int id;
}

public sealed class VersionedEmojiList
{
    public string version = "";
    public List<ChatEmoji> emojiList = [];
}

/// <summary>The available emoji and their pictures.</summary>
[Service]
public sealed class EmojiManager(Config config, IConfigLoader configLoader, SignalBus signalBus) : RLConfig(signalBus)
{
    private const string SpritePrefix = "EMJ_",
        Unknown = "unknown";

    private readonly List<ChatEmoji> _emojiConfigs = [];

    public List<ChatEmoji> availableEmojis => [.. _emojiConfigs.OrderBy(emoji => emoji.id)];

    public void LoadList() =>
        configLoader.GetBlob<VersionedEmojiList>(
            config.emojiListKey,
            config.emojiListVersion,
            record =>
            {
                _emojiConfigs.Clear();
                if (record == null)
                {
                    Log.Error("Emoji List was not loaded, check server configs");
                    return;
                }
                _emojiConfigs.AddRange(record.emojiList);
                Quill.Log("Loaded Emoji List, count = " + _emojiConfigs.Count);
                RLInitComplete();
            }
        );

    /// <summary>
    /// Finds an emoji by its key; null when there is none. Numbers are always accepted, because old messages contain emoji that were
    /// removed since.
    /// </summary>
    public ChatEmoji? GetEmojiConfig(string key) =>
        _emojiConfigs.Find(emoji => emoji.key == key)
        ?? (int.TryParse(key, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out _) ? new ChatEmoji { key = key } : null);

    /// <summary>Key of the emoji's sprite. Unknown emoji from other players get a friendly default.</summary>
    public static string SpriteOf(string key) => SpritePrefix + (App.Content.Has(SpritePrefix + key) ? key : Unknown);

    public override void Reset() => _emojiConfigs.Clear();
}
