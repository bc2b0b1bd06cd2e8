using System.Numerics;

namespace Velmora;

/// <summary>A vertical gradient that fills the rectangle of the node. For the backgrounds of game worlds.</summary>
public sealed class GradientMesh : Component
{
    private Gradient _gradient = new();

    public Gradient Gradient => _gradient;

    public void Setup(Gradient gradient)
    {
        _gradient = gradient;
        Refresh();
    }

    protected override void OnShow() => Refresh();

    protected override void OnResize() => Refresh();

    /// <summary>Builds the mesh: two corners for each colour, and two triangles between neighbouring colours.</summary>
    public void Refresh()
    {
        var half = Node.Rect == null ? new Vector2(0.5f) : Node.Box.Size / 2;
        var keys = _gradient.Colours;
        var vertices = new Vector2[2 * keys.Count];
        var colors = new Rgba[2 * keys.Count];
        var triangles = new List<int>();
        for (var i = 0; i < keys.Count; i++)
        {
            var y = 2 * half.Y * Math.Clamp(keys[i].Time, 0, 1) - half.Y;
            (vertices[2 * i], vertices[2 * i + 1]) = (new(-half.X, y), new(half.X, y));
            colors[2 * i] = colors[2 * i + 1] = keys[i].Colour;
            if (i + 1 < keys.Count)
                triangles.AddRange([2 * i + 3, 2 * i + 1, 2 * i + 2, 2 * i + 2, 2 * i + 1, 2 * i]);
        }
        Node.GetOrAdd<Mesh>().Set(vertices, colors, [.. triangles]);
    }
}
