/*
 * Checks that a conversation stays the same for both players when replies, pushes and broken
 * connections overlap. Mei uses the client under test, while Ben talks to the server directly
 * through BenCalls. Truth asks the server about Mei's account without going through the client's
 * state, which gives the value to compare with. The tests create awkward timing with ReplyTakes,
 * PushesWait and BreakLine, then compare the panel or the unread count with the server's version.
 */
namespace Velmora.Tests;

/// <summary>Two players whose messages cross must see the same conversation, whatever arrives first.</summary>
public sealed class CrossingChatTests : TwoPlayerTests
{
    private readonly ChatManager _chat;
    /// <summary>
    /// Shared by both speakers, so each text is unique and its number shows the order of writing.
    /// </summary>
    private int _said;

    public CrossingChatTests()
    {
        _chat = Main.Get<ChatManager>();
        // The players follow each other.
        BenCalls("UpdateFavoritePlayers", "add", ("playerIds", new[] { MeiId }));
        Truth("UpdateFavoritePlayers", "add", ("playerIds", new[] { BenId }));
        Until(() => Main.Get<PingPongManager>().initComplete);
    }

    private int Unread => Main.Get<ILocalUser>().newMessageCount;

    private int UnreadAtServer() => Truth("AccountDetailsRequest", null).GetObject("profile")!.GetInt("newMessageCount")!.Value;

    private static List<string> Shown(ChatPanel panel) =>
        panel.Node.FindChild<ChatBubbleList>(true)!.Data?.Select(message => message.text).Reverse().ToList() ?? [];

    /// <summary>The conversation as Ben sees it, oldest first.</summary>
    private List<string> ReadByBen() =>
        [
            .. BenCalls("ChatRequest", "Messages", ("recipientId", MeiId))
                .GetRLDataList("messages")!
                .Select(message => message.GetString("chd") ?? message.GetString("chr")!)
                .Reverse(),
        ];

    private void BenSays() => BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", $"ben {++_said}"));

    /// <summary>
    /// Unlike BenSays, this only hands the message to the client, which may deliver it later. The
    /// numbers therefore give the order of writing, not of arrival.
    /// </summary>
    private void MeiSays() => _chat.SendChatMessage(BenId, $"mei {++_said}", "typed", "na");

    private ChatPanel OpenPanel()
    {
        var panel = Screens.SetRootPanelGeneric<ChatPanel>(animate: false);
        panel.SetChatTarget(BenId);
        return panel;
    }

    [Fact]
    public void Messages_that_arrive_during_loading_are_counted_as_unread()
    {
        BenSays();
        AwaitPushes();
        Host.StepFor(0.5);
        // From here a reply takes one second, so half a second after Init the list is still on its
        // way.
        ReplyTakes = () => 1;
        _chat.Init(null);
        Host.StepFor(0.5);
        // This message arrives while the list is loading.
        BenSays();
        AwaitPushes();
        Host.StepFor(3);
        Until(() => !_chat.isLoadingChats);
        // One message came before loading and one during it. The late reply must neither erase the
        // second nor count it twice.
        Assert.Equal((2, 2), (Unread, Main.Get<PlayerManager>().Get(BenId)!.newMessageCount));
    }

    [Fact]
    public void A_late_push_does_not_mark_read_messages_as_unread()
    {
        _chat.Init(null);
        OpenPanel();
        Host.StepFor(1);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        BenSays();
        AwaitPushes();
        // Holds back the push for the next message. The server has it when the panel loads, but
        // its push reaches the client only after the panel has been closed.
        PushesWait = true;
        BenSays();
        AwaitPushes();
        OpenPanel();
        Host.StepFor(1);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        PushesWait = false;
        Host.StepFor(1);
        Assert.Equal((1, 1), (Unread, UnreadAtServer()));
    }

    /// <param name="first">The conversation was never opened before.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Messages_lost_with_the_connection_are_loaded_despite_an_older_reply(bool first)
    {
        _chat.Init(null);
        BenSays();
        AwaitPushes();
        if (!first)
            OpenPanel();
        Host.StepFor(1);
        // The slow reply is requested before Ben's next message exists but arrives after it. Taken
        // as current, it would hide that message.
        ReplyTakes = () => 2;
        BreakLine();
        if (first)
            OpenPanel();
        Host.Step(3);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        PushesWait = true;
        BenSays();
        // The push was held back and is now lost with the connection, so only another load can
        // bring the message.
        BreakLine();
        Host.StepFor(5);

        ReplyTakes = () => 0;
        var panel = OpenPanel();
        Host.StepFor(1);
        Assert.Equal(ReadByBen(), Shown(panel));
    }

    [Fact]
    public void Messages_written_offline_all_arrive()
    {
        BenSays();
        for (var i = 0; i < 40; i++)
            MeiSays();
        // More messages than the rate limit allows at once.
        Host.StepFor(1);
        // Moves the server's clock on so that the rate limit allows the remaining messages without
        // a long simulated wait.
        ServerAhead += TimeSpan.FromSeconds(11);
        Host.StepFor(10);
        // Ben's message took number 1, so Mei's run from 2 to 41. They must arrive complete and in
        // order, and the limit must not show an alert.
        Assert.Equal(Enumerable.Range(2, 40).Select(i => $"mei {i}"), ReadByBen().Skip(1));
        Assert.Equal("", Alert);
    }

    [Fact]
    public void Both_players_read_the_same_conversation_after_crossing_messages()
    {
        _chat.Init(null);
        // Until the first answer, strangers can send only a few messages.
        BenSays();
        MeiSays();
        Until(() => ReadByBen().Count == 2);
        Cross(
            40,
            (number, _) =>
            {
                // The number picks the action: 1 leaves the chat, 2 and 3 open it, 4 to 10 let Mei
                // write and from 11 on Ben writes. The returned text is the latest message number.
                if (number == 1)
                    Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
                else if (number is 2 or 3)
                    OpenPanel();
                else if (number is > 3 and < 11)
                    MeiSays();
                else if (number >= 11)
                    BenSays();
                return $"{_said}";
            },
            told =>
            {
                var (unread, expected) = (Unread, UnreadAtServer());
                // The list reloads after a pause.
                for (var second = 0; second < 15 && unread != expected; second++)
                {
                    Host.StepFor(1);
                    unread = Unread;
                }
                Assert.True(unread == expected, $"{told}\n{unread} unread instead of {expected}");
                var panel = OpenPanel();
                Host.StepFor(1);
                var (seen, read) = (Shown(panel), ReadByBen());
                // The panel may hold older messages than the page Ben reads, so only its end is
                // compared. As texts are unique, a repeated one means a message shown twice.
                Assert.True(
                    seen.TakeLast(read.Count).SequenceEqual(read) && seen.Distinct().Count() == seen.Count,
                    $"{told}\n{string.Join(", ", seen.TakeLast(12))}\ninstead of\n{string.Join(", ", read.TakeLast(12))}"
                );
                Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
                // Without this, thousands of rounds would reach the daily message limit.
                ServerAhead += TimeSpan.FromMinutes(1);
            }
        );
    }
}
