using Material.Icons;

namespace Velmora;

/// <summary>Brings friends into the game.</summary>
[Screen("Social")]
public sealed class InviteFriendsPopup : Popup
{
    [Inject] private readonly ISocial _social = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private PlayerDisplayWidget _player = null!;
    private Label _id = null!;

    protected override void OnShow()
    {
        _player.RepresentedPlayer = _localUser;
        _id.Text = _localUser.pvpId?.ToUpperInvariant() ?? "~ Not Available ~";
    }

    [Template("Injected/Panels/Social/InviteFriendsPopup")]
    private static Node Build()
    {
        var popup = PopupFrame.Build<InviteFriendsPopup>(620, out var card, Look.Sky);
        card.Put("Light", -75, -360, 800, 800).Add<Lamp>().Tone = Look.Sky;
        popup._player = PlayerDisplayWidget.On(card.Put("Player", 225, -136, 200, 200));
        card.Text("Invite friends", TextStyle.Title, 40, 112, 570, 70, Align.Middle);
        card.Text("Your friends find you by your player ID:", TextStyle.Body, 40, 190, 570, 40, Align.Middle).Tone(Look.Mist);
        var ticket = card.Put("Ticket", 125, 254, 400, 160);
        ticket.Add<Ticket>();
        popup._id = ticket.Text("", TextStyle.Hero.At(92), 20, 24, 360, 112, Align.Middle).Tone(Look.Ink).Shrink(30).OneLine();
        card.AddSlab("Invite", SlabKind.Primary, 48, 468, 554, 96, MaterialIconKind.Share).Clicked += () =>
            popup._social.SendInviteExternal(null);
        popup.AddClose();
        return popup.Node;
    }
}
