/*
 * Checks the game in which one picture differs slightly from a crowd of equal ones.
 * ImposterQuestions is tested for how it picks the two pictures from a collection of a given size,
 * and the running game is started with extreme options to see how many cells it lays out and
 * whether the right tap is accepted.
 */
namespace Games.Tests;

public sealed class TheImposterTests : TestApp
{
    [CarefulPlayer("theimposter", 1, 3.5)]
    private static Node Tap(IMiniGameController game) => ((MG_theImposter)game).ImposterItem;

    [SeededPuzzle("theimposter", "24 25 8 #5848B2", "b8585a9a929efd15")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new ImposterQuestions(12, random);
        return Enumerable
            .Range(0, 10)
            .Select(_ => questions.Next(48))
            .Select(q => $"{q.Imposter} {q.Crowd} {q.Place} {q.Colors.fontColor.ToHex()}");
    }

    /// <summary>The last item of an odd number has no partner and is not used.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(7)]
    [InlineData(48)]
    public void The_imposter_and_the_other_tiles_are_from_one_pair(int items)
    {
        var seen = new HashSet<int>();
        var questions = new ImposterQuestions(12, Seeds.Random("pairs"));
        for (var i = 0; i < 2000; i++)
        {
            var question = questions.Next(items);
            // Pairs are neighbours with an even first number. XOR with 1 gives the partner: 24
            // becomes 25, and 25 becomes 24.
            Assert.Equal(question.Imposter ^ 1, question.Crowd);
            seen.Add(question.Imposter);
        }
        // Integer division drops the odd item: 7 / 2 * 2 = 6, so the items 0 to 5 must each have
        // been the imposter and item 6 must not.
        Assert.Equal(Enumerable.Range(0, items / 2 * 2), seen.Order());
    }

    [Theory]
    [InlineData("""{"x": 0, "y": -4}""", 1)]
    [InlineData("""{"x": 700, "y": 700, "collectionInfo": {"assetKey": "no such collection"}}""", 48)]
    public void Invalid_options_give_a_playable_board(string config, int cells)
    {
        using var stage = new Stage(Host, "theimposter", config);
        var game = stage.Get<MG_theImposter>();
        // One button stands for one cell, so this counts the cells: 0 by -4 becomes 1, and 700 by
        // 700 becomes 48.
        Assert.Equal(cells, game.Node.FindChildren<ImageTemplateButton>().Count);
        Host.StepFor(1);
        stage.Tap(game.ImposterItem);
        stage.WaitForTurn();
        Assert.Equal(0, game.penaltyCount);
    }
}
