/*
 * Examines dot patterns that are shown turned and must be recognised among answer tiles. In both
 * the generated questions and the game, tile 0 is the right answer, and Places is a separate list,
 * so the tests need no search. Show and Turned work on a text of nine digits, which lets the
 * uniqueness test turn patterns without using the game's own rotation. The stage tests read node
 * angles and positions at set moments, so their steps of time matter.
 */
namespace Games.Tests;

public sealed class RotatorTests : TestApp
{
    [CarefulPlayer("rotator", 1.5, 4)]
    private static Node Tap(IMiniGameController playing) => ((MG_rotator)playing).AnswerTiles[0].Node;

    [SeededPuzzle("rotator", "23 2 011011000 110100110 000111001 011110000 111110000 34102", "cb8f6718b97087ea")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        // One generator serves all five questions, so each result depends on those drawn before
        // it.
        var questions = new RotatorQuestions(33, 5, random);
        return Enumerable
            .Range(0, 5)
            .Select(_ =>
            {
                var question = questions.Next();
                return $"{question.Item} {question.Turns} {string.Join(" ", question.Tiles.Select(Show))} {string.Concat(question.Places)}";
            });
    }

    private static string Show(RotatorQuestions.Tile tile) => string.Concat(Enumerable.Range(0, 9).Select(dot => tile.Has(dot) ? 1 : 0));

    /// <summary>
    /// A quarter turn clockwise: each dot takes its value from row 2 - column and column row of the
    /// old pattern. A single dot at index 0, top left, moves to index 2, top right.
    /// </summary>
    private static string Turned(string pattern) =>
        string.Concat(Enumerable.Range(0, 9).Select(dot => pattern[(2 - dot % 3) * 3 + dot / 3]));

    [Fact]
    public void Only_the_right_tile_matches_the_turned_pattern_and_patterns_do_not_repeat()
    {
        var questions = new RotatorQuestions(10, RotatorQuestions.MaxTiles, Seeds.Random("all"));
        var last = 0;
        for (var i = 0; i < 3000; i++)
        {
            var question = questions.Next();
            var asked = Show(question.Tiles[0]);
            // Only direct repetition is ruled out; a pattern may come back later. The starting
            // value 0 also makes an empty first pattern fail.
            Assert.NotEqual(last, question.Tiles[0].Pattern);
            last = question.Tiles[0].Pattern;
            foreach (var other in question.Tiles.Skip(1).Select(Show))
            {
                var turned = other;
                // Compares the wrong tile as it is and after one, two and three quarter turns; a
                // fourth would restore it. Any match would give the player a second right answer.
                for (var turn = 0; turn < 4; turn++, turned = Turned(turned))
                    Assert.NotEqual(asked, turned);
            }
        }
    }

    [Fact]
    public void Answers_are_upright_when_they_can_be_tapped()
    {
        using var stage = new Stage(Host, "rotator");
        var game = stage.Get<MG_rotator>();
        for (var question = 0; question < 4; question++)
        {
            Host.StepFor(0.5);
            // The remainder treats full turns as upright, so 360 and -360 both count as 0.
            Assert.All(game.AnswerTiles, tile => Assert.Equal(0, MathF.IEEERemainder(tile.Node.Angle, 360), 0.01f));
            stage.Tap(game.AnswerTiles[0].Node);
            stage.WaitForTurn();
        }
    }

    [Fact]
    public void The_first_patterns_are_shown_upright_before_they_turn()
    {
        using var stage = new Stage(Host, "rotator");
        var game = stage.Get<MG_rotator>();
        for (var question = 0; question < 4; question++)
        {
            // Read before any time passes, since the pattern has turned two seconds later. The
            // fourth question's starting angle is not checked.
            var upright = game.questionTile.Turning.Angle;
            Host.StepFor(2);
            if (question < 3)
                Assert.Equal(0, upright, 0.01f);
            var turned = MathF.IEEERemainder(game.questionTile.Turning.Angle, 360);
            // At rest the pattern must stand at a whole quarter turn: 270 becomes -90 above and
            // leaves 0 here.
            Assert.Equal(0, MathF.IEEERemainder(turned, 90), 0.01f);
            stage.Tap(game.AnswerTiles[0].Node);
            stage.WaitForTurn();
        }
    }

    /// <summary>
    /// The tile count is limited to between 2 and 13, and an unknown collection with size 0 must
    /// still give playable questions.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"y\": 0, \"z\": 0}", 2)]
    [InlineData("{\"timer\": 4, \"y\": 1000, \"z\": 0, \"collectionInfo\": {\"assetKey\": \"gone\", \"size\": 0}}", 13)]
    public void Invalid_options_are_limited_to_playable_ones_and_tiles_may_swap(string options, int tiles)
    {
        using var stage = new Stage(Host, "rotator", options);
        var game = stage.Get<MG_rotator>();
        Assert.Equal(tiles, game.AnswerTiles.Count);
        Host.StepFor(0.5);
        // ToList keeps the positions of this moment; a lazy query would read the later ones and
        // always find them equal.
        var places = game.AnswerTiles.Select(tile => tile.Node.Position).ToList();
        Host.StepFor(1.2);
        // Movement is required only of the larger set.
        if (tiles > 2)
            Assert.NotEqual(places, game.AnswerTiles.Select(tile => tile.Node.Position));
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 12));
    }
}
