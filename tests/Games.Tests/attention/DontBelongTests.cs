/*
 * Checks a card board on which one picture lies alone and the others lie in pairs. One test reads
 * boards straight from UniqueCards.Make, while the others play the whole game through a Stage,
 * where time passes only by stepping the Host. The two private methods with attributes supply the
 * card to tap and the text of five boards.
 */
namespace Games.Tests;

public sealed class DontBelongTests : TestApp
{
    [CarefulPlayer("dontbelong", 1.2, 4)]
    private static Node Tap(IMiniGameController game) => ((MG_unique)game).Single.Node;

    [SeededPuzzle("dontbelong", "14 14 4 4 23 -1 -1 31 23", "c7dfebb2a1927bcf")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 5).Select(_ => string.Join(" ", UniqueCards.Make(3, 9, 33, random).Cells));

    [Theory]
    [InlineData(3, 9, 4)]
    [InlineData(1, 3, 2)]
    [InlineData(14, 30, 100)]
    public void One_picture_is_single_and_all_others_are_there_twice(int pairs, int cells, int collectionSize)
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var (single, values) = UniqueCards.Make(pairs, cells, collectionSize, Seeds.Random($"{seed}"));
            Assert.Equal(cells, values.Count);
            // Negative values are empty cells. With 3 pairs on 9 cells, 3 * 2 + 1 = 7 cells show a
            // picture and 2 stay empty.
            var shown = values.Where(value => value >= 0).CountBy(value => value).ToDictionary();
            Assert.Equal(pairs + 1, shown.Count);
            Assert.All(shown, picture => Assert.Equal(picture.Key == single ? 1 : 2, picture.Value));
        }
    }

    [Theory]
    [InlineData("""{"columns": 0, "rows": 0, "pairCount": 0}""")]
    [InlineData("""{"columns": 1, "rows": 1, "pairCount": 99}""")]
    [InlineData(
        """{"columns": 999, "rows": 999, "pairCount": 999, "modCardCollection": {"displayName": "no such cards", "fileNames": [], "isCustom": false, "id": ""}}"""
    )]
    public void Invalid_options_give_a_playable_board(string config)
    {
        using var stage = new Stage(Host, "dontbelong", config);
        Host.StepFor(1.2);
        stage.Tap(stage.Get<MG_unique>().Single.Node);
        stage.WaitForTurn();
        Assert.Equal(0, stage.Get<MG_unique>().penaltyCount);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_missing_twin_appears_after_each_answer(bool right)
    {
        using var stage = new Stage(Host, "dontbelong");
        var game = stage.Get<MG_unique>();
        Host.StepFor(1.2);
        var (single, cards) = (game.Single, game._mgGridSizer.Node.FindChildren<MG_card>());
        // The wrong answer must be a real card, so empty cells (index below 0) are skipped.
        stage.Tap(right ? single.Node : cards.Find(card => card.index >= 0 && card != single)!.Node);
        Host.StepFor(0.5);
        Assert.Equal(right ? 0 : 1, game.penaltyCount);
        // The single card and its twin share an index. The scale filter counts the twin only once
        // it has grown to a visible size.
        Assert.Equal(2, cards.Count(card => card.index == single.index && card.Node.Scale.X > 0.5f));
    }
}
