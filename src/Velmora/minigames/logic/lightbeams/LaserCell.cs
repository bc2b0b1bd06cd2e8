using System.Numerics;

namespace Velmora;

/// <summary>A cell of the board: a brick, a free cell, or a mirror that turns when it is pressed.</summary>
public sealed class LaserCell : Component, IPointerDown, IBeginDrag, IDrag, IPressable
{
    internal const float MirrorSide = 126;
    private const float TurnTime = 0.12f;
    private const string Dark = "lightbeams/mirror",
        Lit = "lightbeams/mirror-lit";

    private static readonly BoxStyle Floor = new() { Fill = Rgba.White.WithAlpha(0.08f), Corner = 24 };

    private static readonly BoxStyle Selected = new()
    {
        Fill = Look.Gold.WithAlpha(0.25f),
        Corner = 28,
        Border = 6,
        BorderColor = Look.Gold,
        Glow = Styles.GoldGlow,
    };

    private Box _background = null!;
    private Node _stand = null!,
        _solution = null!;
    private SpritePicture _mirror = null!;

    public MapCell MapCell { get; private set; } = null!;

    /// <summary>True if the mirror stands like a backslash, false if like a slash.</summary>
    public bool MirrorIsTurned { get; set; }

    /// <summary>The player's mirror in this cell; null if there is none.</summary>
    public MirrorButton? UserMirrorButton { get; set; }

    /// <summary>Parent of the brick.</summary>
    public Node BrickParent { get; private set; } = null!;

    public event Action<LaserCell>? Pressed;

    public event Action<LaserCell>? Dragged;

    /// <summary>True while the held mirror would drop into this cell.</summary>
    public bool isSelected
    {
        set => _background.Style = value ? Selected : Floor;
    }

    /// <param name="above">Layer above the light.</param>
    public static LaserCell New(Node floor, Node above, string name, Vector2 middle, float side)
    {
        var node = new Node(name, floor);
        (node.Box.Size, node.Box.Place) = (new(side), middle);
        var cell = node.Add<LaserCell>();
        cell._background = node.Fill("Floor", 6).AddBox(Floor);
        cell.BrickParent = node.Fill("Brick", 1);
        cell._solution = node.Fill("Solution", 6);
        var frame = cell._solution.Add<AnswerFrame>();
        (frame.Correct, frame.Corner) = (true, 28);
        cell._stand = new Node("Mirror", above);
        (cell._stand.Box.Size, cell._stand.Box.Place) = (new(MirrorSide), middle);
        cell._mirror = cell._stand.Fill("Glass").Add<SpritePicture>();
        cell._mirror.Hits = false;
        return cell;
    }

    /// <summary>Shows a cell of a new board.</summary>
    public void Show(MapCell cell)
    {
        (MapCell, MirrorIsTurned, UserMirrorButton) = (cell, false, null);
        _background.Node.On = !cell.isOutside;
        _solution.On = isSelected = false;
        Tweens.Kill(_stand);
        _stand.Angle = 0;
        Refresh(null);
    }

    /// <param name="light">Path of the light through the cell; null if there is none.</param>
    public void Refresh(LightTrace.Step? light)
    {
        var isMirror = LightTrace.IsMirror(MapCell.type);
        _stand.On = isMirror;
        if (!isMirror)
            return;
        _mirror.Key = light == null ? Dark : Lit;
        // Turns the bright side of the mirror to the light.
        var fromBehind =
            light is { In: var direction } && (MirrorIsTurned ? direction > Direction.Yinc : direction is Direction.Yinc or Direction.Xdec);
        _mirror.Node.Angle = fromBehind ? 180 : 0;
    }

    /// <summary>Turns the mirror to the other diagonal.</summary>
    public void Turn()
    {
        MirrorIsTurned = !MirrorIsTurned;
        Tweens.Kill(_stand);
        _stand.TurnTo(MirrorIsTurned ? 90 : 0, TurnTime).Ease(Ease.OutSine);
    }

    /// <summary>Shows that a mirror belongs here.</summary>
    public void ShowSolution() => _solution.On = true;

    void IPointerDown.OnPointerDown(PointerEvent e) => Pressed?.Invoke(this);

    void IBeginDrag.OnBeginDrag(PointerEvent e) => Dragged?.Invoke(this);

    void IDrag.OnDrag(PointerEvent e) { }
}
