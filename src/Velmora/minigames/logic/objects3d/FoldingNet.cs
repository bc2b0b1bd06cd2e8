using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A net that folds into its solid. The solid then turns until it shows the same faces as one of the answers.</summary>
public sealed class FoldingNet : Graphic
{
    /// <param name="Base">Middle of face 0, from the middle of the sheet.</param>
    /// <param name="Hinge">Distance from the middle of face 0 to the edges where its neighbours fold.</param>
    /// <param name="Angle">Angle in radians by which the neighbours of face 0 are folded.</param>
    /// <param name="Depth">Depth of the solid.</param>
    /// <param name="Flat">Corners of each face on the sheet, from the middle of face 0.</param>
    /// <param name="Sharp">Corners of each face on the folded solid, whose edges are sharp.</param>
    public sealed record Plan(Vector2 Base, float Hinge, float Angle, float Depth, Vector2[][] Flat, Vector2[][] Sharp);

    private const float Seconds = 0.38f,
        Growth = 1.4f,
        SharpEdge = 10,
        Paper = 8;

    /// <summary>Darkness of the top, the left and the right face, from 0 to 1.</summary>
    internal static readonly float[] Shades = [0, 0.05f, 0.13f];

    /// <summary>Directions from face 0 to the faces 1 to 4.</summary>
    private static readonly Vector2[] Sides = [-Vector2.UnitY, -Vector2.UnitX, Vector2.UnitY, Vector2.UnitX];

    private static readonly Vector3[] Seen = LookFrom(height: 0.52f);
    private static readonly SKPaint Paint = new() { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };

    private Plan _plan = null!;
    private float _roundEdge;
    private Rgba[] _colors = [];
    private string _combo = "";
    private Quaternion _turn;
    private float _folded;

    protected override bool TellsChanges => true;

    public static FoldingNet New(Node sheet, Plan plan, float roundEdge)
    {
        var net = sheet.Fill("Folding").Add<FoldingNet>();
        (net._plan, net._roundEdge, net.Hits, net.Node.On) = (plan, roundEdge, false, false);
        return net;
    }

    /// <param name="combo">Digits of the faces to show at the end: top, left and right.</param>
    public void Fold(IEnumerable<Rgba> colors, string combo)
    {
        (_colors, _combo, Node.On) = ([.. colors], combo, true);
        var (top, left, right) = (Normal(combo[0] - '0'), Normal(combo[1] - '0'), Normal(combo[2] - '0'));
        var (x, y, z) = (Turned(Vector3.UnitX), Turned(Vector3.UnitY), Turned(Vector3.UnitZ));
        _turn = Quaternion.CreateFromRotationMatrix(new(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1));
        TweenExtensions.Value(Node, static () => 0, folded => Change(ref _folded, folded), 1, Seconds).Ease(Ease.InOutQuad);

        Vector3 Turned(Vector3 axis) =>
            Seen[0] * Vector3.Dot(top, axis) + Seen[1] * Vector3.Dot(left, axis) + Seen[2] * Vector3.Dot(right, axis);
    }

    /// <summary>Directions of the top, the left and the right face. x is to the right, y down, z towards the viewer.</summary>
    private static Vector3[] LookFrom(float height)
    {
        var (level, side) = (MathF.Sqrt(1 - height * height), MathF.Sqrt(0.5f));
        return [new(0, -level, height), new(-side, side * height, side * level), new(side, side * height, side * level)];
    }

    private static Vector3 Normal(int face) =>
        face switch
        {
            0 => Vector3.UnitZ,
            5 => -Vector3.UnitZ,
            _ => new(Sides[face - 1], 0),
        };

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var middle = new Vector2(width, height) / 2 + _plan.Base * (1 - _folded);
        var turn = Quaternion.Slerp(Quaternion.Identity, _turn, _folded);
        var depth = new Vector3(0, 0, _plan.Depth / 2 * _folded);
        var size = 1 + (Growth - 1) * _folded;
        var faces = _plan
            .Flat.Select((_, face) => (Face: face, Corners: Corners(face)))
            .OrderBy(face => face.Corners.Average(corner => corner.Z));
        var edge = (_roundEdge + (SharpEdge - _roundEdge) * _folded) * size;
        foreach (var (face, corners) in faces)
        {
            using var outline = new SKPathBuilder();
            outline.AddPoly(Array.ConvertAll(corners, corner => new SKPoint(corner.X, corner.Y)), close: true);
            using var path = outline.Detach();
            var seen = _combo.IndexOf((char)('0' + face));
            DrawFace(path, Look.Cream, edge + Paper * _folded);
            DrawFace(path, Shapes.Shade(_colors[face], _folded * (seen < 0 ? 0.3f : Shades[seen])), edge);
        }

        Vector3[] Corners(int face) =>
            [
                .. _plan
                    .Flat[face]
                    .Zip(_plan.Sharp[face], (flat, sharp) => Vector2.Lerp(flat, sharp, _folded))
                    .Select(corner => Vector3.Transform(Folded(corner, face) + depth, turn) * size + new Vector3(middle, 0)),
            ];

        void DrawFace(SKPath path, Rgba color, float border)
        {
            Paint.Color = color.ToSkColor(alpha);
            (Paint.Style, Paint.StrokeWidth) = (SKPaintStyle.StrokeAndFill, border);
            canvas.DrawPath(path, Paint);
        }
    }

    /// <summary>Position of a point after folding. Face 5 is folded around a second edge.</summary>
    private Vector3 Folded(Vector2 point, int face)
    {
        if (face == 0)
            return new(point, 0);
        var side = Sides[Math.Min(face, 4) - 1];
        var reach = Vector2.Dot(point, side);
        var beyond = reach - _plan.Hinge;
        var angle = _plan.Angle * _folded;
        var near = face == 5 ? 2 * _plan.Hinge : beyond;
        var (sin, cos) = MathF.SinCos(angle);
        var (sinTwice, cosTwice) = MathF.SinCos(2 * angle);
        var outwards = _plan.Hinge + near * cos + (beyond - near) * cosTwice;
        return new(point + side * (outwards - reach), -(near * sin + (beyond - near) * sinTwice));
    }
}
