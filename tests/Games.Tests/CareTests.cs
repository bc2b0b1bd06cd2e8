namespace Games.Tests;

/// <summary>Every game of the stock pays for care: whoever hammers blindly gets little, whoever does nothing gets nothing.</summary>
public sealed class CareTests(ITestOutputHelper output)
{
    private const int Rounds = 8;
    private const double Hammering = 0.125;

    /// <param name="Choose">The right thing to tap next.</param>
    /// <param name="Thinks">Seconds before a careful tap: from, to.</param>
    private sealed record Careful(Func<IMiniGameController, Node> Choose, double From, double To);

    private static readonly Dictionary<string, Careful> Players = new()
    {
        ["reflex"] = new(game =>
        {
            var reflex = (MG_reflex)game;
            return (Numbers.Value(reflex.questionLBL.Text) == Numbers.Value(reflex.answerLBL.Text) ? reflex.yesButton : reflex.noButton).Node;
        }, 1.2, 3.5),
        ["reflex2"] = new(game =>
        {
            var reflex = (MG_reflex2)game;
            var value = Numbers.Value(reflex.questionLBL.Text);
            return reflex.answerButtons.First(tile => Numbers.Value(tile.Text) == value).Node;
        }, 1.8, 5),
        ["whichsign"] = new(game => ((MG_speedSign)game).answerButtons[(int)((MG_speedSign)game).Question.Sign].Node, 1.5, 4),
        ["counting"] = new(game => ((MG_Counting)game).Next.Node, 0.7, 1.8),
        ["puzzle3x3"] = new(game => NextTile((MG_puzzle3x3)game), 1.5, 6),
    };

    /// <summary>The equations in the order in which they were made; what lies wrong is taken back first.</summary>
    private static Node NextTile(MG_puzzle3x3 game)
    {
        var forwards = game.Puzzle.Operator is Equation.Operator.Addition or Equation.Operator.Multiplication;
        for (var i = 0; i < EquationGridPuzzle.Numbers; i++)
        {
            var right = game.Tiles[i / 3 * 3 + (forwards ? i % 3 : 2 - i % 3)];
            if (game.Placed[i] != right) return (game.Placed[i] ?? right).Node;
        }
        return game.Tiles[0].Node;
    }

    public static TheoryData<string> Games => [.. Players.Keys];

    [Theory, MemberData(nameof(Games))]
    public void Care_pays(string key)
    {
        var (careful, hammering) = (Average(key, CarefulTap), Average(key, BlindTap));
        output.WriteLine($"{key}: careful {careful:N0}, hammering {hammering:N0}, idle {Play(key, 0, null):N0}");
        Assert.True(careful > 1.6 * hammering, $"careful {careful:N0}, hammering {hammering:N0}");
        Assert.Equal(0, Play(key, 0, null));
    }

    private static double Average(string key, Func<Stage, Random, (double, Node)> tap) =>
        Enumerable.Range(0, Rounds).Average(round => Play(key, round, tap));

    /// <summary>One in fifteen taps is a mistake.</summary>
    private static (double, Node) CarefulTap(Stage stage, Random chance)
    {
        var player = Players[stage.Game.MgKey];
        var seconds = player.From + chance.NextDouble() * (player.To - player.From);
        return (seconds, chance.Next(15) == 0 ? Any(stage, chance) : player.Choose(stage.Game));
    }

    private static (double, Node) BlindTap(Stage stage, Random chance) => (Hammering, Any(stage, chance));

    private static Node Any(Stage stage, Random chance)
    {
        var buttons = ((Component)stage.Game).Node.AllBelow<ClickReaction>();
        return buttons[chance.Next(buttons.Count)].Node;
    }

    private static int Play(string key, int round, Func<Stage, Random, (double Wait, Node Tapped)>? tap)
    {
        using var app = new AppHost { FrameRate = 30 };
        app.Clock.SetCalendar(new(2026, 3, 1, 12, round, 0, TimeSpan.Zero));
        using var stage = new Stage(app, key);
        var chance = new Random(round);
        while (stage.Finished.Count == 0)
        {
            if (tap == null || !stage.Game.GamePlaying)
            {
                app.StepFor(0.1);
                continue;
            }
            var (wait, tapped) = tap(stage, chance);
            app.StepFor(wait);
            if (stage.Finished.Count == 0 && stage.Game.GamePlaying) stage.Tap(tapped);
        }
        return stage.Finished[0].userScore;
    }
}
