using System.Globalization;

namespace Velmora.Tests;

/// <summary>Messages of two players that cross: whatever arrives first, both read the same conversation.</summary>
public sealed class CrossingChatTests : TwoPlayerTests
{
    private readonly ChatManager _chat;
    private int _said;

    public CrossingChatTests()
    {
        _chat = Main.Get<ChatManager>();
        Until(() => Main.Get<PingPongManager>().initComplete);
    }

    private int Unread => Main.Get<ILocalUser>().newMessageCount;

    private int UnreadAtServer() => Truth("AccountDetailsRequest", null).GetObject("profile")!.GetInt("newMessageCount")!.Value;

    private static List<string> Shown(ChatPanel panel) =>
        panel.Node.Below<ChatBubbleList>(true)!.Data?.Select(message => message.text).Reverse().ToList() ?? [];

    /// <summary>As Ben reads it, the oldest first.</summary>
    private List<string> ReadByBen() =>
        [
            .. BenCalls("ChatRequest", "Messages", ("recipientId", MeiId))
                .GetRLDataList("messages")!
                .Select(message => message.GetString("chd") ?? message.GetString("chr")!)
                .Reverse(),
        ];

    private void BenSays() => BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", $"ben {++_said}"));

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

    /// <summary>Set VELMORA_CROSSINGS to run it longer: 40 suit every build, thousands an evening.</summary>
    [Fact]
    public void Whatever_crosses_both_read_the_same_conversation()
    {
        var rounds = int.Parse(Environment.GetEnvironmentVariable("VELMORA_CROSSINGS") ?? "40", CultureInfo.InvariantCulture);
        var seed = int.Parse(Environment.GetEnvironmentVariable("VELMORA_SEED") ?? $"{Random.Shared.Next()}", CultureInfo.InvariantCulture);
        var random = new Random(seed);
        _chat.Init(null);
        for (var round = 0; round < rounds; round++)
        {
            var told = new List<int>();
            ReplyTakes = () => random.Next(3) * 0.4;
            PushesWait = random.Next(2) == 0;
            for (var i = 0; i < 6; i++)
            {
                ServerAhead += TimeSpan.FromSeconds(random.Next(10) == 0 ? -20 : 5);
                var move = random.Next(20);
                told.Add(move);
                if (move == 0)
                    BreakLine();
                else if (move == 1)
                    Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
                else if (move < 4)
                    OpenPanel();
                else if (move < 11)
                    _chat.SendChatMessage(BenId, $"mei {++_said}", "typed", "na");
                else
                    BenSays();
                Host.StepFor(random.Next(3) * 0.2);
                if (random.Next(3) == 0)
                    AwaitPushes();
                if (random.Next(4) == 0)
                    PushesWait = !PushesWait;
            }
            PushesWait = false;
            ReplyTakes = () => 0;
            AwaitPushes();
            Host.StepFor(2);
            Until(() => !_chat.isLoadingChats);
            var (unread, expected) = (Unread, UnreadAtServer());
            var said = $"in round {round} of seed {seed}: {string.Join(' ', told)}";
            Assert.True(unread == expected, $"{unread} unread instead of {expected} {said}");
            var panel = OpenPanel();
            Host.StepFor(1);
            var (seen, read) = (Shown(panel), ReadByBen());
            Assert.True(
                seen.TakeLast(read.Count).SequenceEqual(read) && seen.Distinct().Count() == seen.Count,
                $"{string.Join(", ", seen.TakeLast(12))}\ninstead of\n{string.Join(", ", read.TakeLast(12))}\n{said}"
            );
            Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        }
    }
}
