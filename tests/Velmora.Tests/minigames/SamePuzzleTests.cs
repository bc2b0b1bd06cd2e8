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

    private static IEnumerable<T> Rounds<T>(int count, Func<int, T> next) => Enumerable.Range(0, count).Select(next);
}
