namespace Velmora;

/// <summary>The way of the light over a board as it stands.</summary>
public sealed class LightTrace
{
    /// <summary>Between two mirrors it could go round for ever.</summary>
    private const int MaxSteps = 100;

    /// <param name="In">How the light comes.</param>
    /// <param name="Out">How it goes on.</param>
    public readonly record struct Step(MapCell Cell, Direction In, Direction Out)
    {
        public bool IsReflected => In != Out;
    }

    /// <param name="isTurned">The mirror in the cell stands like a backslash, not like a slash.</param>
    public LightTrace(GridMap map, Func<MapCell, bool> isTurned)
    {
        var cell = map.cellList.First(cell => cell.type == CellType.LazerGun);
        Start =
            cell.x == 0 ? Direction.Xinc
            : cell.x == map.gridSize - 1 ? Direction.Xdec
            : cell.y == 0 ? Direction.Yinc
            : Direction.Ydec;
        var way = Start;
        for (var i = 0; i < MaxSteps; i++)
        {
            cell = map.Next(cell, way)!;
            ReachesTarget = cell.type == CellType.Ufo;
            if (cell.isOutside || cell.type == CellType.Wall)
                return;
            var before = way;
            if (IsMirror(cell.type))
            {
                way = (Direction)(isTurned(cell) ? 3 - (int)way : (int)way ^ 1);
                Reflections++;
            }
            Steps.Add(new(cell, before, way));
        }
    }

    /// <summary>How it leaves the gun.</summary>
    public Direction Start { get; }

    /// <summary>All cells that it crosses, without the one that ends it.</summary>
    public List<Step> Steps { get; } = [];

    public bool ReachesTarget { get; }
    public int Reflections { get; }

    public static bool IsMirror(CellType type) => type is CellType.Mirror or CellType.UserMirror;
}
