using System.Runtime.InteropServices;

namespace Velmora;

/// <summary>A message as the server stores it for one of the two players. Without any text it stands for "no message".</summary>
[StructLayout(LayoutKind.Auto)]
public record struct ChatCompactMessage
{
    /// <summary>Text of the other player.</summary>
    public string? chd;

    /// <summary>Text of the local player.</summary>
    public string? chr;

    /// <summary>1 when it was seen; for a gift when it was opened.</summary>
    public int vu;

    /// <summary>Unix time in milliseconds.</summary>
    public long ts;

    /// <summary>Id that the local player's game gave the message when sending it.</summary>
    public string? id;

    public readonly bool IsNone => string.IsNullOrEmpty(chd) && string.IsNullOrEmpty(chr);
}

/// <summary>One message of a conversation. A prefix of its text tells its type; plain text has none.</summary>
public sealed class ChatMessage
{
    public enum ChatMessageType
    {
        Text,
        Emoji,
        Sticker,
        Gift,
        Pvp,
        Date,
        Picture,
        WeekResults,
        GameShare,
    }

    /// <summary>How far a message has been sent. Unsent: there is no connection, and it will be retried.</summary>
    public enum Way
    {
        Stored,
        Sending,
        Unsent,
        Refused,
    }

    public const string GiftPrefix = "__",
        PvpPrefix = "^^pvp:",
        DatePrefix = "^^date:",
        PicturePrefix = "^^pic:";
    public const string WeekResultPrefix = "^^week:",
        DeeplinkGamePrefix = "^^game:",
        EmojiPrefix = "::";

    // The first matching prefix wins.
    private static readonly (string Prefix, ChatMessageType Type)[] Kinds =
    [
        (GiftPrefix, ChatMessageType.Gift),
        (PvpPrefix, ChatMessageType.Pvp),
        (DatePrefix, ChatMessageType.Date),
        (PicturePrefix, ChatMessageType.Picture),
        (WeekResultPrefix, ChatMessageType.WeekResults),
        (DeeplinkGamePrefix, ChatMessageType.GameShare),
        (EmojiPrefix, ChatMessageType.Emoji),
    ];

    // Old messages contain names of emoji in place of keys.
    private static readonly Dictionary<string, string> LegacyEmoji = new()
    {
        ["emoticon_lol"] = "11",
        ["emoticon_angry"] = "26",
        ["emoticon_tongue"] = "36",
        ["emoticon_smiley"] = "7",
        ["emoticon_crying"] = "22",
        ["emoticon_shocked"] = "8",
        ["emoticon_blink"] = "3",
        ["emoticon_loveEyes"] = "18",
        ["emoticon_devil"] = "27",
        ["emoticon_flatMouth"] = "24",
        ["emoticon_sad"] = "25",
    };

    public ChatMessage() { }

    public ChatMessage(ChatCompactMessage message)
    {
        text = message.chr ?? message.chd ?? "";
        (viewed, date, id, isFromMe) = (message.vu, message.ts, message.id, string.IsNullOrEmpty(message.chd));
    }

    public string text = "",
        senderID = "";
    public int viewed;
    public long date;
    public bool isFromMe;

    public string? id;
    public Way way;

    /// <summary>The first loaded message of its day.</summary>
    public bool startsDay;

    public ChatCompactMessage CompactMessage =>
        new()
        {
            chd = isFromMe ? null : text,
            chr = isFromMe ? text : null,
            vu = viewed,
            ts = date,
            id = id,
        };

    public ChatMessageType type =>
        Array.Find(Kinds, kind => text.StartsWith(kind.Prefix, StringComparison.Ordinal)) is { Prefix: not null } found
            ? found.Type
            : ChatMessageType.Text;

    public string giftName => After(GiftPrefix);
    public string pictureUrl => After(PicturePrefix).Trim();
    public string pingpongWeekResults => After(WeekResultPrefix).Trim();
    public string gameDetails => After(DeeplinkGamePrefix).Trim();
    public string gameDetailsKey => gameDetails.Split(':', 2)[0].Trim();
    public string gameDetailsDescription => gameDetails.Split(':', 2) is [_, var description] ? description.Trim() : "";
    public bool giftOpened => viewed == 1;

    public string emojiName
    {
        get
        {
            var name = After(EmojiPrefix);
            return LegacyEmoji.GetValueOrDefault(name, name);
        }
    }

    public DateTime localTime => VelmoraPrefs.ConvertDateFromEpochToSys(date).ToLocalTime();

    private string After(string prefix) => text.StartsWith(prefix, StringComparison.Ordinal) ? text[prefix.Length..] : "";
}
