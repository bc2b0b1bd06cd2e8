/*
 * Shows where the loaded bubble will fly and land. Each call to UpdateShooterBubbleLineRenderer
 * traces the path into one BubbleAim, picks the line art for the bubble's type, hands it the
 * points and moves the outline to the landing cell; for a bomb, BubbleBombRadius marks the cells
 * around it. SetUpLine must supply the level's own line, which a BubbleShooterLineAsset holds,
 * before the first update, because types without a special line fall back to it. HideLine clears
 * the path until the next update.
 */
using System.Numerics;

namespace Velmora;

public sealed class BubbleShooterLineConfig : MinigameAssetConfig
{
    public string lineName = "default";
}

/// <summary>Aim line of the level, for all shots without a power.</summary>
public sealed class BubbleShooterLineAsset : ConfigurableMinigameAsset<BubbleShooterLineConfig>
{
    public const string Stock = "BS_Line_Default";

    public BubbleShooterLineFX Line { get; private set; } = null!;

    [Template(Stock)]
    private static Node BuildDots() => Build("dot");

    [Template("BS_Line_Stars")]
    private static Node BuildStars() => Build("star");

    [Template("BS_Line_Hearts")]
    private static Node BuildHearts() => Build("heart");

    /// <summary>
    /// The asset and its drawing component share one node, so moving or destroying that node takes
    /// the drawn line along. The sign completes the sprite key: "star" gives "bubbles/aim-star".
    /// </summary>
    private static Node Build(string sign)
    {
        var node = new Node("Line");
        var line = node.Add<BubbleShooterLineAsset>();
        line.Line = node.Add<BubbleShooterLineFX_Simple>();
        line.Line.Sign = "bubbles/aim-" + sign;
        line.DetectSpriteRenderers();
        return node;
    }
}

/// <summary>Shows the path of the loaded bubble and the cell where it will stay. Powers have their own lines.</summary>
public sealed class BubbleShooterLine : Component
{
    private const float RingSize = 80,
        Clear = 0.5f;

    private readonly BubbleAim _aim = new();
    private readonly Dictionary<BubbleObjectType, BubbleShooterLineFX> _lineTypes = [];
    private BubbleShooterLineFX? _defaultLine,
        _currentLine;
    private Node _bubbleAimOutline = null!;
    private SpritePicture _outlineBubble = null!;
    private BubbleBombRadius _bombRadius = null!;

    /// <summary>The path that is shown. Empty while the player does not aim.</summary>
    public BubbleAim Aim => _aim;

    public void SetUpLine(BubbleShooterLineAsset line, string bubbleStyle)
    {
        _currentLine = _defaultLine = line.Line;
        // A style that BubbleArt does not list falls back to the stock one.
        var style = BubbleArt.Styles.Contains(bubbleStyle) ? bubbleStyle : BubbleArt.Stock;
        _outlineBubble.Key = BubbleArt.SpriteOf(style);
    }

    public void UpdateShooterBubbleLineRenderer(
        BubbleGrid grid,
        SlotMap<string, IBubbleObject> placedBubbles,
        int topRow,
        IBubbleObject shootingBubble,
        Vector2 from,
        Vector2 direction
    )
    {
        if (shootingBubble.BubbleType == BubbleObjectType.FireBubble)
            _aim.TraceFire(grid, placedBubbles, topRow, from, direction);
        else
            _aim.Trace(grid, placedBubbles, topRow, from, direction);
        // Choose the line before handing over the points. The change empties the line that was
        // current, so the points must go to its successor.
        AdjustLineArt(shootingBubble.BubbleType);
        _currentLine?.Waypoints = _aim.Points;
        // The signs have the colour that the shot would destroy.
        if (shootingBubble.BubbleType == BubbleObjectType.ColorEliminatorBubble)
            _currentLine?.Color = shootingBubble.BubbleColor;
        // Without a landing cell the path still gets its line, but the outline, which is also the
        // parent of the blast marks, is switched off.
        _bubbleAimOutline.On = _aim.Cell != null;
        if (_aim.Cell is not { } cell)
            return;
        _bubbleAimOutline.Position = grid.GetLocalPositionBasedOnRowCol(cell.X, cell.Y);
        _outlineBubble.Color = shootingBubble.BubbleColor.WithAlpha(Clear);
        // Passing null for other types switches off the marks that an earlier bomb left.
        _bombRadius.Show(shootingBubble.BubbleType == BubbleObjectType.BombBubble ? cell : null, grid, topRow);
    }

    public void HideLine()
    {
        _aim.Clear();
        _currentLine?.Waypoints = [];
        _bubbleAimOutline.On = false;
    }

    private void AdjustLineArt(BubbleObjectType type)
    {
        var line = _lineTypes.GetValueOrDefault(type, _defaultLine!);
        if (line == _currentLine)
            return;
        // A line without waypoints draws no signs, so the old art disappears when another type is
        // loaded.
        _currentLine?.Waypoints = [];
        _currentLine = line;
    }

    internal static BubbleShooterLine Build(Node wall)
    {
        var node = new Node("AimLine", wall);
        var line = node.Add<BubbleShooterLine>();
        line._lineTypes[BubbleObjectType.FireBubble] = New<BubbleShooterLineFX_Wave>("fire");
        line._lineTypes[BubbleObjectType.BombBubble] = New<BubbleShooterLineFX_Simple>("bomb");
        line._lineTypes[BubbleObjectType.ColorEliminatorBubble] = New<BubbleShooterLineFX_Electric>("colour");
        // The group gets no sign of its own, so it draws nothing itself and passes its waypoints
        // to both waves. Side -1 mirrors one of them, so they swing to opposite sides of the path.
        var rainbow = new Node("Rainbow", node).Add<BubbleShooterLineFXGroup>();
        var (one, other) = (New<BubbleShooterLineFX_Wave>("rainbow"), New<BubbleShooterLineFX_Wave>("rainbow"));
        other.Side = -1;
        rainbow._childLines = [one, other];
        line._lineTypes[BubbleObjectType.RainbowBubble] = rainbow;

        var outline = line._bubbleAimOutline = new Node("AimOutline", wall) { On = false };
        line._bombRadius = BubbleBombRadius.Build(outline);
        line._outlineBubble = Layer("Bubble", BubbleArt.Size, "bubbles/bubble-glossy");
        Layer("Ring", RingSize, "bubbles/landing-ring");
        return line;

        T New<T>(string sign)
            where T : BubbleShooterLineFX, new()
        {
            var fx = new Node(sign, node).Add<T>();
            fx.Sign = "bubbles/aim-" + sign;
            return fx;
        }

        SpritePicture Layer(string name, float size, string sprite)
        {
            var part = new Node(name, outline);
            part.Box.Size = new(size);
            return part.Picture(sprite);
        }
    }
}

/// <summary>Marks the cells that a bomb would destroy, if they are part of the wall.</summary>
public sealed class BubbleBombRadius : Component
{
    private Node[] _childBubbles = [];

    /// <param name="cell">Cell where the bomb would land. Null hides the marks.</param>
    public void Show((int X, int Y)? cell, BubbleGrid grid, int topRow)
    {
        Node.On = cell != null;
        if (cell is not { } center)
            return;
        var middle = grid.GetLocalPositionBasedOnRowCol(center.X, center.Y);
        // The index ties each blast cell to a mark. Even and odd rows both list 18 steps, so the
        // 18 marks from Build fit either; the two tables must keep equal lengths.
        foreach (var (i, reached) in BubbleShooterHelper.BlastAround(center).Index())
        {
            _childBubbles[i].On = BubbleGrid.Has(reached) && reached.Y <= topRow;
            // The marks are children of the outline, which stands on the centre cell, so they need
            // offsets from it. These are set on each call because the steps depend on whether the
            // row is even.
            _childBubbles[i].Position = grid.GetLocalPositionBasedOnRowCol(reached.X, reached.Y) - middle;
        }
    }

    internal static BubbleBombRadius Build(Node outline)
    {
        var node = new Node("Blast", outline) { On = false };
        var blast = node.Add<BubbleBombRadius>();
        // The cell (0, 0) serves here just to count the steps; Show places the marks later.
        blast._childBubbles =
        [
            .. BubbleShooterHelper
                .BlastAround(default)
                .Select(_ =>
                {
                    var cell = new Node("Cell", node);
                    cell.Box.Size = new(BubbleArt.Size);
                    cell.Picture("bubbles/blast-cell");
                    return cell;
                }),
        ];
        return blast;
    }
}
