namespace Velmora.Tests;

/// <summary>
/// Tests that players see the server's message after a refusal, and a connection error if there is no reply. Covers all places
/// where the game calls the server.
/// </summary>
public sealed class RefusalTests : StageTests
{
    private const string Me = StandIns.PlayerId,
        Why = "You follow as many players as one can.",
        NoLine = "Connection error.\nPlease try again later.";

    private static readonly Dictionary<string, (string Lost, Action<RefusalTests> Ask)> Places = new()
    {
        ["follow"] = (NoLine, test => test.Main.Get<ISocial>().AddFavoritePlayerId("ann")),
        ["block"] = (
            NoLine,
            test =>
            {
                var popup = test.Screens.OpenPopup<ChatBlockerPopup>();
                popup.Player = test.Ann;
                test.Host.StepFor(0.5);
                popup.Node.FindChild<Toggle>()!.Click();
                test.Press("Done");
            }
        ),
        ["unblock"] = (NoLine, test => test.TakeBack("Blocked", "Unblock")),
        ["unmute"] = (NoLine, test => test.TakeBack("Muted", "Unmute")),
        ["find"] = (
            NoLine,
            test =>
            {
                var popup = test.Screens.OpenPopup<FindPlayerByIdPopup>();
                test.Host.StepFor(0.5);
                popup.Node.FindChild<InputField>()!.Text = "M3HQ7";
                test.Press("Find");
            }
        ),
        ["accept"] = (
            NoLine,
            test =>
            {
                test.Main.Get<MiniGameManager>().SetTutorialViewed("reflex");
                test.OpenInvitation();
                test.Press("Accept");
            }
        ),
        ["decline"] = (
            "Failed to decline invite. Please try again later.",
            test =>
            {
                test.OpenInvitation();
                test.Press("Decline");
                test.Press("I am sure");
            }
        ),
        ["country"] = (
            NoLine,
            test =>
            {
                var page = test.Screens.SetRootPanelGeneric<FullPlayerProfilePanel>(animate: false);
                page.Player = test.Player;
                test.Host.StepFor(0.5);
                test.Host.Tap(page.Node.FindChild<PlayerCountry>()!.Node);
                test.Press("I understand");
                test.Host.Tap(test.Screens.CurrentPopup!.Node.FindChildren<CountryFlagInfiniteWidget>()[1].Node);
                test.Press("Save");
            }
        ),
        ["terms"] = (
            "Hmm, connection error...\nPlease try again later.",
            test => test.Host.Tap(test.Screens.SetRootPanelGeneric<TermsAgreementPanel>(animate: false).Node, "Accept")
        ),
    };

    public static TheoryData<string> Names => [.. Places.Keys];

    private Reply? _answer;

    public RefusalTests() =>
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete && Main.Get<PingPongManager>().initComplete));

    protected override void Bind(Bindings bindings)
    {
        Player.Ready().iq = 9;
        Player.isLocalPlayer.Returns(true);
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Server.Answer = request =>
            request.GetString("eventKey") switch
            {
                // Calls that the screens need to open succeed.
                _ when _answer != null && request.GetString("action")?.StartsWith("List", StringComparison.Ordinal) != true => _answer,
                "PingPongRequest" => Reply.With(Duels),
                "BlockListRequest" => Reply.With(new { blockList = new[] { "ann" } }),
                _ => "{}",
            };
    }

    private static object Duels =>
        new
        {
            pingPongGames = new[]
            {
                new
                {
                    pingPongGameId = "game",
                    relationshipId = "ann." + Me,
                    minigame = "reflex",
                    playerSelected = "ann",
                    scores = new[] { new { playerId = "ann", score = 5 } },
                },
            },
            relationships = new[]
            {
                new
                {
                    relationshipId = "ann." + Me,
                    playerOneId = "ann",
                    playerTwoId = Me,
                    lastUpdateTime = App.Clock.UtcNow.ToUnixTimeMilliseconds(),
                    activePingPongGameId = "game",
                    nextGameSelector = Me,
                    acceptedPlayerIds = new[] { "ann" },
                    muted = true,
                },
            },
        };

    private Player Ann => Main.Get<PlayerManager>().Get("ann")!;

    private void Press(string word)
    {
        Host.StepFor(0.5);
        Host.Tap(Screens.CurrentPopup!.Node, word);
        Host.StepFor(0.5);
    }

    private void OpenInvitation()
    {
        Screens.OpenPopup<PvpStartGameToastPopup>().SetRelationship(Main.Get<PingPongManager>().GetRelationshipByOpponent("ann"));
        Host.StepFor(1);
    }

    private void TakeBack(string tab, string yes)
    {
        var page = Screens.SetRootPanelGeneric<ManageOpponentsPanel>(animate: false).Node;
        Host.StepFor(0.5);
        Host.Tap(page, tab);
        Host.StepFor(0.5);
        Host.Tap(page.FindChildren<InfiniteListItem<IPlayer>>().First(row => row.Node.OnInTree).Node);
        Host.StepFor(0.5);
        Press(yes);
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void The_player_sees_the_servers_reason(string place)
    {
        var (lost, ask) = Places[place];
        foreach (var (answer, words) in new[] { (Reply.Refused(Why), Why), (Reply.Lost, lost) })
        {
            _answer = answer;
            ask(this);
            Assert.True(Host.StepUntil(() => Alert == words, 5), $"\"{Alert}\" instead of \"{words}\"");
            Host.Step();
            // If there is no reply, the player also sees the cause.
            Assert.Equal(words == lost, string.Join(' ', Screens.CurrentPopup!.Node.Texts()).Contains(Refusals.WhoIsAway));
            Host.StepFor(6);
        }
    }
}
