using System.Numerics;

namespace Velmora;

/// <summary>A solid with coloured faces, drawn as a flat net or in space with three visible faces.</summary>
public sealed class Object3DUI : Component
{
    private const float Rim = 14,
        Lip = 8,
        Lift = 6;

    /// <summary>Corners of the top, left and right face of a solid in space. A pyramid stands on its tip.</summary>
    private static readonly Vector2[][] Cube =

        [
            [new(0.5f, 0.03f), new(0.93f, 0.25f), new(0.5f, 0.48f), new(0.07f, 0.25f)],
            [new(0.055f, 0.295f), new(0.475f, 0.525f), new(0.475f, 0.97f), new(0.055f, 0.74f)],
            [new(0.945f, 0.295f), new(0.525f, 0.525f), new(0.525f, 0.97f), new(0.945f, 0.74f)],
        ],
        Pyramid =

        [
            [new(0.5f, 0.05f), new(0.93f, 0.27f), new(0.5f, 0.49f), new(0.07f, 0.27f)],
            [new(0.065f, 0.325f), new(0.475f, 0.535f), new(0.475f, 0.96f)],
            [new(0.935f, 0.325f), new(0.525f, 0.535f), new(0.525f, 0.96f)],
        ];

    private readonly List<Shape> _sides = [];
    private bool _isFlat;
    private FoldingNet? _folding;

    /// <summary>The faces in the order of their numbers.</summary>
    public IReadOnlyList<Shape> Sides => _sides;

    public static Object3DUI NewView(Node parent, bool isCube)
    {
        var node = parent.Fill(isCube ? "Cube" : "Pyramid");
        node.Add<FitAspect>();
        var solid = node.Add<Object3DUI>();
        var shadow = node.Fill("Shadow").Add<Sector>();
        (shadow.Color, shadow.Hits) = (Look.Ink.WithAlpha(0.13f), false);
        var wide = isCube ? 0.4f : 0.2f;
        (shadow.Node.Box.AnchorMin, shadow.Node.Box.AnchorMax) = (new(0.5f - wide, -0.06f), new(0.5f + wide, isCube ? 0.09f : 0.03f));
        foreach (var corners in isCube ? Cube : Pyramid)
            solid._sides.Add(Outline(node.Fill("Side"), corners, 12));
        return solid;
    }

    /// <param name="sheet">Size of the sheet.</param>
    /// <param name="round">Width that is added on all sides for round corners.</param>
    public static Object3DUI NewNet(Node parent, string name, Vector2 sheet, float round, FoldingNet.Plan plan)
    {
        var net = parent.Fill(name).Add<Object3DUI>();
        net._isFlat = true;
        foreach (var flat in plan.Flat)
        {
            var corners = Array.ConvertAll(flat, corner => new Vector2(0.5f) + (plan.Base + corner) / sheet);
            var face = net.Node.Fill("Face");
            var rim = face.Fill("Rim");
            Paint(Outline(rim.Fill("Lip"), corners, 2 * round + Rim), Look.CreamLip);
            rim.Children[0].Box.Place += new Vector2(0, -Lip);
            Paint(Outline(rim.Fill("Paper"), corners, 2 * round + Rim), Look.Cream);
            net._sides.Add(Outline(face.Fill("Side"), corners, 2 * round));
        }
        net._folding = FoldingNet.New(net.Node, plan, 2 * round);
        return net;
    }

    private static Shape Outline(Node node, Vector2[] corners, float border)
    {
        var side = node.Add<Shape>();
        (side.Outline, side.Border, side.Hits) = (Shape.Polygon(corners), border, false);
        return side;
    }

    private static void Paint(Shape side, Rgba color) => side.Color = side.BorderColor = color;

    /// <summary>Colours the faces, and unfolds a net.</summary>
    public void Paint(IEnumerable<Rgba> colors)
    {
        foreach (var (side, color) in _sides.Zip(colors))
            Paint(side, color);
        if (_folding != null)
            _folding.Node.On = false;
        for (var i = 0; i < _sides.Count; i++)
        {
            if (_isFlat)
                Raise(i, false);
            else
                Paint(_sides[i], Shapes.Shade(_sides[i].Color, FoldingNet.Shades[i]));
        }
    }

    /// <summary>Raises a face of the net above its neighbours, or lowers it again.</summary>
    public void Raise(int side, bool up)
    {
        var face = _sides[side].Node.Parent!;
        face.On = true;
        face.Index = up ? _sides.Count : side;
        face.Box.Place = new(0, up ? Lift : 0);
        face.Children[0].On = up;
    }

    /// <summary>Folds the net into the solid that shows these faces.</summary>
    public void Fold(string combo)
    {
        foreach (var side in _sides)
            side.Node.Parent!.On = false;
        _folding!.Fold(_sides.Select(side => side.Color), combo);
    }

    public void ScaleOut() => Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);

    /// <summary>Shakes the solid.</summary>
    public void Shake(float delay) => Node.PunchAngle(24, 0.3f, 5).Delay(delay);
}
