/*
 * Checks the game in which one emoji face differs from the rest. ImposterEmojiQuestions is tested
 * alone over many seeds, and the running game is used to see what a wrong tap does to the tiles.
 * Both rely on a question having one place whose face differs, while the remaining tiles share one
 * face.
 */
namespace Games.Tests;

public sealed class ImposterEmojiTests : TestApp
{
    [CarefulPlayer("imposteremoji", 1.5, 5)]
    private static Node Tap(IMiniGameController game) => ((MG_imposterEmoji)game).CorrectButton;

    [SeededPuzzle("imposteremoji", "3: 1/302/2.9 1/55/2.4 1/183/2.8 7/52/2.1", "72a8433c9230af2f")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        // In the expected text, "3:" is the place of the odd tile: tile 3 has face 7, and tiles 0
        // to 2 have face 1.
        var questions = new ImposterEmojiQuestions(4, random);
        return Enumerable
            .Range(0, 5)
            .Select(_ => questions.Next())
            .Select(q => $"{q.Place}: {string.Join(" ", q.Tiles.Select(tile => $"{tile.Face}/{tile.Angle}/{tile.Spin}"))}");
    }

    [Fact]
    public void After_a_mistake_all_faces_have_the_same_angle()
    {
        using var stage = new Stage(Host, "imposteremoji");
        var game = stage.Get<MG_imposterEmoji>();
        Host.StepFor(1);
        var faces = game._gridSizer.Node.Children.Select(tile => tile.Find("Face")!).ToList();
        Assert.True(Apart() > 10);
        stage.Tap(game._gridSizer.Node.Children.First(tile => tile != game.CorrectButton));
        Host.StepFor(0.6);
        Assert.True(Apart() < 1);

        // Spread between the largest and the smallest angle. It reads the nodes anew on each call,
        // so the same function serves before and after the mistake.
        float Apart() => faces.Max(face => face.Angle) - faces.Min(face => face.Angle);
    }

    [Fact]
    public void One_face_differs_and_is_similar_to_all_others()
    {
        var pairs = new HashSet<(string, string)>();
        for (var seed = 0; seed < 1500; seed++)
        {
            var questions = new ImposterEmojiQuestions(15, Seeds.Random($"{seed}"));
            var (odd, common) = Pair(questions);
            // The first question has a pair that is easy to tell apart.
            Assert.Contains(new[] { odd, common }, face => face is "a8" or "b4" or "c5" or "d2");
            // The set drops repeated pairs. The odd face comes first in each pair, which the final
            // check depends on.
            pairs.Add((odd, common));
            pairs.Add(Pair(questions));
        }
        // Every face is sometimes the different one.
        Assert.Equal(ImposterEmojiQuestions.Faces.Order(), pairs.Select(pair => pair.Item1).Distinct().Order());

        static (string Odd, string Common) Pair(ImposterEmojiQuestions questions)
        {
            var (place, tiles) = questions.Next();
            // Single fails if the tiles apart from the odd one show more than one face.
            var others = Assert.Single(tiles.Where((_, i) => i != place).Select(tile => tile.Face).Distinct());
            var (odd, common) = (ImposterEmojiQuestions.Faces[tiles[place].Face], ImposterEmojiQuestions.Faces[others]);
            Assert.NotEqual(odd, common);
            // Similar faces have names with the same first letter, such as "a8" and another "a"
            // face.
            Assert.Equal(odd[0], common[0]);
            return (odd, common);
        }
    }
}
