using System.Numerics;

namespace Velmora;

/// <summary>Finds a free position for each new item.</summary>
public sealed partial class GameLabWorkspace
{
    private const int Scatter = 50;

    /// <summary>Minimum distance between two new items, so that very small ones do not cover each other.</summary>
    private const float MinStep = 100;

    /// <summary>Share of the free view in which a new item is completely visible.</summary>
    private const float Inner = 0.92f;

    /// <summary>
    /// Returns the position for a new item, or null when the level is full. By default this is a free position within the screen of a
    /// round. A course sets its own and can use <see cref="FreePlace"/>.
    /// </summary>
    public Func<GameLabWorkspaceItem, Vector2?> Landing { get; set; }

    public GameLabWorkspace() => Landing = item => SideBySide(item, new(-Look.Width / 2, -Look.Height / 2, Look.Width, Look.Height));

    /// <summary>The part of the level that is visible between the header and the buttons above the drawer.</summary>
    public Area InView
    {
        get
        {
            var half = LevelCamera.Size * Inner * new Vector2(LevelCamera.Aspect, ClearShare);
            var middle = FreeMiddle + new Vector2(0, Tools * LevelCamera.Size);
            return new(middle.X - half.X, middle.Y - half.Y, 2 * half.X, 2 * half.Y);
        }
    }

    /// <summary>A random position near the middle of the free part of the view.</summary>
    private Vector2 AnyPlace
    {
        get
        {
            var height = Drawer.NormalizedHeight * 0.5f + 0.5f;
            var middle = LevelCamera.FromScreen(new(0, (height < 1 ? height - 0.5f : 0) * Renderer.Height));
            return middle + new Vector2(Random.Shared.Next(-Scatter, Scatter), Random.Shared.Next(-Scatter, Scatter));
        }
    }

    /// <summary>
    /// Returns the first of the given positions that is visible and free. If there is none, returns the nearest free one outside the view
    /// and moves the view there.
    /// </summary>
    /// <param name="suits">An additional condition for the position.</param>
    /// <returns>Null when no position is free.</returns>
    public Vector2? FreePlace(GameLabWorkspaceItem item, IEnumerable<Vector2> places, Predicate<Vector2>? suits = null)
    {
        var (world, view) = (WorldRoot.Of(item.Node), InView);
        var isScenery = item is DecorationWorkspaceItem;
        var others = _spawnedItems
            .Where(other => other != item && (other.WorkspaceAsset is not { } asset || OverdrawLimit.IsSeen(asset)))
            .Select(other =>
                (Place: world.PlaceOf(other.Node), Reach: Reach(other) + Reach(item), IsScenery: other is DecorationWorkspaceItem)
            )
            .ToList();
        var inView = places.ToLookup(view.Contains);
        // Scenery and playable items may overlap, but new scenery prefers a position beside both.
        if (isScenery && FirstFree(inView[true], besideAll: true) is { } beside)
            return beside;
        if (FirstFree(inView[true]) is { } seen)
            return seen;
        var middle = view.Center;
        if (FirstFree(inView[false].OrderBy(place => Vector2.Distance(place, middle))) is not { } next)
            return null;
        var isAside = next.X < view.X || next.X > view.Right;
        var isAboveOrBelow = next.Y < view.Y || next.Y > view.Top;
        LookAboveTools(new(isAside ? next.X : middle.X, isAboveOrBelow ? next.Y : middle.Y), LevelCamera.Size);
        return next;

        Vector2? FirstFree(IEnumerable<Vector2> candidates, bool besideAll = false) =>
            candidates
                .Where(place =>
                    !others.Exists(other =>
                        (besideAll || other.IsScenery == isScenery) && Vector2.Distance(other.Place, place) < other.Reach
                    )
                    && suits?.Invoke(place) != false
                )
                .Cast<Vector2?>()
                .FirstOrDefault();

        static float Reach(GameLabWorkspaceItem item) => MathF.Min(item.Node.Box.Width, item.Node.Box.Height) / 2;
    }

    /// <summary>Returns the free position in this part of the level that is nearest to the middle of the view.</summary>
    public Vector2? SideBySide(GameLabWorkspaceItem item, Area part)
    {
        var middle = InView.Center;
        var step = Vector2.Max(item.Node.Box.Size, new(MinStep));
        var (low, high) = ((part.Min + step / 2 - middle) / step, (part.Min + part.Size - step / 2 - middle) / step);
        var places = from x in Steps(low.X, high.X) from y in Steps(low.Y, high.Y) select middle + new Vector2(x, y) * step;
        return FreePlace(item, places.OrderBy(place => Vector2.Distance(place, middle)));

        static IEnumerable<int> Steps(float from, float to)
        {
            var first = (int)MathF.Ceiling(from);
            return Enumerable.Range(first, Math.Max(0, (int)MathF.Floor(to) - first + 1));
        }
    }
}
