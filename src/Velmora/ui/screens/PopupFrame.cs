using System.Numerics;
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>Functions that build the common parts of popups: the dimmed screen and a card in the middle.</summary>
public static class PopupFrame
{
    private const float Width = 650,
        LightWidth = 1100,
        LightAround = 640;

    /// <summary>Margin below the last element of a card, as at its sides.</summary>
    public const float Edge = 48;

    internal const string Dimmer = "Dimmer";

    /// <summary>Builds the frame. Returns the root, which fills the screen; the card has the opacity group that scales and fades.</summary>
    /// <param name="awning">Adds an awning in this colour, for rewards; null for none.</param>
    public static Node Build(float height, out Node card, Rgba? awning = null)
    {
        var root = new Node("Popup");
        root.Box.Stretch();
        var dimmer = root.Fill(Dimmer);
        dimmer.AddBox(Styles.Dimmer);
        // A violet light, so that the card stands out from any background.
        dimmer.PutMiddle("Light", default, LightWidth, height + LightAround).Add<Lamp>().Tone = Look.Violet;
        card = new Node("Card", root);
        card.Box.Size = new(Width, height);
        card.Add<OpacityGroup>();
        card.AddBox(Styles.Popup);
        if (awning is { } tone)
            Awning.Over(card, AwningSize.Popup, tone);
        return root;
    }

    /// <summary>Builds the frame and adds the popup to it.</summary>
    public static T Build<T>(float height, out Node card, Rgba? awning = null)
        where T : Popup, new()
    {
        var popup = Build(height, out card, awning).Add<T>();
        popup._chrome = card.Get<OpacityGroup>()!;
        return popup;
    }

    /// <summary>Adds the round close button at the upper right corner of the card.</summary>
    /// <param name="beside">True also closes on a tap outside the card, for popups where that loses nothing.</param>
    public static void AddClose(this Popup popup, bool beside = false)
    {
        popup._dismissButton = popup
            ._chrome.Node.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, Width - 52, -20, 64)
            .Click;
        if (beside)
            popup.CloseBeside();
    }

    /// <summary>Makes a tap outside the card press the close button, if that is enabled.</summary>
    public static void CloseBeside(this Popup popup)
    {
        var close = popup._dismissButton!;
        var around = popup.Node.Children.First(child => child.Name == Dimmer).Add<ClickReaction>();
        (around.PulseOnClick, around.ClickSound) = (false, "");
        around.Clicked += () =>
        {
            // Ignore taps while the card is still growing: they are double taps on the button that opened it.
            if (close.ActiveAndEnabled && popup._chrome.Node.Scale == Vector2.One)
                close.OnPointerClick(null);
        };
    }
}
