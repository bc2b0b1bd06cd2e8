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
