/*
 * Checks the game in which the target is grabbed from one of two columns, row after row.
 * TargetStack.Make is tested for its sides and for the other cards, and staged games for quick
 * grabs, a wrong grab and odd options. Next is the button on the target's side for the current row
 * and changes with each right grab, so the tests read it anew for every tap.
 */
namespace Games.Tests;

/// <summary>Every grab draws from the round's random, so the next stack depends on the number of grabs.</summary>
[BuildsOnAnswers("targetsmadness")]
public sealed class TargetsMadnessTests : TestApp
{
    [CarefulPlayer("targetsmadness", 0.4, 0.9)]
    private static Node Tap(IMiniGameController playing) => ((MG_RollsMadness)playing).Next.Node;

    [SeededPuzzle("targetsmadness", "11100100 62923998", "101662001f780e5c")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 4)
            .Select(_ => TargetStack.Make(8, 10, random))
            .Select(stack => $"{string.Join("", stack.Sides)} {string.Join("", stack.Others)}");

    [Fact]
    public void The_target_stays_on_one_side_for_four_rows_at_most()
    {
        for (var seed = 0; seed < 1000; seed++)
        {
            var stack = TargetStack.Make(40, 2 + seed % 9, Seeds.Random($"{seed}"));
            // The predicate receives single characters of the joined string, so this proves that
            // each side is 0 or 1. The pattern below then covers all possible runs of five.
            Assert.DoesNotContain(string.Join("", stack.Sides), sides => sides is not ('0' or '1'));
            Assert.DoesNotMatch("00000|11111", string.Join("", stack.Sides));
            // The collection has 2 + seed % 9 items, so the upper limit is its last index. Index 0
            // must not occur among the others; with two items only 1 is left.
            Assert.All(stack.Others, other => Assert.InRange(other, 1, 1 + seed % 9));
        }
    }

    [Fact]
    public void Quick_grabs_complete_a_stack_and_keep_the_columns_aligned()
    {
        using var stage = new Stage(Host, "targetsmadness", """{"questions": 2, "timer": 12, "x": 8}""");
        var game = stage.Get<MG_RollsMadness>();
        Host.StepFor(0.5);
        for (var row = 0; row < 5; row++)
            stage.Tap(game.Next.Node);
        Host.StepFor(0.6);
        var rows = game
            .columns.SelectMany(column => column.Children)
            .Where(card => card.Name == "Card")
            .Select(card => card.Position.Y)
            .ToList();
        // Five of eight rows are grabbed, so three remain, 222 apart, and each height occurs twice
        // because both columns have a card there. Cards with a negative height are left out, and
        // rounding absorbs small errors of the movement.
        Assert.Equal([0, 0, 222, 222, 444, 444], rows.Where(y => y >= 0).Order().Select(y => (int)MathF.Round(y)));
        for (var row = 5; row < 8; row++)
            stage.Tap(game.Next.Node);
        Host.StepFor(0.2);
        Assert.InRange(game.ScoreEarned, 850, 1000);
    }

    [Fact]
    public void A_wrong_grab_ends_the_stack()
    {
        using var stage = new Stage(Host, "targetsmadness");
        var game = stage.Get<MG_RollsMadness>();
        stage.Tap(game.Next.Node);
        stage.Tap(game.answerButtons.First(side => side != game.Next).Node);
        // A right tap after the mistake must earn nothing: the score below is still 0.
        stage.Tap(game.Next.Node);
        Assert.True(Host.StepUntil(() => !game.GamePlaying, 0.7));
        Host.StepFor(0.2);
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
    }

    [Theory]
    [InlineData("{\"x\": 0, \"timer\": 2, \"basketInfo\": {\"key\": \"gone\"}}")]
    [InlineData("{\"x\": 90000, \"timer\": 1, \"collectionInfo\": {\"assetKey\": \"gone\"}, \"targetInfo\": {\"key\": \"undefined\"}}")]
    public void Invalid_options_are_limited_to_playable_ones(string options)
    {
        using var stage = new Stage(Host, "targetsmadness", options);
        Host.StepFor(0.4);
        // The tap shows that even with a missing picture key or an extreme row count there is a
        // row to answer.
        stage.Tap(stage.Get<MG_RollsMadness>().Next.Node);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 30));
    }
}
