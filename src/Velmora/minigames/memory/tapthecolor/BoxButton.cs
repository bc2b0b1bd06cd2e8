/*
 * Builds and animates one pail whose paint and label can be hidden under a lid. New assembles the
 * pictures, and the owner then sets Color, fills ItemPlace and registers one callback for taps.
 * Reveal switches between open and closed, at once or with a moving lid. A tap only calls the
 * callback: the pail does not open itself, so the owner decides what follows.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A pail of paint. A lid hides its colour. It takes one drop.</summary>
public sealed class BoxButton : Component, IPointerDown, IPressable
{
    public const float Side = 458;
    private const float LidTime = 0.2f;

    private Node _lid = null!,
        _unknown = null!;
    private SpritePicture _paint = null!,
        _shine = null!;
    private Action<BoxButton>? _clickCallback;

    public ParticlesBurst particlesBurst { get; private set; } = null!;
    /// <summary>
    /// A number for the owner to tell its pails apart. The pail itself does not use it.
    /// </summary>
    public int intTag;
    /// <summary>
    /// While false, taps are dropped without a callback. The look of the pail does not change.
    /// </summary>
    public bool pressEnabled = true;

    /// <summary>Place on the label for the item that names the paint.</summary>
    public Node ItemPlace { get; private set; } = null!;

    /// <summary>Target of a drop.</summary>
    public Node dropDestinationTF { get; private set; } = null!;

    /// <summary>
    /// The lid stays on until its opening move ends, so a pail that is just opening still counts as
    /// closed for LidTime.
    /// </summary>
    public bool Closed => _lid.On;

    public static BoxButton New(Node parent, string name)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(344, 446);
        node.Add<TapArea>();
        var pail = node.Add<BoxButton>();
        // The picture is larger than the cell: the handle reaches over the neighbours.
        var art = new Node("Pail", node);
        art.Box.Size = new(Side);
        var shadow = art.Put("Shadow", Side * 0.17f, Side * 0.86f, Side * 0.66f, Side * 0.16f).Add<Lamp>();
        (shadow.Tone, shadow.Strength) = ("#3A0F45", 0.7f);
        art.Sprite("paint/pail", 0, 0, Side, Side);
        pail._paint = art.Sprite("paint/paint", 0, 0, Side, Side);
        pail._shine = art.Sprite("paint/paint-light", 0, 0, Side, Side);
        pail._lid = art.Sprite("paint/lid", 0, 0, Side, Side).Node;
        var label = art.Put("Label", Side / 2 - 80, Side * 0.52f, 160, 166);
        label
            .AddBox(
                new BoxStyle
                {
                    Fill = Look.Cream,
                    Corner = 80,
                    Lip = 8,
                    LipColor = Look.CreamLip,
                }
            )
            .Hits = false;
        pail.ItemPlace = label.Put("Item", 16, 14, 128, 128);
        pail._unknown = label.Put("Unknown", 0, 0, 160, 158);
        pail._unknown.Write("?", TextStyle.Hero.At(120), Align.Middle).Tone(Look.Violet);
        pail.dropDestinationTF = art.Put("Opening", Side / 2 - 40, 60, 80, 80);
        pail.particlesBurst = node.Add<ParticlesBurst>();
        pail.particlesBurst.particleTemplate = art.Sprite("shapes/drop", 0, 0, 60, 60);
        return pail;
    }

    public Rgba Color
    {
        set
        {
            // The splash gets the same colour, so that it looks like the paint in the pail.
            _paint.Color = value;
            particlesBurst.SetColor(value);
        }
    }

    /// <summary>Shows the paint and its label, or hides them under the lid.</summary>
    public void Reveal(bool show, bool animated)
    {
        // An earlier move must be stopped first. Its OnEnd could otherwise switch off the lid or
        // the paint after the new state was set.
        Tweens.KillAll(_lid);
        (ItemPlace.On, _unknown.On) = (show, !show);
        _lid.Rock(false);
        _lid.Position = default;
        // During a move both lid and paint are visible, and the OnEnd of the move switches off the
        // one that is not needed. Without a move only one of them is on from the start.
        _lid.On = animated || !show;
        _paint.Node.On = _shine.Node.On = animated || show;
        if (!animated)
            return;
        if (show)
        {
            _lid.SpinTo(35, LidTime).Ease(Ease.Linear);
            _lid.MoveTo(new(220, 260), LidTime).OnEnd(() => _lid.On = false);
            return;
        }
        // Opening leaves the lid at an angle of 35, so it is set straight before it drops from 170
        // above.
        _lid.Angle = 0;
        _lid.MoveTo(default, LidTime).From(new Vector2(0, 170)).Ease(Ease.InQuad).OnEnd(() => _paint.Node.On = _shine.Node.On = false);
    }

    public void Rattle(bool on)
    {
        // An open pail has no lid to shake. Reveal ends the shaking when the pail opens.
        if (Closed)
            _lid.Rock(on, 2);
    }

    /// <summary>
    /// Holds one callback, and a later call replaces the earlier one.
    /// </summary>
    public void NotifyOnPointerDown(Action<BoxButton> callback) => _clickCallback = callback;

    public void OnPointerDown(PointerEvent e)
    {
        if (pressEnabled)
            _clickCallback?.Invoke(this);
    }
}
