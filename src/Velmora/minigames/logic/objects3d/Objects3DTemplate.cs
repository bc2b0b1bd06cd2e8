/*
 * Builds the game board and computes the geometry of both nets. BuildController puts the cube net
 * and the pyramid net on the same sheet, and MG_Objects3D switches one of them on for each
 * question. Cube and Pyramid describe each face twice, flat and folded, and FoldingNet blends
 * between the two.
 */
using System.Numerics;

namespace Velmora;

public sealed class Objects3DTemplate : MinigameAssetLocation
{
    private const float Width = Look.Content,
        Height = 466,
        Round = 24;

    public override string key => "objects3d";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_objects3d();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_Objects3D>();
        var sheet = board.Put("Sheet", 25, 250, Width, Height);
        sheet.AddBox(new BoxStyle { Fill = ((Rgba)"#1B1660").WithAlpha(0.42f), Corner = 44 }).Hits = false;
        game._cubeFlat = Object3DUI.NewNet(sheet, "Cube net", new(Width, Height), Round, Cube());
        game._pyramidFlat = Object3DUI.NewNet(sheet, "Pyramid net", new(Width, Height), Round, Pyramid());
        game.Answers = board.AddAnswers(25, 742, 700, 764);
        sheet.Add<PreviewSide>();
        game.Answers.Node.Add<PreviewSide>();
        game._scoreBubbleTarget = board.Put("Points", 612, 400, 0, 0);
        return board;
    }

    private static FoldingNet.Plan Cube()
    {
        const float pitch = 130,
            half = 61;
        // The order gives the face numbers and must match FoldingNet.Sides: up, left, down, right.
        // Face 5 lies beyond face 4 and folds with it.
        Vector2[] places = [new(0, 0), new(0, -1), new(-1, 0), new(0, 1), new(1, 0), new(2, 0)];
        // The row of four faces runs from -1.5 to 2.5 pitches, so a shift of half a pitch centres
        // it. Flat squares are smaller by Round because their border adds it again: 37 + 24 = 61.
        return new(new(-pitch / 2, 0), pitch / 2, MathF.PI / 2, pitch, Squares(half - Round), Squares(half - 3));

        Vector2[][] Squares(float half) =>
            Array.ConvertAll(places, place => Array.ConvertAll(Square(half), corner => corner + place * pitch));
    }

    /// <summary>Plan of the pyramid. Its triangles grow during the folding until they meet.</summary>
    private static FoldingNet.Plan Pyramid()
    {
        const float hinge = 82,
            slope = 200;
        // The tip lies 200 from the hinge and must end above the middle, 82 further in. That gives
        // a depth of about 182 and a fold of about 114 degrees.
        var depth = MathF.Sqrt(slope * slope - hinge * hinge);
        return new(
            default,
            hinge,
            MathF.Acos(-hinge / slope),
            depth,
            [Square(54), .. Flaps(46, 110, 176)],
            [Square(hinge - 7), .. Flaps(hinge - 10, hinge + 7, hinge + slope - 14)]
        );

        // Turns the upper triangle by a quarter for each side, in the order up, left, down, right
        // of faces 1 to 4.
        static IEnumerable<Vector2[]> Flaps(float half, float near, float tip) =>
            Enumerable
                .Range(0, 4)
                .Select(side => Matrix3x2.CreateRotation(-side * MathF.PI / 2))
                .Select(turn =>
                    Array.ConvertAll(
                        [new(-half, -near), new(half, -near), new(0, -tip)],
                        (Vector2 corner) => Vector2.Transform(corner, turn)
                    )
                );
    }

    private static Vector2[] Square(float half) => [new(-half, -half), new(half, -half), new(half, half), new(-half, half)];
}

public sealed class ModPanelBuilder_objects3d : BackgroundModPanelBuilder<MG_Objects3D.Objects3DConfig, MG_Objects3D.IModData>;
