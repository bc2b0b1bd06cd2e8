/*
 * Pins down the number sequence, because equal seeds must give equal results everywhere. Most
 * checks run two generators from one seed side by side: if their next numbers still agree, both
 * have drawn equally often.
 */
namespace Velmora.Tests;

public class VelmoraRandomTests
{
    private static VelmoraRandom Seeded(string seed)
    {
        var random = new VelmoraRandom();
        random.SetSeed(seed);
        return random;
    }

    /// <summary>
    /// Each character turns the hash into hash * 33 + character: "a" gives 177670, "ab" 177670 * 33
    /// + 98 = 5863208 and "abc" 193485963. Long texts overflow, so hashes can be negative.
    /// </summary>
    [Theory]
    [InlineData("", 5381)]
    [InlineData("a", 177670)]
    [InlineData("abc", 193485963)]
    [InlineData("Tutorial", 1180319673)]
    [InlineData("m12riddle1", -1568548774)]
    public void A_seed_text_always_has_the_same_hash(string seed, int hash) => Assert.Equal(hash, VelmoraRandom.Hash(seed));

    [Fact]
    public void The_sequence_is_the_same_on_every_device()
    {
        var random = Seeded("Tutorial");
        Assert.Equal([73, 58, 11, 59, 93], Enumerable.Range(0, 5).Select(_ => random.Range(0, 100)));
    }

    [Fact]
    public void Each_call_draws_exactly_one_number()
    {
        // An empty range and a list of one item must draw too, though their result is fixed.
        Action<VelmoraRandom>[] calls =
        [
            r => r.Next(),
            r => r.Next(7),
            r => r.Next(3, 9),
            r => r.Range(5, 5),
            r => r.Next(2f),
            r => r.Range(0.1f, 0.3f),
            r => r.GetRandomFromList(new[] { 1, 2, 3 }),
            r => r.RandomizeList(new[] { 8 }),
        ];
        foreach (var call in calls)
        {
            var (random, expected) = (Seeded("draws"), Seeded("draws"));
            expected.Next();
            call(random);
            Assert.Equal(expected.Next(), random.Next());
        }
    }

    [Fact]
    public void Shuffling_draws_one_number_per_item_and_keeps_the_original_list()
    {
        var (random, keys) = (Seeded("shuffle"), Seeded("shuffle"));
        int[] items = [10, 11, 12, 13, 14, 15, 16, 17];
        // This query is lazy. Its eight keys are drawn when the assertion enumerates it, which
        // must happen only once.
        var expected = items.Select(item => (item, key: keys.Next())).OrderBy(pair => pair.key).Select(pair => pair.item);

        Assert.Equal(expected, random.RandomizeList(items));
        Assert.Equal([10, 11, 12, 13, 14, 15, 16, 17], items);
        Assert.Equal(keys.Next(), random.Next());

        // Neither call may draw, or the generators would differ below.
        Assert.Empty(random.RandomizeList(Array.Empty<int>()));
        Assert.Equal([0, 1, 2], random.GetSequenceIntList(3));
        Assert.Equal(keys.Next(), random.Next());
    }

    [Fact]
    public void Random_numbers_stay_within_their_bounds()
    {
        var random = Seeded("wide");
        for (var i = 0; i < 1000; i++)
        {
            Assert.InRange(random.Range(-3, 4), -3, 3);
            // This span does not fit into an int.
            Assert.InRange(random.Range(int.MinValue, int.MaxValue), int.MinValue, int.MaxValue - 1);
        }
        Assert.Throws<ArgumentOutOfRangeException>(() => random.Range(2, 1));
    }
}
