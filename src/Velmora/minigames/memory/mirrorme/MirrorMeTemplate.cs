/*
 * Builds the board for the key "mirrorme" and names the panel for its options. The controller uses
 * `_tiles` and `answerCelebrationWG` without null checks, so both are set before the board is
 * returned.
 */
namespace Velmora;

public sealed class MirrorMeTemplate : MinigameAssetLocation
{
    public override string key => "mirrorme";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_mirrorMe();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_mirrorMe>();
        game._tiles = MirrorBoard.On(board, top: 376, ratio: 0);
        game._tiles.AddSpectators("bunny", "bunny", side: 150, hidden: 0);
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        // Small enough to leave the picture visible.
        game.answerCelebrationWG.Node.Scale = new(0.45f);
        return board;
    }
}

public sealed class ModPanelBuilder_mirrorMe : ThemeModPanelBuilder<MG_mirrorMe.mirrormeConfig, MG_mirrorMe.IModData>
{
    /// <summary>
    /// One item is enough, because a question shows the same item on all marked tiles.
    /// </summary>
    protected override int MinItems => 1;
    protected override AssetCollectionList.Style Style => AssetCollectionList.Style.Card;
}
