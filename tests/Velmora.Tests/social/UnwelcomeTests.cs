namespace Velmora.Tests;

/// <summary>What another player leaves in Mei's way.</summary>
public sealed class UnwelcomeTests : TwoPlayerTests
{
    public UnwelcomeTests()
    {
        Until(() => Main.Get<MiniGameManager>().initComplete && Main.Get<PingPongManager>().initComplete);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
    }

    [Fact]
    public void Whoever_is_blocked_says_nothing_about_games_any_more()
    {
        void BenSays(string words) => BenCalls("MinigameRequest", "PostComment", ("gameId", "reflex"), ("message", words));
        Truth("MinigameRequest", "PostComment", ("gameId", "reflex"), ("message", "I like it"));
        BenSays("You are awful");
        var popup = Screens.OpenPopup<GameCommentsToastPopup>();
        popup.Setup("reflex", null);
        Host.StepFor(1);
        IEnumerable<string> Said() => popup.Node.Below<CommentsList>(true)!.Data!.Select(comment => comment.content.message);
        Assert.Equal(["You are awful", "I like it"], Said());

        Assert.True(Get(Main.Get<ISocial>().BlockPlayer(BenId, false, "")));
        Host.StepFor(1);
        Assert.Equal(["I like it"], Said());
        BenSays("And so is your game");
        popup.Setup("reflex", null);
        Host.StepFor(1);
        Assert.Equal(["I like it"], Said());
    }

    /// <summary>Friends of hers write so much at once that the server tells of no more.</summary>
    [Fact]
    public void A_sisters_message_is_there_beside_a_flood()
    {
        const string Home = "203.0.113.9";
        void Write(string text) => BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", text));
        bool HasRead(string text)
        {
            var chat = Screens.SetRootPanelGeneric<ChatPanel>(animate: false);
            chat.SetChatTarget(BenId);
            Host.StepFor(3);
            return chat.Node.Texts().Any(shown => shown.Contains(text));
        }
        Main.Get<ChatManager>().Init(null);
        PassOnBen("sister", Home);
        Truth("UpdateFavoritePlayers", "add", ("playerIds", new List<string> { BenId }));
        Write("Good morning");
        AwaitPushes();
        Assert.True(HasRead("Good morning"));
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);

        for (var friend = 0; friend < 4; friend++)
        {
            PassOnBen($"friend {friend}", Home);
            Truth("UpdateFavoritePlayers", "add", ("playerIds", new List<string> { BenId }));
            for (var i = 0; i < 29; i++)
                Write("ha");
        }
        PassOnBen("sister", Home);
        Write("Come to the gate at five");
        AwaitPushes();
        // The list is some minutes old at most.
        Host.StepFor(300);
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Host.StepFor(3);
        Assert.True(HasRead("gate at five"));
    }

    /// <summary>Ben is where Mei is, and four guests come from one place elsewhere.</summary>
    /// <returns>The ids of all, Ben's first.</returns>
    private List<string> Each(Action does)
    {
        does();
        List<string> ids = [BenId];
        for (var i = 0; i < 4; i++)
        {
            PassOnBen($"guest {i}", "203.0.113.9");
            does();
            ids.Add(BenId);
        }
        AwaitPushes();
        Host.StepFor(1);
        return ids;
    }

    /// <summary>She blocks three of the guests, one right after the other. The server takes the fourth along.</summary>
    private void BlockThree(List<string> ids)
    {
        ReplyTakes = () => 0.5;
        var blocks = ids[1..4].Select(id => Main.Get<ISocial>().BlockPlayer(id, false, "")).ToList();
        Until(() => blocks.TrueForAll(block => block.IsCompleted));
        Assert.All(blocks, block => Assert.True(block.Result));
        Host.StepFor(7);
    }

    private void Forgive(List<string> ids)
    {
        foreach (var id in ids[1..4])
            Assert.True(Get(Main.Get<ISocial>().UnblockPlayer(id)));
        Host.StepFor(15);
    }

    [Fact]
    public void Whom_her_blocks_keep_away_invites_her_no_more_and_her_round_goes_on()
    {
        var duels = Main.Get<PingPongManager>();
        var all = Each(() =>
        {
            var duel = Ben("CreateRelationship", ("opponentId", MeiId)).GetRLDataList("relationships")![0].GetString("relationshipId");
            var game = Ben("PickGame", ("relationshipId", duel), ("minigame", "reflex")).GetRLDataList("pingPongGames")![0];
            Ben("SubmitScore", ("pingPongGameId", game.GetString("pingPongGameId")), ("score", 5));
        });
        var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false).Node.AllBelow<PingPongRelationshipList>().Single();
        IEnumerable<string> Shown() => home.Data!.Select(duel => duel.Opponent!.velmoraID).Order();
        int Lists() => Server.All<LogEventRequest_PingPongRequest>().Count(request => request.Action == "ListRelationships");
        Assert.Equal(all.Order(), Shown());
        var played = duels.GetRelationshipByOpponent(all[0])!;
        Assert.True(Get(duels.AcceptRelationship(played.RelationshipId)));
        duels.ActiveGameID = played.ActivePingPongGame!.GameId;

        var before = Lists();
        BlockThree(all);
        Assert.Equal(all[..1], Shown());
        Assert.InRange(Lists() - before, 1, 2);
        Assert.Equal(PingPongRelationship.State.PlayerTurn, played.CurrentState);

        Forgive(all);
        Assert.Equal(all.Order(), Shown());
    }

    [Fact]
    public void Whom_her_blocks_keep_away_is_gone_from_her_chats_and_her_letter_stays()
    {
        Main.Get<ChatManager>().Init(null);
        var all = Each(() => BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", "::smile")));
        List<string> Shown()
        {
            var page = Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
            Host.StepFor(1);
            return [.. page.Node.Below<ChatPlayerList>(true)!.Data!.Select(chat => chat.recipientId).Order()];
        }
        Assert.Equal(all.Order(), Shown());
        var chat = Screens.SetRootPanelGeneric<ChatPanel>(animate: false);
        chat.SetChatTarget(all[0]);
        Host.StepFor(1);
        chat.Node.Below<InputField>()!.Text = "Dear Ben";

        int Lists() => Server.All<LogEventRequest_ChatRequest>().Count(request => request.Action == "List");
        var before = Lists();
        BlockThree(all);
        Assert.InRange(Lists() - before, 1, 2);
        Assert.Equal((all[0], "Dear Ben"), (chat.RecipientId, chat.Node.Below<InputField>()!.Text));
        Assert.Equal(0, Player.newMessageCount);
        Assert.Equal(all[..1], Shown());

        Forgive(all);
        Assert.Equal(all.Order(), Shown());
    }

    [Fact]
    public void Nobody_picks_a_game_for_somebody_who_has_left()
    {
        var ben = Main.Get<PlayerManager>().Get(BenId)!;
        Get(ben.RefreshPlayer(true));
        ReplaceBen();
        Screens.ShowProfile(ben);
        Until(() => ben.hasLeft);
        var profile = (FullPlayerProfilePanel)Screens.CurrentPanel!;
        Host.StepFor(1);
        Host.Tap(profile.Node, "Play");
        Assert.True(Host.StepUntil(() => Alert == "This player has left the fair."));
        Assert.Same(profile, Screens.CurrentPanel);
    }

    /// <summary>Its maker has left the fair, or whoever wrote the message made it up.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_shared_game_that_does_not_exist_leads_back_and_says_so(bool existed)
    {
        var game = "nothing";
        if (existed)
        {
            game = BenCalls("GameLabRequest", "Create", ("templateId", "brickbreaker")).GetRLDataList("miniGameList")![0].GetString("key")!;
            ReplaceBen();
        }
        // The page has shown another one before.
        Screens.PushGeneric<GameDetailsPanel>(animate: false).Setup("reflex", MiniGameContext.Discover);
        Host.StepFor(1);
        Screens.Pop(animate: false);
        BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", $"^^game:{game}:Look"));
        var chat = Screens.PushGeneric<ChatPanel>(animate: false);
        chat.SetChatTarget(BenId);
        Host.StepFor(2);

        Host.Tap(chat.Node, "Play");
        Until(() => Screens.CurrentPanel is GameDetailsPanel);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel == chat && Alert == "This game is gone."));
    }
}
