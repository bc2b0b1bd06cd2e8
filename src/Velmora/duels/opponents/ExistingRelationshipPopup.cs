namespace Velmora;

/// <summary>The chosen player has a duel with us that goes on first.</summary>
[Screen("PVP")]
public sealed class ExistingRelationshipPopup : Popup
{
    private Avatar _opponent = null!;
    private Label _message = null!;
    private PingPongRelationship? _duel;

    public void Show(PingPongRelationship duel)
    {
        _duel = duel;
        _opponent.Show(duel.Opponent!);
        _message.Text = $"A duel with {duel.Opponent!.shortenedName} is running.\nFinish it first, then pick the next game.";
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ExistingRelationshipPopup>(640, out var card);
        popup.AddClose(beside: true);
        popup._opponent = Avatar.On(card.Put("Opponent", 225, 50, 200, 200), "avatars/default-player");
        card.Text("One at a time", TextStyle.Title.At(56), 40, 272, 570, 66, Align.Middle);
        popup._message = card.Text("", TextStyle.Body, 40, 350, 570, 80, Align.Middle).Tone(Look.Mist);
        card.AddSlab("To the duel", SlabKind.Primary, 48, 488, 554, 88).Clicked += () =>
        {
            if (popup._duel is { } duel)
                PingPongRelationshipListItem.OpenDuel(duel, popup._displayManager, popup._signalBus);
        };
        return popup.Node;
    }
}
