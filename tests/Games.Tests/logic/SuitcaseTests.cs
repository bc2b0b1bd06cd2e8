/*
 * Checks the suitcase game, in which fruit is packed into the cells of one basket and the answer
 * is tapped in a second basket that is turned and sometimes mirrored. The tests read the current
 * Question from the game, work out from it which cell to tap, and wait for the turn to end before
 * they go on. Geometry, the judging of taps, ambiguous questions and the limits of the options are
 * each covered by a test.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class SuitcaseTests : TestApp
{
    [CarefulPlayer("suitcase", 2, 6)]
    private static Node Tap(IMiniGameController playing) => ((MG_Suitcase)playing).Correct.Node;

    /// <summary>
    /// Each fruit is written as fruit@cell, followed by the turn in degrees and the mirroring. In
    /// the first line fruit 1 lies in cell 8 and the suitcase is turned by 180 degrees.
    /// </summary>
    [SeededPuzzle("suitcase", "1@8 31@2 14@3 12@7 25@6 180 False", "cc1fb5b259aaf40e")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 5)
            .Select(_ =>
            {
                var question = SuitcaseQuestions.Next(33, new(), random);
                var packed = string.Join(' ', question.Fruits.Select(one => $"{one.Fruit}@{one.Cell}"));
                return $"{packed} {question.Turn} {question.IsMirrored}";
            });

    [Fact]
    public void The_turned_suitcase_shows_the_fruit_in_the_same_cells()
    {
        using var stage = new Stage(Host, "suitcase");
        var game = stage.Get<MG_Suitcase>();
        var turn = 0f;
        for (var i = 0; i < 6; i++)
        {
            Host.StepFor(1);
            // The basket keeps its angle between questions, so the turns add up: 90 and then 180
            // degrees leave it at 270.
            turn += game.Question.Turn;
            foreach (var (original, turned) in game._originalBasket.Cells.Zip(game._rotatedBasket.Cells))
            {
                // The turned basket is drawn larger, by 560 / 450. Mirroring has to come before
                // the rotation: the offset (100, 0) becomes (-124, 0) and after 90 degrees (0,
                // -124), while the reverse order would end at (0, 124).
                var place = Offset(original.Node, game._originalBasket.Node) * (560f / 450);
                if (game.Question.IsMirrored)
                    place.X = -place.X;
                place = Vector2.Transform(place, Matrix3x2.CreateRotation(turn * MathF.PI / 180));
                Assert.True(Vector2.Distance(place, Offset(turned.Node, game._rotatedBasket.Node)) < 2);
            }
            stage.Tap(game.Correct.Node);
            stage.WaitForTurn();
        }
        Assert.Equal((6, 6), stage.Finished[0].achieved);

        static Vector2 Offset(Node cell, Node basket) => cell.WorldPosition - basket.WorldPosition;
    }

    /// <summary>
    /// The first tap hits a cell with a visible fruit and the question goes on. The second picks a
    /// cell that none of the question's fruits belongs to, so it is empty but not the answer, and
    /// ends the question without points.
    /// </summary>
    [Fact]
    public void A_wrong_empty_cell_is_a_mistake_and_a_full_one_is_ignored()
    {
        using var stage = new Stage(Host, "suitcase");
        var game = stage.Get<MG_Suitcase>();
        Host.StepFor(1);
        stage.Tap(game._rotatedBasket.Cells[game.Question.Fruits[1].Cell].Node);
        Host.StepFor(0.1);
        Assert.True(stage.Game.GamePlaying);
        stage.Tap(game._rotatedBasket.Cells.Where((_, cell) => game.Question.Fruits.All(packed => packed.Cell != cell)).First().Node);
        Host.StepFor(0.1);
        Assert.False(stage.Game.GamePlaying);
        stage.WaitForTurn();
        Assert.Equal(0, game.ScoreEarned);
    }

    /// <summary>With one fruit in the middle column, the player cannot see if the suitcase is mirrored.</summary>
    [Fact]
    public void If_two_cells_look_right_both_are_accepted()
    {
        using var stage = new Stage(Host, "suitcase", "{\"numFruits\": 2, \"questions\": 20}");
        var game = stage.Get<MG_Suitcase>();
        var twins = 0;
        for (var i = 0; i < 20; i++)
        {
            Host.StepFor(1);
            var twin = game.Question.Twin(3);
            if (twin != null)
                twins++;
            stage.Tap(twin is { } place ? game._rotatedBasket.Cells[place].Node : game.Correct.Node);
            stage.WaitForTurn();
        }
        // Both kinds of question must have come up among the 20, or the test would not have tried
        // the twin cell and the normal answer.
        Assert.InRange(twins, 1, 19);
        Assert.Equal((20, 20), stage.Finished[0].achieved);
    }

    /// <summary>
    /// The grid is held between 4 and 25 cells. The last case names no rows or columns and gets the
    /// usual 9.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 2, \"numRows\": 0, \"numColumns\": -1, \"numFruits\": 99, \"maxMirrorCheckValue\": 0}", 4)]
    [InlineData("{\"timer\": 1, \"numRows\": 900, \"numColumns\": 900, \"minRotationMultiplier\": 9, \"maxRotationMultiplier\": 2}", 25)]
    [InlineData("{\"timer\": 1, \"collectionInfo\": {\"assetKey\": \"gone\"}, \"rotationIncrements\": 1e38}", 9)]
    public void Invalid_options_are_limited_to_playable_ones(string options, int cells)
    {
        using var stage = new Stage(Host, "suitcase", options);
        Assert.Equal(cells, stage.Get<MG_Suitcase>()._rotatedBasket.Cells.Count);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 12));
    }
}
