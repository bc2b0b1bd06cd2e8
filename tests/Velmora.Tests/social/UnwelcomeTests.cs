/*
 * Lets a second player, Ben, write to, invite and share games with the local player, Mei, and
 * checks what her screens show. Ben and BenCalls send requests in his role. PassOnBen hands that
 * role to another player, after which BenId is a different id, so a test that needs the earlier
 * one must save it first. Pages fill while the host is stepped, which is why waits stand between
 * an action and its check.
 */
namespace Velmora.Tests;

/// <summary>Protection against other players' comments, messages, invitations and links.</summary>
public sealed class UnwelcomeTests : TwoPlayerTests
{
    public UnwelcomeTests()
    {
        // Both managers must have loaded before the home page opens; the tests start from that
        // page.
        Until(() => Main.Get<MiniGameManager>().initComplete && Main.Get<PingPongManager>().initComplete);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
    }

    [Fact]
    public void Comments_of_a_blocked_player_are_hidden()
    {
        void BenSays(string words) => BenCalls("MinigameRequest", "PostComment", ("gameId", "reflex"), ("message", words));
        Truth("MinigameRequest", "PostComment", ("gameId", "reflex"), ("message", "I like it"));
        BenSays("You are awful");
        var popup = Screens.OpenPopup<GameCommentsToastPopup>();
        popup.Setup("reflex", null);
        Host.StepFor(1);
        IEnumerable<string> Said() => popup.Node.FindChild<CommentsList>(true)!.Data!.Select(comment => comment.content.message);
        // The newest comment comes first, so Ben's later one leads the list.
        Assert.Equal(["You are awful", "I like it"], Said());

        Assert.True(Get(Main.Get<ISocial>().BlockPlayer(BenId, false, "")));
        Host.StepFor(1);
        // The popup has not been set up again here, so an open list must drop the comment by
        // itself.
        Assert.Equal(["I like it"], Said());
        BenSays("And so is your game");
        // A new setup loads the list again, which covers a comment written after the block.
        popup.Setup("reflex", null);
        Host.StepFor(1);
        Assert.Equal(["I like it"], Said());
    }

    /// <summary>Friends send so many messages that the server skips pushes.</summary>
    [Fact]
    public void A_message_arrives_despite_a_flood_from_the_same_address()
    {
        const string Home = "203.0.113.9";
        void Write(string text) => BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", text));
        // Reads the conversation with whoever is Ben at the moment of the call, so the role must
        // be with the wanted sender first.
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
        // Leaving the chat page makes sure that the last message does not arrive in an open
        // conversation.
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);

        // Four friends with 29 messages each send 116 from one address before the message that
        // matters.
        for (var friend = 0; friend < 4; friend++)
        {
            PassOnBen($"friend {friend}", Home);
            Truth("UpdateFavoritePlayers", "add", ("playerIds", new List<string> { BenId }));
            for (var i = 0; i < 29; i++)
                Write("ha");
        }
        // The sister takes over again without being added to the favourites a second time.
        PassOnBen("sister", Home);
        Write("Come to the gate at five");
        AwaitPushes();
        // The list is reloaded after a few minutes at most.
        Host.StepFor(300);
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Host.StepFor(3);
        Assert.True(HasRead("gate at five"));
    }

    /// <summary>The other players share the address of the blocked one.</summary>
    [Fact]
    public void Blocking_hides_chat_and_invitation_of_one_player_until_unblocked()
    {
        Main.Get<ChatManager>().Init(null);
        // The ids are collected here because BenId changes with each guest.
        List<string> all = [];
        for (var guest = 0; guest < 3; guest++)
        {
            PassOnBen($"guest {guest}", "203.0.113.9");
            all.Add(BenId);
            BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", "::smile"));
            // Each request needs an id from the reply before it: the relationship to pick a game,
            // and the game to submit a score.
            var duel = Ben("CreateRelationship", ("opponentId", MeiId)).GetRLDataList("relationships")![0].GetString("relationshipId");
            var game = Ben("PickGame", ("relationshipId", duel), ("minigame", "reflex")).GetRLDataList("pingPongGames")![0];
            Ben("SubmitScore", ("pingPongGameId", game.GetString("pingPongGameId")), ("score", 5));
        }
        AwaitPushes();
        // Opens both pages anew and compares sorted ids, so the order of the lists is irrelevant
        // but a missing, extra or repeated player fails.
        void AssertShown(IEnumerable<string> ids)
        {
            var social = Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
            Host.StepFor(1);
            Assert.Equal(ids.Order(), social.Node.FindChild<ChatPlayerList>(true)!.Data!.Select(chat => chat.recipientId).Order());
            var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
            Host.StepFor(1);
            var duels = home.Node.FindChildren<PingPongRelationshipList>().Single().Data!;
            Assert.Equal(ids.Order(), duels.Select(duel => duel.Opponent!.velmoraID).Order());
        }
        AssertShown(all);

        // The first two of three guests are blocked. Only the third may remain, although all three
        // share an address.
        foreach (var id in all[..2])
            Assert.True(Get(Main.Get<ISocial>().BlockPlayer(id, false, "")));
        AssertShown(all[2..]);

        foreach (var id in all[..2])
            Assert.True(Get(Main.Get<ISocial>().UnblockPlayer(id)));
        // Wait until the chat list has reloaded.
        Host.StepFor(5);
        AssertShown(all);
    }

    [Fact]
    public void A_deleted_player_cannot_be_challenged()
    {
        var ben = Main.Get<PlayerManager>().Get(BenId)!;
        // Ben's data is loaded while he still exists, so the client holds a normal profile when he
        // disappears. Only a later update can set hasLeft.
        Get(ben.RefreshPlayer(true));
        ReplaceBen();
        Screens.ShowProfile(ben);
        Until(() => ben.hasLeft);
        var profile = (FullPlayerProfilePanel)Screens.CurrentPanel!;
        Host.StepFor(1);
        Host.Tap(profile.Node, "Play");
        Assert.True(Host.StepUntil(() => Alert == "This player has left the fair."));
        // The refusal must leave the player on the profile instead of opening a game.
        Assert.Same(profile, Screens.CurrentPanel);
    }

    /// <summary>The maker of the game has left, or the message contains an invented key.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_missing_shared_game_closes_its_page_with_a_message(bool existed)
    {
        var game = "nothing";
        if (existed)
        {
            // The key has to be fetched before Ben is replaced. The message below is then sent by
            // his successor and points to a game whose maker is gone.
            game = BenCalls("GameLabRequest", "Create", ("templateId", "brickbreaker")).GetRLDataList("miniGameList")![0].GetString("key")!;
            ReplaceBen();
        }
        // The page has shown another game before.
        Screens.PushGeneric<GameDetailsPanel>(animate: false).Setup("reflex", MiniGameContext.Discover);
        Host.StepFor(1);
        Screens.Pop(animate: false);
        // In the case without a game the text becomes "^^game:nothing:Look". Such a message is
        // shown with the Play button that is tapped below.
        BenCalls("ChatRequest", "Send", ("recipientId", MeiId), ("text", $"^^game:{game}:Look"));
        // The chat is pushed and not made the root, and the closing game page must lead back to
        // this same panel.
        var chat = Screens.PushGeneric<ChatPanel>(animate: false);
        chat.SetChatTarget(BenId);
        Host.StepFor(2);

        Host.Tap(chat.Node, "Play");
        // Seeing the game page first proves that it opened; otherwise the next check could not
        // tell closing from never opening.
        Until(() => Screens.CurrentPanel is GameDetailsPanel);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel == chat && Alert == "This game is gone."));
    }
}
