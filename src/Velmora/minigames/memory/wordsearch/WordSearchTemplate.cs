/*
 * Builds the word search board as a node tree and hands the game component the nodes it works
 * with: burst, paper, letter grid and word list. The letters lie inside the paper, while the word
 * list is a sibling added after it.
 */
namespace Velmora;

public sealed class WordSearchTemplate : MinigameAssetLocation
{
    public override string key => "wordsearch";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_WordSearch();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_WordSearch>();
        game.particlesBurst = board.AddBurst();
        var paper = board.Put("Letters", 25, 556, 700, 960);
        game.gridBG = paper.AddBox(Styles.Paper with { Corner = 40 });
        game.gridBG.Hits = false;
        // Centred across the paper: 14.5 + 671 + 14.5 = 700.
        var letters = paper.Put("Grid", 14.5f, 12, 671, 924);
        letters.Add<TapArea>();
        MG_GridSizer.On(letters, ratio: 0, spacing: 0).Init(WordGrid.Size, WordGrid.Size);
        game.lettersGRID = letters.Add<LetterBoard>();
        // Above the letters, because found words grow.
        game.wordList = board.Put("Words", 25, 176, 700, 360);
        game.wordList.Add<PreviewSide>();
        paper.Add<PreviewSide>();
        return board;
    }
}
