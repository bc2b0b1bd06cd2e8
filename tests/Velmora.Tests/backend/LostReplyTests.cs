/*
 * Puts a wrapper around Server.Answer that lets the server carry out a request and then may
 * replace the reply with Reply.Lost. With _losing set, the first reply to each distinct request
 * text is lost and a repeat gets through; with _losingAll set, no reply arrives. The tests switch
 * these flags on after setup, act through the game's managers, and then check that the server
 * holds one result and not two.
 */
namespace Velmora.Tests;

/// <summary>Tests calls that a real server carries out but whose first reply gets lost.</summary>
public sealed class LostReplyTests : TwoPlayerTests
{
    /// <summary>
    /// _lost holds the JSON of requests whose reply was already dropped once. _purchases is a set,
    /// so a purchase id that is sent repeatedly counts once.
    /// </summary>
    private readonly HashSet<string> _lost = [],
        _purchases = [];
    private bool _losing,
        _losingAll;

    protected override void Bind(Bindings bindings)
    {
        base.Bind(bindings);
        // Keeps the previous handler before it is replaced; calling Server.Answer inside the
        // lambda would recurse.
        var carryOut = Server.Answer;
        Server.Answer = request =>
        {
            // Runs before the loss is decided, so the server's data changes even if the caller
            // hears nothing.
            var reply = carryOut(request);
            if (request.GetString("purchaseId") is { } purchase)
                _purchases.Add(purchase);
            // Add returns true for a new text and false for a known one. A request sent twice with
            // the same JSON thus gives Reply.Lost, then the reply. A repeat with any difference in
            // its text would be lost again.
            return _losingAll || (_losing && _lost.Add(request.JSON)) ? Reply.Lost : reply;
        };
    }

    [Fact]
    public void A_call_with_a_lost_reply_is_carried_out_once_and_reported_as_success()
    {
        var (duels, lab, library) = (Main.Get<PingPongManager>(), Main.Get<GameLabManager>(), Main.Get<PlayerAssetLibraryManager>());
        // The managers finish loading before _losing is set, so their initial requests are
        // answered normally.
        Until(() => duels.initComplete && lab.initComplete && library.initComplete);
        var game = Get(lab.CreateGame("brickbreaker"))!;
        var reflex = Get(Main.Get<MiniGameManager>().GetMinigameDetails("reflex"))!;
        _losing = true;

        Main.Get<ISocial>().AddFavoritePlayerId(BenId);
        Until(() => Main.Get<ISocial>().playerFavorites.Contains(BenId));
        Assert.Equal([BenId], Truth("GetSocialList", null, ("targetId", MeiId), ("listType", "FOLLOWING")).GetStringList("socialIds")!);

        var (_, duel) = Get(duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.Unknown));
        Assert.True(Get(duels.PickGame(reflex, duel!.RelationshipId)).success);

        var comment = new Comment();
        comment.content.message = "Hello";
        Assert.True(Get(Main.Get<CommentsManager>().AddComment("reflex", comment)));
        Assert.Single(Truth("MinigameRequest", "GetComments", ("gameId", "reflex"), ("entries", 9)).GetRLDataList("comments")!);

        var key = game.key;
        Assert.Equal(key, Get(lab.SaveGame(game))?.key);
        Assert.Single(Truth("GameLabRequest", "List").GetRLDataList("miniGameList")!);
        Assert.True(Get(lab.DeleteGame(key)));

        library.AddImageCollection("Mine", []);
        Until(() => library.allAssets.Count == 1);
        Assert.Single(Truth("AssetLibraryRequest", "List").GetRLDataList("playerAssets")!);
        library.RemoveAsset(library.allAssets[0]);
        Until(() => library.allAssets.Count == 0);
        // Leaves out the first letter to match both "Error" and "error".
        Assert.DoesNotContain("rror", Alert);
    }

    [Fact]
    public void A_replay_that_was_paid_but_not_confirmed_can_be_used_in_another_game()
    {
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (3, 0);
        // Waits for the callback or an alert, whichever comes first. An alert without a callback
        // leaves paid null, which counts as not paid.
        bool Replay(string game)
        {
            bool? paid = null;
            var request = new Dictionary<string, object?>
            {
                ["@class"] = ".LogEventRequest",
                ["eventKey"] = "ReplayMinigame",
                ["params"] = new Dictionary<string, object?> { ["minigame"] = game },
            };
            Main.Get<CurrencyGateWidget>().Withdraw(Wallet.Replays, 1, (success, _) => paid = success, new(request));
            Until(() => paid != null || Alert != "");
            return paid == true;
        }

        _losingAll = true;
        Assert.False(Replay("reflex"));
        _losingAll = false;
        // The alert from the failed attempt has to go first, since Replay stops waiting as soon as
        // Alert is not empty.
        Screens.ClosePopup(Screens.CurrentPopup);
        Until(() => Alert == "");
        Assert.True(Replay("counting"));
        // Both games' withdrawals reached the server, yet one distinct purchase id was seen: the
        // second attempt reused the id of the unconfirmed one.
        Assert.Single(_purchases);
    }

    /// <summary>After a restart, only the data saved by the editor is left.</summary>
    [Fact]
    public void A_level_saved_with_a_lost_reply_is_not_duplicated_after_a_restart()
    {
        var lab = Main.Get<GameLabManager>();
        Until(() => lab.initComplete);
        var game = Get(lab.CreateGame("brickbreaker"))!;
        _losingAll = true;
        // Null is the client's view of a failed save, although the server has already stored the
        // level.
        Assert.Null(Get(lab.SaveGame(game)));
        Main.Get<UnsavedLevel>().Keep(game);
        _losingAll = false;

        var level = Main.Get<UnsavedLevel>().Game!;
        level.description = "Another hour of work";
        // This manager comes from Main.Create, not from the Get call above, so the level returned
        // by UnsavedLevel is what links the two saves. An equal key and a single list entry show
        // that the second save replaced the first.
        Assert.Equal(game.key, Get(Main.Create<GameLabManager>().SaveGame(level))?.key);
        Assert.Single(Truth("GameLabRequest", "List").GetRLDataList("miniGameList")!);
    }
}
