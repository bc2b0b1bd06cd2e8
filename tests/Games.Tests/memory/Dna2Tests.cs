/*
 * Checks the DNA game, where the partner of each base in a strand has to be tapped. DnaStrand and
 * the points of a pair are tested directly, and two rounds are played through game.Next, the
 * button that is due. It becomes null when the strand is finished.
 */
namespace Games.Tests;

public sealed class Dna2Tests : TestApp
{
    [CarefulPlayer("dna2", 0.5, 1.2)]
    private static Node Tap(IMiniGameController playing) => ((MG_dna2)playing).Next?.Node ?? playing.Node;

    [SeededPuzzle("dna2", "CCGGGTACTTTTACGCGTTT", "91d2f16995a3368b")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) => [DnaStrand.Make(20, random)];

    [Theory]
    [InlineData('A', 'T')]
    [InlineData('T', 'A')]
    [InlineData('C', 'G')]
    [InlineData('G', 'C')]
    public void Each_base_has_one_partner(char acid, char partner) => Assert.Equal(partner, DnaStrand.Partner(acid));

    /// <summary>
    /// Points rise evenly from 10 to 1000 over the 60 seconds: 6 seconds give 10 + 990 * 6 / 60 =
    /// 109. Times below zero or above the timer are held at the ends.
    /// </summary>
    [Theory]
    [InlineData(-8, 10)]
    [InlineData(6, 109)]
    [InlineData(90, 1000)]
    public void Points_follow_the_time_of_a_pair(float seconds, int points) =>
        Assert.Equal(points, new MG_dna2.DnaConfig { timer = 60 }.PairPoints(seconds));

    [Fact]
    public void Fifteen_partners_finish_the_strand_and_the_time_left_is_the_bonus()
    {
        using var stage = new Stage(Host, "dna2", "{\"timer\": 60, \"equationScoreMin\": 10, \"equationScoreMax\": 500}");
        var game = stage.Get<MG_dna2>();
        for (var pair = 0; pair < 15; pair++)
            stage.Tap(game.Next!.Node);
        Assert.Null(game.Next);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 8));
        // Quick answers earn 490 to 500 points each and the time left adds 1900 to 2000, so the
        // total is 9250 to 9500.
        Assert.InRange(stage.Finished[0].userScore, 15 * 490 + 1900, 15 * 500 + 2000);
    }

    [Fact]
    public void A_wrong_base_freezes_the_strand_for_a_second()
    {
        using var stage = new Stage(Host, "dna2");
        var game = stage.Get<MG_dna2>();
        Host.StepFor(0.5);
        var due = game.Next!;
        var wrong = game.answerButtons.First(button => button != due);
        stage.Tap(wrong.Node);
        // During the freeze neither a second wrong tap nor the right one counts. The same button
        // is still due a second later and then earns its points.
        stage.Tap(wrong.Node);
        stage.Tap(due.Node);
        Assert.Equal((0, 1), (game.ScoreEarned, game.penaltyCount));
        Host.StepFor(1);
        stage.Tap(due.Node);
        Assert.Equal((350, 1), (game.ScoreEarned, game.penaltyCount));
    }
}
