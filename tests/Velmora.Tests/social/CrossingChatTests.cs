namespace Velmora.Tests;

/// <summary>Messages of two players that cross: whatever arrives first, both read the same conversation.</summary>
public sealed class CrossingChatTests : TwoPlayerTests
{
    private readonly ChatManager _chat;
    private int _said;

    public CrossingChatTests()
    {
        _chat = Main.Get<ChatManager>();
        // They know each other.
        BenCalls("UpdateFavoritePlayers", "add", ("playerIds", new[] { MeiId }));
        Truth("UpdateFavoritePlayers", "add", ("playerIds", new[] { BenId }));
        Until(() => Main.Get<PingPongManager>().initComplete);
    }

    private int Unread => Main.Get<ILocalUser>().newMessageCount;

    private int UnreadAtServer() => Truth("AccountDetailsRequest", null).GetObject("profile")!.GetInt("newMessageCount")!.Value;

    private static List<string> Shown(ChatPanel panel) =>
        panel.Node.FindChild<ChatBubbleList>(true)!.Data?.Select(message => message.text).Reverse().ToList() ?? [];

    /// <summary>As Ben reads it, the oldest first.</summary>
    private List<string> ReadByBen() =>
        [
            .. BenCalls("ChatRequest", "Messages", ("recipientId", MeiId))
                .GetRLDataList("messages")!
                .Select(message => message.GetString("chd") ?? message.GetString("chr")!)
                .Reverse(),
        ];

    private void BenSays() => BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", $"ben {++_said}"));

    private void MeiSays() => _chat.SendChatMessage(BenId, $"mei {++_said}", "typed", "na");

    private ChatPanel OpenPanel()
    {
        var panel = Screens.SetRootPanelGeneric<ChatPanel>(animate: false);
        panel.SetChatTarget(BenId);
        return panel;
    }

    [Fact]
    public void What_came_while_the_game_was_loading_has_a_badge()
    {
        BenSays();
        AwaitPushes();
        Host.StepFor(0.5);
        ReplyTakes = () => 1;
        _chat.Init(null);
        Host.StepFor(0.5);
        // While the list is on its way.
        BenSays();
        AwaitPushes();
        Host.StepFor(3);
        Until(() => !_chat.isLoadingChats);
        Assert.Equal((2, 2), (Unread, Main.Get<PlayerManager>().Get(BenId)!.newMessageCount));
    }

    [Fact]
    public void What_was_read_before_a_message_arrives_stays_read()
    {
        _chat.Init(null);
        OpenPanel();
        Host.StepFor(1);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        BenSays();
        AwaitPushes();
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

    /// <param name="first">Nothing of the conversation was here before.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_was_lost_with_the_line_is_read_although_an_older_answer_comes_late(bool first)
    {
        _chat.Init(null);
        BenSays();
        AwaitPushes();
        if (!first)
            OpenPanel();
        Host.StepFor(1);
        ReplyTakes = () => 2;
        BreakLine();
        if (first)
            OpenPanel();
        Host.Step(3);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        PushesWait = true;
        BenSays();
        BreakLine();
        Host.StepFor(5);

        ReplyTakes = () => 0;
        var panel = OpenPanel();
        Host.StepFor(1);
        Assert.Equal(ReadByBen(), Shown(panel));
    }

    [Fact]
    public void All_that_was_written_without_a_line_arrives()
    {
        BenSays();
        for (var i = 0; i < 40; i++)
            MeiSays();
        // More than the server takes at once.
        Host.StepFor(1);
        ServerAhead += TimeSpan.FromSeconds(11);
        Host.StepFor(10);
        Assert.Equal(Enumerable.Range(2, 40).Select(i => $"mei {i}"), ReadByBen().Skip(1));
        Assert.Equal("", Alert);
    }

    [Fact]
    public void Whatever_crosses_both_read_the_same_conversation()
    {
        _chat.Init(null);
        // Strangers may write only little before they are answered.
        BenSays();
        MeiSays();
        Until(() => ReadByBen().Count == 2);
        Cross(
            40,
            (number, _) =>
            {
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
                // The list comes again after a pause.
                for (var second = 0; second < 15 && unread != expected; second++)
                {
                    Host.StepFor(1);
                    unread = Unread;
                }
                Assert.True(unread == expected, $"{told}\n{unread} unread instead of {expected}");
                var panel = OpenPanel();
                Host.StepFor(1);
                var (seen, read) = (Shown(panel), ReadByBen());
                Assert.True(
                    seen.TakeLast(read.Count).SequenceEqual(read) && seen.Distinct().Count() == seen.Count,
                    $"{told}\n{string.Join(", ", seen.TakeLast(12))}\ninstead of\n{string.Join(", ", read.TakeLast(12))}"
                );
                Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
                // With thousands of rounds the players would reach the daily limit of messages.
                ServerAhead += TimeSpan.FromMinutes(1);
            }
        );
    }
}
