/*
 * Checks SpeedColorQuestions without starting a game. Each tile has a word and a paint colour that
 * disagree, and the question asks either for a word or for a paint, so the tests work out the
 * right tile themselves and compare it with the one the question names.
 */
namespace Games.Tests;

public sealed class SpeedColorTests
{
    /// <summary>
    /// Indexed by the paint number of a tile, so the order matters: "Yellow2" is the word Yellow
    /// painted Blue.
    /// </summary>
    private static readonly string[] Names = ["Red", "Green", "Blue", "Yellow"];

    [CarefulPlayer("speedcolor", 1, 3.5)]
    private static Node Tap(IMiniGameController game) => ((MG_speedColor)game).CorrectButton;

    [SeededPuzzle("speedcolor", "Text Yellow: Yellow2 Red3 Green0 Blue1", "80ed6f886c4662d4")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new SpeedColorQuestions(random);
        return Enumerable
            .Range(0, 10)
            .Select(_ => questions.Next())
            .Select(q => $"{q.Kind} {q.Color}: {string.Join(" ", q.Tiles.Select(tile => tile.Word + tile.Color))}");
    }

    [Fact]
    public void Exactly_one_tile_is_right_and_no_word_matches_its_paint()
    {
        for (var seed = 0; seed < 300; seed++)
        {
            var questions = new SpeedColorQuestions(Seeds.Random($"{seed}"));
            var before = "";
            for (var i = 0; i < 10; i++)
            {
                var question = questions.Next();
                // Arguments are evaluated from left to right, so the old value is passed first and
                // then replaced by the new one.
                Assert.NotEqual(before, before = question.Kind + question.Color);
                Assert.DoesNotContain(question.Tiles, tile => tile.Word == Names[tile.Color]);
                var right = question.Tiles.Where(tile => (question.ByWord ? tile.Word : Names[tile.Color]) == question.Color);
                Assert.Equal(question.Tiles[question.Correct], Assert.Single(right));
            }
        }
    }
}
