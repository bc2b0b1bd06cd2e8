/*
 * Shows the local player's pvpId in capitals on a button that opens an invitation through ISocial,
 * and hides itself for other players.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The local player's short id, with a button to share it.</summary>
public sealed class PlayerShareIdButton : Component, IPlayerContextual
{
    [Inject]
    private readonly ISocial _social = null!;

    private RaisedButton _slab = null!;

    public void ApplyContext(IPlayer player)
    {
        Node.On = player.isLocalPlayer;
        // Without a pvpId only the words before it remain.
        _slab.Text = "Share my ID: " + player.pvpId?.ToUpperInvariant();
    }

    public static void On(Node parent, float x, float y, float width, float height)
    {
        var slab = parent.AddButton("ID", ButtonKind.Primary, x, y, width, height, MaterialIconKind.ShareVariant);
        // Sits on the button's own node, so switching Node off hides the whole button.
        var button = slab.Node.Add<PlayerShareIdButton>();
        button._slab = slab;
        slab.Clicked += () => button._social.SendInviteExternal(null);
    }
}
