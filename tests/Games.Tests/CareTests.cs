using System.Reflection;

namespace Games.Tests;

/// <summary>
/// Marks a static method that knows what a careful player taps next. It stands in the game's own tests:
/// <code>
/// [CarefulPlayer("reflex", 1.2, 3.5)]
/// static Node Tap(IMiniGameController game)
/// </code>
/// </summary>
/// <param name="quickest">Seconds that a person thinks before a tap, at least.</param>
/// <param name="slowest">And at most.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CarefulPlayerAttribute(string game, double quickest, double slowest) : Attribute
{
    public string Game => game;
    public double Quickest => quickest;
    public double Slowest => slowest;

    /// <summary>
    /// What a round without a single tap brings at most: by its rules, a board may pay for what lies right from the start.
    /// </summary>
    public int Idle { get; init; }
}

/// <summary>A game pays for care: whoever hammers blindly gets little, whoever does nothing gets nothing.</summary>
public sealed class CareTests(ITestOutputHelper output)
{
    private const int Rounds = 8,
        TapsToOneMistake = 15;
    private const double Hammering = 0.125,
        Clearly = 1.6;

    private static readonly Dictionary<string, MethodInfo> Players = typeof(CareTests)
        .Assembly.GetTypes()
        .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
        .Where(method => method.IsDefined(typeof(CarefulPlayerAttribute)))
        .ToDictionary(method => method.GetCustomAttribute<CarefulPlayerAttribute>()!.Game);

    public static TheoryData<string> Games => [.. Players.Keys];

    [Theory, MemberData(nameof(Games))]
    public void Care_pays(string game)
    {
        var pace = Players[game].GetCustomAttribute<CarefulPlayerAttribute>()!;
        var next = Players[game].CreateDelegate<Func<IMiniGameController, Node>>();
        var careful = Average(
            game,
            (stage, chance) =>
                (
                    pace.Quickest + chance.NextDouble() * (pace.Slowest - pace.Quickest),
                    chance.Next(TapsToOneMistake) == 0 ? Any(stage, chance) : next(stage.Game)
                )
        );
        var hammering = Average(game, (stage, chance) => (Hammering, Any(stage, chance)));
        var idle = Play(game, 0, null);
        output.WriteLine($"{game}: careful {careful:N0}, hammering {hammering:N0}, idle {idle:N0}");
        Assert.True(careful > Clearly * hammering, $"careful {careful:N0}, hammering {hammering:N0}");
        Assert.InRange(idle, 0, pace.Idle);
    }

    private static Node Any(Stage stage, Random chance)
    {
        var board = stage.Game.Node;
        var buttons = board.AllBelow<Component>().FindAll(part => part is IPointerClick or IPointerDown or IPotentialDrag);
        // There is a moment in which a board has none yet.
        return buttons.Count == 0 ? board : buttons[chance.Next(buttons.Count)].Node;
    }

    private static double Average(string game, Func<Stage, Random, (double, Node)> tap) =>
        Enumerable.Range(0, Rounds).Average(round => Play(game, round, tap));

    private static int Play(string game, int round, Func<Stage, Random, (double Wait, Node Tapped)>? tap)
    {
        using var app = new AppHost { FrameRate = 30 };
        app.Clock.SetCalendar(new(2026, 3, 1, 12, round, 0, TimeSpan.Zero));
        using var stage = new Stage(app, game);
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
            if (stage.Finished.Count == 0 && stage.Game.GamePlaying)
                stage.Tap(tapped);
        }
        return stage.Finished[0].userScore;
    }
}
