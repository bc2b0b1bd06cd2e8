/*
 * Builds the board of the dot counting game and its option tabs. BuildController hands
 * MG_countDots the container for the dots, the hidden reference dot and the answer buttons, which
 * the game needs before it loads its shape.
 */
namespace Velmora;

public sealed class DotCountTemplate : MinigameAssetLocation
{
    private static readonly BoxStyle Plate = new()
    {
        Fill = "#0B6079",
        FillTo = "#084A68",
        Corner = 150,
        Border = 10,
        BorderColor = Rgba.White.WithAlpha(0.25f),
        Shadow = Styles.CardShadow,
    };

    public override string key => "dotcount";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_DotCount();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_countDots>();
        var plate = board.Put("Plate", 25, 250, 700, 716);
        plate.AddBox(Plate).Hits = false;
        plate.Add<PreviewEnd>();
        plate.Put("Light", 50, 58, 600, 600).Add<Lamp>().Strength = 0.22f;
        // MG_countDots loads the shape into this node and sets its size for each question, and the
        // copied dots take that size.
        game._dotSizeReference = new Node("Dot", plate);
        game._dotSizeReference.On = false;
        // The square of 540 starts at 80, 88, so its middle is that of the plate, 350, 358.
        game._dotContainer = plate.Put("Dots", 350 - DotPatterns.Side / 2, 358 - DotPatterns.Side / 2, DotPatterns.Side, DotPatterns.Side);
        // The game picks the right button by Count - FirstAnswer, which runs from 0 to Answers -
        // 1, so there must be as many buttons as DotPatterns.Answers.
        game.Answers = board.AddAnswers(25, 1004, 700, GameBoard.Bottom - 1004, DotPatterns.Answers, 2, corner: 116);
        return board;
    }
}

public sealed class ModPanelBuilder_DotCount : ModPanelBuilder<MG_countDots.countDotsConfig, MG_countDots.IModData>
{
    private static readonly string[] ShapeKeys =
    [
        "blueBall",
        "sleepyBall",
        "cactus",
        "Shape_Star",
        "Shape_Heart",
        "Shape_Hexagon",
        "Shape_Drop",
    ];

    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            // Keep the other settings of the shape.
            BuildObjectTab(
                tabBuilder,
                "Shape",
                0,
                ShapeKeys,
                shape => _moddedConfig.dotShapeInfo.key = shape.key,
                present: _moddedConfig.dotShapeInfo
            ),
            BuildGradientTab(tabBuilder, "Back Color", 1, gradient => _moddedConfig.gradient = gradient)
        );
}
