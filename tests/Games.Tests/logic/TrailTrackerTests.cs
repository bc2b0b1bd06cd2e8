/*
 * Checks the trail tracker, where a row of arrow cards leads from a start point to the cell that
 * must be tapped. TrailQuestion is tested alone for its geometry, and the rest runs on a Stage.
 * There the tests follow the gold fill of the cards, which marks the current move during the
 * question, replays the trail after a mistake and shows the shortcut after a right answer.
 */
namespace Games.Tests;

// The delays of the dots are drawn from the round's random too.
[BuildsOnAnswers("trailtracker")]
public sealed class TrailTrackerTests : TestApp
{
    [CarefulPlayer("trailtracker", 2, 6)]
    private static Node Tap(IMiniGameController playing) => ((MG_trailTracker2)playing).Correct.Node;

    /// <summary>
    /// A line holds the target, the x and y of the start, and the first letter of each move, which
    /// is enough because the four directions begin with different letters.
    /// </summary>
    [SeededPuzzle("trailtracker", "31 30 DLDRUR", "cf54d34a94f50fa1")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 5)
            .Select(_ =>
            {
                var question = new TrailQuestion(6, 6, 6, 33, random);
                var moves = string.Concat(question.Moves.Select(move => move.ToString()[0]));
                return $"{question.Target} {question.Points[0].x}{question.Points[0].y} {moves}";
            });

    [Fact]
    public void The_trail_follows_its_arrows_and_never_leaves_the_grid()
    {
        var random = Seeds.Random("trail");
        for (var i = 0; i < 5000; i++)
        {
            // The grids run from 2 to 10 columns and 1 to 7 rows, so a trail of 12 moves often
            // meets an edge.
            var (columns, rows) = (2 + i % 9, 1 + i % 7);
            var question = new TrailQuestion(columns, rows, 12, 1, random);
            Assert.All(question.Points, point => Assert.True(point.x >= 0 && point.y >= 0 && point.x < columns && point.y < rows));
            Assert.Equal(question.Points[^1], question.Moves.Aggregate(question.Points[0], (point, move) => point + move));
            // Shortcut returns indexes into Moves, not moves. For the moves DLDRUR one Down
            // cancels the Up and one Right cancels the Left, so two indexes remain, one of a Down
            // and one of a Right. They must still lead to the same end.
            var shortcut = question.Shortcut().ConvertAll(move => question.Moves[move]);
            Assert.Equal(question.Points[^1], shortcut.Aggregate(question.Points[0], (point, move) => point + move));
            Assert.False(shortcut.Contains(TrailQuestion.Direction.Up) && shortcut.Contains(TrailQuestion.Direction.Down));
            Assert.False(shortcut.Contains(TrailQuestion.Direction.Left) && shortcut.Contains(TrailQuestion.Direction.Right));
        }
    }

    [Fact]
    public void After_a_mistake_the_trail_is_shown_until_the_next_question()
    {
        using var stage = new Stage(Host, "trailtracker");
        var game = stage.Get<MG_trailTracker2>();
        // Wait until the dots have appeared.
        Host.StepFor(0.6);
        stage.Tap(game.Cells.First(cell => cell != game.Correct).Node);
        // The trail is shown card by card.
        var cards = game._movesGridSizer.Node.Children.Select(card => card.Get<Box>()!).ToList();
        foreach (var (move, card) in cards.Index())
        {
            Assert.True(Host.StepUntil(() => card.Style.Fill == Look.Gold, 1));
            // Points holds one point more than there are moves, and the point with a move's index
            // is where that move begins. The guide therefore stands on the cell that the marked
            // card leaves.
            Assert.Equal(game.CellOf(game.Question.Points[move]).Face, game._guide.Parent);
        }
        // After the last card the guide disappears, while the whole trail and the mark on the
        // right cell stay until the next question.
        Host.StepFor(0.6);
        Assert.False(game._guide.On);
        Assert.Equal(game.Question.Points.Count, game.trail.Points.Count);
        Assert.Equal(game.Correct.Face, game._endPointIndicator.Parent);
        Assert.Equal(0, game.ScoreEarned);
        Assert.Equal(0, game.chest.Count);
        stage.WaitForTurn();
        Host.StepFor(1);
        Assert.Empty(game.trail.Points);
        Assert.False(game._endPointIndicator.On);
        stage.Tap(game.Correct.Node);
        stage.WaitForTurn();
        // The mistake must not spoil the next question: it gives its full range of points and the
        // first entry in the chest.
        Assert.InRange(game.ScoreEarned, 800, 1000);
        Assert.Equal(1, game.chest.Count);
    }

    [Fact]
    public void The_cards_are_marked_one_at_a_time_until_the_answer()
    {
        using var stage = new Stage(Host, "trailtracker");
        var game = stage.Get<MG_trailTracker2>();
        var cards = game._movesGridSizer.Node.Children.Select(card => card.Get<Box>()!).ToList();
        for (var card = 0; card < cards.Count; card++)
        {
            Host.StepFor(card == 0 ? 1 : 0.6);
            // Single throws if no card or more than one is gold, so this also proves that the
            // previous mark is gone.
            Assert.Equal(cards[card], cards.Single(shown => shown.Style.Fill == Look.Gold));
        }
        stage.Tap(game.Correct.Node);
        Host.StepFor(0.3);
        // The cards that remain without the pairs that cancel each other out.
        Assert.Equal(game.Question.Shortcut(), cards.Index().Where(card => card.Item.Style.Fill == Look.Gold).Select(card => card.Index));
    }

    /// <summary>
    /// The smallest grid has 2 dots and the largest 100. The rounds must also end in time when the
    /// delay after a wrong answer is set to 1e9.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"numCellColumns\": 0, \"numCellRows\": -4, \"numMoves\": 0, \"dotsColor\": []}", 2)]
    [InlineData("{\"timer\": 1, \"numCellColumns\": 9999, \"numCellRows\": 9999, \"numMoves\": 9999, \"wrongAnswerDelay\": 1e9}", 100)]
    public void Invalid_options_are_limited_to_playable_ones(string options, int dots)
    {
        using var stage = new Stage(Host, "trailtracker", options);
        Assert.Equal(dots, stage.Get<MG_trailTracker2>().Cells.Count);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 15));
    }
}
