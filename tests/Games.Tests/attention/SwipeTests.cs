/*
 * Checks the two games that are answered by swiping: one with a direction that may be reversed,
 * one with drifting arrows whose rule depends on their colour. The question classes are tested
 * over many seeds, then whole rounds are played through a Stage. Play and Swipe are the shared
 * helpers: Play runs a round to its end with a given way of answering, and Swipe turns a direction
 * into a drag.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class SwipeTests : TestApp
{
    [CarefulPlayer("swipeme", 0.7, 1.5)]
    private static Action Swipe(AppHost host, IMiniGameController game) =>
        () => host.Drag(Vector2.Zero, 160 * ((MG_swipeMe)game).CorrectDir.Direction());

    [CarefulPlayer("arrowswipe", 0.7, 1.5)]
    private static Action SwipeArrows(AppHost host, IMiniGameController game) =>
        () => host.Drag(Vector2.Zero, 160 * ((MG_ArrowSwipe)game).CorrectDir.Direction());

    [SeededPuzzle("swipeme", "Up False", "a163025a13b129bb")]
    private static IEnumerable<string> Swiper(ISeededRandom random, ISeededRandom _)
    {
        var questions = new SwiperQuestions(random);
        return Enumerable.Range(0, 15).Select(_ => questions.Next()).Select(q => $"{q.Way} {q.Reverse}");
    }

    [SeededPuzzle("arrowswipe", "Up Up False 15 0 5 2 13", "cd11501468d1ed97")]
    private static IEnumerable<string> ArrowSwipe(ISeededRandom random, ISeededRandom _)
    {
        var questions = new ArrowSwipeQuestions(16, 5, random);
        return Enumerable
            .Range(0, 15)
            .Select(_ => questions.Next())
            .Select(q => $"{q.Arrows} {q.Movement} {q.ByArrows} {string.Join(" ", q.Cells)}");
    }

    [Fact]
    public void Rounds_start_with_the_easier_rule_and_use_both()
    {
        for (var seed = 0; seed < 500; seed++)
        {
            // Each generator gets its own random source, so the draws of one do not shift the
            // results of the other.
            var (swiper, arrows) = (new SwiperQuestions(Seeds.Random($"{seed}")), new ArrowSwipeQuestions(16, 16, Seeds.Random($"{seed}")));
            var reverse = Enumerable.Range(0, 15).Select(_ => swiper.Next().Reverse).ToList();
            Assert.False(reverse[0]);
            Assert.Contains(true, reverse);
            var shown = Enumerable.Range(0, 12).Select(_ => arrows.Next()).ToList();
            Assert.False(shown[0].ByArrows);
            Assert.Contains(shown, question => question.ByArrows);
            // With 16 arrows on 16 cells, the sorted cells must be exactly 0 to 15, so no two
            // arrows share a cell.
            Assert.All(shown, question => Assert.Equal(Enumerable.Range(0, 16), question.Cells.Order()));
        }
    }

    /// <summary>Plays carefully, at random and not at all.</summary>
    [Theory]
    [InlineData("swipeme")]
    [InlineData("arrowswipe")]
    public void Careful_players_score_more_than_random_taps(string key)
    {
        // A fixed seed keeps the random swipes the same from run to run.
        var chance = new Random(3);
        var careful = Play(key, 1.2, right => right);
        // The blind player waits only 0.15 seconds and so answers far more often than the careful
        // one, yet must earn less than half as much.
        var blind = Play(key, 0.15, _ => new[] { SwipeWay.Left, SwipeWay.Right, SwipeWay.Up, SwipeWay.Down }[chance.Next(4)]);
        Assert.True(careful.userScore > 2 * blind.userScore, $"careful {careful.userScore}, blind {blind.userScore}");
        Assert.Equal(careful.achieved.Of, careful.achieved.Right);
        // A player who never swipes still reaches the end of the round, with no points.
        Assert.Equal(0, Play(key, 1, _ => SwipeWay.None).userScore);
    }

    /// <summary>The sign is shown when its colour is new and after a mistake, and always belongs to the current question.</summary>
    [Fact]
    public void The_sign_shows_the_rule_of_the_current_arrows()
    {
        using var stage = new Stage(Host, "arrowswipe");
        var game = stage.Get<MG_ArrowSwipe>();
        var known = new HashSet<string>();
        // The round ends by itself when the time is over, so the number of questions is not fixed.
        for (var (question, erred) = (0, false); stage.Finished.Count == 0; question++)
        {
            Host.StepFor(0.5);
            var rule = game.Question.ByArrows ? "Green: where they point" : "Red: where they move";
            // Add comes first because it must run for each question: it returns true only for a
            // rule not seen before in this round.
            Assert.Equal(known.Add(rule) || erred, game.rule.Node.On);
            if (game.rule.Node.On)
                Assert.Contains(rule, game.rule.Node.Texts());
            // Every third question is answered wrongly (question 2, 5, 8 and so on), so the sign
            // must be on in questions 3, 6 and 9 even if the rule is known.
            erred = question % 3 == 2;
            Swipe(
                !erred ? game.CorrectDir
                : game.CorrectDir == SwipeWay.Up ? SwipeWay.Down
                : SwipeWay.Up
            );
            stage.WaitForTurn();
        }
        Assert.Equal(2, known.Count);
    }

    /// <summary>Options of other players can contain any number of arrows, in any shape or none.</summary>
    [Theory]
    [InlineData("""{"arrowCount": 500, "timer": 0, "arrowInfo": {"key": "no such thing"}}""", 16)]
    [InlineData("""{"arrowCount": -1, "arrowInfo": {"key": "cactus"}}""", 1)]
    [InlineData("""{"arrowInfo": null}""", 5)]
    public void Invalid_options_give_a_playable_board(string config, int arrows)
    {
        using var stage = new Stage(Host, "arrowswipe", config);
        Assert.Equal(arrows, stage.Get<MG_ArrowSwipe>().Node.FindChildren<DriftingArrow>().Count);
        Swipe(stage.Get<MG_ArrowSwipe>().CorrectDir);
        stage.WaitForTurn();
        Assert.True(stage.Game.ScoreEarned > 0);
    }

    /// <summary>
    /// Plays one round and returns its result. The answer function gets the right direction and
    /// returns the one to swipe, or None to let the moment pass.
    /// </summary>
    private GameRound Play(string key, double pause, Func<SwipeWay, SwipeWay> answer)
    {
        using var stage = new Stage(Host, key);
        while (stage.Finished.Count == 0)
        {
            // Stepping comes before the check, so time also passes between questions and the loop
            // can end.
            Host.StepFor(pause);
            if (!stage.Game.GamePlaying)
                continue;
            var right = stage.Game is MG_swipeMe swiper ? swiper.CorrectDir : stage.Get<MG_ArrowSwipe>().CorrectDir;
            if (answer(right) is not SwipeWay.None and var way)
                Swipe(way);
        }
        return stage.Finished[0];
    }

    private void Swipe(SwipeWay way) => Host.Drag(Vector2.Zero, 160 * way.Direction());
}
