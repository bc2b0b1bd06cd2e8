namespace Velmora;

/// <summary>Follows the light over the board with its current mirrors.</summary>
public sealed class LightTrace
{
    /// <summary>Limit of cells, because the light could run in a circle between mirrors.</summary>
    private const int MaxSteps = 100;

    /// <param name="In">Direction in which the light enters the cell.</param>
    /// <param name="Out">Direction in which the light leaves the cell.</param>
    public readonly record struct Step(MapCell Cell, Direction In, Direction Out)
    {
        public bool IsReflected => In != Out;
    }

    /// <param name="isTurned">Tells if the mirror in a cell stands like a backslash instead of a slash.</param>
    public LightTrace(GridMap map, Func<MapCell, bool> isTurned)
    {
        var cell = map.cellList.First(cell => cell.type == CellType.LazerGun);
        Start =
            cell.x == 0 ? Direction.Xinc
            : cell.x == map.gridSize - 1 ? Direction.Xdec
            : cell.y == 0 ? Direction.Yinc
            : Direction.Ydec;
        var direction = Start;
        for (var i = 0; i < MaxSteps; i++)
        {
            cell = map.Next(cell, direction)!;
            ReachesTarget = cell.type == CellType.Ufo;
            if (cell.isOutside || cell.type == CellType.Wall)
                return;
            var before = direction;
            if (IsMirror(cell.type))
            {
                direction = (Direction)(isTurned(cell) ? 3 - (int)direction : (int)direction ^ 1);
                Reflections++;
            }
            Steps.Add(new(cell, before, direction));
        }
    }

    /// <summary>Direction in which the light leaves the gun.</summary>
    public Direction Start { get; }

    /// <summary>All cells that the light crosses, without the one where it ends.</summary>
    public List<Step> Steps { get; } = [];

    public bool ReachesTarget { get; }
    public int Reflections { get; }

    public static bool IsMirror(CellType type) => type is CellType.Mirror or CellType.UserMirror;
}
