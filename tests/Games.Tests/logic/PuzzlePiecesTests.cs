/*
 * Tests jigsaw questions in which one piece of a 3 by 3 picture is missing and several candidates
 * are offered. The rule is checked on bare PieceQuestion objects by rebuilding the gap's outline
 * from its neighbours, and the stage tests then answer questions in a running game. Tap relies on
 * the answer buttons having the same order as the candidates.
 */
namespace Games.Tests;

public sealed class PuzzlePiecesTests : TestApp
{
    [CarefulPlayer("puzzlepieces", 1.5, 4)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_puzzlePieces)playing;
        return game.answerButtons[game.Question.Fitting].Node;
    }

    [SeededPuzzle("puzzlepieces", "4 0: 1-111 -1-111 1111 1-1-11", "49b86c2fb2dd6726")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 4)
            .Select(_ =>
            {
                var question = new PieceQuestion(4, random);
                return $"{question.Missing} {question.Fitting}: {string.Join(" ", question.Candidates.Select(Show))}";
            });

    /// <summary>
    /// The sides are written without separators, so 1-111 reads as top 1, right -1, bottom 1, left
    /// 1.
    /// </summary>
    private static string Show(JigsawOutline piece) => $"{piece.Top}{piece.Right}{piece.Bottom}{piece.Left}";

    [Fact]
    public void Exactly_one_candidate_fits_into_the_gap()
    {
        for (var candidates = 2; candidates <= 5; candidates++)
        {
            var random = Seeds.Random($"{candidates}");
            for (var i = 0; i < 1000; i++)
            {
                var question = new PieceQuestion(candidates, random);
                // Pieces are numbered row by row: 5 is row 1, column 2.
                var (row, column) = Math.DivRem(question.Missing, 3);
                // Touching sides must be opposite numbers, and sides on the rim are 0. For gap 5
                // the right side is therefore 0, and the others negate the bottom of piece 2, the
                // top of piece 8 and the right of piece 4.
                var gap = new JigsawOutline(
                    row > 0 ? -question[question.Missing - 3].Bottom : 0,
                    column < 2 ? -question[question.Missing + 1].Left : 0,
                    row < 2 ? -question[question.Missing + 3].Top : 0,
                    column > 0 ? -question[question.Missing - 1].Right : 0
                );
                // Single throws if no candidate or more than one equals the gap, so this proves
                // uniqueness as well as the stored index.
                Assert.Equal(question.Fitting, question.Candidates.Index().Single(piece => piece.Item == gap).Index);
                Assert.Equal(candidates, question.Candidates.Distinct().Count());
            }
        }
    }

    [Fact]
    public void The_right_piece_fills_the_gap_and_the_next_question_has_another_gap()
    {
        using var stage = new Stage(Host, "puzzlepieces");
        var game = stage.Get<MG_puzzlePieces>();
        var first = game.Question;
        stage.WaitForTurn();
        stage.Tap(Tap(game));
        Host.StepFor(0.4);
        Assert.InRange(game.ScoreEarned, 900, 1000);
        stage.WaitForTurn();
        Assert.NotEqual(first, game.Question);
        // The button after the right one is wrong, with 3 wrapping to 0; it must bring the penalty
        // count to exactly 1.
        stage.Tap(game.answerButtons[(game.Question.Fitting + 1) % 4].Node);
        stage.WaitForTurn();
        Assert.Equal(1, game.penaltyCount);
    }

    /// <summary>
    /// The number of candidates is held between 2 and 5. Even a timer of 0 and an odd image name
    /// must lead to a finished game.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"x\": 0}", 2)]
    [InlineData("{\"timer\": 0, \"x\": 7000, \"modImage\": {\"fileName\": \"../x\", \"isCustom\": false}}", 5)]
    public void Invalid_options_are_limited_to_playable_ones(string options, int candidates)
    {
        using var stage = new Stage(Host, "puzzlepieces", options);
        Assert.Equal(candidates, stage.Get<MG_puzzlePieces>().answerButtons.Count);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
    }
}
