/*
 * Verifies that folding-net questions have exactly one right solid and that the drawn net agrees
 * with it. A view's Combo names three faces by digit, in the order top, left, right; Folds decides
 * from geometry alone whether they can meet like that, independently of the index stored in the
 * question. The picture test follows the same digits through the palette to the colours and
 * compares them with pixels of the folded net.
 */
using System.Numerics;
using SkiaSharp;

namespace Games.Tests;

public sealed class Objects3DTests : TestApp
{
    /// <summary>Directions of the faces of a folded net: the middle one up, the others around it counterclockwise.</summary>
    private static readonly Vector3[] Cube = [Vector3.UnitZ, Vector3.UnitY, -Vector3.UnitX, -Vector3.UnitY, Vector3.UnitX, -Vector3.UnitZ];

    [CarefulPlayer("objects3d", 2, 6)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_Objects3D)playing;
        return game.answerButtons[game.Question.Correct].Node;
    }

    [SeededPuzzle("objects3d", "False 425130 1 014 023 031 035", "ba2b787cfa4f7eb1")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 5).Select(_ => Show(SolidQuestions.Next(6, 4, random)));

    /// <summary>
    /// The palette is printed as colour indexes in face order, followed by the index of the right
    /// view and the views themselves.
    /// </summary>
    private static string Show(SolidQuestions.Question question) =>
        $"{question.IsCube} {string.Concat(question.Palette)} {question.Correct} "
        + string.Join(' ', question.Views.Select(view => view.Combo));

    /// <summary>True if the three faces meet in a corner and have this order when seen from outside.</summary>
    private static bool Folds(bool isCube, string combo)
    {
        var faces = combo.Select(face => face - '0').ToList();
        // The triple product is 1, 0 or -1 for these unit vectors. Combo 012 gives 1 and folds,
        // 021 gives -1 as its mirror image, and 015 gives 0 because faces 0 and 5 are opposite.
        if (isCube)
            return Vector3.Dot(Vector3.Cross(Cube[faces[0]], Cube[faces[1]]), Cube[faces[2]]) > 0.5f;
        // Without a cube, face 0 must come first, followed by two neighbouring sides in
        // counterclockwise order with 4 wrapping to 1: 023 and 041 fold, 014 and 035 do not.
        return faces is [0, >= 1 and <= 4, >= 1 and <= 4] && faces[2] == faces[1] % 4 + 1;
    }

    [Theory]
    [InlineData(4)]
    [InlineData(12)]
    public void Exactly_one_solid_can_be_folded_from_the_net(int views)
    {
        var random = Seeds.Random($"solids {views}");
        for (var i = 0; i < 3000; i++)
        {
            var question = SolidQuestions.Next(6, views, random);
            Assert.Equal(views, question.Views.Select(view => view.Combo).Distinct().Count());
            // Checks both directions: the right view must fold and the others must not.
            for (var view = 0; view < views; view++)
                Assert.True(view == question.Correct == Folds(question.IsCube, question.Views[view].Combo), Show(question));
        }
    }

    [Fact]
    public void The_folded_net_shows_the_same_faces_as_the_right_answer()
    {
        using var stage = new Stage(Host, "objects3d", "{\"questions\": 40}");
        var game = stage.Get<MG_Objects3D>();
        using var picture = new SKBitmap(612, 466);
        using var canvas = new SKCanvas(picture);
        for (var i = 0; i < 40; i++)
        {
            Assert.True(Host.StepUntil(() => game.GamePlaying, 5));
            Host.StepFor(0.5);
            var question = game.Question;
            stage.Tap(Tap(game));
            Host.StepFor(0.45);
            // The net has to be drawn before the next question replaces it, so the wait after the
            // tap must stay short enough for this to hold.
            Assert.Same(question, game.Question);
            // The bitmap is reused, so pixels of the previous net must go first.
            canvas.Clear();
            game.Node.FindChildren<FoldingNet>().Single().Draw(canvas, picture.Width, picture.Height, 1);
            // Top, left and right.
            foreach (var (face, (x, y)) in question.Views[question.Correct].Combo.Zip([(306, 138), (252, 233), (360, 233)]))
            {
                // The digit selects a palette entry, which selects the colour: with palette
                // 425130, face 2 has colour 5. The summed channel difference may reach 80, so
                // shading or blending does not fail the test.
                var (seen, color) = (picture.GetPixel(x, y), MG_Objects3D._colors[question.Palette[face - '0']].ToSkColor());
                Assert.InRange(
                    Math.Abs(seen.Red - color.Red) + Math.Abs(seen.Green - color.Green) + Math.Abs(seen.Blue - color.Blue),
                    0,
                    80
                );
            }
        }
    }

    /// <summary>
    /// The number of answers is kept within 2 and 12, here reached from -3 and 1000.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"numButtons\": -3}", 2)]
    [InlineData("{\"timer\": 1, \"questions\": 2, \"numButtons\": 1000}", 12)]
    public void Invalid_options_are_limited_to_playable_ones(string options, int views)
    {
        using var stage = new Stage(Host, "objects3d", options);
        Assert.Equal(views, stage.Get<MG_Objects3D>().answerButtons.Count);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 12));
    }
}
