using System.Reflection;
using System.Security.Cryptography;
using System.Text;

namespace Games.Tests;

/// <summary>
/// Marks a static method that writes down the puzzles that a game draws from its two randoms: texts, sprite keys, colours,
/// positions and everything else that players see. It is in the tests of the game:
/// <code>
/// [SeededPuzzle("reflex", "what it shows first", "hash")]
/// static IEnumerable&lt;string&gt; Puzzle(ISeededRandom random, ISeededRandom forms)
/// </code>
/// The message of the failing test contains the two texts for the attribute.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class SeededPuzzleAttribute(string game, string first, string hash) : Attribute
{
    public string Game => game;

    /// <summary>First text for the first of twenty seeds.</summary>
    public string First => first;

    /// <summary>Hash of all texts for the twenty seeds.</summary>
    public string Hash => hash;
}

/// <summary>
/// A seed must always give the same puzzle. If a hash changes, players with an older version see another puzzle than players with
/// the new one, so change the game and not the hash.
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
    public void A_seed_always_gives_the_same_puzzle(string game)
    {
        var mark = Puzzles[game].GetCustomAttribute<SeededPuzzleAttribute>()!;
        var puzzle = Puzzles[game].CreateDelegate<Func<ISeededRandom, ISeededRandom, IEnumerable<string>>>();
        var seeds = Enumerable.Range(0, 20).Select(i => $"duel{i}1{game}");
        var shown = seeds.SelectMany(seed => puzzle(Seeds.Random(seed), Seeds.Random(seed + "forms"))).ToList();
        var sum = Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join("\n", shown))))[..16];
        Assert.True(mark.First == shown[0] && mark.Hash == sum, $"{game} now shows: \"{shown[0]}\", \"{sum}\"");
    }
}
