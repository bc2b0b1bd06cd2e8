/*
 * Checks the funnel game, where a row of cards is shown, falls, and one of its cards has to be
 * found among the answers. FunnelCards.Make is tested alone for its rule that row and answers
 * share exactly one card. In a round, game.Missing is null while the row is shown and becomes the
 * right answer's card once the player can choose, so the tests wait for it before they tap.
 */
namespace Games.Tests;

public sealed class FunnelTests : TestApp
{
    [CarefulPlayer("funnel", 0.6, 1.2)]
    private static Node Tap(IMiniGameController playing) => ((MG_funnel)playing).Missing?.Node ?? playing.Node;

    [SeededPuzzle("funnel", "0: 8 0 14 | 30 0 25", "c29e38017f117ae4")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 5)
            .Select(_ => FunnelCards.Make(3, 33, random))
            .Select(one => $"{one.Missing}: {string.Join(" ", one.Row)} | {string.Join(" ", one.Answers)}");

    /// <summary>
    /// The row and the other answers need 2 * count - 1 different cards. The cases 3 of 5 and 8 of
    /// 15 are the smallest sets that allow this.
    /// </summary>
    [Theory]
    [InlineData(3, 5)]
    [InlineData(3, 33)]
    [InlineData(8, 15)]
    public void Only_one_answer_was_in_the_row_the_missing_card(int count, int collectionSize)
    {
        for (var seed = 0; seed < 1000; seed++)
        {
            var question = FunnelCards.Make(count, collectionSize, Seeds.Random($"{seed}"));
            Assert.Equal((count, count), (question.Row.Distinct().Count(), question.Answers.Distinct().Count()));
            Assert.Equal([question.Missing], question.Row.Intersect(question.Answers));
        }
    }

    /// <summary>
    /// At 0.6 seconds there is still nothing to answer. The tap starts the fall early, so the
    /// answers are there 1.2 seconds later.
    /// </summary>
    [Fact]
    public void A_tap_lets_the_cards_fall_at_once()
    {
        using var stage = new Stage(Host, "funnel");
        var game = stage.Get<MG_funnel>();
        Host.StepFor(0.6);
        Assert.Null(game.Missing);
        stage.Tap(game.Node);
        Host.StepFor(1.2);
        stage.Tap(game.Missing!.Node);
        Host.StepFor(0.2);
        Assert.InRange(game.ScoreEarned, 800, 950);
    }

    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 2, \"cardCount\": 900}")]
    [InlineData(
        "{\"timer\": 7, \"questions\": 2, \"cardCount\": -4, \"modCardCollection\": {\"displayName\": \"Letters\", \"id\": \"Letters\", \"isCustom\": false, \"fileNames\": []}}"
    )]
    public void The_time_is_enough_to_answer_every_question(string options)
    {
        using var stage = new Stage(Host, "funnel", options);
        var game = stage.Get<MG_funnel>();
        for (var question = 0; question < 2; question++)
        {
            Assert.True(Host.StepUntil(() => game.GamePlaying && game.Missing != null, 8));
            // This wait is longer than the timer of 1 second in the first case, so the game has to
            // allow more time than the option says.
            Host.StepFor(1.3);
            stage.Tap(game.Missing!.Node);
            Assert.True(Host.StepUntil(() => !game.GamePlaying, 1));
            Host.StepFor(0.6);
        }
        Assert.Equal(0, game.penaltyCount);
    }

    /// <summary>Makers can choose sets of any size. The row is as long as the set allows.</summary>
    [Fact]
    public void A_small_set_gives_a_shorter_row()
    {
        const string few = """{"displayName": "Shapes", "id": "Shapes", "isCustom": false, "fileNames": []}""";
        using var stage = new Stage(Host, "funnel", $$"""{"timer": 12, "questions": 1, "cardCount": 8, "modCardCollection": {{few}}}""");
        var game = stage.Get<MG_funnel>();
        Assert.True(Host.StepUntil(() => game.Missing != null, 8));
        // Eight cards are asked for, but the set is too small. A row of five takes nine different
        // pictures and a row of six would take eleven.
        Assert.Equal(5, 1 + game.Others.Count());
    }
}
