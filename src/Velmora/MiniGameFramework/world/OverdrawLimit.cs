using System.Numerics;

namespace Velmora;

/// <summary>
/// Limits how many things of a level may cover the same place. All of them are drawn in every frame, though only the top one is seen.
/// </summary>
internal sealed class OverdrawLimit
{
    /// <summary>
    /// Things that may cover a whole cell. Without graphics hardware, a drawing as large as the screen takes half a millisecond a frame,
    /// and a tilted photo three.
    /// </summary>
    private const float MaxLayers = 20;

    /// <summary>Half the side of a cell, in units. Cells overlap by half: otherwise a heap where four meet could be four times as high.</summary>
    private const float Half = 500;

    /// <summary>
    /// Side that even the smallest thing counts with, in units. A ski run would stop for a second when 2000 things in one place turn solid.
    /// </summary>
    private const float MinSide = 190;

    /// <summary>Diagonal of the largest thing, in units.</summary>
    private const float MaxDiagonal = 8000;

    private readonly Dictionary<(int X, int Y), float> _layers = [];

    /// <summary>Hides a thing while its level loads: only the whole level shows which things are too much.</summary>
    public static void Hide(ConfigurableMinigameAsset thing) => thing.Node.GetOrAdd<OpacityGroup>().Alpha = 0;

    public static void Show(ConfigurableMinigameAsset thing) => thing.Node.Get<OpacityGroup>()?.Alpha = 1;

    /// <summary>
    /// The things that a round leaves out. Scenery goes before what the game is played with, and scenery without a picture goes first.
    /// </summary>
    public static List<ConfigurableMinigameAsset> TooMuch(IEnumerable<ConfigurableMinigameAsset> things)
    {
        var (standing, drifting) = (new OverdrawLimit(), new OverdrawLimit());
        return
        [
            .. things
                .OrderBy(thing =>
                    thing is not IDecorationAsset ? 0
                    : IsSeen(thing) ? 1
                    : 2
                )
                .Where(thing =>
                    // Drifting things may all meet in one place.
                    thing is MovingDecorationMinigameAsset { Drifts: true }
                        ? !drifting.TryAdd(Vector2.Zero, SizeOf(thing.Node))
                        : !standing.TryAdd(WorldRoot.Of(thing.Node).PlaceOf(thing.Node), SizeOf(thing.Node))
                ),
        ];
    }

    public static bool IsSeen(ConfigurableMinigameAsset thing) =>
        Pictures(thing.Node).Exists(picture => picture is not TexturePicture { Image: null });

    /// <summary>Without the areas that take taps in the editor: they are never drawn.</summary>
    private static List<Graphic> Pictures(Node thing) => thing.FindChildren<Graphic>(true).FindAll(picture => picture is not TapArea);

    /// <summary>
    /// Width and height of the thing's largest picture in the world. Where the picture sways at the moment does not count: both players of
    /// a duel must get the same things.
    /// </summary>
    private static Vector2 SizeOf(Node thing)
    {
        var size = Pictures(thing).Aggregate(Vector2.Zero, (size, picture) => Vector2.Max(size, picture.Node.Box.CurrentSize));
        var way = thing.ToAbove(WorldRoot.Of(thing).Node);
        return Vector2.Abs(new(way.M11, way.M12)) * size.X + Vector2.Abs(new(way.M21, way.M22)) * size.Y;
    }

    /// <summary>Adds a thing if there is room for it.</summary>
    private bool TryAdd(Vector2 middle, Vector2 size)
    {
        // A level may also hold a size that is not a number.
        if (!(size.Length() <= MaxDiagonal))
            return false;
        size = Vector2.Max(size, new(MinSide));
        var cells = Cells((middle - size / 2) / Half, (middle + size / 2) / Half).ToList();
        if (cells.Exists(cell => _layers.GetValueOrDefault(cell.Place) + cell.Share > MaxLayers))
            return false;
        foreach (var (place, share) in cells)
            _layers[place] = _layers.GetValueOrDefault(place) + share;
        return true;
    }

    /// <summary>The cells that a rectangle touches, and the share of each that it covers.</summary>
    private static IEnumerable<((int X, int Y) Place, float Share)> Cells(Vector2 low, Vector2 high)
    {
        for (var x = (int)MathF.Floor(low.X) - 1; x < high.X; x++)
        {
            for (var y = (int)MathF.Floor(low.Y) - 1; y < high.Y; y++)
            {
                var part = Vector2.Min(high, new(x + 2, y + 2)) - Vector2.Max(low, new(x, y));
                yield return ((x, y), part.X * part.Y / 4);
            }
        }
    }
}
