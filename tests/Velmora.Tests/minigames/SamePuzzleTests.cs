using System.Security.Cryptography;
using System.Text;

namespace Velmora.Tests;

/// <summary>
/// The two players of a duel play the same seed on different devices and must see the same puzzle. Every game has a line
/// here: what it shows first for one seed, and a hash of everything it shows for twenty. A changed hash means that players
/// on an older version get another game than players on the new one, so change the game, not the hash.
/// </summary>
public class SamePuzzleTests
{
    private static readonly Dictionary<string, Func<ISeededRandom, ISeededRandom, IEnumerable<string>>> Games = new()
    {
        ["reflex"] = (random, forms) =>
        {
            var questions = new ReflexQuestions(new() { z = 10, a = "nt+-", b = "nt+-x" }, random, forms);
            return Rounds(10, i => questions.Next(i)).Select(q => $"{q.Top} | {q.Bottom} | {q.Equal}");
        },
        ["reflex2"] = (random, forms) =>
        {
            var questions = new Reflex2Questions(new() { z = 12, a = "t+-", b = "n+-x" }, random, forms);
            return Rounds(8, i => questions.Next(i)).Select(q => $"{q.Top} | {string.Join(", ", q.Tiles)} | {q.Correct}");
        },
        ["whichsign"] = (random, _) =>
        {
            var questions = new SpeedSignQuestions(new() { z = 10 }, random);
            return Rounds(10, _ => questions.Next()).Select(q => $"{q.Left} {"+-x/"[(int)q.Sign]} {q.Right} = {q.Result}");
        },
        ["puzzle3x3"] = (random, forms) =>
        {
            var puzzle = new EquationGridPuzzle("x+-/", 10, "t+", random, forms);
            return [puzzle.Operator + ": " + string.Join(" ", puzzle.Tiles.Select(tile => $"{tile.Text}@{tile.Slot}"))];
        },
        ["counting"] = (random, forms) => [string.Join(" ", CountingSheep.Make(9, "nnnn+-", random, forms).Select(sheep => sheep.Text))],
    };

    [Theory]
    [InlineData("reflex", "Six | 5 | False", "5a87f8b04b3a90c4")]
    [InlineData("reflex2", "Two | 1, 2, 1 + 2, 10 - 6 | 1", "102158dc196f303f")]
    [InlineData("whichsign", "0 + 8 = 8", "e7edecae4061cb36")]
    [InlineData("puzzle3x3", "Multiplication: 9@8 2@6 18@4 1@2 2@5 2@1 Five@3 (3+2)@0 25@7", "2de3b10e375f4343")]
    [InlineData("counting", "3 2+2 9-7 8-3 10-9 3+3 8 7 9", "09f3cdeb52f2aa80")]
    public void The_same_seed_gives_the_same_puzzle(string game, string first, string hash)
    {
        var seeds = Enumerable.Range(0, 20).Select(i => $"duel{i}1{game}").ToList();
        var shown = seeds.SelectMany(seed => Games[game](Seeds.Random(seed), Seeds.Random(seed + "forms"))).ToList();
        var sum = Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join("\n", shown))))[..16];
        Assert.True(first == shown[0] && hash == sum, $"{game} now shows: \"{shown[0]}\", \"{sum}\"");
    }

    /// <summary>Every game of the build, also one without a line above.</summary>
    public static TheoryData<string> Played => [.. new MinigameAssetList().Keys];

    [Theory, MemberData(nameof(Played))]
    public void Neither_the_device_nor_the_player_changes_what_is_asked(string game)
    {
        var idle = Asked(game, frameRate: 60, Look.Width, Look.Height, taps: false);
        Assert.NotEmpty(idle[0]);
        Assert.Equal(idle, Asked(game, frameRate: 23, 1400, 900, taps: true));
    }

    /// <summary>What the board says at the start and with each new question.</summary>
    private static List<string> Asked(string key, int frameRate, float width, float height, bool taps)
    {
        using var app = new AppHost { FrameRate = frameRate };
        // The seed of a round played alone is the time.
        app.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
        using var stage = new Stage(app, key, null, width, height);
        var board = ((Component)stage.Game).Node;
        var asked = new List<string>();
        do
        {
            asked.Add(string.Join(" ", board.AllBelow<Label>().Select(label => label.Text)));
            if (stage.Game.MG_numberOfQuestions == 0) break;
            var buttons = board.AllBelow<ClickReaction>().ToList();
            if (taps) stage.Tap(buttons[asked.Count % buttons.Count].Node);
            app.StepUntil(() => !stage.Game.GamePlaying, 60);
            app.StepUntil(() => stage.Game.GamePlaying || stage.Finished.Count > 0);
        }
        while (stage.Finished.Count == 0);
        return asked;
    }

    private static IEnumerable<T> Rounds<T>(int count, Func<int, T> next) => Enumerable.Range(0, count).Select(next);
}
