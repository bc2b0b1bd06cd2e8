using System.Numerics;
using System.Reflection;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>
/// Marks a static method that knows what a careful player does next. It stands in the game's own tests and says what to tap:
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
/// <param name="quickest">Seconds that a person thinks before a tap, at least. Who steers all the time has 0.</param>
/// <param name="slowest">And at most.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CarefulPlayerAttribute(string game, double quickest = 0, double slowest = 0) : Attribute
{
    public string Game => game;
    public double Quickest => quickest;
    public double Slowest => slowest;

    /// <summary>
    /// What a round without a single tap brings at most: by its rules, a board may pay for what lies right from the start.
    /// </summary>
    public int Idle { get; init; }

    /// <summary>The share of a careful round that blind ones bring on average at most: more where every second guess is right.</summary>
    public double Luck { get; init; } = 0.625;

    /// <summary>The options with which a round pays most, where they make a difference.</summary>
    public string Richest { get; init; } = "{}";

    /// <summary>
    /// The server believes scores up to so many times that of a perfect player. Who knows all answers at once cannot be beaten, but
    /// there may be better hands than those of the tests, and better plans.
    /// </summary>
    public double Room { get; init; } = slowest > 0 ? 1.25 : 4;
}

/// <summary>
/// A game pays for care: whoever hammers blindly gets little, whoever does nothing gets nothing. And nobody is so good that the
/// server would take some of the points for impossible.
/// </summary>
public sealed class CareTests(ITestOutputHelper output)
{
    private const int TapsToOneMistake = 15;
    private const double Hammering = 0.125,
        Longest = 300;

    /// <summary>Seconds from one side to the other.</summary>
    private static readonly double[] Sweeps = [0.4, 1];

    /// <summary>Where a thumb rests to steer.</summary>
    private static readonly Vector2 Thumb = new(0, -660);

    /// <summary>More of them say more, and take longer: VELMORA_ROUNDS. Then the levels that come with a game are played too.</summary>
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
    public void Care_pays(string game)
    {
        var rules = Players[StockGames.Get(game).assetId!].GetCustomAttribute<CarefulPlayerAttribute>()!;
        var careful = Play(game, Rounds, Careful);
        var blind = Blindly(Rounds);
        // Where every second guess is right, a few rounds can all be lucky ones: many decide.
        if (blind.Average() >= rules.Luck * careful.Average())
            (careful, blind) = (Play(game, Rounds * 4, Careful), Blindly(Rounds * 4));
        var idle = Play(game, 1, null)[0];
        // Perfect rounds hardly differ.
        var most = Play(game, 2, Perfect, rules.Richest).Concat(careful).Concat(blind).Max();
        var (care, luck) = (careful.Average(), blind.Average());
        output.WriteLine(
            $"{game, -23} care {care, 6:0} ({careful.Min(), 6} to {careful.Max(), 6})   "
                + $"blind {luck, 6:0} ({blind.Min(), 6} to {blind.Max(), 6})   asleep {idle, 4}   perfect {most, 6}, at most {rules.Room * most, 6:0}   "
                + $"luck/care {luck / care, 4:0%}, best {blind.Max() / care, 4:0%}"
        );
        Assert.True(luck < rules.Luck * care, $"careful {care:N0}, hammering {luck:N0}");
        Assert.InRange(idle, 0, rules.Idle);
        var record = JObject.Parse(File.ReadAllText(Path.Combine(ShippedRecords.Folder, "minigamesInventory", game + ".json")));
        Assert.True(most <= (int?)record["highestScore"], $"Somebody may get {most}: tools/usual-scores writes the record anew");

        // The best way not to look. Where one steers all the time, it may be an even sweep.
        List<int> Blindly(int rounds) =>
            (rules.Slowest > 0 ? [] : Sweeps)
                .Select(seconds => Play(game, rounds, Sweep(seconds)))
                .Append(Play(game, rounds, Blind))
                .MaxBy(points => points.Average())!;
    }

    /// <summary>Who thinks, knows what to do, and still slips now and then.</summary>
    private static Action Careful(AppHost app, Stage stage, Random chance) => Know(app, stage, chance, thinks: true);

    /// <summary>Who knows at once and never slips.</summary>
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

    /// <summary>Slides evenly from one side to the other and back, in each round a little faster or slower.</summary>
    private static Func<AppHost, Stage, Random, Action> Sweep(double seconds) =>
        (app, _, chance) =>
        {
            var (side, frames) = (new Vector2(300, 0), (int)(seconds * (0.8 + 0.4 * chance.NextDouble()) * app.FrameRate));
            return () => app.Drag(Thumb + (side = -side), Thumb - side, frames);
        };

    /// <summary>Taps anything, or swipes anywhere where taps are not all there is.</summary>
    private static void Blunder(AppHost app, Stage stage, Random chance)
    {
        if (Players[stage.Game.MgKey].ReturnType != typeof(Node))
        {
            app.Drag(Anywhere(), Anywhere(), 3);
            return;
        }
        var board = stage.Game.Node;
        var buttons = board.FindChildren<Component>().FindAll(part => part is IPointerClick or IPointerDown or IPotentialDrag);
        // There is a moment in which a board has none yet.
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
        // A game with a world may wait for its player for ever, and after the round for a tap.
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

    /// <summary>A round that breaks off ends quietly for its player; here it must not.</summary>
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
