/*
 * Builds the board of the sequence game: a wall with two posts and five shelves, the fox, the
 * container for the dots, and the hidden dot template. BuildController hands these nodes to
 * MG_dotSequence, which later clones the template into the container. The heights derive from
 * Pitch, the same distance that the game uses to place its dots, so shelves and dots move together
 * if it changes.
 */
namespace Velmora;

public sealed class DotSequenceTemplate : MinigameAssetLocation
{
    /// <summary>
    /// Top is the height of the uppermost shelf: 556 - 233 + 106 = 429. The wall, the posts and the
    /// fox are placed from it.
    /// </summary>
    private const float Pitch = MG_dotSequence.Pitch,
        FirstRow = 556,
        Foot = 106,
        Top = FirstRow - Pitch + Foot;

    private static readonly BoxStyle Wood = new()
    {
        Fill = "#C77A3C",
        Lip = 10,
        LipColor = "#7E4420",
        Corner = 12,
        TopLight = 3,
        TopLightAlpha = 0.3f,
        Shadow = Styles.ButtonShadow,
    };

    public override string key => "dotsequence";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Sequencer();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_dotSequence>();
        game.answerPointer = AnswerPointerWG.New(board);
        Part("Wall", 44, Top + 20, 662, 1480 - Top - 20, new() { Fill = "#7E44201E", FillTo = "#5A1B4050" });
        foreach (var x in (ReadOnlySpan<float>)[28, 694])
            Part("Post", x, Top + 10, 28, 1506 - Top, Wood with { Lip = 0, Fill = "#A8622F" });
        // Row -1 is the shelf at Top, which the fox shares. The other four, at 662, 895, 1128 and
        // 1361, match the four rows that 12 places in 3 columns make.
        for (var row = -1; row < 4; row++)
            Part("Shelf", 15, FirstRow + row * Pitch + Foot, 720, 32, Wood);
        game.fox = Spectator.On(board, "fox", 516, Top);
        game._dotsContainer = board.Put("Dots", 25, FirstRow + Pitch - 350, 700, 700);
        // The template is as wide as the distance between places, so the cells of neighbouring
        // dots touch but do not overlap.
        game._dotButtonTemplate = DotSequenceButton.New(board, Pitch);
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        return board;

        void Part(string name, float x, float y, float width, float height, BoxStyle style) =>
            board.Put(name, x, y, width, height).AddBox(style).Hits = false;
    }
}

public sealed class ModPanelBuilder_Sequencer : ModPanelBuilder<MG_dotSequence.dotSequenceConfig, MG_dotSequence.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildObjectTab(tabs, "Shape", 0, Sleeper.Shapes, it => _moddedConfig.dotShapeInfo = it, _moddedConfig.dotShapeInfo, true),
            BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient)
        );
}
