using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>What all popups stand in: the dimmed screen and a card in its middle.</summary>
public static class PopupFrame
{
    private const float Width = 650;

    /// <summary>The root fills the screen; the card carries the opacity group that grows and fades.</summary>
    /// <param name="awning">For rewards: the striped roof on top.</param>
    public static Node Build(float height, out Node card, Rgba? awning = null)
    {
        var root = new Node("Popup");
        root.Box.Stretch();
        root.Fill("Dimmer").Dress(Styles.Dimmer);
        card = new Node("Card", root);
        card.Box.Size = new(Width, height);
        card.Add<OpacityGroup>();
        card.Dress(Styles.Popup);
        if (awning is { } tone) Awning.Over(card, AwningSize.Popup, tone);
        return root;
    }

    /// <summary>The round way out at the upper right corner.</summary>
    public static ClickReaction AddClose(Node card) =>
        card.AddIconSlab(MaterialIconKind.CloseThick, SlabKind.Secondary, Width - 52, -20, 64).Click;

    /// <summary>A sheet that comes up from below, as high as asked.</summary>
    public static Node BuildSheet(float height, out Node sheet)
    {
        var root = new Node("Popup");
        root.Box.Stretch();
        root.Fill("Dimmer").Dress(Styles.Dimmer);
        var chrome = root.Fill("Chrome");
        chrome.Add<OpacityGroup>();
        sheet = chrome.PutLow("Sheet", height);
        sheet.Dress(Styles.Sheet);
        sheet.Put("Handle", Look.Width / 2 - 42, 14, 84, 8).Dress(new BoxStyle { Fill = Look.Line, Corner = 4 });
        return root;
    }
}
