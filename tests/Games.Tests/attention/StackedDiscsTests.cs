/*
 * Checks the game of comparing stacks of discs seen with gaps. DiscQuestions is tested for the
 * number of discs per stack, a hand-made question for which stacks count as right, and the running
 * game for options far out of range. A stack is a list of places in which null means that no disc
 * is there.
 */
namespace Games.Tests;

public sealed class StackedDiscsTests : TestApp
{
    [CarefulPlayer("stacked_discs", 1.5, 4)]
    private static Node Tap(IMiniGameController game) => ((MG_stacked_discs)game).CorrectButton;

    [SeededPuzzle("stacked_discs", "2: 0-132- 3421-- 3-501- 12-53-", "73e9a840f641f20f")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new DiscQuestions(4, random);
        return Enumerable
            .Range(0, 8)
            .Select(_ => questions.Next())
            .Select(question => $"{question.Correct}: {string.Join(" ", question.Stacks.Select(Text))}");

        // A gap becomes "-", so "0-132-" has six places with four discs and gaps at places 1 and
        // 5.
        static string Text(IReadOnlyList<int?> stack) => string.Concat(stack.Select(disc => disc?.ToString() ?? "-"));
    }

    [Theory]
    [InlineData(3, 3, 4)]
    [InlineData(4, 4, 5)]
    [InlineData(5, 5, 6)]
    [InlineData(6, 6, 6)]
    public void Stacks_show_the_configured_number_of_discs_and_later_one_more(int discs, int first, int later)
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var questions = new DiscQuestions(discs, Seeds.Random($"{seed}"));
            for (var i = 0; i < 6; i++)
            {
                var question = questions.Next();
                Assert.All(
                    question.Stacks,
                    stack =>
                    {
                        Assert.NotNull(stack[0]);
                        // OfType drops the gaps. As the distinct count and the plain count must
                        // both equal the expected number, no disc can occur twice in a stack.
                        Assert.Equal(i < 3 ? first : later, stack.OfType<int>().Distinct().Count());
                        Assert.Equal(i < 3 ? first : later, stack.Count(disc => disc != null));
                    }
                );
            }
        }
    }

    /// <summary>If two stacks differ only in missing discs, both are right.</summary>
    [Fact]
    public void A_stack_that_looks_the_same_is_right_too()
    {
        int?[] one = [0, null, 2, 3, null, null];
        // The second stack is a copy of the first, so equality must go by content and not by
        // reference. The third has other discs, and the fourth has the same discs in another
        // order, so neither is right.
        var question = new DiscQuestions.Question([one, [.. one], [0, 1, 2, null, null, null], [3, null, 2, 0, null, null]], 0);
        Assert.Equal([true, true, false, false], Enumerable.Range(0, 4).Select(question.IsRight));
    }

    [Theory]
    [InlineData("""{"numberOfDisks": -7, "questions": 0}""")]
    [InlineData("""{"numberOfDisks": 2147483647}""")]
    public void Invalid_options_give_comparable_stacks(string config)
    {
        using var stage = new Stage(Host, "stacked_discs", config);
        Host.StepFor(1);
        stage.Tap(stage.Get<MG_stacked_discs>().CorrectButton);
        stage.WaitForTurn();
        // A score above zero shows that the tapped stack was accepted as right.
        Assert.True(stage.Game.ScoreEarned > 0);
    }
}
