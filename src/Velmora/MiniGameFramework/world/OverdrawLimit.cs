using System.Numerics;

namespace Velmora;

/// <summary>
/// Limits how many objects of a level may cover the same area. All of them are drawn in every frame, although only the top one is
/// visible.
/// </summary>
internal sealed class OverdrawLimit
{
    /// <summary>
    /// Number of objects that may cover a whole cell. Without graphics hardware, a drawing as large as the screen takes half a
    /// millisecond per frame, and a rotated photo three.
    /// </summary>
    private const float MaxLayers = 20;

    /// <summary>
    /// Half the side of a cell in units. Cells overlap by half. Otherwise, four times as many objects would fit where four cells
    /// meet.
    /// </summary>
    private const float Half = 500;

    /// <summary>
    /// Minimum side of an object in this calculation, in units. Without it, 2000 tiny objects in one place would stop a ski run
    /// for a second when they become solid.
    /// </summary>
    private const float MinSide = 190;

    /// <summary>Maximum diagonal of an object in units.</summary>
    private const float MaxDiagonal = 8000;

    private readonly Dictionary<(int X, int Y), float> _layers = [];

    /// <summary>Hides an object while its level is loading. Only the complete level shows which objects exceed the limit.</summary>
    public static void Hide(ConfigurableMinigameAsset thing) => thing.Node.GetOrAdd<OpacityGroup>().Alpha = 0;

    public static void Show(ConfigurableMinigameAsset thing) => thing.Node.Get<OpacityGroup>()?.Alpha = 1;

    /// <summary>
    /// The objects that a round must leave out. Decoration is removed before objects of the game, and decoration without a
    /// picture first.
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
                    // Moving objects may all meet in one place.
                    thing is MovingDecorationMinigameAsset { Drifts: true }
                        ? !drifting.TryAdd(Vector2.Zero, SizeOf(thing.Node))
                        : !standing.TryAdd(WorldRoot.Of(thing.Node).PlaceOf(thing.Node), SizeOf(thing.Node))
                ),
        ];
    }

    public static bool IsSeen(ConfigurableMinigameAsset thing) =>
        Pictures(thing.Node).Exists(picture => picture is not TexturePicture { Image: null });

    /// <summary>All graphics except the tap areas of the editor, which are never drawn.</summary>
    private static List<Graphic> Pictures(Node thing) => thing.FindChildren<Graphic>(true).FindAll(picture => picture is not TapArea);

    /// <summary>
    /// Width and height of the largest picture of the object in the world. Ignores how animations move it, because both players
    /// of a duel must get the same objects.
    /// </summary>
    private static Vector2 SizeOf(Node thing)
    {
        var size = Pictures(thing).Aggregate(Vector2.Zero, (size, picture) => Vector2.Max(size, picture.Node.Box.CurrentSize));
        var transform = thing.ToAbove(WorldRoot.Of(thing).Node);
        return Vector2.Abs(new(transform.M11, transform.M12)) * size.X + Vector2.Abs(new(transform.M21, transform.M22)) * size.Y;
    }

    /// <summary>Adds an object if it does not exceed the limit.</summary>
    private bool TryAdd(Vector2 middle, Vector2 size)
    {
        // Also catches NaN, which a level may contain.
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

    /// <summary>The cells that a rectangle touches, with the covered fraction of each.</summary>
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
