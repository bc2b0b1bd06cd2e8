using Newtonsoft.Json;

namespace Velmora;

/// <summary>A player's comment on a game.</summary>
public sealed class Comment
{
    /// <summary>Prefix of a comment that consists of one emoji, followed by the emoji's key.</summary>
    public const string EmojiMark = "::";

    public sealed class Content
    {
        public string message = "";
    }

    public string senderId = "";

    /// <summary>Unix time in seconds.</summary>
    public long createTime;

    /// <summary>Sent as a separate JSON text.</summary>
    [JsonIgnore]
    public Content content = new();

    /// <summary>Whether only the first lines are shown; null until the list has measured the text, and for short comments.</summary>
    [JsonIgnore]
    public bool? IsFolded { get; set; }

    public string? Emoji => content.message.StartsWith(EmojiMark, StringComparison.Ordinal) ? content.message[EmojiMark.Length..] : null;

    /// <param name="now">Server time in milliseconds.</param>
    public string Age(long now) => DateUtilities.FormatAge((now / 1000 - createTime) / 86400);
}
