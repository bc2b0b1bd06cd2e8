/*
 * Checks the picture vortex, where the player taps the picture that has been added last. A right
 * answer adds another picture and a wrong one asks for the same picture again. One test plays a
 * whole round and follows the cards and their cells, the other checks how the options limit the
 * number of questions.
 */
namespace Games.Tests;

[BuildsOnAnswers("imagevortex")]
public sealed class ImageVortexTests : TestApp
{
    [CarefulPlayer("imagevortex", 0.8, 2.5)]
    private static Node Tap(IMiniGameController game) => ((MG_whatsNew)game).Newest;

    [Fact]
    public void A_right_answer_adds_a_picture_and_a_wrong_one_repeats_the_question()
    {
        using var stage = new Stage(Host, "imagevortex");
        var game = stage.Get<MG_whatsNew>();
        Assert.Equal(2, game.Cards.Count);
        Answer(game.Newest);
        Assert.Equal(3, game.Cards.Count);
        var asked = game.Newest;
        Answer(game.Cards[0]);
        Assert.Equal((3, 1, asked), (game.Cards.Count, game.penaltyCount, game.Newest));
        for (var i = 2; i < 8; i++)
        {
            // A picture that stays cannot be the new one, which would be a hint.
            var before = game.Cards.Select(card => card.Parent).ToList();
            Answer(game.Newest);
            Assert.True(i == 7 || game.Cards.Zip(before).All(pair => pair.First.Parent != pair.Second));
        }

        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 5));
        Assert.Equal(9, game.Cards.Count);

        void Answer(Node card)
        {
            Host.StepFor(0.5);
            stage.Tap(card);
            stage.WaitForTurn();
        }
    }

    /// <summary>
    /// Nine questions are cut to 3 when the grid is tiny, and 90 are cut to 32 when it is huge.
    /// </summary>
    [Theory]
    [InlineData("{\"questions\": 90, \"y\": 90, \"z\": 90, \"timer\": 1}", 32)]
    [InlineData("{\"questions\": 9, \"y\": 0, \"z\": -2, \"timer\": 1}", 3)]
    public void Questions_are_limited_by_cells_and_pictures(string options, int questions)
    {
        using var stage = new Stage(Host, "imagevortex", options);
        Assert.Equal(questions, stage.Game.MG_numberOfQuestions);
    }
}
