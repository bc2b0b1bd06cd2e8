/*
 * Keeps the chats of two players in two tables: chat_message has one row for a message, chat has
 * one row for each of the two players with their newest, read and unread values. The game's
 * requests come in through AddTo. Send checks a message, Store writes it and updates both chat
 * rows, and Tell pushes it to the receiver if online; Announce takes the same way without the
 * checks of Send. List and Messages only find what Store has kept in step, because a chat's newest
 * must be the time of an existing message.
 */
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>Chats of two players. Every message is a text. Gifts, games, emojis and messages of the server begin with a mark.</summary>
[Service]
[DatabaseStep(
    "chat",
    """
        CREATE TABLE chat_message (
            -- The two players, in the order of their ids.
            one TEXT NOT NULL REFERENCES player ON DELETE CASCADE, two TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- Unix milliseconds, different for each message of a chat.
            at INTEGER NOT NULL,
            -- Null for a message of the server.
            sender TEXT,
            text TEXT NOT NULL,
            -- The client's id for the message. It sends the message again when the reply was lost.
            id TEXT,
            -- 1 for a gift that was opened.
            opened INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (one, two, at)
        ) WITHOUT ROWID;
        CREATE UNIQUE INDEX chat_message_id ON chat_message (sender, id) WHERE id IS NOT NULL;
        CREATE INDEX chat_message_two ON chat_message (two);
        CREATE INDEX chat_message_sender ON chat_message (one, two, sender);

        -- A chat as one of its players sees it. The times of the newest and the last read message are in Unix milliseconds.
        CREATE TABLE chat (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, partner TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            newest INTEGER NOT NULL, read INTEGER NOT NULL DEFAULT 0, unread INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, partner)
        ) WITHOUT ROWID;
        CREATE INDEX chat_newest ON chat (player, newest);
        CREATE INDEX chat_partner ON chat (partner);
        """
)]
internal sealed class Chats(Profiles profiles, Gifts gifts, Levels levels, Sockets sockets, TimeProvider clock) : ICalls, IAccountSection
{
    // Bounds both the list and the unread total of the account, so the total covers the same chats
    // that the list shows.
    public const int MaxListed = 200;

    /// <summary>SQL for the latest ?2 chats of the player ?1. Those with blocked players are left out.</summary>
    public const string Listed = """
        SELECT * FROM chat WHERE player = ?1 AND partner NOT IN (SELECT blocked FROM block WHERE block.player = ?1)
        ORDER BY newest DESC LIMIT ?2
        """;

    /// <summary>Maximum messages and letters on a page. The game lays out a page in one frame, so a page with long messages holds fewer.</summary>
    private const int PageSize = 100,
        LettersOnPage = 10_000;

    // Longest message id in characters: 64 are taken, 65 are refused.
    private const int MaxIdLength = 64;

    // Marks at the beginning of a message.
    private const string Gift = "__",
        Game = "^^game:",
        Emoji = "::";

    /// <summary>Marks of messages that only the server writes.</summary>
    private static readonly string[] Reserved = ["^^pvp:", "^^week:"];

    // WhyNot asks these in this order and stops at the first that is used up. _sentToStranger has
    // sender and receiver in its key, the others only the sender.
    private readonly RateLimiter _sent = new(30, TimeSpan.FromSeconds(10), clock),
        _sentToday = new(3000, TimeSpan.FromDays(1), clock),
        // Messages to players who have not answered yet: counted for each receiver, and for all receivers together.
        _sentToStranger = new(5, TimeSpan.FromDays(1), clock),
        _sentToStrangers = new(100, TimeSpan.FromDays(1), clock);

    // A row of chat_message without its two players. The same record is stored, listed and pushed;
    // SeenBy turns it into what one of the two may see.
    private sealed record Message(long At, string? Sender, string Text, string? Id, bool Opened = false)
    {
        /// <summary>
        /// Read takes these columns by position, 0 to 4, and List appends partner and read as 5 and
        /// 6. A new column moves those two.
        /// </summary>
        public const string Columns = "at, sender, text, id, opened";

        /// <summary>
        /// Sender and id can be null in the table, and GetString would throw on null, so they are
        /// read with Text.
        /// </summary>
        public static Message Read(SqliteDataReader row) =>
            new(row.GetInt64(0), row.Text(1), Texts.Fold(row.GetString(2), Texts.LinesInMessage), row.Text(3), row.GetInt64(4) != 0);

        /// <param name="read">Time up to which the viewer has read. A gift stays new until the viewer opens it.</param>
        public JsonObject SeenBy(string viewer, long read)
        {
            // A message of the server has a null sender, so it is nobody's own and both players
            // get it as the partner's text. With read at 500, a text from 400 counts as seen and
            // one from 600 does not; an unopened gift from 400 stays new.
            var own = Sender == viewer;
            // The client's names: "chd" is the partner's text, "chr" the viewer's own, "vu" is 1 once the viewer has seen it.
            var message = new JsonObject
            {
                ["chd"] = own ? null : Text,
                ["chr"] = own ? Text : null,
                ["vu"] = own || Opened || (At <= read && !Text.StartsWith(Gift, StringComparison.Ordinal)) ? 1 : 0,
                ["ts"] = At,
            };
            // Only the author gets the id back. The partner's view leaves it out.
            if (own && Id != null)
                message["id"] = Id;
            return message;
        }
    }

    public void AddTo(Functions functions)
    {
        functions.Add("ChatRequest", "List", List);
        functions.Add("ChatRequest", "Messages", Messages);
        // Read has two overloads. The one that takes just the call fits here; the other does the
        // work for it and for Messages.
        functions.Add("ChatRequest", "Read", Read);
        functions.Add("ChatRequest", "Send", Send);
        functions.Add("ChatRequest", "Open", Open);
    }

    // Adds up unread over Listed, so blocked partners and chats beyond the limit do not count. The
    // profile must be in the data before this runs.
    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["profile"]!["newMessageCount"] = call.Database.Number($"SELECT sum(unread) FROM ({Listed})", call.Player, MaxListed);

    /// <summary>Writes a message of the server into the chat of two players.</summary>
    public void Announce(Work work, string one, string two, string text)
    {
        // With a null sender, Store counts the message as unread for both players. The null id
        // stays out of the unique index, so any number of such messages can be stored.
        var message = Store(work, null, one, two, text, null);
        Tell(work.For(one), two, message);
        Tell(work.For(two), one, message);
    }

    // ---- reading

    private JsonObject List(Call call)
    {
        // The chat row holds no text, so the join fetches the newest message by its time, which is
        // unique within a chat. The order of the inner query need not survive the join, hence the
        // second ORDER BY.
        var chats = call.Database.All(
            $"""
            SELECT {Message.Columns}, partner, read
            FROM ({Listed})
            JOIN chat_message ON one = min(player, partner) AND two = max(player, partner) AND at = newest
            ORDER BY newest DESC
            """,
            r => (Partner: r.GetString(5), LastMessage: Message.Read(r).SeenBy(call.Player, r.GetInt64(6))),
            call.Player,
            MaxListed
        );
        return Reply.Data(
            new()
            {
                ["chats"] = new JsonArray([
                    .. chats.Select(chat => new JsonObject { ["recipientId"] = chat.Partner, ["lastMessage"] = chat.LastMessage }),
                ]),
                ["players"] = new JsonArray([.. profiles.SeenBy(call, chats.Select(chat => chat.Partner))]),
            }
        );
    }

    private static JsonObject Messages(Call call)
    {
        var partner = call.Request.Need("recipientId");
        // A missing, zero or negative time asks for the first page. With 5000, the page holds
        // messages older than 5000, without the one at 5000.
        var before = call.Request.Number("lastTimestamp") ?? 0;
        // The page is built before Read marks the chat, so its messages still show which of them
        // were new.
        var page = Page(call, partner, before > 0 ? before : long.MaxValue, PageSize);
        // The first page shows the newest messages.
        if (before <= 0)
            Read(call, partner, long.MaxValue);
        return Reply.Data(new() { ["messages"] = new JsonArray([.. page]) });
    }

    // Returns messages from the newest to the oldest, at most as many as entries and fewer when
    // they are long.
    private static List<JsonObject> Page(Call call, string partner, long before, int entries)
    {
        var (one, two) = Pair(call.Player, partner);
        var read = ReadUntil(call.Database, call.Player, partner);
        var messages = call.Database.All(
            $"SELECT {Message.Columns} FROM chat_message WHERE one = ?1 AND two = ?2 AND at < ?3 ORDER BY at DESC LIMIT ?4",
            Message.Read,
            one,
            two,
            before,
            entries
        );
        // The sum is compared as it was before the current message. With lengths 6000, 5000 and
        // 10, the first two pass at 0 and 6000, and the third stops at 11000. So the first message
        // fits whatever its length, and paging cannot get stuck on it.
        var letters = 0;
        return
        [
            .. messages
                .TakeWhile(message => (letters += message.Text.Length) - message.Text.Length < LettersOnPage)
                .Select(message => message.SeenBy(call.Player, read)),
        ];
    }

    /// <summary>Marks messages as read: up to a time, or all of them.</summary>
    private static JsonObject Read(Call call)
    {
        // Without a positive time, the whole chat is marked.
        var until = call.Request.Number("lastTimestamp") ?? 0;
        Read(call, call.Request.Need("recipientId"), until > 0 ? until : long.MaxValue);
        return Reply.Done;
    }

    // The read time never goes back and never passes the newest message, so long.MaxValue ends at
    // newest and later messages are still new. Unread is counted afresh, with the old read time of
    // the row: at read 100, newest 300 and until 200, it counts the partner's messages after 200.
    // IS NOT also counts messages with a null sender, which a plain comparison would drop. Without
    // a chat row nothing changes.
    private static void Read(Call call, string partner, long until)
    {
        var (one, two) = Pair(call.Player, partner);
        call.Database.Execute(
            """
            UPDATE chat SET read = max(read, min(newest, ?3)), unread = (
                SELECT count(*) FROM chat_message WHERE one = ?4 AND two = ?5 AND at > max(chat.read, ?3) AND sender IS NOT ?1
            ) WHERE player = ?1 AND partner = ?2
            """,
            call.Player,
            partner,
            until,
            one,
            two
        );
    }

    /// <summary>Marks a gift as opened.</summary>
    private static JsonObject Open(Call call)
    {
        // The sender must be the partner, so players cannot open what they sent themselves. A
        // missing time becomes 0, which no message has, and the reply is the same when no row
        // matched.
        var partner = call.Request.Need("recipientId");
        var (one, two) = Pair(call.Player, partner);
        call.Database.Execute(
            "UPDATE chat_message SET opened = 1 WHERE one = ?1 AND two = ?2 AND at = ?3 AND sender = ?4",
            one,
            two,
            call.Request.Number("lastTimestamp") ?? 0,
            partner
        );
        return Reply.Done;
    }

    // ---- writing

    private JsonObject Send(Call call)
    {
        // The order matters: form first, then the search for a repeated message, then the checks
        // that use up limits, and only then gift, storing and push.
        var (partner, text, id) = (call.Request.Need("recipientId"), call.Request.Need("text"), call.Request.Text("messageId"));
        if (text.Length > Limits.ChatMessage.Taken)
            throw new Refusal("This message is too long.");
        text = Texts.Fold(text, Texts.LinesInMessage);
        // A null id passes, since the client need not send one. An empty one is refused.
        if (id is { Length: 0 or > MaxIdLength })
            throw new Refusal("This is not the id of a message.");
        // A repeated call gets the stored message back before any limit is used or a gift is given
        // twice. The search covers all chats of the sender, so an id must be unique across them. A
        // null id equals nothing in SQL and finds no message.
        if (
            call.Database.First(
                $"SELECT {Message.Columns} FROM chat_message WHERE sender = ?1 AND id = ?2",
                Message.Read,
                call.Player,
                id
            ) is
            { } stored
        )
        {
            return Stored(call, stored);
        }
        // Players cannot write texts with a reserved mark, so such messages come only through
        // Announce.
        if (!Texts.HasVisible(text) || Reserved.Any(mark => text.StartsWith(mark, StringComparison.Ordinal)))
        {
            throw new Refusal("This cannot be sent.");
        }
        // What follows the mark names the gift: "__rose" gives "rose". Null means that the message
        // is no gift.
        var gift = text.StartsWith(Gift, StringComparison.Ordinal) ? text[Gift.Length..] : null;
        // A refusal with a gift paid back is returned as a reply, any other is thrown. The error
        // for writing too fast is thrown inside WhyNot and skips this branch, so the gift is not
        // paid back before the retry.
        if (WhyNot(call, partner, text) is { } refusal)
        {
            // The player has paid for the gift already.
            return gift != null && gifts.TakeBack(call, gift)
                ? new() { ["error"] = new Refusal(refusal + " Your gift is paid back.").Error }
                : throw new Refusal(refusal);
        }
        // Reached only when nothing was refused, so one call cannot both pay a gift back and give
        // it.
        if (gift != null)
            gifts.Give(call, gift);
        var message = Store(call, call.Player, call.Player, partner, text, id);
        Tell(call.For(partner), call.Player, message);
        return Stored(call, message);
    }

    // Returns null when the message may go. The limits come last, so a message to a missing or
    // blocking player uses none of them.
    private string? WhyNot(Call call, string partner, string text)
    {
        if (!Profiles.IsAnother(call, partner))
            return "This player has left the fair.";
        if (levels.WhyNotTalk(call) is { } locked)
            return locked;
        if (Blocks.Has(call, partner, call.Player))
            return "This player takes no messages from you.";
        // Messages written offline arrive all at once. After this error the game retries later, so that none is lost.
        if (!_sent.Take(call.Player))
            throw ProtocolError.TooMany("You are writing very fast. Please wait a moment.");
        if (!_sentToday.Take(call.Player))
            return "You have sent very many messages today. Please go on tomorrow.";
        // Asks whether the partner knows the sender, not the other way round. So one answer from
        // the partner lifts the limits for strangers.
        return Contacts.Knows(call.Database, partner, call.Player) ? null : WhyNotToStranger(call, partner, text);
    }

    /// <summary>Players who have not played with each other can send emojis, gifts and games.</summary>
    private string? WhyNotToStranger(Call call, string partner, string text)
    {
        // "Hello" is refused here, while a text that begins with "::" goes on to the limits.
        if (!Array.Exists([Emoji, Gift, Game], mark => text.StartsWith(mark, StringComparison.Ordinal)))
            return "Complete 1 match with this player to write.";
        if (!_sentToStranger.Take($"{call.Player} {partner}"))
            return "Please wait until this player answers.";
        // Asked last, so messages stopped by the limit for one receiver do not count against the
        // total.
        return _sentToStrangers.Take(call.Player)
            ? null
            : "You have written to many new players today. Please wait until some of them answer.";
    }

    // A read time of 0 is enough, because one's own message always counts as seen.
    private static JsonObject Stored(Call call, Message message) => Reply.Data(new() { ["message"] = message.SeenBy(call.Player, 0) });

    private static Message Store(Work work, string? sender, string player, string partner, string text, string? id)
    {
        var (one, two) = Pair(player, partner);
        // Both rows of a chat carry the same newest, so one is enough; without a chat it is 0. If
        // newest is 1000 and the clock says 1000 or 900, the message gets 1001.
        var newest = work.Database.Number("SELECT coalesce(max(newest), 0) FROM chat WHERE player = ?1 AND partner = ?2", one, two);
        // Each message of a chat has its own time: the game asks for older pages by it.
        var message = new Message(Math.Max(work.Now.ToUnixTimeMilliseconds(), newest + 1), sender, text, id);
        work.Database.Execute(
            "INSERT INTO chat_message (one, two, at, sender, text, id) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            one,
            two,
            message.At,
            sender,
            text,
            id
        );
        // The first message creates both rows, later ones update them. Only the side that did not
        // send gets one more unread: 2 becomes 3, while the sender's number stays.
        foreach (var (of, with) in new[] { (one, two), (two, one) })
        {
            work.Database.Execute(
                """
                INSERT INTO chat (player, partner, newest, unread) VALUES (?1, ?2, ?3, ?4)
                ON CONFLICT DO UPDATE SET newest = excluded.newest, unread = unread + excluded.unread
                """,
                of,
                with,
                message.At,
                of == sender ? 0 : 1
            );
        }
        return message;
    }

    // The call must be the reader's, as block, profile and view are taken from there. A reader who
    // is offline or has blocked the partner gets no push, but the message stays stored.
    private void Tell(Call reader, string partner, Message message)
    {
        if (!sockets.IsOnline(reader.Player) || Blocks.Has(reader, reader.Player, partner))
            return;
        // Store must have run before, because the number is taken to include this message: 3 is
        // sent as 2.
        var profile = profiles.SeenBy(reader, partner).Single();
        // The game adds the new message to the number itself.
        profile["newMessageCount"] = (long)profile["newMessageCount"]! - 1;
        reader.Push(
            "ChatMessageReceived",
            new()
            {
                ["senderId"] = partner,
                ["message"] = message.SeenBy(reader.Player, 0),
                ["player"] = profile,
            }
        );
    }

    // Gives both players the same key for their chat: "b7" and "a3" become ("a3", "b7") either way
    // round. The order must agree with min() and max() in the SQL, or messages would not be found.
    private static (string One, string Two) Pair(string player, string partner) =>
        string.CompareOrdinal(player, partner) < 0 ? (player, partner) : (partner, player);

    // The aggregate returns a row even when there is no chat, so the result is then 0 and nothing
    // counts as read.
    private static long ReadUntil(Database database, string player, string partner) =>
        database.Number("SELECT coalesce(max(read), 0) FROM chat WHERE player = ?1 AND partner = ?2", player, partner);
}
