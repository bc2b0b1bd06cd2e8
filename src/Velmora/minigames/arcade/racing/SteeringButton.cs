/*
 * Keeps a set of the pointers that press a steering button, so that several fingers can share it
 * and it counts as held until the set is empty. The look is separate: code outside sets Lit, and
 * Dress then redraws the face and the sign. Build makes the nodes, links both parts and dresses
 * the button once.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A large button that is held until the last finger has left it.</summary>
public sealed class SteeringButton : Component, IHoldable, IPointerUp, IPressable
{
    private const float Width = 220,
        Height = 166,
        Lip = 14,
        HeldLip = 4,
        Corner = 44,
        SignSide = 84;

    private readonly HashSet<PointerEvent> _fingers = [];
    private Box _face = null!;
    private Node _sign = null!;

    public bool Held => _fingers.Count > 0;

    /// <summary>Whether the button looks held. This is also the case when its key is held.</summary>
    public bool Lit
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Dress();
        }
    }

    private void Dress()
    {
        // Held, the lip shrinks from 14 to 4: the inset goes from 0 to -10 and the sign from 7 to
        // -3, so both shift by the same 10.
        var lip = Lit ? HeldLip : Lip;
        _face.Style = RaisedButton.StyleOf(Lit ? ButtonKind.Primary : ButtonKind.Light, lip, Corner);
        _face.Node.Box.InsetMax = new(0, lip - Lip);
        _sign.Position = new(0, lip - Lip / 2);
    }

    void IPointerDown.OnPointerDown(PointerEvent e) => _fingers.Add(e);

    void IPointerUp.OnPointerUp(PointerEvent e) => _fingers.Remove(e);

    /// <summary>
    /// A finger still in the set would keep Held true after the button is hidden.
    /// </summary>
    protected override void OnHide() => _fingers.Clear();

    internal static SteeringButton Build(Node board, string name, float x, MaterialIconKind arrow)
    {
        var node = board.Put(name, x, 1350, Width, Height);
        var button = new SteeringButton { _face = node.Fill("Face").Add<Box>() };
        button._sign = node.PutMiddle("Sign", default, SignSide, SignSide);
        var glyph = button._sign.Add<Glyph>();
        (glyph.Kind, glyph.Color, glyph.Hits) = (arrow, Look.Ink, false);
        node.Add(button);
        // Called directly, because setting Lit to false here would return early and leave the
        // button without a style.
        button.Dress();
        return button;
    }
}
