/*
 * Exercises chat from raw message text up to the chat panels, against a scripted server and
 * simulated time. Each test registers replies with Server.On before it opens a panel or calls
 * ChatManager, because those actions send the requests. Push plays the part of an incoming
 * message, while Said builds the message body that both pushes and replies carry. Nothing is
 * delivered until Host steps time forward, after which the tests read the bubbles, the unread
 * counts or the list of recorded requests. The counter _now supplies timestamps for pushes and
 * most replies, so the order in which it is raised decides the order of the conversation.
 */
using System.Globalization;
using Type = Velmora.ChatMessage.ChatMessageType;

namespace Velmora.Tests;

public class ChatTests : StageTests
{
    private readonly ChatManager _chat;
    private readonly List<string> _heard = [];
    /// <summary>
    /// Millisecond timestamp of the latest message. Raising it before use gives a message a later
    /// time than those before it; reading it unchanged gives a reply the time of the latest push.
    /// </summary>
    private long _now = 1_790_000_000_000;

    /// <summary>
    /// The profile reply is registered before Init, so a request for Amara's name has an answer
    /// from the start.
    /// </summary>
    public ChatTests()
    {
        _chat = Main.Get<ChatManager>();
        Player.iq.Returns(10);
        Server.On<LogEventRequest_PlayerProfiles>(Reply.With(new { profiles = new[] { new { id = "amara", displayName = "Amara" } } }));
        _chat.Init(null);
    }

    /// <summary>
    /// A message carries its text in one of two fields: chd when the other player wrote it, chr
    /// when the local player did. The unused one is null, and tests that read a text back must pick
    /// the right one.
    /// </summary>
    private object Said(string text, long ts, bool mine = false, string? id = null) =>
        new
        {
            chd = mine ? null : text,
            chr = mine ? text : null,
            vu = 0,
            ts,
            id,
        };

    /// <summary>
    /// Raises _now on each call, so two pushes never share a timestamp. The pushed player reports
    /// newMessageCount 0 although the unread test expects 1 after such a push, so the count has to
    /// come from the client's own counting.
    /// </summary>
    private void Push(string text, string sender = "amara") =>
        Server.Push<ScriptMessage_ChatMessageReceived>(
            new
            {
                senderId = sender,
                message = Said(text, ++_now),
                player = new
                {
                    id = sender,
                    displayName = sender,
                    newMessageCount = 0,
                },
            }
        );

    /// <summary>
    /// Only starts loading the conversation. The caller must step Host before it can expect
    /// messages from the server.
    /// </summary>
    private ChatPanel OpenPanel()
    {
        var panel = Screens.SetRootPanelGeneric<ChatPanel>(animate: false);
        panel.SetChatTarget("amara");
        return panel;
    }

    /// <summary>
    /// The list holds its data newest first, so it is reversed here to let tests state
    /// conversations in reading order. A list without data yet counts as empty.
    /// </summary>
    private static List<string> Shown(ChatPanel panel) =>
        panel.Node.FindChild<ChatBubbleList>(true)!.Data?.Select(message => message.text).Reverse().ToList() ?? [];

    /// <summary>
    /// The third column is the content left after the prefix. In "^^game: reflex : quick: and dirty
    /// " only the first colon after the prefix separates key from description: the key becomes
    /// "reflex", the description keeps its own colon as "quick: and dirty", and both are trimmed.
    /// Without a second part the description is empty. The row " ::7" shows that a prefix counts
    /// only at the very start, so a leading space makes it plain text.
    /// </summary>
    [Theory]
    [InlineData("hello", Type.Text, "")]
    [InlineData("::emoticon_smiley", Type.Emoji, "7")]
    [InlineData("::44", Type.Emoji, "44")]
    [InlineData("__::rose", Type.Gift, "::rose")]
    [InlineData("^^game: reflex : quick: and dirty ", Type.GameShare, "reflex|quick: and dirty")]
    [InlineData("^^game:reflex", Type.GameShare, "reflex|")]
    [InlineData("^^week: a:1:b:2", Type.WeekResults, "a:1:b:2")]
    [InlineData(" ::7", Type.Text, "")]
    public void The_prefix_of_a_text_sets_the_message_type(string text, Type type, string content)
    {
        var message = new ChatMessage { text = text };
        Assert.Equal(type, message.type);
        // Plain text falls into the last arm as well, which checks that it yields no week results.
        Assert.Equal(
            content,
            type switch
            {
                Type.Emoji => message.emojiName,
                Type.Gift => message.giftName,
                Type.GameShare => $"{message.gameDetailsKey}|{message.gameDetailsDescription}",
                _ => message.pingpongWeekResults,
            }
        );
    }

    /// <summary>
    /// Removing one prefix is not enough, since the rest may start with another.
    /// "^^week:__^^pvp:::^^game:x" loses "^^week:", "__", "^^pvp:", "::" and "^^game:" in turn
    /// until "x" remains. "^^date:" is not among the removed prefixes and stays, and blank input
    /// becomes an empty string.
    /// </summary>
    [Theory]
    [InlineData("  __::hi ", "hi")]
    [InlineData("::__rose", "rose")]
    [InlineData("^^week:__^^pvp:::^^game:x", "x")]
    [InlineData("^^date:today", "^^date:today")]
    [InlineData("   ", "")]
    public void Typed_text_cannot_imitate_a_system_message(string typed, string sent) => Assert.Equal(sent, ChatPanel.Clean(typed));

    [Fact]
    public void A_lost_connection_neither_loses_nor_repeats_messages()
    {
        // Stands for the server's memory. The handler captures it together with broken, so
        // changing either affects replies to later requests.
        var stored = new List<(string Id, string Text, long Ts)>();
        var broken = true;
        Server.On<LogEventRequest_ChatRequest>(request =>
        {
            // Replies list the newest message first, hence the reversal of the stored order. The
            // ids are included so that the client can match stored messages with its own unsent
            // copies.
            if (request.Action == "Messages")
                return Reply.With(new { messages = stored.AsEnumerable().Reverse().Select(m => Said(m.Text, m.Ts, mine: true, m.Id)) });
            if (request.Action != "Send")
                return Reply.With(new { });
            // The first attempt arrives, but its reply is lost.
            if (!stored.Exists(m => m.Id == request.MessageId))
                stored.Add((request.MessageId!, request.Text!, ++_now));
            var (id, text, ts) = stored.Find(m => m.Id == request.MessageId);
            return broken ? Reply.Lost : Reply.With(new { message = Said(text, ts, mine: true, id) });
        });
        var panel = OpenPanel();
        // Waits for the opening requests before anything is sent, so the history is requested
        // while the server still has no messages.
        Host.StepUntil(() => Server.All<LogEventRequest_ChatRequest>().Count > 0, 2);
        Host.StepFor(0.1);

        foreach (var text in new[] { "one", "two" })
            _chat.SendChatMessage("amara", text, "typed", "na");
        // By now a message may be stored at the server and still be unsent in the client's eyes.
        // This is the state in which reopening could show it twice.
        Host.StepFor(0.5);
        // Reopening the conversation shows the unsent message once.
        Main.Get<DisplayManager>().SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        panel = OpenPanel();
        Host.StepFor(0.5);
        Assert.Equal(["one", "two"], Shown(panel));
        broken = false;
        // Leaves time for the client's own retries; the test does not send anything again.
        Host.StepFor(10);

        Assert.Equal(["one", "two"], stored.Select(message => message.Text));
        Assert.Equal(["one", "two"], Shown(panel));
        // Texts alone would also match if a bubble were still marked as unsent, so the state of
        // each one is checked too.
        Assert.All(panel.Node.FindChild<ChatBubbleList>(true)!.Data!, message => Assert.Equal(ChatMessage.Way.Stored, message.way));
    }

    [Fact]
    public void The_date_shows_the_year_only_for_other_years()
    {
        // Noon keeps a distance from midnight, so that converting to a timestamp and back cannot
        // move a message to a neighbouring date.
        var today = App.Clock.LocalNow.Date.AddHours(12);
        // The last two days lie on either side of the limit, which is a full year back and not the
        // turn of the calendar year. If today is 10 June 2025, 11 June 2024 appears as "Jun 11"
        // but 10 June 2024 as "Jun 10, 2024".
        DateTime[] days = [today, today.AddDays(-1), today.AddYears(-1).AddDays(1), today.AddYears(-1)];
        Server.On<LogEventRequest_ChatRequest>(
            Reply.With(new { messages = days.Select(day => Said("hello", new DateTimeOffset(day).ToUnixTimeMilliseconds())) })
        );
        var panel = OpenPanel();
        Host.StepFor(0.5);
        var words = panel.Node.Texts().ToList();
        Assert.Contains("Today", words);
        Assert.Contains("Yesterday", words);
        Assert.Contains(days[2].ToString("MMM d", CultureInfo.InvariantCulture), words);
        Assert.Contains(days[3].ToString("MMM d, yyyy", CultureInfo.InvariantCulture), words);
    }

    [Fact]
    public void A_message_waits_while_another_player_is_signed_in()
    {
        Server.On<LogEventRequest_ChatRequest>(Reply.With(new { message = Said("mine", ++_now, mine: true) }));
        // Counts only the "Send" action, as other chat requests may go out while the message
        // waits.
        bool IsSent() => Server.All<LogEventRequest_ChatRequest>().Exists(request => request.Action == "Send");
        // The server session now belongs to Ben while the client still acts for its own player.
        // Sending at this point would deliver the message in Ben's name, so it has to stay queued
        // for the whole five seconds.
        Server.userId = "ben";
        _chat.SendChatMessage("amara", "mine", "typed", "na");
        Host.StepFor(5);
        Assert.False(IsSent());
        Server.userId = StandIns.PlayerId;
        // The queued message must leave by itself within nine seconds of the right player's
        // return.
        Host.StepFor(9);
        Assert.True(IsSent());
    }

    [Fact]
    public void After_a_reconnect_received_and_unsent_messages_are_both_shown()
    {
        var theirs = new List<object> { Said("hello", ++_now) };
        // The handler reads theirs at each request, so a message added later appears in the next
        // reply. Everything except "Messages" is lost, which keeps "mine" unsent until the end.
        Server.On<LogEventRequest_ChatRequest>(request =>
            request.Action == "Messages" ? Reply.With(new { messages = theirs.AsEnumerable().Reverse() }) : Reply.Lost
        );
        var panel = OpenPanel();
        Host.StepFor(0.5);
        _chat.SendChatMessage("amara", "mine", "typed", "na");
        Host.StepFor(0.5);

        // No push announces this message, so the client can learn of it only by loading the
        // conversation again after the reconnect.
        theirs.Add(Said("are you there", ++_now));
        Server.ComeBack();
        Host.StepFor(0.5);
        // The unsent message comes last although it was written before "are you there": it has no
        // place in the server's order yet.
        Assert.Equal(["hello", "are you there", "mine"], Shown(panel));
    }

    [Fact]
    public void Opening_a_conversation_resets_its_unread_count()
    {
        // One reply serves both the list of conversations and the messages. It is built anew for
        // each request, so its timestamps follow the pushes made up to then.
        Server.On<LogEventRequest_ChatRequest>(request =>
            Reply.With(
                new
                {
                    chats = new[] { new { recipientId = "amara", lastMessage = Said("one", _now) } },
                    messages = new[] { Said("two", _now), Said("one", _now - 1) },
                }
            )
        );
        var amara = Main.Get<PlayerManager>().Get("amara")!;
        Signals.Subscribe<ChatReceivedSignal>(signal => _heard.Add(signal.ccm.chd!));
        // A notice with this prefix must neither raise the unread count nor send a
        // ChatReceivedSignal. The expected count of 1 comes from "one" alone.
        Push("^^pvp:notice");
        Push("one");
        Host.StepFor(0.1);
        Assert.Equal((1, 1), (amara.newMessageCount, Player.newMessageCount));
        Assert.Equal(["one"], _heard);
        // The chat button shows the unread count on every screen.
        var badge = Main.Get<BottomNavBar>().Node.FindChild<BadgedChatButton>(true)!.Node.Find("Badge")!;
        Assert.Equal((true, "1"), (badge.On, badge.FindChild<Label>(true)!.Text));

        var panel = OpenPanel();
        Host.StepFor(0.5);

        // Opening the conversation must clear both Amara's own count and the player's total.
        Assert.Equal((0, 0), (amara.newMessageCount, Player.newMessageCount));
        Push("three");
        Host.StepFor(0.5);
        Assert.Equal(["one", "two", "three"], Shown(panel));
        Assert.Equal(0, Player.newMessageCount);
        // One "Read" belongs to opening the conversation and the other to "three", which arrived
        // while it was open. Without the second, the server would still count that message as
        // unread.
        Assert.Equal(2, Server.All<LogEventRequest_ChatRequest>().Count(request => request.Action == "Read"));
    }

    /// <summary>Laying out all of them at once would freeze the game for seconds.</summary>
    [Fact]
    public void After_thousands_of_unseen_messages_only_the_newest_page_is_shown()
    {
        Server.On<LogEventRequest_ChatRequest>(request =>
            request.Action == "Messages" ? Reply.With(new { messages = new[] { Said("newest", _now) } }) : Reply.With(new { })
        );
        OpenPanel();
        Host.StepFor(0.5);
        Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        // The pushes arrive while another panel is open and without a step in between, so they all
        // wait to be handled at once.
        for (var i = 0; i < 1000; i++)
            Push("message " + i);
        Host.StepFor(20);
        var panel = OpenPanel();
        Host.StepFor(0.5);
        // None of the thousand pushed texts may appear, only the page from the server. A push
        // after that is added normally, which shows that the list still follows new messages.
        Assert.Equal(["newest"], Shown(panel));
        Push("after it");
        Host.StepFor(0.5);
        Assert.Equal(["newest", "after it"], Shown(panel));
    }

    [Fact]
    public void A_pressed_conversation_opens_even_if_the_order_changes()
    {
        Server.On<LogEventRequest_ChatRequest>(
            Reply.With(
                new
                {
                    chats = new[] { "zoe", "amara", "ben" }.Select((id, i) => new { recipientId = id, lastMessage = Said("hi", _now - i) }),
                }
            )
        );
        var friends = Screens.SetRootPanelGeneric<SocialPanel>(animate: false).Node;
        Host.StepFor(0.5);
        // The timestamps fall from zoe to amara to ben, so the third row is Ben's.
        var row = friends.FindChild<ChatPlayerList>(true)!.ListItems![2].Node;
        var finger = PointerSystem.ToScreen(row.ToWorld(row.Box.Area.Center));
        Host.Pointers.PressAt(0, finger);
        Host.Step();
        // Amara's message arrives between press and release and calls for a new order. The release
        // must still count as a tap on the row that was pressed.
        Push("me first");
        Host.Step(3);
        Host.Pointers.ReleaseAt(0, finger);
        Host.StepFor(0.5);
        Assert.Equal("ben", Assert.IsType<ChatPanel>(Screens.CurrentPanel).RecipientId);
    }

    [Fact]
    public void Rows_keep_their_order_for_some_seconds_while_many_players_write()
    {
        Server.On<LogEventRequest_ChatRequest>(
            Reply.With(
                new
                {
                    chats = new[] { "zoe", "amara", "ben", "kofi" }.Select(
                        (id, i) => new { recipientId = id, lastMessage = Said("hi", _now - i) }
                    ),
                }
            )
        );
        var friends = Screens.SetRootPanelGeneric<SocialPanel>(animate: false).Node;
        Host.StepFor(0.5);
        Push("me first");
        Host.StepFor(0.1);
        var list = friends.FindChild<ChatPlayerList>(true)!;
        var row = list.ListItems![2].Node;
        // The position is taken before Kofi writes. Sorting at once would put Kofi on top and push
        // Zoe into the third row, so the same spot would open the wrong conversation. One second
        // later it must still open Ben's.
        var finger = PointerSystem.ToScreen(row.ToWorld(row.Box.Area.Center));
        Push("no, me", "kofi");
        Host.StepFor(1);
        Host.Pointers.PressAt(0, finger);
        Host.Step();
        Host.Pointers.ReleaseAt(0, finger);
        Host.StepFor(0.5);
        Assert.Equal("ben", Assert.IsType<ChatPanel>(Screens.CurrentPanel).RecipientId);
    }

    /// <summary>With hundreds of conversations each list is expensive for the game and the server.</summary>
    [Fact]
    public void Constant_messages_do_not_reload_the_list_each_time()
    {
        Server.On<LogEventRequest_ChatRequest>(
            Reply.With(new { chats = new[] { new { recipientId = "amara", lastMessage = Said("hi", _now) } } })
        );
        Server.Delay = 0.1;
        // 300 messages over 30 seconds. With 3 to 10 requests in that time, the list reloads every
        // few seconds at most, but does not wait until the messages stop.
        for (var i = 0; i < 300; i++)
        {
            Push("and");
            Host.StepFor(0.1);
        }
        var lists = Server.All<LogEventRequest_ChatRequest>().Count;
        Assert.InRange(lists, 3, 10);
        // One last request includes all messages.
        Host.StepFor(15);
        Assert.Equal(lists + 1, Server.All<LogEventRequest_ChatRequest>().Count);
    }

    [Fact]
    public void Scrolling_up_through_ten_thousand_messages_never_jumps()
    {
        const int all = 10_000,
            page = 100;
        Server.On<LogEventRequest_ChatRequest>(request =>
        {
            if (request.Action != "Messages")
                return Reply.With(new { });
            // Texts and timestamps are both the message number. A LastTimestamp of 0 asks for the
            // newest page; otherwise the page starts just below it, so 9901 returns 9900 down to
            // 9801. Below message 1 the page is empty.
            var last = request.LastTimestamp == 0 ? all : (int)request.LastTimestamp! - 1;
            return Reply.With(new { messages = Enumerable.Range(0, Math.Min(page, last)).Select(i => Said($"{last - i}", last - i)) });
        });
        var panel = OpenPanel();
        Host.StepFor(0.5);
        var list = panel.Node.FindChild<ChatBubbleList>(true)!;
        var scroll = list.ScrollRect!;
        Assert.Equal($"{all}", list.Data![0].text);
        // The full scroll range is the lower end, so the conversation opens at its newest message.
        Assert.Equal(scroll.Range.Y, scroll.Offset.Y, 1f);

        for (var pages = 1; pages < all / page; pages++)
        {
            // The oldest loaded message serves as a fixed mark. Its bubble is measured before and
            // after older ones are inserted above it, and may shift by at most 60 units.
            var top = list.Data[^1];
            scroll.Offset = new(0, 200);
            Host.StepFor(0.05);
            var before = list.GetListItemForData(top)?.Node.WorldPosition.Y;
            Assert.True(Host.StepUntil(() => list.Data.Count > pages * page, 5));
            Assert.Equal(before!.Value, list.GetListItemForData(top)!.Node.WorldPosition.Y, 60f);
            // The number of bubbles must not grow with the data, or the last pages would need
            // thousands of them.
            Assert.InRange(list.ListItems!.Count, 1, 30);
        }

        Assert.Equal(Enumerable.Range(1, all).Select(i => $"{i}"), Shown(panel));
    }

    /// <summary>While the window is minimised messages queue up. They then arrive in consecutive frames.</summary>
    [Fact]
    public void An_open_chat_stays_at_the_end_when_many_messages_arrive()
    {
        // These timestamps run from 1 to 30, far below _now, so the pushed messages sort after
        // them. Thirty messages give the list something to scroll.
        Server.On<LogEventRequest_ChatRequest>(
            Reply.With(new { messages = Enumerable.Range(0, 30).Select(i => Said($"{30 - i}", 30 - i)) })
        );
        var scroll = OpenPanel().Node.FindChild<ChatBubbleList>(true)!.ScrollRect!;
        Host.StepFor(0.5);
        for (var i = 0; i < 5; i++)
            Push("more");
        Host.StepFor(1);
        Assert.Equal(scroll.Range.Y, scroll.Offset.Y, 1f);
        // Scrolling up at this moment stops the automatic scrolling.
        Push("more");
        Host.Step(3);
        scroll.OnWheel(new() { Wheel = new(0, 10) });
        Host.Step(3);
        for (var i = 0; i < 5; i++)
            Push("more");
        Host.StepFor(1);
        // The view must stay at least 1000 units above the end. If automatic scrolling had resumed
        // with the last five messages, the offset would equal the range.
        Assert.InRange(scroll.Offset.Y, 0, scroll.Range.Y - 1000);
    }

    [Fact]
    public void A_failed_chat_list_is_requested_again()
    {
        Server.On<LogEventRequest_ChatRequest>(Reply.Lost);
        var failed = new List<bool>();
        Signals.Subscribe<ChatListLoadedSignal>(signal => failed.Add(signal.failed));
        _chat.LoadChatSummaries();
        Host.StepFor(0.1);
        Server.On<LogEventRequest_ChatRequest>(
            Reply.With(new { chats = new[] { new { recipientId = "amara", lastMessage = Said("hi", 5) } } })
        );
        for (var i = 0; i < 2; i++)
        {
            _chat.LoadChatSummaries();
            Host.StepFor(0.1);
        }

        // The first load fails and the second succeeds with a new request. The third reports
        // success as well but sends nothing, so there are three signals for two requests: a
        // failure is not remembered as a loaded list, a success is.
        Assert.Equal([true, false, false], failed);
        Assert.Equal(2, Server.All<LogEventRequest_ChatRequest>().Count);
    }
}
