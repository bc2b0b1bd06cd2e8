/*
 * Checks the game in which equal cards are uncovered two at a time. DealtPairs.Make and the point
 * formulas of the config are tested without a stage; the other tests tap cards of a running game
 * and step the Host between taps. Throughout, a card with flipped set is face down, so a found
 * pair is recognised by flipped being false.
 */
namespace Games.Tests;

public sealed class PairMemoryTests : TestApp
{
    [CarefulPlayer("pairmemory", 0.5, 1.5)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_PairMemory)playing;
        var hidden = game.cards.Where(card => card.flipped && card != game.Open).ToList();
        // Prefers the twin of the open card. With no open card nothing matches, so any hidden card
        // will do, and cards[0] gives a node to tap even when no card is hidden.
        return (hidden.Find(card => card.index == game.Open?.index) ?? hidden.FirstOrDefault() ?? game.cards[0]).Node;
    }

    [SeededPuzzle("pairmemory", "24 19 17 17 13 19 22 7 22 13 7 24", "0450a2335bcac4b5")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 5).Select(_ => string.Join(" ", DealtPairs.Make(12, 33, random)));

    [Theory]
    [InlineData(12, 6)]
    [InlineData(12, 33)]
    [InlineData(15, 8)]
    [InlineData(2, 1)]
    public void Every_card_is_there_twice_except_one_of_an_odd_number(int cells, int collectionSize)
    {
        for (var seed = 0; seed < 200; seed++)
        {
            var cards = DealtPairs.Make(cells, collectionSize, Seeds.Random($"{seed}"));
            Assert.Equal(cells, cards.Count);
            // Counts how often each card occurs. For 15 cells this must give seven twos and a
            // single one; for 12 cells six twos and no ones.
            var twins = cards.CountBy(card => card).Select(one => one.Value).Order().ToArray();
            Assert.Equal(cells / 2, twins.Count(count => count == 2));
            Assert.Equal(cells % 2, twins.Count(count => count == 1));
        }
    }

    [Theory]
    [InlineData(5, 2, 525)]
    [InlineData(0, 0, 1000)]
    [InlineData(0, 40, 100)]
    [InlineData(60, 0, 100)]
    public void Quicker_pairs_with_fewer_mistakes_give_more_points(float seconds, int mistakes, int points) =>
        Assert.Equal(points, new MG_PairMemory.PairMemoryConfig().PairPoints(seconds, mistakes));

    [Fact]
    public void The_time_left_is_the_bonus() => Assert.Equal(2500, new MG_PairMemory.PairMemoryConfig { timer = 60 }.TimeBonus(30));

    [Fact]
    public void Different_cards_turn_back_and_equal_ones_stay()
    {
        using var stage = new Stage(Host, "pairmemory");
        var game = stage.Get<MG_PairMemory>();
        var first = game.cards[0];
        // Last finds the twin and not the first card itself, because cards[0] is the earliest card
        // with its index.
        var (twin, other) = (game.cards.Last(card => card.index == first.index), game.cards.First(card => card.index != first.index));
        // The repeated tap must not pair the card with itself. The twin is tapped while two
        // different cards are open and must be ignored too, or it would still lie open when all
        // cards are checked after two seconds.
        stage.Tap(first.Node);
        stage.Tap(first.Node);
        stage.Tap(other.Node);
        stage.Tap(twin.Node);
        Host.StepFor(2);
        Assert.All(game.cards, card => Assert.True(card.flipped));
        stage.Tap(first.Node);
        stage.Tap(twin.Node);
        Host.StepFor(1);
        Assert.Equal(2, game.cards.Count(card => !card.flipped));
        Assert.InRange(game.ScoreEarned, 500, 975);
    }

    [Fact]
    public void Quick_taps_after_a_pair_are_not_lost()
    {
        using var stage = new Stage(Host, "pairmemory");
        var game = stage.Get<MG_PairMemory>();
        // Ordering by index puts twins next to each other, so every second tap completes a pair,
        // and the next pair starts only 0.1 seconds later.
        foreach (var card in game.cards.OrderBy(card => card.index).ToList())
        {
            stage.Tap(card.Node);
            Host.StepFor(0.1f);
        }
        // The effects of the last two pairs overlap, and the time bonus is given once.
        var pairs = game.ScoreEarned;
        // The bonus comes from the stock level and not from the defaults of the config class, as
        // the stage plays that level.
        var bonus = Json.Read<MG_PairMemory.PairMemoryConfig>(StockGames.Level("pairmemory"))!.maxTimeBonus;
        Host.StepFor(0.3f);
        Assert.All(game.cards, card => Assert.False(card.flipped));
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
        // The lower limit makes the upper one meaningful: a bonus above half of the maximum, given
        // twice, would exceed the maximum.
        Assert.InRange(game.ScoreEarned - pairs, bonus / 2, bonus);
    }

    /// <summary>
    /// Nobody taps in these rounds, so each must start with its odd options and finish by itself
    /// within 30 seconds of stepped time.
    /// </summary>
    [Theory]
    [InlineData("{\"columns\": -3, \"rows\": 0, \"timer\": 2}")]
    [InlineData("{\"columns\": 900, \"rows\": 900, \"timer\": 0, \"matchBonusTime\": 0}")]
    [InlineData("{\"timer\": 2, \"modCardCollection\": {\"displayName\": \"Gone\", \"id\": \"x\", \"isCustom\": true, \"fileNames\": []}}")]
    public void Invalid_options_are_limited_to_playable_ones(string options)
    {
        using var stage = new Stage(Host, "pairmemory", options);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 30));
    }
}
