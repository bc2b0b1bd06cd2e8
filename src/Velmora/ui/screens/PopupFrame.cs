using System.Numerics;
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>What all popups stand in: the dimmed screen and a card in its middle.</summary>
public static class PopupFrame
{
    private const float Width = 650,
        LightWidth = 1100,
        LightAround = 640;

    /// <summary>Free below the last part of a card, as at its sides.</summary>
    public const float Edge = 48;

    internal const string Dimmer = "Dimmer";

    /// <summary>The root fills the screen; the card carries the opacity group that grows and fades.</summary>
    /// <param name="awning">For rewards: the striped roof on top.</param>
    public static Node Build(float height, out Node card, Rgba? awning = null)
    {
        var root = new Node("Popup");
        root.Box.Stretch();
        var dimmer = root.Fill(Dimmer);
        dimmer.AddBox(Styles.Dimmer);
        // Whatever lies behind, the card stands in a light.
        dimmer.PutMiddle("Light", default, LightWidth, height + LightAround).Add<Lamp>().Tone = Look.Violet;
        card = new Node("Card", root);
        card.Box.Size = new(Width, height);
        card.Add<OpacityGroup>();
        card.AddBox(Styles.Popup);
        if (awning is { } tone)
            Awning.Over(card, AwningSize.Popup, tone);
        return root;
    }

    /// <summary>The popup on its card.</summary>
    public static T Build<T>(float height, out Node card, Rgba? awning = null)
        where T : Popup, new()
    {
        var popup = Build(height, out card, awning).Add<T>();
        popup._chrome = card.Get<OpacityGroup>()!;
        return popup;
    }

    /// <summary>Adds the round way out at the upper right corner of the card.</summary>
    /// <param name="beside">A tap beside the card leads out too: where nothing is lost by it.</param>
    public static void AddClose(this Popup popup, bool beside = false)
    {
        popup._dismissButton = popup
            ._chrome.Node.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, Width - 52, -20, 64)
            .Click;
        if (beside)
            popup.CloseBeside();
    }

    /// <summary>A tap beside the card presses the button that closes the popup, while that can be pressed.</summary>
    public static void CloseBeside(this Popup popup)
    {
        var close = popup._dismissButton!;
        var around = popup.Node.Children.First(child => child.Name == Dimmer).Add<ClickReaction>();
        (around.PulseOnClick, around.ClickSound) = (false, "");
        around.Clicked += () =>
        {
            // Before the card has its full size, that is the second tap on what opened it.
            if (close.ActiveAndEnabled && popup._chrome.Node.Scale == Vector2.One)
                close.OnPointerClick(null);
        };
    }
}
