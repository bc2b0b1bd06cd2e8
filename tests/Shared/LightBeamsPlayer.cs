namespace Velmora.Tests;

/// <summary>Solves the game with light beams and mirrors.</summary>
public static class LightBeamsPlayer
{
    /// <summary>The part to tap next.</summary>
    public static Component Next(MG_lightBeams game)
    {
        // A mirror on a wrong cell returns to the tray when its button there is tapped.
        var astray = game.UserButtons.FirstOrDefault(button => button.LaserCell is { } cell && !game.Map.mirrors.Contains(cell.MapCell));
        if (astray != null)
            return astray;
        var turned = Solve(game.Map) ?? throw new InvalidOperationException("This board cannot be solved");
        var wrong = game.Map.mirrors.Where(cell =>
            !LightTrace.IsMirror(cell.type) || game._laserCells[cell.i].MirrorIsTurned != turned(cell)
        );
        return game._laserCells[(wrong.FirstOrDefault() ?? game.Map.mirrors[0]).i];
    }

    /// <summary>Tries all combinations. Returns whether each mirror must be turned, or null if there is no solution.</summary>
    public static Func<MapCell, bool>? Solve(GridMap map)
    {
        var before = map.mirrors.ConvertAll(cell => cell.type);
        foreach (var cell in map.mirrors)
            cell.type = CellType.Mirror;
        Func<MapCell, bool>? solution = null;
        for (var i = 0; i < 1 << map.mirrors.Count && solution == null; i++)
        {
            var tried = i;
            bool IsTurned(MapCell cell) => (tried >> map.mirrors.IndexOf(cell) & 1) != 0;
            var trace = new LightTrace(map, IsTurned);
            if (trace.ReachesTarget && trace.Reflections == map.mirrors.Count)
                solution = IsTurned;
        }
        for (var i = 0; i < before.Count; i++)
            map.mirrors[i].type = before[i];
        return solution;
    }
}
