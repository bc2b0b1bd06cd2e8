using SkiaSharp;

namespace Velmora;

/// <summary>What the four sides of a jigsaw piece do: 1 a knob, -1 a bay, 0 straight. A knob fits the neighbour's bay.</summary>
public readonly record struct JigsawOutline(int Top, int Right, int Bottom, int Left)
{
    /// <summary>How far a knob stands out, as a share of the side.</summary>
    private const float Reach = 0.27f;

    /// <summary>The outline of a piece whose cell is that large, from the cell's upper left corner with y downwards.</summary>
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
