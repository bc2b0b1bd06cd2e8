/*
 * Puts a PlayerProfileCard into a popup frame: Build creates the card, and setting Player
 * afterwards passes the player on to it, which starts its loading.
 */
namespace Velmora;

/// <summary>A player's card above the current page.</summary>
[Screen("Social")]
public sealed class PlayerProfilePopup : Popup
{
    private PlayerProfileCard _profileCard = null!;

    public IPlayer? Player
    {
        set => _profileCard.player = value;
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<PlayerProfilePopup>(1124, out var card);
        popup._profileCard = PlayerProfileCard.On(card, 420);
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
