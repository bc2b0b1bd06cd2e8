/*
 * Checks the game in which sheep are tapped in the order of their numbers, which may be written as
 * small calculations. CountingSheep.Make and TapPoints are tested directly; the staged tests make
 * mistakes on purpose and follow Next, the sheep due now. Sheep is ordered by number, so Sheep[0]
 * is number 1 and Sheep[5] is a wrong tap at the start. Most of these tests depend on the time
 * stepped between two taps, since a mistake makes sheep ignore taps for a while.
 */
namespace Games.Tests;

public sealed class CountingTests : TestApp
{
    [CarefulPlayer("counting", 1.5, 2.5)]
    private static Node Tap(IMiniGameController game) => ((MG_Counting)game).Next.Node;

    [SeededPuzzle("counting", "3 2+2 9-7 8-3 10-9 3+3 8 7 9", "09f3cdeb52f2aa80")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms) =>
        [string.Join(" ", CountingSheep.Make(9, "nnnn+-", random, forms).Select(sheep => sheep.Text))];

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(9)]
    [InlineData(10)]
    public void Every_sheep_is_in_the_grid_once(int count)
    {
        for (var seed = 0; seed < 20; seed++)
        {
            var sheep = CountingSheep.Make(count, "n+-x/", Seeds.Random($"{seed}"), Seeds.Random("f"));
            Assert.Equal(Enumerable.Range(1, count), sheep.Select(one => one.Number).Order());
            // The text may be a calculation such as 9-7, so its value is compared and not the text
            // itself.
            Assert.All(sheep, one => Assert.Equal(one.Number, Numbers.Value(one.Text)));
        }
    }

    /// <summary>A photo beyond the cell would hide the neighbour's number.</summary>
    [Fact]
    public void A_photo_stays_within_its_cell()
    {
        var config = new MG_Counting.CountingConfig { shapeInfo = new() { key = PlayerImageMinigameAsset.Card } };
        using var stage = new Stage(Host, "counting", Json.Write(config));
        Assert.All(
            stage.Get<MG_Counting>().Sheep,
            sheep => Assert.True(sheep.Node.FindChild<ItemCard>()!.Node.Box.CurrentSize.X < sheep.Node.Box.CurrentSize.X)
        );
    }

    [Fact]
    public void A_wrong_tap_gives_no_points_and_the_round_continues()
    {
        using var stage = new Stage(Host, "counting");
        var game = stage.Get<MG_Counting>();
        Host.StepFor(0.5);
        var wrong = game.Sheep[5];
        stage.Tap(wrong.Node);
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
        Host.StepFor(1.5);
        for (var i = 1; i <= 9; i++)
        {
            Assert.Equal(i, Numbers.Value(game.Next.Text));
            stage.Tap(game.Next.Node);
        }
        // The last tap does not finish the round at once; the result follows within six seconds.
        Assert.Empty(stage.Finished);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 6));
        Assert.InRange(stage.Finished[0].userScore, 4500, 5200);
    }

    [Fact]
    public void One_mistake_affects_one_sheep_and_a_second_one_soon_after_all_sheep()
    {
        using var stage = new Stage(Host, "counting");
        var game = stage.Get<MG_Counting>();
        Host.StepFor(0.5);
        stage.Tap(game.Sheep[5].Node);
        stage.Tap(game.Next.Node);
        // The right sheep still reacted straight after the mistake, so Next moved on from number 1
        // to number 2.
        Assert.Equal(game.Sheep[1], game.Next);
        Host.StepFor(3);
        stage.Tap(game.Sheep[6].Node);
        stage.Tap(game.Next.Node);
        // The second mistake came about three seconds after the first, so the right sheep ignored
        // its tap and Next is unchanged.
        Assert.Equal(game.Sheep[1], game.Next);
        Host.StepFor(5);
        stage.Tap(game.Sheep[7].Node);
        stage.Tap(game.Next.Node);
        // After five quiet seconds a mistake again affects only the wrong sheep, and the tap on
        // number 2 counts.
        Assert.Equal(game.Sheep[2], game.Next);
    }

    /// <summary>The second mistake follows as soon as the sheep react again.</summary>
    [Fact]
    public void Numbers_are_pale_while_taps_are_ignored()
    {
        using var stage = new Stage(Host, "counting");
        var game = stage.Get<MG_Counting>();
        Host.StepFor(0.5);
        stage.Tap(game.Sheep[5].Node);
        Host.StepFor(1.05);
        stage.Tap(game.Sheep[6].Node);
        Assert.Equal(2, game.penaltyCount);
        Host.StepFor(0.6);
        // The sheep due next was not tapped by mistake, yet its number is pale too, as the second
        // mistake affects all sheep. Two seconds later it must be fully opaque again.
        Assert.InRange(game.Next.Node.FindChild<Label>()!.Color.A, 0.4f, 0.5f);
        Host.StepFor(2);
        Assert.Equal(1, game.Next.Node.FindChild<Label>()!.Color.A);
    }

    [Fact]
    public void A_sheep_tapped_after_a_slow_frame_keeps_its_check_mark()
    {
        using var stage = new Stage(Host, "counting");
        var game = stage.Get<MG_Counting>();
        Host.StepFor(0.5);
        stage.Tap(game.Sheep[5].Node);
        var first = game.Next;
        // The clock of the round continues in a slow frame, the delayed calls of the sheep don't.
        Host.RunFrame(1);
        stage.Tap(first.Node);
        Assert.NotEqual(first, game.Next);
        Host.StepFor(1.5);
        // The number must still be invisible after the delayed calls have run, or it would
        // reappear over the check mark.
        Assert.Equal(0, first.Node.FindChild<Label>()!.Color.A);
    }

    /// <summary>The player taps the next wrong sheep while the right one still hops.</summary>
    [Fact]
    public void A_number_and_its_mark_never_overlap()
    {
        using var stage = new Stage(Host, "counting");
        var game = stage.Get<MG_Counting>();
        Host.StepFor(0.5);
        stage.Tap(game.Sheep[5].Node);
        stage.Tap(game.Next.Node);
        stage.Tap(game.Sheep[6].Node);
        Assert.Equal(2, game.penaltyCount);
        // Looks twice, 0.5 and 3.5 seconds after the taps, to cover both the running effects and
        // the state after them.
        foreach (var seconds in new[] { 0.5, 3 })
        {
            Host.StepFor(seconds);
            Assert.All(
                game.Sheep,
                sheep =>
                    Assert.True(
                        sheep.Node.FindChild<Label>()!.Color.A == 0 || sheep.Node.FindChildren<Glyph>().All(sign => !sign.ActiveAndEnabled)
                    )
            );
        }
        // Without a visible mark on the sheep that was tapped correctly, the checks above would
        // also pass if no mark were ever shown.
        Assert.True(game.Sheep[0].Node.FindChild<Glyph>()!.ActiveAndEnabled);
    }

    /// <summary>
    /// The points depend on the time taken and on the number of sheep tapped; with the default
    /// config an instant ninth tap gives 500, a first tap after two seconds 50.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 1, 246)]
    [InlineData(2, 1, 50)]
    [InlineData(0, 9, 500)]
    public void Quicker_taps_give_more_points(float seconds, int tapped, int points) =>
        Assert.Equal(points, new MG_Counting.CountingConfig().TapPoints(seconds, tapped));
}
