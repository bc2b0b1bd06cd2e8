/*
 * Plays one game of a duel, moves the clock nine days ahead and continues the duel from its
 * summary screen. The local player acts through the game's managers and the screen, Ben through
 * direct server requests. The duel must reach Ben's choice before the time jump, and the line is
 * broken after it, so that the game has to reconnect at the new time.
 */
namespace Velmora.Tests;

public sealed class SilentDuelTests : TwoPlayerTests
{
    /// <summary>
    /// It is Ben's turn to pick, but both players are away until no list shows the duel any more. They cannot start another one.
    /// </summary>
    [Fact]
    public void A_duel_that_was_idle_for_too_long_can_be_continued()
    {
        var duels = Main.Get<PingPongManager>();
        Until(() => duels.initComplete && Main.Get<MiniGameManager>().initComplete);
        var config = Main.Get<Config>();
        // Server time is in milliseconds, so the nine days added below are 777,600,000.
        config.serverTime = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();
        var (_, duel) = Get(duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.ChatPlay));
        var reflex = Get(Main.Get<MiniGameManager>().GetMinigameDetails("reflex"))!;
        var (_, game) = Get(duels.PickGame(new(reflex, duel!.RelationshipId, "")));
        Assert.True(Get(duels.SubmitScore(game!.GameId, 70)));
        Ben("AcceptRelationship", ("relationshipId", duel.RelationshipId));
        Ben("SubmitScore", ("pingPongGameId", game.GameId), ("score", 10));
        Until(() => duel.CurrentState == PingPongRelationship.State.OpponentChoice);
        Get(duels.ClaimGameReward(game.GameId));

        var away = TimeSpan.FromDays(9);
        ServerAhead += away;
        config.serverTime += (long)away.TotalMilliseconds;
        BreakLine();
        Host.StepFor(2);
        AwaitPushes();
        duel = duels.GetRelationshipByOpponent(BenId)!;
        Assert.DoesNotContain(duel, duels.ShownRelationships);

        var screen = Screens.SetRootPanelGeneric<PingPongPvpSummaryPanel>(animate: false);
        screen.SetRelationship(duel);
        // Searches the tree again at each call, because the buttons change with the screen, and
        // gives null while none fits.
        RaisedButton? Button(Func<RaisedButton, bool> isIt) =>
            screen.Node.FindChildren<RaisedButton>().Find(slab => slab.Node.OnInTree && isIt(slab));
        Until(() => Button(slab => slab.Text == "Start New Week") != null);
        // The tap is part of the condition, so it is repeated until the new text appears.
        Until(() =>
        {
            // The screen ignores taps while the scores count up.
            if (Button(slab => slab.Text == "Start New Week") is { } start)
                Host.Tap(start.Node);
            return screen.Node.Texts().Contains("Start New Match");
        });
        // The narrow width singles out the button whose tap brings the duel back to the shown
        // list.
        Until(() => Button(slab => slab is { Kind: ButtonKind.Primary, Node.Box.Size.X: < 100 }) != null);
        Host.StepFor(3);
        Host.Tap(Button(slab => slab is { Kind: ButtonKind.Primary, Node.Box.Size.X: < 100 })!.Node);
        Until(() => duels.ShownRelationships.Contains(duel));
        // The age comes from Ben's own list, so the server must have updated the duel for him too.
        // Without a new update it would be about nine days, outside the range.
        var hisAge =
            config.serverTime - Ben("ListRelationships", ("entries", 10)).GetRLDataList("relationships")![0].GetLong("lastUpdateTime");
        Assert.InRange(TimeSpan.FromMilliseconds((double)hisAge!), TimeSpan.FromHours(-1), TimeSpan.FromDays(1));
    }
}
