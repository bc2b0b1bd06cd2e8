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
    [JsonIgnore] public Content content = new();

    public string? Emoji => content.message.StartsWith(EmojiMark, StringComparison.Ordinal) ? content.message[EmojiMark.Length..] : null;

    /// <summary>"today", "3 days ago".</summary>
    /// <param name="now">In milliseconds.</param>
    public string Age(long now)
    {
        var days = (now / 1000 - createTime) / 86400;
        return days switch
        {
            > 365 => Ago(days / 365f, "year"),
            > 30 => Ago(days / 30f, "month"),
            > 7 => Ago(days / 7f, "week"),
            > 2 => $"{days} days ago",
            2 => "yesterday",
            _ => "today",
        };
    }

    private static string Ago(float number, string what)
    {
        var whole = (int)MathF.Round(number);
        return $"{whole} {what}{(whole > 1 ? "s" : "")} ago";
    }
}
