using System.Reflection;
using System.Security.Cryptography;
using System.Text;

namespace Games.Tests;

/// <summary>
/// Marks a static method that writes down the puzzles a game makes from its two randoms: texts, sprite keys, colours, places,
/// whatever the players see. It stands in the game's own tests:
/// <code>
/// [SeededPuzzle("reflex", "what it shows first", "hash")]
/// static IEnumerable&lt;string&gt; Puzzle(ISeededRandom random, ISeededRandom forms)
/// </code>
/// The failing test names the two texts to put there.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class SeededPuzzleAttribute(string game, string first, string hash) : Attribute
{
    public string Game => game;

    /// <summary>What the first of twenty seeds shows first.</summary>
    public string First => first;

    /// <summary>Of everything shown for the twenty.</summary>
    public string Hash => hash;
}

/// <summary>
/// A seed gives the same puzzle for good. A changed hash means that players on an older version get another game than players
/// on the new one, so change the game, not the hash.
/// </summary>
public class SeededPuzzleTests
{
    private static readonly Dictionary<string, MethodInfo> Puzzles = typeof(SeededPuzzleTests)
        .Assembly.GetTypes()
        .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
        .Where(method => method.IsDefined(typeof(SeededPuzzleAttribute)))
        .ToDictionary(method => method.GetCustomAttribute<SeededPuzzleAttribute>()!.Game);

    public static TheoryData<string> Games => [.. Puzzles.Keys];

    [Theory, MemberData(nameof(Games))]
    public void A_seed_gives_the_same_puzzle_for_good(string game)
    {
        var mark = Puzzles[game].GetCustomAttribute<SeededPuzzleAttribute>()!;
        var puzzle = Puzzles[game].CreateDelegate<Func<ISeededRandom, ISeededRandom, IEnumerable<string>>>();
        var seeds = Enumerable.Range(0, 20).Select(i => $"duel{i}1{game}");
        var shown = seeds.SelectMany(seed => puzzle(Seeds.Random(seed), Seeds.Random(seed + "forms"))).ToList();
        var sum = Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join("\n", shown))))[..16];
        Assert.True(mark.First == shown[0] && mark.Hash == sum, $"{game} now shows: \"{shown[0]}\", \"{sum}\"");
    }
}
