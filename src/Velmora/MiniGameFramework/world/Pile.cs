using System.Numerics;

namespace Velmora;

/// <summary>A thing of a level that may leave its place while the level is played.</summary>
public interface IDrifting
{
    bool Drifts { get; }
}

/// <summary>A part of a thing that may never be still, such as what sways in the water.</summary>
public interface IRestless
{
    bool NeverRests { get; }
}

/// <summary>
/// How many pictures of a level lie over each other. With hundreds as large as the screen a frame would take seconds, and nobody
/// sees more than the uppermost.
/// </summary>
internal sealed class Pile
{
    private const float Cell = 1000;

    /// <summary>
    /// Twice the thickest wood that anybody planted. Without graphics hardware large pictures that stand aslant take a hundredth of a second for
    /// each layer, in every frame.
    /// </summary>
    private const float MostLayers = 13;

    /// <summary>For all that drifts, wherever it is: a hundred snowballs cover as many cells.</summary>
    private const float MostDrifting = 26;

    /// <summary>
    /// Of a cell. So much even the smallest thing takes: a step in which thousands on one spot turn solid would last for seconds.
    /// </summary>
    private const float LeastRoom = 0.05f;

    /// <summary>So many times as long takes what is turned or scaled anew for each frame.</summary>
    private const float Restless = 3;

    /// <summary>From side to side.</summary>
    private const float Largest = 8000;

    /// <summary>What drifts through the level may meet all else that drifts on one spot.</summary>
    private static readonly (int, int) Anywhere = (int.MaxValue, int.MaxValue);

    private readonly Dictionary<(int, int), float> _layers = [];

    /// <summary>While a level is made, its things are not drawn until it is known which of them the pile bears.</summary>
    public static void Wait(ConfigurableMinigameAsset thing) => thing.Node.GetOrAdd<OpacityGroup>().Alpha = 0;

    /// <summary>Whether there is room for the thing over all before it. It takes that room, and is drawn from now on.</summary>
    public bool Bears(Node thing)
    {
        thing.Get<OpacityGroup>()?.Alpha = 1;
        if (thing.Above<WorldRoot>()?.Node is not { } world)
            return true;
        var covered = new Dictionary<(int, int), float>();
        var drifts = thing.Get<IDrifting>() is { Drifts: true };
        var weight = thing.AllBelow<IRestless>(true).Exists(part => part.NeverRests) ? Restless : 1;
        foreach (var picture in thing.AllBelow<Graphic>(true))
        {
            var area = picture.Node.Box.Area;
            var way = Matrix3x2.CreateTranslation(AtRest(picture.Node, thing)) * thing.ToAbove(world);
            Vector2[] corners = [area.Min, new(area.X, area.Top), new(area.Right, area.Y), area.Min + area.Size];
            var (low, high) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
            foreach (var corner in corners.Select(corner => Vector2.Transform(corner, way)))
                (low, high) = (Vector2.Min(low, corner), Vector2.Max(high, corner));
            if (!((high - low).Length() <= Largest))
                return false;
            for (var x = (int)MathF.Floor(low.X / Cell); x * Cell < high.X; x++)
            {
                for (var y = (int)MathF.Floor(low.Y / Cell); y * Cell < high.Y; y++)
                {
                    var part = Vector2.Min(high, new Vector2(x + 1, y + 1) * Cell) - Vector2.Max(low, new Vector2(x, y) * Cell);
                    var cell = drifts ? Anywhere : (x, y);
                    covered[cell] = covered.GetValueOrDefault(cell) + weight * part.X * part.Y / (Cell * Cell);
                }
            }
        }
        var most = drifts ? MostDrifting : MostLayers;
        if (covered.Any(cell => _layers.GetValueOrDefault(cell.Key) + MathF.Max(cell.Value, LeastRoom) > most))
            return false;
        foreach (var (cell, layers) in covered)
            _layers[cell] = _layers.GetValueOrDefault(cell) + MathF.Max(layers, LeastRoom);
        return true;
    }

    /// <summary>
    /// Where a part of the thing lies before anything moves it. What sways in the water or swells stands differently on every device, and
    /// both players of a duel meet the same things.
    /// </summary>
    private static Vector2 AtRest(Node part, Node thing)
    {
        var place = Vector2.Zero;
        for (; part != thing; part = part.Parent!)
            place += part.Box.AnchorMin == part.Box.AnchorMax ? part.Position : part.Position - part.Box.Place;
        return place;
    }
}
