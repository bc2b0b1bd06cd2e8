/*
 * Holds the player that the popup concerns, null until one is set.
 */
namespace Velmora;

[Screen("Popups")]
public sealed class ChatBlockerPopup : Popup
{
    public IPlayer? Player { get; set; }
}
