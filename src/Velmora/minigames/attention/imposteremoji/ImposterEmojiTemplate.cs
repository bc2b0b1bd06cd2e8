using System.Numerics;

namespace Velmora;

public sealed class ImposterEmojiTemplate : MinigameAssetLocation
{
    public override string key => "imposteremoji";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_imposterEmoji();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_imposterEmoji>();
        game._gridSizer = MG_GridSizer.On(board.Put("Faces", 25, 280, 700, GameBoard.Bottom - 290));
        // More space between the rows: three columns of round faces would leave the top and the bottom of the board empty.
        game._gridSizer.Grid.Spacing = game._gridSizer.Grid.Cell * new Vector2(0.04f, 0.3f);
        game._gridSizer.Node.Add<PreviewEnd>().Shrinks = true;
        game.emojiTemplateSPT = SmileyButton.New(board);
        game.emojiTemplateSPT.Node.On = false;
        return board;
    }
}

public sealed class ModPanelBuilder_imposterEmoji
    : BackgroundModPanelBuilder<MG_imposterEmoji.imposterEmojiConfig, MG_imposterEmoji.IModData>;
