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

    public string? Emoji => content.message.StartsWith(EmojiMark, StringComparison.Ordinal) ? content.message[EmojiMark.Length..] : null;

    /// <param name="now">In milliseconds.</param>
    public string Age(long now) => DateUtilities.FormatAge((now / 1000 - createTime) / 86400);
}
