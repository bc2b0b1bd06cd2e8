using System.Numerics;

namespace Velmora;

/// <summary>A mirror in the tray. The player drags it to the board, or selects it and presses a cell.</summary>
public sealed class MirrorButton : Component
{
    private const float InHand = 200,
        OnBoard = LaserCell.MirrorSide,
        Lip = 16,
        Corner = 52,
        SelectedScale = 1.1f;

    private Box _box = null!;
    private Node _mirror = null!,
        _gone = null!;
    private float _side;
    private bool _isAway;

    public Draggable Drag { get; private set; } = null!;

    /// <summary>Cell with the mirror; null while it is in the tray.</summary>
    public LaserCell? LaserCell { get; private set; }

    public bool IsOnLaserGrid => LaserCell != null;

    public bool IsSelected
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Dress();
            Node.ScaleTo(value ? SelectedScale : 1, 0.12f).Ease(Ease.OutSine);
        }
    }

    public static MirrorButton New(Node tray, string name, float x, float width, float height)
    {
        var node = tray.Put(name, x, 0, width, height);
        var button = node.Add<MirrorButton>();
        button._box = node.AddBox(RaisedButton.StyleOf(ButtonKind.Light, Lip, Corner));
        node.Put("Socket", 22, 22, width - 44, height - 60).AddBox(new BoxStyle { Fill = "#34308F", Corner = 34 }).Hits = false;
        var side = button._side = MathF.Min(width, height) - 34;
        button._gone = node.Sprite("lightbeams/mirror-gone", (width - side) / 2, (height - Lip - side) / 2, side, side).Node;
        var thing = node.Put("Thing", (width - side) / 2, (height - Lip - side) / 2, side, side);
        button._mirror = thing.Sprite("lightbeams/mirror", 0, 0, side, side).Node;
        button.Drag = node.Add<Draggable>();
        (button.Drag.Thing, button.Drag.HasShadow, button.Drag.ComesToFinger) = (thing, false, true);
        button.Drag.Reach = float.PositiveInfinity;
        button.Dress();
        return button;
    }

    private void Dress()
    {
        _box.Style = RaisedButton.StyleOf(IsSelected ? ButtonKind.Primary : ButtonKind.Light, Lip, Corner);
        _mirror.On = !IsOnLaserGrid;
        _gone.On = IsOnLaserGrid || _isAway;
    }

    /// <summary>Height of the mirror above its position in the tray.</summary>
    public float Lift => Drag.Thing.WorldPosition.Y - _gone.WorldPosition.Y;

    public void Resize(bool inTray, bool onBoard = false, float seconds = 0.15f)
    {
        _isAway = !inTray;
        Dress();
        Tweens.Kill(_mirror);
        _mirror.ScaleTo(inTray ? 1 : (onBoard ? OnBoard : InHand) / _side, seconds).Ease(Ease.OutSine);
    }

    /// <summary>Puts the mirror into the cell, which shows it from now on.</summary>
    public void PutInto(LaserCell cell)
    {
        LaserCell = cell;
        (cell.MapCell.type, cell.UserMirrorButton) = (CellType.UserMirror, this);
        Drag.GoHome(0);
        Resize(inTray: true, seconds: 0);
        Dress();
    }

    /// <summary>Takes the mirror off its cell.</summary>
    /// <returns>Position of the mirror in the world; null if it was not on the board.</returns>
    public Vector2? TakeOff()
    {
        if (LaserCell is not { } cell)
            return null;
        (cell.MapCell.type, cell.UserMirrorButton) = (CellType.Floor, null);
        LaserCell = null;
        Dress();
        return cell.Node.WorldPosition;
    }

    /// <summary>Moves the mirror back to the tray.</summary>
    public void Return(Vector2 from)
    {
        var thing = Drag.Thing;
        thing.MoveWorldTo(_gone.WorldPosition, 0.2f).From(from).Ease(Ease.InOutSine);
        Resize(inTray: false, onBoard: true, seconds: 0);
        Resize(inTray: true, seconds: 0.2f);
    }

    /// <summary>Resets the mirror for the next question.</summary>
    public void Refresh()
    {
        LaserCell = null;
        IsSelected = false;
        Drag.GoHome(0);
        Resize(inTray: true, seconds: 0);
        Dress();
    }
}
