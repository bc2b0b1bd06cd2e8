/*
 * Builds the board of the maze game and hands its nodes to the MG_curveMaze component. The layers
 * for burrows, tiles and figures cover the same square, so a position means the same place in each
 * of them. The horizontal places set here are provisional, as the game moves the burrows, the
 * entrance and the figures for each question.
 */
using System.Numerics;

namespace Velmora;

public sealed class CurveMazeTemplate : MinigameAssetLocation
{
    private const float Left = 50,
        Top = 508,
        Side = 650,
        Rim = 25;
    /// <summary>
    /// A burrow lies below every second column, so the game's limit of 7 columns needs 7 / 2 + 1 =
    /// 4.
    /// </summary>
    private const int MaxDots = 4;

    private static readonly BoxStyle Plate = new()
    {
        Fill = "#7C64DC",
        Lip = 18,
        LipColor = "#4E3AA0",
        Corner = 52,
        TopLight = 4,
        TopLightAlpha = 0.35f,
        Shadow = Styles.CardShadow,
    };

    public override string key => "curvemaze";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_CheeseMaze();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_curveMaze>();
        game.particlesBurst = board.AddBurst();
        game.plate = board.Put("Plate", Left - Rim, Top - Rim, Side + 2 * Rim, 1004);
        game.plate.AddBox(Plate).Hits = false;
        var lower = game.lower = board.Put("Lower", Left, Top, Side, Side);
        game.burrows = [.. Enumerable.Range(0, MaxDots).Select(_ => Burrow.New(lower, -Side / 2 - 167))];
        game.wayIn = lower.Put("Way in", 0, -70, 64, 72);
        game.wayIn.AddBox(new BoxStyle { Fill = "#FFF0B8" }).Hits = false;
        game.wayIn.Put("Face", 10, 0, 44, 72).AddBox(new BoxStyle()).Hits = false;
        game.tilesGrid = board.Put("Tiles", Left, Top, Side, Side);
        game.cast = board.Put("Cast", Left, Top, Side, Side);
        // The game finds the figures by index: hero, goal, then enemies. One burrow holds the
        // goal, so one enemy fewer than burrows is enough.
        game.themeIconTFs =
        [
            Icon(game.cast, "Hero", 264),
            Icon(game.cast, "Goal", 176),
            .. Enumerable.Range(1, MaxDots - 1).Select(i => Icon(game.cast, $"Enemy {i}", 144)),
        ];
        // Draw the goal first, so that an enemy on its way to the hero does not pass behind it.
        game.themeIconTFs[1].Index = 0;
        board.EndPreview(1366, from: 384);
        game._scoreBubbleTarget = game.cast.Put("Points", Side / 2, 372 - Top, 0, 0);
        return board;
    }

    private static Node Icon(Node cast, string name, float side)
    {
        var icon = new Node(name, cast);
        icon.Box.Size = new Vector2(side);
        return icon;
    }
}
