/*
 * Checks the word search from its word lists and grid up to lines drawn with a finger. Where
 * searches a WordGrid independently of the game and gives the two end cells of a word; the grid
 * tests use it as proof that a word is present, and the player and the staged tests use it to know
 * where to draw. Cells are numbered row by row, so a cell is x + WordGrid.Size * y, and the same
 * number is the child index in lettersGRID.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class WordSearchTests : TestApp
{
    [CarefulPlayer("wordsearch", 3, 14)]
    private static Action Find(AppHost host, IMiniGameController playing)
    {
        var game = (MG_WordSearch)playing;
        // The lookup is inside the action, so each call sees which words are still undiscovered
        // and does nothing once all are found.
        return () =>
        {
            if (game.Words.FirstOrDefault(word => !word.isDiscovered) is not { } next)
                return;
            var (from, to) = Where(game.Puzzle, next.Text)!.Value;
            host.Drag(game.lettersGRID.Node.Children[from].WorldPosition, game.lettersGRID.Node.Children[to].WorldPosition);
        };
    }

    private static string Shown(WordGrid grid) => $"{string.Join(" ", grid.Words)} {string.Concat(grid.Letters)}";

    [SeededPuzzle(
        "wordsearch",
        "SEPARATE ALREADY EASIER VOICE ARMY TEA "
            + "OTGRUUNUNAOJYMTLIMWHKHOLPEMRQWKAXVXEAMEZIGLNSEPARATEURUKONVSXLZNEHRUYPXIWZCAHQEDDRJEIQDEQARMYXORUYNCBYBNVZSAQSARDPTDXIOIZ",
        "aa931381be5f95d0"
    )]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) => [Shown(new(6, null, false, true, random))];

    /// <summary>First and last cell of the word; null if it is not in the grid.</summary>
    private static (int From, int To)? Where(WordGrid grid, string word)
    {
        for (var cell = 0; cell < WordGrid.Size * WordGrid.Size; cell++)
        {
            // All eight directions are tried, because a word may also run backwards or diagonally.
            foreach (var (x, y) in new[] { (1, 0), (0, 1), (1, 1), (1, -1), (-1, 0), (0, -1), (-1, -1), (-1, 1) })
            {
                var (endX, endY) = (cell % WordGrid.Size + x * (word.Length - 1), cell / WordGrid.Size + y * (word.Length - 1));
                // Without this check a line leaving the grid at the side would continue in the
                // neighbouring row, or the index would leave the array.
                if (endX is < 0 or >= WordGrid.Size || endY is < 0 or >= WordGrid.Size)
                    continue;
                // One step along the direction changes the cell number by x + Size * y, for
                // example by Size + 1 for the diagonal (1, 1). The word matches if no letter
                // differs.
                if (!word.Where((letter, i) => grid.Letters[cell + i * (x + WordGrid.Size * y)] != letter).Any())
                    return (cell, endX + WordGrid.Size * endY);
            }
        }
        return null;
    }

    [Fact]
    public void Every_word_is_in_the_grid()
    {
        for (var seed = 0; seed < 1500; seed++)
        {
            // The remainders by 2 and 3 combine both flags in all four ways within six seeds.
            var grid = new WordGrid(8, null, seed % 2 == 0, seed % 3 == 0, Seeds.Random($"{seed}"));
            Assert.All(grid.Words, word => Assert.NotNull(Where(grid, word!)));
            Assert.All(grid.Letters, letter => Assert.InRange(letter, 'A', 'Z'));
        }
    }

    [Theory]
    [InlineData("carousels of the fair")]
    [InlineData("abcdefghijk")]
    [InlineData("")]
    [InlineData("<b>")]
    public void A_round_with_any_chosen_word_can_be_won(string word)
    {
        for (var seed = 0; seed < 8; seed++)
        {
            var grid = new WordGrid(4, [word, null, word, "fun"], seed % 2 == 0, true, Seeds.Random($"{seed}"));
            Assert.All(grid.Words, hidden => Assert.NotNull(Where(grid, hidden!)));
            // The usable word keeps its place after the doubtful ones and is stored in capitals.
            Assert.Equal("FUN", grid.Words[3]);
        }
    }

    /// <summary>
    /// The line from (0, 0) to (5, 2) rises by about 22 degrees, just under the 22.5 halfway to the
    /// diagonal, so it becomes horizontal. (5, 3) is at about 31 degrees and becomes the diagonal
    /// to (5, 5).
    /// </summary>
    [Theory]
    [InlineData(5, 2, 5, 0)]
    [InlineData(5, 3, 5, 5)]
    [InlineData(1, 9, 0, 9)]
    public void A_line_snaps_to_the_nearest_direction(int x, int y, int endX, int endY)
    {
        var line = WordGrid.Line(0, x + WordGrid.Size * y);
        Assert.Equal((0, endX + WordGrid.Size * endY), (line[0], line[^1]));
    }

    [Fact]
    public void The_lists_contain_each_word_once_and_by_length()
    {
        // The exact sizes of the lists for 1 to 8 letters are fixed here, so adding or removing a
        // word means changing the matching number.
        Assert.Equal([1, 11, 188, 451, 350, 352, 261, 218], Enumerable.Range(1, 8).Select(length => TextUtilities.Words(length).Count));
        for (var length = 1; length <= 8; length++)
        {
            var words = TextUtilities.Words(length);
            Assert.All(words, word => Assert.Equal(length, word.Length));
            Assert.Equal(words.Count, words.Distinct().Count());
        }
    }

    /// <summary>
    /// A null complaint means that the words are accepted; otherwise the text must occur in the
    /// message. Empty entries and outer spaces are allowed, an inner blank is not. "cat,CATS"
    /// counts as duplicates although the words differ: the shorter one is contained in the longer,
    /// whatever the case.
    /// </summary>
    [Theory]
    [InlineData(null, null)]
    [InlineData("fair,fun,,", null)]
    [InlineData("a", "too short")]
    [InlineData("cat,cats", "duplicates")]
    [InlineData("cat,CATS", "duplicates")]
    [InlineData(" fair , fun", null)]
    [InlineData("ice cream", "blank")]
    [InlineData("hi\U0001F600", "letters")]
    [InlineData("I\u2764\uFE0F", "letters")]
    [InlineData("merrygoround", "too long")]
    public void Words_that_cannot_be_played_are_refused(string? words, string? complaint)
    {
        var builder = new ModPanelBuilder_WordSearch();
        builder.SetModdedConfigJson(Json.Write(new MG_WordSearch.WordSearchConfig { words = words?.Split(',') }));
        var said = builder.ValidateConfig();
        if (complaint == null)
            Assert.Null(said);
        else
            Assert.Contains(complaint, said);
    }

    [Fact]
    public void Words_are_found_by_drawing_along_them_from_either_end()
    {
        using var stage = new Stage(Host, "wordsearch");
        var game = stage.Get<MG_WordSearch>();
        foreach (var (place, word) in game.Words.Index())
        {
            var (from, to) = Where(game.Puzzle, word.Text)!.Value;
            // Words at even places are drawn from the last letter to the first, the others
            // forwards.
            if (place % 2 == 0)
                (from, to) = (to, from);
            Host.Drag(Letter(from), Letter(to));
            Assert.True(word.isDiscovered);
            Host.StepFor(1);
        }
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 6));
        Assert.InRange(stage.Finished[0].userScore, 4500, 5500);

        Vector2 Letter(int cell) => game.lettersGRID.Node.Children[cell].WorldPosition;
    }

    /// <summary>The player draws the next line during the effects of the previous word.</summary>
    [Fact]
    public void A_line_drawn_at_once_after_a_found_word_counts()
    {
        const int finger = 1;
        using var stage = new Stage(Host, "wordsearch");
        var game = stage.Get<MG_WordSearch>();
        foreach (var word in game.Words.Take(2))
        {
            var (from, to) = Where(game.Puzzle, word.Text)!.Value;
            Host.Pointers.PressAt(finger, Letter(from));
            Host.StepFor(0.1);
            Host.Pointers.MoveTo(finger, Letter(to));
            Host.StepFor(0.1);
            // Only the first line is released. The finger stays on the last letter of the second
            // word, which must be counted without a release once a little more time has passed.
            if (word == game.Words[0])
                Host.Pointers.ReleaseAt(finger, Letter(to));
        }
        Assert.Equal([true, false], game.Words.Take(2).Select(word => word.isDiscovered));
        Host.StepFor(0.7);
        Assert.True(game.Words[1].isDiscovered);
        Host.Pointers.ReleaseAt(finger, default);

        // Pointers works with screen positions, whereas Host.Drag in the other tests takes world
        // positions, hence the conversion.
        Vector2 Letter(int cell) => PointerSystem.ToScreen(game.lettersGRID.Node.Children[cell].WorldPosition);
    }
}
