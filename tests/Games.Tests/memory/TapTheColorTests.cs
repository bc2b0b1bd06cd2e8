/*
 * Checks the game that matches drops of paint to pails. PaintPails.Make and PaintColor.Apart are
 * tested directly, the first over many seeds; the staged tests tap pails after goButton has
 * started the answers, or let a round with odd options run out.
 */
namespace Games.Tests;

public sealed class TapTheColorTests : TestApp
{
    [CarefulPlayer("tapthecolor", 0.7, 1.5)]
    private static Node Tap(IMiniGameController game) => ((MG_tapTheColor)game).Next;

    [SeededPuzzle("tapthecolor", "19 19 27 6 27 19 | 27 27 6 19 19 19", "b999a5256a3971ee")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 5)
            .Select(_ => PaintPails.Make(3, 6, 33, random))
            .Select(paints => $"{string.Join(" ", paints.Pails)} | {string.Join(" ", paints.Drops)}");

    [Theory]
    [InlineData(2, 4, 2)]
    [InlineData(4, 4, 33)]
    [InlineData(9, 9, 9)]
    public void Every_drop_has_a_pail_and_every_colour_is_used(int colors, int pails, int items)
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var paints = PaintPails.Make(colors, pails, items, Seeds.Random($"{seed}"));
            Assert.Equal((pails, colors), (paints.Pails.Count, paints.Pails.Distinct().Count()));
            // Sorting both lists compares them as multisets: each colour needs as many pails as
            // drops, whatever their order.
            Assert.Equal(paints.Pails.Order(), paints.Drops.Order());
        }
    }

    [Fact]
    public void Similar_colors_are_changed_until_they_differ()
    {
        var paints = new List<Rgba>();
        // Each colour is compared with those already accepted, so the order matters: the first
        // meets an empty list and must come back unchanged.
        foreach (var green in new Rgba[] { "#93D35A", "#8CD03F", "#95D250", "#8ACF48" })
            paints.Add(PaintColor.Apart(green, paints));
        Assert.Equal("#93D35A", paints[0].ToHex());
        // Skip(i + 1) forms each pair once and never pairs a colour with itself, which gives six
        // pairs for four colours. The limit applies to the sum of the three channel differences.
        foreach (var (a, b) in paints.SelectMany((a, i) => paints.Skip(i + 1).Select(b => (a, b))))
            Assert.True(Math.Abs(a.R - b.R) + Math.Abs(a.G - b.G) + Math.Abs(a.B - b.B) > 0.3f, $"{a} {b}");
    }

    [Fact]
    public void Each_pail_of_the_right_colour_accepts_one_drop()
    {
        using var stage = new Stage(Host, "tapthecolor", "{\"questions\": 2, \"x\": 1, \"z\": 4, \"timer\": 9}");
        var game = stage.Get<MG_tapTheColor>();
        var pails = game.Node.FindChildren<BoxButton>();
        Host.StepFor(0.3);
        stage.Tap(pails[0].Node);
        stage.Tap(game.goButton.Node);
        Host.StepFor(0.5);
        // Pails 2, 0 and 3 take one drop each. The repeated tap on pail 2 must not take the fourth
        // drop, or the question would be over before pail 1 is tapped.
        foreach (var pail in new[] { 2, 2, 0, 3 })
            stage.Tap(pails[pail].Node);
        Host.StepFor(0.5);
        Assert.True(game.GamePlaying);
        stage.Tap(pails[1].Node);
        Host.StepFor(0.5);
        Assert.InRange(game.ScoreEarned, 700, 1000);
    }

    [Theory]
    [InlineData("{\"questions\": 1, \"x\": 900, \"z\": 900, \"timer\": 2}")]
    [InlineData("{\"questions\": 1, \"x\": -5, \"z\": -5, \"timer\": 2}")]
    [InlineData("{\"questions\": 1, \"x\": 3, \"z\": 4, \"timer\": 2, \"collectionInfo\": {\"assetKey\": \"Gone\"}}")]
    public void Invalid_options_are_limited_to_playable_ones(string options)
    {
        // Neither goButton nor a pail is tapped, so the question must end by itself.
        using var stage = new Stage(Host, "tapthecolor", options);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
    }
}
