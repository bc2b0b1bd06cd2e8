using System.Numerics;

namespace Velmora;

public sealed class Objects3DTemplate : MinigameAssetLocation
{
    private const float Width = 612,
        Height = 466,
        Round = 24;

    public override string key => "objects3d";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_objects3d();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_Objects3D>();
        game._background = background;
        var sheet = board.Put("Sheet", 69, 250, Width, Height);
        sheet.Dress(new BoxStyle { Fill = ((Rgba)"#1B1660").WithAlpha(0.42f), Corner = 44 }).Hits = false;
        game._cubeFlat = Object3DUI.NewNet(
            sheet,
            "Cube net",
            Round,
            [Square(1, 1), Square(1, 0), Square(0, 1), Square(1, 2), Square(2, 1), Square(3, 1)]
        );
        game._pyramidFlat = Object3DUI.NewNet(
            sheet,
            "Pyramid net",
            Round,
            [Face(new(-54, -54), new(54, -54), new(54, 54), new(-54, 54)), Flap(0), Flap(1), Flap(2), Flap(3)]
        );
        game.Answers = board.AddAnswers(25, 742, 700, 764);
        game._scoreBubbleTarget = board.Put("Points", 590, 400, 0, 0);
        return board;
    }

    private static Vector2[] Square(int column, int row)
    {
        const float pitch = 130,
            side = 122 - 2 * Round;
        var corner = new Vector2(column - 2, row - 1.5f) * pitch + new Vector2((pitch - side) / 2);
        return Face(corner, corner + new Vector2(side, 0), corner + new Vector2(side), corner + new Vector2(0, side));
    }

    /// <summary>A triangle at a side of the base, counted from above against the clock.</summary>
    private static Vector2[] Flap(int side)
    {
        var turn = Matrix3x2.CreateRotation(-side * MathF.PI / 2);
        return Face([.. new Vector2[] { new(-46, -110), new(46, -110), new(0, -176) }.Select(corner => Vector2.Transform(corner, turn))]);
    }

    /// <param name="corners">Seen from the middle of the sheet.</param>
    private static Vector2[] Face(params Vector2[] corners) =>
        Array.ConvertAll(corners, corner => new Vector2(0.5f) + corner / new Vector2(Width, Height));
}

public sealed class ModPanelBuilder_objects3d : BackgroundModPanelBuilder<MG_Objects3D.Objects3DConfig, MG_Objects3D.IModData>;
