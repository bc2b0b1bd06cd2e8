using System.Numerics;

namespace Velmora;

/// <summary>A mouse in the gap. It hides when a tile comes and appears in the new gap.</summary>
public sealed class GapMouse : Component, IPointerDown
{
    private const float DuckTime = 0.08f,
        RiseTime = 0.3f,
        HeadShare = 0.78f,
        Laughter = 1.3f,
        Sunk = 0.12f;

    private Node _head = null!;
    private SpritePicture _face = null!;
    private Vector2 _hole;

    private float Cell => Node.Box.Size.X;
    private Vector2 Up => new(0, -Sunk * Cell);

    public static GapMouse New(Node box, float cell)
    {
        var node = new Node("Gap", box);
        node.Box.Size = new(cell);
        node.Add<Mask>().Corner = SlidingPuzzleTileWG.CornerOf(cell);
        var mouse = node.Add<GapMouse>();
        mouse._head = new Node("Mouse", node);
        mouse._head.Box.Size = new(HeadShare * cell);
        mouse._head.Add<Decoration>();
        mouse._face = mouse._head.Add<SpritePicture>();
        mouse._face.Key = "critters/mouse";
        mouse._head.Position = new(0, -cell);
        return mouse;
    }

    /// <param name="hole">Position of the new gap.</param>
    /// <param name="seconds">Seconds until the tiles have arrived.</param>
    public void Move(Vector2 hole, float seconds)
    {
        _hole = hole;
        Tweens.KillId(this);
        _head.MoveTo(new(0, -Cell), DuckTime).Id(this).OnEnd(() => LookOut(seconds - DuckTime));
    }

    private void LookOut(float delay)
    {
        Node.Box.Place = _hole;
        _head.MoveTo(Up, RiseTime).Ease(Ease.OutBack).Delay(MathF.Max(delay, 0)).Id(this);
    }

    public void Laugh()
    {
        Jump(2);
        CallLater(CalmDown, Laughter);
    }

    /// <summary>Celebrates the solved board.</summary>
    public void Cheer() => Jump(4);

    private void Jump(int times)
    {
        CancelCalls(CalmDown);
        _face.Key = "critters/mouse-joy";
        for (var i = 0; i < times; i++)
            _head.Hop(Sunk * Cell, 0.35f, RiseTime + i * 0.4f);
    }

    private void CalmDown() => _face.Key = "critters/mouse";

    public void Hurry(bool late) => _head.Rock(late, 8);

    /// <summary>A tap on the gap only makes the mouse react.</summary>
    void IPointerDown.OnPointerDown(PointerEvent e) => _head.PunchScale(0.12f, 0.25f, 1, 0);
}
