using SkiaSharp;

namespace Velmora;

/// <summary>The four sides of a jigsaw piece: 1 is a knob, -1 is a hole and 0 is straight.</summary>
public readonly record struct JigsawOutline(int Top, int Right, int Bottom, int Left)
{
    /// <summary>Height of a knob as a fraction of the side.</summary>
    private const float Reach = 0.27f;

    /// <summary>The outline of a piece for a cell of this size. It starts at the upper left corner, and y points down.</summary>
    public SKPath Path(float width, float height)
    {
        using var path = new SKPathBuilder();
        path.MoveTo(0, 0);
        Side(path, new(0, 0), new(width, 0), Top);
        Side(path, new(width, 0), new(width, height), Right);
        Side(path, new(width, height), new(0, height), Bottom);
        Side(path, new(0, height), new(0, 0), Left);
        path.Close();
        return path.Detach();
    }

    private static void Side(SKPathBuilder path, SKPoint from, SKPoint to, int knob)
    {
        if (knob != 0)
        {
            SKPoint At(float along, float outwards) =>
                new(
                    from.X + (to.X - from.X) * along + (to.Y - from.Y) * outwards * knob,
                    from.Y + (to.Y - from.Y) * along - (to.X - from.X) * outwards * knob
                );
            path.LineTo(At(0.345f, 0));
            path.CubicTo(At(0.275f, Reach * 0.69f), At(0.39f, Reach), At(0.5f, Reach));
            path.CubicTo(At(0.61f, Reach), At(0.725f, Reach * 0.69f), At(0.655f, 0));
        }
        path.LineTo(to);
    }
}
