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

    /// <summary>
    /// For all that drifts, wherever it is: a hundred snowballs cover as many cells. Scenery has half of it: in games that show less of their
    /// world at once it would fill the screen twenty times.
    /// </summary>
    private const float MostDrifting = 26;

    /// <summary>
    /// Of a cell. So much even the smallest thing takes: a step in which thousands on one spot turn solid would last for seconds.
    /// </summary>
    private const float LeastRoom = 0.05f,
        LeastMasked = 0.15f;

    /// <summary>
    /// So many times as long takes what is turned or scaled anew for each frame. Photos and tiles always are: only drawings are kept as
    /// they are seen.
    /// </summary>
    private const float Restless = 3,
        Tiled = 8;

    /// <summary>From side to side.</summary>
    private const float Largest = 8000;

    /// <summary>
    /// Half a cell beside each other. With one alone a heap could be four times as high where four cells meet.
    /// </summary>
    private static readonly Vector2[] Grids = [new(0, 0), new(0.5f, 0), new(0, 0.5f), new(0.5f, 0.5f)];

    /// <summary>What drifts through the level may meet all else that drifts on one spot.</summary>
    private static readonly (int, int, int) Anywhere = (0, int.MaxValue, int.MaxValue);

    private readonly Dictionary<(int Grid, int X, int Y), float> _layers = [];

    /// <summary>While a level is made, its things are not drawn until it is known which of them are too much.</summary>
    public static void Wait(ConfigurableMinigameAsset thing) => thing.Node.GetOrAdd<OpacityGroup>().Alpha = 0;

    public static void Show(ConfigurableMinigameAsset thing) => thing.Node.Get<OpacityGroup>()?.Alpha = 1;

    /// <summary>
    /// Those that a round leaves out. Scenery goes before what the game is played with, and first of all what shows nothing: a picture that
    /// is not there, or may still come.
    /// </summary>
    public static List<ConfigurableMinigameAsset> TooMuch(IEnumerable<ConfigurableMinigameAsset> things)
    {
        var pile = new Pile();
        return
        [
            .. things
                .OrderBy(thing =>
                    thing is not IDecorationAsset ? 0
                    : IsSeen(thing) ? 1
                    : 2
                )
                .Where(thing => !pile.Bears(thing.Node)),
        ];
    }

    public static bool IsSeen(ConfigurableMinigameAsset thing) =>
        Pictures(thing.Node).Exists(picture => picture is not TexturePicture { Image: null });

    /// <summary>In the editor each thing takes taps too, which costs nothing.</summary>
    private static List<Graphic> Pictures(Node thing) => thing.AllBelow<Graphic>(true).FindAll(picture => picture is not TapArea);

    /// <summary>Whether there is room for the thing over all before it. It takes that room.</summary>
    private bool Bears(Node thing)
    {
        if (thing.Above<WorldRoot>()?.Node is not { } world)
            return true;
        var covered = new Dictionary<(int Grid, int X, int Y), float>();
        var drifts = thing.Get<IDrifting>() is { Drifts: true };
        var isRestless = thing.AllBelow<IRestless>(true).Exists(part => part.NeverRests);
        foreach (var picture in Pictures(thing))
        {
            var weight =
                picture is TiledPicture ? Tiled
                : isRestless || picture is TexturePicture ? Restless
                : 1;
            var area = picture.Node.Box.Area;
            var way = Matrix3x2.CreateTranslation(AtRest(picture.Node, thing)) * thing.ToAbove(world);
            Vector2[] corners = [area.Min, new(area.X, area.Top), new(area.Right, area.Y), area.Min + area.Size];
            var (low, high) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
            foreach (var corner in corners.Select(corner => Vector2.Transform(corner, way)))
                (low, high) = (Vector2.Min(low, corner), Vector2.Max(high, corner));
            if (!((high - low).Length() <= Largest))
                return false;
            for (var grid = 0; grid < (drifts ? 1 : Grids.Length); grid++)
            {
                foreach (var (x, y, part) in Cells(low / Cell + Grids[grid], high / Cell + Grids[grid]))
                {
                    var cell = drifts ? Anywhere : (grid, x, y);
                    covered[cell] = covered.GetValueOrDefault(cell) + weight * part;
                }
            }
        }
        // However small, its edge is cut out anew in each frame. What belongs to the game may stand close.
        var least = thing.Get<IDecorationAsset>() != null && thing.Below<Mask>(true) != null ? LeastMasked : LeastRoom;
        foreach (var cell in covered.Keys.Where(cell => cell.Grid == 0))
            covered[cell] = MathF.Max(covered[cell], least);
        var most = drifts && thing.Get<IDecorationAsset>() == null ? MostDrifting : MostLayers;
        // However large one is, alone it has room.
        if (covered.Any(cell => _layers.TryGetValue(cell.Key, out var others) && others + cell.Value > most))
            return false;
        foreach (var (cell, layers) in covered)
            _layers[cell] = _layers.GetValueOrDefault(cell) + layers;
        return true;
    }

    /// <summary>The cells that a rectangle touches, and how much of each it covers.</summary>
    private static IEnumerable<(int X, int Y, float Part)> Cells(Vector2 low, Vector2 high)
    {
        for (var x = (int)MathF.Floor(low.X); x < high.X; x++)
        {
            for (var y = (int)MathF.Floor(low.Y); y < high.Y; y++)
            {
                var part = Vector2.Min(high, new(x + 1, y + 1)) - Vector2.Max(low, new(x, y));
                yield return (x, y, part.X * part.Y);
            }
        }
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
