using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Triangles with a colour at each corner, in the node's own coordinates.</summary>
public sealed class Mesh : Graphic
{
    private static readonly SKPaint Paint = new();

    private SKVertices? _made;

    public Mesh() => Hits = false;

    public IReadOnlyList<Vector2> Vertices { get; private set; } = [];

    /// <summary>Three vertices each.</summary>
    public IReadOnlyList<int> Triangles { get; private set; } = [];

    // The corners lie anywhere.
    public override float Overflow => -1;
    protected override bool TellsChanges => true;

    public void Set(Vector2[] vertices, Rgba[] colors, int[] triangles)
    {
        (Vertices, Triangles) = (vertices, triangles);
        Touch();
        _made?.Dispose();
        _made = triangles.Length == 0 ? null : SKVertices.CreateCopy(SKVertexMode.Triangles,
            Array.ConvertAll(vertices, v => new SKPoint(v.X, -v.Y)), null, Array.ConvertAll(colors, c => c.ToSkColor()),
            Array.ConvertAll(triangles, i => (ushort)i));
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_made == null) return;
        Paint.Color = Color.ToSkColor(alpha);
        var area = Node.Rect?.Area ?? default;
        canvas.Save();
        canvas.Translate(-area.X, area.Top);
        canvas.DrawVertices(_made, SKBlendMode.Modulate, Paint);
        canvas.Restore();
    }

    protected override void OnDestroy() => _made?.Dispose();
}
