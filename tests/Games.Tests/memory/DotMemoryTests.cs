/*
 * Checks the dot memory game, in which some dots are awake and have to be found again after a time
 * to look. The field boolTag tells which dots are still to be tapped, and pressEnabled tells when
 * taps on dots begin to count. FreePlaces.Draw, which picks the places, is tested on its own, and
 * the other tests follow the size of the board and the options through rounds on a Stage.
 */
namespace Games.Tests;

[BuildsOnAnswers("dotmemory")]
public sealed class DotMemoryTests : TestApp
{
    [CarefulPlayer("dotmemory", 0.4, 0.9)]
    private static Node Tap(IMiniGameController playing) =>
        ((MG_dotMemory)playing).Dots.FirstOrDefault(dot => dot.boolTag)?.Node ?? playing.Node;

    [SeededPuzzle("dotmemory", "4 8 5", "a5d5374d2522788c")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable.Range(0, 6).Select(_ => string.Join(" ", FreePlaces.Draw(3, 9, random)));

    /// <summary>
    /// The number of places found is the smaller of the two counts: 20 things on 12 places give 12.
    /// </summary>
    [Theory]
    [InlineData(3, 9, 3)]
    [InlineData(12, 12, 12)]
    [InlineData(20, 12, 12)]
    [InlineData(1, 1, 1)]
    public void Things_have_different_places_and_those_without_a_free_one_are_left_out(int things, int places, int found)
    {
        for (var seed = 0; seed < 500; seed++)
        {
            var taken = FreePlaces.Draw(things, places, Seeds.Random($"{seed}"));
            Assert.Equal(found, taken.Distinct().Count());
            Assert.Equal(found, taken.Count);
            Assert.All(taken, place => Assert.InRange(place, 0, places - 1));
        }
    }

    [Fact]
    public void Four_right_answers_add_dots_and_a_mistake_removes_them()
    {
        using var stage = new Stage(Host, "dotmemory", "{\"questions\": 6, \"timer\": 8}");
        var game = stage.Get<MG_dotMemory>();
        for (var question = 0; question < 4; question++)
            Answer(right: true, 9, 3);
        // The fifth board has grown to 16 dots with 4 awake after four right answers. The mistake
        // on it brings back 9 dots with 3 awake.
        Answer(right: false, 16, 4);
        Answer(right: true, 9, 3);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 5));
        Assert.Equal(1, game.penaltyCount);

        void Answer(bool right, int dots, int awake)
        {
            // The count is checked before the first dot is read, because the list can be empty
            // between questions.
            Assert.True(Host.StepUntil(() => game.GamePlaying && game.Dots.Count > 0 && game.Dots[0].pressEnabled, 5));
            Assert.Equal((dots, awake), (game.Dots.Count, game.Dots.Count(dot => dot.boolTag)));
            if (!right)
                stage.Tap(game.Dots.First(dot => !dot.boolTag).Node);
            // A right tap clears the dot's boolTag, so the search finds another dot each time and
            // the loop ends when none is left.
            while (right && game.Dots.FirstOrDefault(dot => dot.boolTag) is { } lit)
                stage.Tap(lit.Node);
            Host.StepFor(0.1);
            Assert.False(game.GamePlaying);
        }
    }

    [Fact]
    public void A_touch_on_the_board_ends_the_time_to_look()
    {
        using var stage = new Stage(Host, "dotmemory");
        var game = stage.Get<MG_dotMemory>();
        Host.StepFor(0.4);
        Assert.False(game.Dots[0].pressEnabled);
        stage.Tap(game.Dots[4].Node);
        Assert.False(game.Dots[0].pressEnabled);
        // A tap on a dot does not end the time to look. Only this one does, on a node placed
        // outside the dots.
        stage.Tap(game.Node.Put("Margin", 4, 900, 10, 10));
        Assert.True(game.Dots[0].pressEnabled);
    }

    /// <summary>
    /// Half is rounded down: of 9 dots at most 4 are awake, although 5 are asked for. Even a board
    /// without valid sizes keeps one dot awake, so there is something to tap.
    /// </summary>
    [Theory]
    [InlineData("{\"columns\": 3, \"rows\": 3, \"activeDots\": 5}", 4)]
    [InlineData("{\"columns\": -1, \"rows\": 0, \"activeDots\": 0}", 1)]
    [InlineData("{\"columns\": 900, \"rows\": 900, \"activeDots\": 2000000000, \"dotShapeInfo\": {\"key\": \"gone\"}}", 24)]
    public void At_least_half_of_the_dots_sleep_with_any_options(string options, int awake)
    {
        using var stage = new Stage(Host, "dotmemory", options);
        Host.StepFor(0.5);
        Assert.Equal(awake, stage.Get<MG_dotMemory>().Dots.Count(dot => dot.boolTag));
    }
}
