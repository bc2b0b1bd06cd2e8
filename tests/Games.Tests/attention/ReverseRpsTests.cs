/*
 * Checks the rock, paper, scissors game in which the player is told whether to win or to lose. The
 * rules are tested on ReverseRpsQuestions with moving switched off, and the moving of the answers
 * is tested on the running game, where the order is read from the screen positions of the tiles.
 */
namespace Games.Tests;

public sealed class ReverseRpsTests : TestApp
{
    [CarefulPlayer("reverserps", 1, 3)]
    private static Node Tap(IMiniGameController game) => ((MG_reverseRPS)game).CorrectButton;

    [SeededPuzzle("reverserps", "Question { Shown = 2, Wins = True, Correct = 1, Moved = 0 }", "f33187ee427bbe0b")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        var questions = new ReverseRpsQuestions(moves: true, random);
        return Enumerable.Range(0, 10).Select(_ => questions.Next()).Select(question => $"{question}");
    }

    [Fact]
    public void Paper_beats_rock_rock_beats_scissors_and_scissors_beat_paper()
    {
        var questions = new ReverseRpsQuestions(moves: false, Seeds.Random("hands"));
        var wins = new[] { ("paper", "rock"), ("rock", "scissors"), ("scissors", "paper") };
        for (var i = 0; i < 200; i++)
        {
            var question = questions.Next();
            var (shown, answer) = (ReverseRpsQuestions.Hands[question.Shown], ReverseRpsQuestions.Hands[question.Correct]);
            // Pairs are (winner, loser). If rock is shown and the answer must win, the pair is
            // ("paper", "rock"); if it must lose, it is ("rock", "scissors").
            Assert.Contains(question.Wins ? (answer, shown) : (shown, answer), wins);
            Assert.Equal(0, question.Moved);
        }
    }

    /// <summary>From the second question on, one hand moves to the front, and the new order stays.</summary>
    [Fact]
    public void One_answer_moves_to_the_front_and_the_order_stays()
    {
        using var stage = new Stage(Host, "reverserps");
        var game = stage.Get<MG_reverseRPS>();
        Host.StepFor(1);
        var row = Row();
        Assert.Equal(game.answerButtons, row);
        for (var i = 0; i < 5; i++)
        {
            stage.Tap(game.CorrectButton);
            stage.WaitForTurn();
            Host.StepFor(1);
            var now = Row();
            // A different hand must come to the front each time, so moving the one that is already
            // there would fail.
            Assert.NotEqual(row[0], now[0]);
            // Without the new front tile, the old row must equal the rest of the new row, in the
            // same order.
            Assert.Equal(row.Where(tile => tile != now[0]), now.Skip(1));
            row = now;
        }
        Assert.Equal(0, game.penaltyCount);

        List<AnswerTile> Row() => [.. game.answerButtons.OrderBy(tile => tile.Node.WorldPosition.X)];
    }
}
