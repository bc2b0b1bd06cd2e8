using Newtonsoft.Json;

namespace Velmora;

/// <summary>What a player said about a game.</summary>
public sealed class Comment
{
    /// <summary>Before the key of an emoji that stands alone.</summary>
    public const string EmojiMark = "::";

    public sealed class Content
    {
        public string message = "";
    }

    public string senderId = "";

    /// <summary>In seconds.</summary>
    public long createTime;

    /// <summary>It travels as a text of its own.</summary>
    [JsonIgnore]
    public Content content = new();

    /// <summary>Whether only its beginning is shown. The list says so of those that are long.</summary>
    [JsonIgnore]
    public bool? IsFolded { get; set; }

    public string? Emoji => content.message.StartsWith(EmojiMark, StringComparison.Ordinal) ? content.message[EmojiMark.Length..] : null;

    /// <param name="now">In milliseconds.</param>
    public string Age(long now) => DateUtilities.FormatAge((now / 1000 - createTime) / 86400);
}
