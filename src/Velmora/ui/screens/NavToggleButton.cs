/*
 * Builds and animates a bottom bar button with an icon, a label and a slab behind the icon. On
 * creates the parts in their resting look, and setting Active moves them between the two looks. A
 * click doesn't set Active itself; it only navigates, if a target was given.
 */
using Engine;

namespace Velmora;

/// <summary>A button for one area of the app in the bottom bar. Its icon rises on a mint background while the area is shown.</summary>
public sealed class NavToggleButton : Component
{
    public enum ToggleState
    {
        NONE = 0,
        HOME = 1,
        GAMES = 2,
        SOCIAL = 3,
        STORE = 4,
        GAMELAB = 5,
    }

    private const float Time = 0.25f,
        Lift = 26;
    private static readonly Rgba Resting = "#CDD2F8";

    private Node _slab = null!,
        _place = null!;
    private SpritePicture _icon = null!;
    private Label _label = null!;
    private float _iconY;
    private bool _active;

    public ToggleState State { get; private set; }
    public ClickReaction Click { get; private set; } = null!;

    public bool Active
    {
        get => _active;
        set
        {
            // Setting the same value again must not restart the animations. A new button is
            // already built in the inactive look, so a first false changes nothing.
            if (_active == value)
                return;
            _active = value;
            OnValueChanged(value);
        }
    }

    private void OnValueChanged(bool active)
    {
        _icon.ColorTo(active ? Rgba.White : Resting, Time);
        _label.Color = active ? Rgba.White : Look.Mist;
        _label.Face = active ? Face.ExtraBold : Face.SemiBold;
        // The goal is counted from the stored resting height, not the current one, so interrupted
        // moves don't add up.
        _place.MoveYTo(_iconY + (active ? Lift : 0), Time);
        Tweens.Kill(_slab);
        _slab.On = true;
        // The slab has to stay on while it shrinks, so it is switched off at the end. The callback
        // reads the field rather than the argument, so the latest state decides.
        _slab.ScaleTo(active ? 1 : 0.4f, Time).Ease(active ? Ease.OutBack : Ease.OutQuad).OnEnd(() => _slab.On = _active);
        // Fading out takes 0.25 * 0.6 = 0.15 seconds, so the slab is invisible before it has
        // finished shrinking.
        _slab.Get<OpacityGroup>()!.FadeTo(active ? 1 : 0, active ? 0.1f : Time * 0.6f);
    }

    public static NavToggleButton On(Node node, ToggleState state, string title, string sprite, Type? target)
    {
        var button = node.Add<NavToggleButton>();
        button.State = state;
        node.Add<TapArea>();
        var width = node.Box.Size.X;
        // Centred, and wider than the icon: in a node 200 wide, the slab starts at 40 and the icon
        // at 68.
        button._slab = node.Put("Slab", (width - 120) / 2, -34, 120, 112);
        button._slab.Add<OpacityGroup>().Alpha = 0;
        button._slab.AddBox(new BoxStyle { Fill = Look.Night7, Corner = 36 });
        button._slab.Put("Face", 8, 8, 104, 96).AddBox(RaisedButton.StyleOf(ButtonKind.Positive, 8, 28));
        button._slab.Scale = new(0.4f);
        button._slab.On = false;
        // The button stops all animations of its icon when it appears, so the icon's parent is animated.
        button._place = node.Put("Place", (width - 64) / 2, 12, 64, 64);
        button._icon = button._place.Sprite(sprite, 0, 0, 64, 64);
        button._icon.Color = Resting;
        button._iconY = button._place.Position.Y;
        button._label = node.Text(title, TextStyle.Label, 0, 80, width, 30, Align.Middle).Tone(Look.Mist).OneLine();
        button.Click = node.Add<ClickReaction>();
        (button.Click.Scaled, button.Click.ClickSound) = (button._icon.Node, "tab");
        // Without a target the button still reacts to clicks, but whoever creates it has to handle
        // Click.
        if (target == null)
            return button;
        var navigation = node.Add<InjectedNavigationButton>();
        navigation.action = InjectedNavigationButton.ActionType.SetRoot;
        navigation.toPanel = target;
        return button;
    }
}
