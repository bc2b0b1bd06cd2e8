/*
 * Builds a popup with one large avatar and an area filling the popup that serves as its dismiss
 * button. Player can be set only after Build, because its setter writes to _picture.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Shows a player's picture large. A tap closes it.</summary>
[Screen("Social")]
public sealed class BigPicturePopup : Popup
{
    private Avatar _picture = null!;

    public IPlayer Player
    {
        set => _picture.Show(value);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<BigPicturePopup>(650, out var card);
        card.Get<Box>()!.Enabled = false;
        popup._picture = Avatar.On(card.Put("Picture", 15, 15, 620, 620), "");
        var around = popup.Node.Fill("Tap");
        around.Add<TapArea>();
        popup._dismissButton = around.Add<ClickReaction>();
        return popup.Node;
    }
}
