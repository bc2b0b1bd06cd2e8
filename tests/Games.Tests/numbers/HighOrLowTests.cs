/*
 * Checks the game in which a swipe up or down says whether the next number is higher or lower. The
 * generator tests call First for the starting number and then Next repeatedly, comparing each
 * number with the one before it. The stage test drags the card sideways, which must not answer,
 * and then vertically.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class HighOrLowTests : TestApp
{
    [CarefulPlayer("highorlow", 1, 2.5, Luck = 0.7)]
    private static Action Swipe(AppHost host, IMiniGameController playing)
    {
        var game = (MG_HighOrLow)playing;
        // The direction is read when the returned action runs, not when it is made, so it belongs
        // to the question shown at the time of the drag.
        return () => host.Drag(game.card.WorldPosition, game.card.WorldPosition + new Vector2(0, game.Question.Up ? 200 : -200));
    }

    [SeededPuzzle("highorlow", "18", "43736aefa6d16b14")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        var questions = new HighOrLowQuestions(new() { z = 20, b = "n+-t" }, random, forms);
        yield return questions.First();
        for (var i = 0; i < 12; i++)
            yield return $"{questions.Next(i)}";
    }

    [Theory, InlineData(1, "n"), InlineData(2, "t"), InlineData(20, "n+-t"), InlineData(300, "x/sp")]
    public void Every_number_is_higher_or_lower_as_the_answer_says(int range, string codes)
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var questions = new HighOrLowQuestions(new() { z = range, b = codes }, Seeds.Random($"{seed}"), Seeds.Random("f"));
            // First has to come before Next, since its number is what the first question is
            // compared with. It must be plain digits for int.Parse.
            var (number, text) = (int.Parse(questions.First()), "");
            for (var i = 0; i < 30; i++)
            {
                var question = questions.Next(i);
                Assert.Equal(question.Up, question.Number > number);
                Assert.NotEqual(number, question.Number);
                Assert.NotEqual(text, question.Text);
                // With a range of 1 only 0 and 1 are allowed, so together with the check for a
                // changed number the questions have to alternate between them.
                Assert.InRange(question.Number, 0, range);
                Assert.Equal(question.Number, Numbers.Value(question.Text));
                (number, text) = (question.Number, question.Text);
            }
        }
    }

    [Fact]
    public void Vertical_swipes_answer_and_horizontal_ones_do_not()
    {
        using var stage = new Stage(Host, "highorlow", """{"timer":5,"questions":3,"z":20,"b":"n"}""");
        var game = stage.Get<MG_HighOrLow>();
        for (var i = 0; i < 3; i++)
        {
            Host.StepFor(0.3);
            Swipe(200, 0);
            Assert.True(game.GamePlaying);
            // The comparison i < 2 binds first: the first two swipes go the right way and the
            // third goes the wrong way, which gives the single penalty below.
            Swipe(0, game.Question.Up == i < 2 ? 200 : -200);
            stage.WaitForTurn();
        }
        Assert.Equal(1, game.penaltyCount);
        Assert.InRange(Assert.Single(stage.Finished).userScore, 1500, 2000);

        void Swipe(float x, float y) => Host.Drag(game.card.WorldPosition, game.card.WorldPosition + new Vector2(x, y));
    }
}
