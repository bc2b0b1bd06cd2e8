/*
 * Lays out, moves and opens the cards of the home row. Subclasses call Build, which makes the
 * nodes and ties both the button and the whole card to OnClick. The scroller passes itself to
 * UpdateTransitionEffect, which poses the card by its distance from the middle and stores the
 * scroller and IsNearestPanel. OnClick relies on those two: the nearest card runs the subclass's
 * Act, another one scrolls itself to the middle.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>
/// A card of the home screen. At the sides it is tilted and smaller. A tap there moves it to the middle; a tap in the middle opens it.
/// </summary>
public abstract class ActivityCarouselCard : CarouselCard
{
    public const float Width = 440,
        Height = 300;
    private const float Tilt = 10,
        Shrink = 0.35f,
        Shade = 0.16f;

    [Inject]
    protected readonly DisplayManager _displayManager = null!;

    [Inject]
    protected readonly SignalBus _signalBus = null!;

    private Node _content = null!;
    private OpacityGroup _shadow = null!,
        _veil = null!;
    /// <summary>
    /// Null until the first UpdateTransitionEffect; before that, BringToMiddle does nothing.
    /// </summary>
    private SnapScroller? _scrollSnap;

    /// <summary>The content above the background.</summary>
    protected Node Face { get; private set; } = null!;
    protected Label Title { get; private set; } = null!;
    protected Label Line { get; private set; } = null!;

    public bool IsNearestPanel { get; private set; }

    public override void UpdateTransitionEffect(Vector2 displacementFromCenter, SnapScroller view)
    {
        _scrollSnap = view;
        // 0 in the middle and 1 or -1 at half a viewport's width from it; beyond that the pose no
        // longer changes.
        var away = displacementFromCenter.X / (view.Viewport.Box.Size.X / 2);
        var near = MathF.Min(MathF.Abs(away), 1);
        var scale = 1 - Shrink * near;
        Node.Angle = -Tilt * Math.Clamp(away, -1, 1);
        _content.Scale = new(scale);
        // Moves the content against the sign of away, by half the width lost to scaling. With away
        // at 0.5 the scale is 0.825 and the width 363, so X is -38.5 and Y is -26.25.
        _content.Box.Place = new((Width - scale * Width) / 2 * (away < 0 ? 1 : -1), -(Height - scale * Height) / 2);
        // Fades twice as fast as the veil grows, so the shadow is gone at half the distance.
        _shadow.Alpha = MathF.Max(0, 1 - 2 * MathF.Abs(away));
        _veil.Alpha = near;
        var isNearest = view.Panels[view.NearestPanel] == Node;
        // Compares with the value from the previous call, so the node goes to the end of its
        // siblings once per turn as nearest. IsNearestPanel must therefore be set after this test.
        if (isNearest && !IsNearestPanel)
            Node.Index = int.MaxValue;
        IsNearestPanel = isNearest;
        base.UpdateTransitionEffect(displacementFromCenter, view);
    }

    private void OnClick()
    {
        if (IsNearestPanel)
            Act();
        else
            BringToMiddle();
    }

    public void BringToMiddle()
    {
        if (_scrollSnap is { } view)
            view.GoToPanel(IndexIn(view));
    }

    /// <summary>Called when the card is tapped in the middle.</summary>
    protected abstract void Act();

    private int IndexIn(SnapScroller view)
    {
        for (var i = 0; i < view.Panels.Count; i++)
        {
            if (view.Panels[i] == Node)
                return i;
        }
        return -1;
    }

    // ---- template

    /// <summary>Builds a card with a background, a title of two lines, a text and a button.</summary>
    protected static T Build<T>(Node parent, Pair ground, Rgba lip, string title, string line, string button)
        where T : ActivityCarouselCard, new()
    {
        var node = new Node(typeof(T).Name, parent);
        node.Box.Size = new(Width, Height);
        var card = node.Add<T>();
        var content = card._content = new Node("Content", node);
        content.Box.Size = new(Width, Height);
        var shadow = content.Fill("Shadow");
        shadow.AddBox(
            new BoxStyle
            {
                Fill = lip,
                Corner = 40,
                Shadow = Styles.CardShadow,
            }
        );
        card._shadow = shadow.Add<OpacityGroup>();
        card.Face = content.Fill("Face");
        card.Face.AddBox(GroundOf(ground, lip));
        // Two rings of light, clipped at the card's edge.
        var light = card.Face.Put("Light", 0, 0, Width, Height - 10);
        light.Add<Mask>().Corner = 40;
        // Both rings are circles, as each corner is half the side, and share the centre (380,
        // 120): 170 + 210 and 220 + 160 across.
        light.Put("Ring", 170, -90, 420, 420).AddBox(Ring with { Corner = 210 }).Hits = false;
        light.Put("Ring", 220, -40, 320, 320).AddBox(Ring with { Corner = 160 }).Hits = false;
        card.Title = card.Face.Text(title, TextStyle.Title.At(54), 26, 58, 212, 112).Tone(Look.Ink).Shrink(26);
        (card.Title.MaxLines, card.Title.Ellipsis) = (2, true);
        card.Line = card.Face.Text(line, TextStyle.Strong.At(22), 26, 170, 214, 34).Tone(Look.Ink).OneLine();
        card.Face.AddButton(button, ButtonKind.OnBright, 26, 210, 164, 64, button == "Play" ? MaterialIconKind.Play : null).Clicked +=
            card.OnClick;
        var veil = content.Fill("Veil");
        // The veil lies over the face and its button, so it must not take their taps.
        veil.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(Shade), Corner = 40 }).Hits = false;
        card._veil = veil.Add<OpacityGroup>();
        var click = node.Add<ClickReaction>();
        click.Clicked += card.OnClick;
        click.Scaled = card.Face;
        click.PressScale = 1.03f;
        // CarouselCard.OnCreate looks this up on the node and keeps it off until the card is
        // centred.
        node.Add<AnimatedFlair>();
        return card;
    }

    private static readonly BoxStyle Ring = new() { Fill = Rgba.White.WithAlpha(0.14f) };

    protected static BoxStyle GroundOf(Pair ground, Rgba lip) =>
        new()
        {
            Fill = ground.From,
            FillTo = ground.To,
            Corner = 40,
            Lip = 10,
            LipColor = lip,
            TopLight = 4,
        };

    /// <summary>Makes a part of the card swing slightly while the card is in the middle.</summary>
    internal static void Sway(Node part, float angle)
    {
        part.Angle = angle;
        var sway = part.Add<SimpleTweener>();
        (sway.Type, sway.IsLocal, sway.Duration, sway.Loops, sway.LoopType) = (
            SimpleTweener.TweenType.Rotation,
            true,
            0.3f,
            4,
            Loop.BackAndForth
        );
        (sway.FromVec3, sway.ToVec3) = (new(0, 0, angle), new(0, 0, angle + 7));
    }
}
