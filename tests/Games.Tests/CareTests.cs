using System.Numerics;
using System.Reflection;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>
/// Marks a static method that plays a game like a careful player. It is in the tests of the game and returns what to tap:
/// <code>
/// [CarefulPlayer("reflex", 1.2, 3.5)]
/// static Node Tap(IMiniGameController game)
/// </code>
/// or, where a tap is not enough, what to do:
/// <code>
/// [CarefulPlayer("swipeme", 0.8, 1.6)]
/// static Action Swipe(AppHost host, IMiniGameController game)
/// </code>
/// </summary>
/// <param name="quickest">Minimum seconds that a person thinks before a tap; 0 for games that are steered all the time.</param>
/// <param name="slowest">Maximum seconds that a person thinks before a tap.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CarefulPlayerAttribute(string game, double quickest = 0, double slowest = 0) : Attribute
{
    public string Game => game;
    public double Quickest => quickest;
    public double Slowest => slowest;

    /// <summary>Maximum points for a round without a tap. Some games give points for parts that are right from the start.</summary>
    public int Idle { get; init; }

    /// <summary>
    /// Maximum points for tapping at random, as a share of a careful round. It is higher where every second guess is right.
    /// </summary>
    public double Luck { get; init; } = 0.625;

    /// <summary>Options with which a round gives the most points.</summary>
    public string Richest { get; init; } = "{}";

    /// <summary>
    /// The server accepts scores up to this multiple of a perfect player's score. Real players may be quicker or have better
    /// plans than the players of the tests.
    /// </summary>
    public double Room { get; init; } = slowest > 0 ? 1.25 : 4;
}

/// <summary>
/// Checks that careful players get more points than random taps, that an idle player gets none, and that the server accepts the
/// scores of perfect players.
/// </summary>
public sealed class CareTests(ITestOutputHelper output)
{
    private const int TapsToOneMistake = 15;
    private const double Hammering = 0.125,
        Longest = 300;

    /// <summary>Seconds for a move from one side to the other.</summary>
    private static readonly double[] Sweeps = [0.4, 1];

    /// <summary>Position of the thumb that steers.</summary>
    private static readonly Vector2 Thumb = new(0, -660);

    /// <summary>
    /// Number of rounds, from VELMORA_ROUNDS. More are more exact and take longer. If it is set, the levels of each game are
    /// played too.
    /// </summary>
    private static readonly string? Wanted = Environment.GetEnvironmentVariable("VELMORA_ROUNDS");
    private static readonly int Rounds = int.Parse(Wanted ?? "8");

    internal static readonly Dictionary<string, MethodInfo> Players = typeof(CareTests)
        .Assembly.GetTypes()
        .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
        .Where(method => method.IsDefined(typeof(CarefulPlayerAttribute)))
        .ToDictionary(method => method.GetCustomAttribute<CarefulPlayerAttribute>()!.Game);

    public static TheoryData<string> Games =>
        [.. Players.Keys.Order().SelectMany(game => StockGames.PlayedBy(game).Take(Wanted == null ? 1 : int.MaxValue))];

    [Theory, MemberData(nameof(Games))]
    public void Careful_players_score_more_than_random_taps(string game)
    {
        var rules = Players[StockGames.Get(game).assetId!].GetCustomAttribute<CarefulPlayerAttribute>()!;
        var careful = Play(game, Rounds, Careful);
        var blind = Blindly(Rounds);
        // If every second guess is right, a few rounds may be lucky. More rounds decide.
        if (blind.Average() >= rules.Luck * careful.Average())
            (careful, blind) = (Play(game, Rounds * 4, Careful), Blindly(Rounds * 4));
        var idle = Play(game, 1, null)[0];
        // Two rounds are enough, because perfect ones hardly differ.
        var best = Play(game, 2, Perfect, rules.Richest).Concat(careful).Concat(blind).Max();
        var (care, luck) = (careful.Average(), blind.Average());
        output.WriteLine(
            $"{game, -23} care {care, 6:0} ({careful.Min(), 6} to {careful.Max(), 6})   "
                + $"blind {luck, 6:0} ({blind.Min(), 6} to {blind.Max(), 6})   asleep {idle, 4}   perfect {best, 6}, at most {rules.Room * best, 6:0}   "
                + $"luck/care {luck / care, 4:0%}, best {blind.Max() / care, 4:0%}"
        );
        Assert.True(luck < rules.Luck * care, $"careful {care:N0}, hammering {luck:N0}");
        Assert.InRange(idle, 0, rules.Idle);
        var record = JObject.Parse(File.ReadAllText(Path.Combine(ShippedRecords.Folder, "minigamesInventory", game + ".json")));
        Assert.True(
            best <= (int?)record["highestScore"],
            $"A player can get {best} points, more than the record's highestScore: run tools/usual-scores"
        );

        // The best result without looking at the board. In games that are steered all the time it may be a regular movement.
        List<int> Blindly(int rounds) =>
            (rules.Slowest > 0 ? [] : Sweeps)
                .Select(seconds => Play(game, rounds, Sweep(seconds)))
                .Append(Play(game, rounds, Blind))
                .MaxBy(points => points.Average())!;
    }

    /// <summary>Thinks before each tap, knows the answer, and makes a mistake now and then.</summary>
    private static Action Careful(AppHost app, Stage stage, Random chance) => Know(app, stage, chance, thinks: true);

    /// <summary>Answers at once and never makes a mistake.</summary>
    internal static Action Perfect(AppHost app, Stage stage, Random chance) => Know(app, stage, chance, thinks: false);

    private static Action Know(AppHost app, Stage stage, Random chance, bool thinks)
    {
        var player = Players[stage.Game.MgKey];
        var pace = thinks ? player.GetCustomAttribute<CarefulPlayerAttribute>()! : new(stage.Game.MgKey);
        Action act;
        if (player.ReturnType == typeof(Node))
        {
            var next = player.CreateDelegate<Func<IMiniGameController, Node>>();
            act = () => stage.Tap(next(stage.Game));
        }
        else
        {
            act = player.CreateDelegate<Func<AppHost, IMiniGameController, Action>>()(app, stage.Game);
        }

        return () =>
        {
            app.Step();
            app.StepFor(pace.Quickest + chance.NextDouble() * (pace.Slowest - pace.Quickest));
            if (!IsOn(stage))
                return;
            if (pace.Slowest > 0 && chance.Next(TapsToOneMistake) == 0)
                Blunder(app, stage, chance);
            else
                act();
        };
    }

    private static Action Blind(AppHost app, Stage stage, Random chance) =>
        () =>
        {
            app.StepFor(Hammering);
            if (IsOn(stage))
                Blunder(app, stage, chance);
        };

    /// <summary>Steers from one side to the other and back, at a slightly different speed in each round.</summary>
    private static Func<AppHost, Stage, Random, Action> Sweep(double seconds) =>
        (app, _, chance) =>
        {
            var (side, frames) = (new Vector2(300, 0), (int)(seconds * (0.8 + 0.4 * chance.NextDouble()) * app.FrameRate));
            return () => app.Drag(Thumb + (side = -side), Thumb - side, frames);
        };

    /// <summary>Taps a random button, or swipes at random in games that need more than taps.</summary>
    private static void Blunder(AppHost app, Stage stage, Random chance)
    {
        if (Players[stage.Game.MgKey].ReturnType != typeof(Node))
        {
            app.Drag(Anywhere(), Anywhere(), 3);
            return;
        }
        var board = stage.Game.Node;
        var buttons = board.FindChildren<Component>().FindAll(part => part is IPointerClick or IPointerDown or IPotentialDrag);
        // The board may have no buttons yet.
        stage.Tap(buttons.Count == 0 ? board : buttons[chance.Next(buttons.Count)].Node);

        Vector2 Anywhere() => new(chance.Next(-330, 330), chance.Next(-600, 400));
    }

    internal static RaisedButton? Continue(Stage stage) =>
        stage.Game.Node.FindChildren<RaisedButton>().Find(slab => slab is { Text: "Continue", Node.OnInTree: true });

    private static bool IsOn(Stage stage) => stage.Finished.Count == 0 && stage.Game.GamePlaying;

    private static List<int> Play(string game, int rounds, Func<AppHost, Stage, Random, Action>? player, string options = "{}")
    {
        var level = JObject.Parse(StockGames.Level(game));
        level.Merge(JObject.Parse(options));
        return [.. Enumerable.Range(0, rounds).Select(round => Play(StockGames.Get(game).assetId!, level.ToString(), round, player))];
    }

    private static int Play(string game, string level, int round, Func<AppHost, Stage, Random, Action>? player)
    {
        using var app = new AppHost { FrameRate = 30 };
        app.Clock.SetCalendar(new DateTimeOffset(2026, 3, 1, 12, 0, 0, TimeSpan.Zero).AddMinutes(round));
        using var stage = new Stage(app, game, level);
        var turn = player?.Invoke(app, stage, new Random(round));
        using var watch = new BreakWatch(game);
        // Some arcade games wait for the player without a limit, also for a tap after the round.
        while (stage.Finished.Count == 0 && app.Clock.RawTime < Longest)
        {
            if (turn != null && IsOn(stage))
                turn();
            else if (!stage.Game.GamePlaying && Continue(stage) is { } goOn)
                stage.Tap(goOn.Node);
            else
                app.StepFor(0.1);
        }
        return stage.Finished.FirstOrDefault()?.userScore ?? stage.Game.ScoreEarned;
    }

    /// <summary>Fails the test if a round ends with an exception. For players such a round ends quietly.</summary>
    private sealed class BreakWatch : IDisposable
    {
        private readonly string _message;
        private Exception? _break;

        public BreakWatch(string game)
        {
            _message = $"The round of {game} broke off";
            Log.Received += Note;
        }

        private void Note(LogEntry entry)
        {
            if (entry.Text == _message)
                _break = entry.Exception;
        }

        public void Dispose()
        {
            Log.Received -= Note;
            Assert.Null(_break);
        }
    }
}
