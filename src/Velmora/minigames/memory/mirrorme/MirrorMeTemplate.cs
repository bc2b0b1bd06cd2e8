namespace Velmora;

public sealed class MirrorMeTemplate : MinigameAssetLocation
{
    public override string key => "mirrorme";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_mirrorMe();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_mirrorMe>();
        game._bgGradient = background;
        game._tiles = MirrorBoard.On(board, ratio: 0);
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        return board;
    }
}

public sealed class ModPanelBuilder_mirrorMe : ModPanelBuilder<MG_mirrorMe.mirrormeConfig, MG_mirrorMe.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) => Task.WhenAll(
        BuildThemeTab(tabs, "Theme", 0, StockCollection.Themes, 1, picked => _moddedConfig.collectionInfo = picked, AssetCollectionList.Style.Card),
        BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient),
        BuildBackgroundImageTab(tabs, 2, picture => _moddedConfig.backgroundInfo = picture)
    );
}
