/*
 * Lets the editor drag and resize three shapes of obstacle: columns, floating bodies and walls
 * with a gap. PositionItem is the shared path: it writes the place into the obstacle's config,
 * using HeldAt, which each shape maps to its own field, and Apply then has the obstacle process
 * that config again. Gizmos write to the same config and also end in Apply. Setup must run before
 * anything else, because it stores the obstacle that the other members read.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// An obstacle in the editor. It stands on the middle line of the course. Dragging moves it along the line and changes the height of its
/// gap or body.
/// </summary>
public abstract class ObstacleWorkspaceItem<T> : GameLabWorkspaceItem<T>, IHitFilter
    where T : ObstacleConfig, new()
{
    /// <summary>Half the height of the course.</summary>
    protected const float Half = RereRazovTemplate.Height / 2;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_Toggle.Factory _toggleFactory = null!;

    protected abstract Obstacle<T> Obstacle { get; }
    protected T Record => Obstacle.config!;

    /// <summary>Height of the dragged point, from the middle line.</summary>
    protected abstract float HeldAt { get; set; }

    /// <summary>
    /// The node stays on the middle line, so the held height is added to reach the point being
    /// dragged.
    /// </summary>
    protected override Vector2 DragPoint => World.PlaceOf(Node) + new Vector2(0, HeldAt);

    public override void PositionItem(Vector2 place)
    {
        // The base call comes first, because the node's position is read back below: X becomes the
        // obstacle's place and Y the held height.
        base.PositionItem(place);
        // Keep it between the sea bed and the surface, where it stays visible.
        (Record.xPos, HeldAt) = (Node.Position.X, Math.Clamp(Node.Position.Y, -Half, Half));
        Apply();
    }

    /// <summary>
    /// The task is discarded, so dragging goes on without waiting for it.
    /// </summary>
    protected void Apply() => _ = Obstacle.ProcessConfig();

    /// <summary>Touches in the gap reach the items behind it, unless this obstacle is selected.</summary>
    bool IHitFilter.Accepts(Vector2 world) =>
        Obstacle.Art.Any(part => Lies(part, world)) || _isSelected && Lies(SelectionHighlightTarget, world);

    /// <summary>
    /// The point is converted first, because the area is in the part's own coordinates.
    /// </summary>
    private static bool Lies(Node part, Vector2 world) => part.Box.Area.Contains(part.ToLocal(world));

    /// <summary>Creates the toggles for the obstacle's behaviour in a round.</summary>
    protected ConfigurableAssetPropertyControl Behaviour(
        ItemAttributesPanel panel,
        List<string> titles,
        Func<List<bool>> get,
        Action<List<bool>> set
    ) => _toggleFactory.Create(panel.ControlGroup).Setup("Behaviour", Obstacle, titles, get, set);
}

/// <summary>A column, which is dragged by its free end.</summary>
public abstract class AnchoredObstacleWorkspaceItem<T> : ObstacleWorkspaceItem<T>
    where T : AnchoredObstacle.AnchoredObstacleConfig, new()
{
    // A gap needs a height to be stored, and a column needs one to be visible.
    private const float MinGap = 1,
        Stump = 60;

    private AnchoredObstacle<T> _anchoredObstacle = null!;

    protected override Obstacle<T> Obstacle => _anchoredObstacle;

    /// <summary>
    /// The gap is measured from the edge opposite the anchor. With a Half of 550 and a gap of 300,
    /// a column from the top ends at -250 and one from the bottom at 250. The setter reverses this,
    /// within the limits of SetGap.
    /// </summary>
    protected override float HeldAt
    {
        get => _anchoredObstacle.IsAnchoredTop ? Record.gapHeight - Half : Half - Record.gapHeight;
        set => SetGap(_anchoredObstacle.IsAnchoredTop ? value + Half : Half - value);
    }

    /// <summary>
    /// The course is 1100 high and 60 of it stay for the column, so the gap ranges from 1 to 1040.
    /// </summary>
    private void SetGap(float height) => Record.gapHeight = Math.Clamp(height, MinGap, 2 * Half - Stump);

    public GameLabWorkspaceItem Setup(AnchoredObstacle<T> obstacle)
    {
        _anchoredObstacle = obstacle;
        return this;
    }

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.AddResizeVerticalGizmo(
            null,
            e =>
            {
                // The sign follows the anchor: a positive Delta.Y widens the gap of a top column
                // and narrows that of a bottom one, just as raising HeldAt does.
                SetGap(Record.gapHeight + (_anchoredObstacle.IsAnchoredTop ? e.Delta.Y : -e.Delta.Y));
                Apply();
            }
        );
    }

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            .. base.BuildAttributesPanel(attributesPanel),
            Behaviour(attributesPanel, ["Random Height"], () => [Record.randomize], on => Record.randomize = on[0]),
        ];
}

public sealed class AnchoredObstacleWorkspaceItem : AnchoredObstacleWorkspaceItem<AnchoredObstacle.AnchoredObstacleConfig>
{
    /// <summary>
    /// The cast is needed to reach Cap from the generic type. It throws if Setup was given another
    /// subclass of the generic obstacle.
    /// </summary>
    public override Node SelectionHighlightTarget => ((AnchoredObstacle)Obstacle).Cap;
}

public sealed class TintedAnchoredObstacleWorkspaceItem
    : AnchoredObstacleWorkspaceItem<TintedAnchoredObstacle.TintedAnchoredObstacleConfig>;

/// <summary>A floating obstacle, which is dragged by its body.</summary>
public abstract class FloatingObstacleWorkspaceItem<T> : ObstacleWorkspaceItem<T>
    where T : FloatingObstacle.FloatingObstacleConfig, new()
{
    private const float Smallest = 10,
        Largest = 1000;

    private FloatingObstacle<T> _floatingObstacle = null!;

    protected override Obstacle<T> Obstacle => _floatingObstacle;
    /// <summary>
    /// The height is stored unchanged, since PositionItem has already limited it to the course.
    /// </summary>
    protected override float HeldAt
    {
        get => Record.obstaclePosition;
        set => Record.obstaclePosition = value;
    }
    public override Node SelectionHighlightTarget => _floatingObstacle.Obstacle;

    public GameLabWorkspaceItem Setup(FloatingObstacle<T> obstacle)
    {
        _floatingObstacle = obstacle;
        return this;
    }

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.AddSizeGizmo(
            true,
            false,
            null,
            (e, _) =>
            {
                // The larger movement sets the growth, and the vertical one counts with its sign
                // reversed: (5, 3) gives 5, and (5, -12) gives 12. On a tie the vertical one is
                // used.
                var growth = MathF.Abs(e.Delta.X) > MathF.Abs(e.Delta.Y) ? e.Delta.X : -e.Delta.Y;
                Record.obstacleSize = Math.Clamp(Record.obstacleSize + growth, Smallest, Largest);
                Apply();
            }
        );
    }

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            .. base.BuildAttributesPanel(attributesPanel),
            Flip(
                attributesPanel,
                () => (Record.flipX, Record.flipY),
                now => (Record.flipX, Record.flipY) = now,
                _floatingObstacle.Obstacle
            ),
        ];
}

public sealed class FloatingObstacleWorkspaceItem : FloatingObstacleWorkspaceItem<FloatingObstacle.FloatingObstacleConfig>;

public sealed class TintedFloatingObstacleWorkspace : FloatingObstacleWorkspaceItem<TintedFloatingObstacle.TintedFloatingObstacleConfig>;

/// <summary>A wall, which is dragged by its gap. The gap stays in the water.</summary>
public abstract class GapObstacleWorkspaceItem<T> : ObstacleWorkspaceItem<T>
    where T : GapObstacle.GapObstacleConfig, new()
{
    private const float Smallest = 200,
        Largest = 1000;

    public GapObstacle<T> GapObstacle { get; private set; } = null!;

    protected override Obstacle<T> Obstacle => GapObstacle;
    public override Node SelectionHighlightTarget => GapObstacle.Gap;

    protected override float HeldAt
    {
        get => Record.gapPosition;
        set
        {
            // This is how far the gap's middle may lie from the middle line. A gap of 300 leaves
            // 550 - 150 = 400, so the range is -400 to 400. For a gap taller than the course, zero
            // keeps the gap centred, where a negative room would make Math.Clamp throw.
            var room = MathF.Max(0, Half - Record.gapSize / 2);
            Record.gapPosition = Math.Clamp(value, -room, room);
        }
    }

    public GameLabWorkspaceItem Setup(GapObstacle<T> obstacle)
    {
        GapObstacle = obstacle;
        return this;
    }

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.AddResizeVerticalGizmo(
            null,
            e =>
            {
                Record.gapSize = Math.Clamp(Record.gapSize - e.Delta.Y, Smallest, Largest);
                // Setting the position to itself applies the limits for the new size. A gap of 300
                // at 400 that grows to 500 has only 300 of room, so it moves to 300.
                HeldAt = Record.gapPosition;
                Apply();
            }
        );
    }

    /// <summary>
    /// The flags are matched to the titles by position, so a new toggle needs the same place in the
    /// titles, the getter and the setter.
    /// </summary>
    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            .. base.BuildAttributesPanel(attributesPanel),
            Behaviour(
                attributesPanel,
                ["Random Height", "Movement"],
                () => [Record.randomize, Record.gapMoves],
                on => (Record.randomize, Record.gapMoves) = (on[0], on[1])
            ),
        ];
}

/// <summary>
/// The base is abstract, so each config type needs a concrete class like this one, even without
/// code of its own.
/// </summary>
public sealed class GapObstacleWorkspaceItem : GapObstacleWorkspaceItem<GapObstacle.GapObstacleConfig>;

public sealed class TintedGapObstacleWorkspaceItem : GapObstacleWorkspaceItem<TintedGapObstacle.TintedGapObstacleConfig>;
