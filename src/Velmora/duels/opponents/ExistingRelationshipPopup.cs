/*
 * Points the player back to a running duel when a new one can't be started with that opponent.
 * Build makes the card and wires its button, then Show fills in the duel, so the opener has to
 * call Show after opening the popup.
 */
namespace Velmora;

/// <summary>Tells that a duel with the chosen player must be finished first.</summary>
[Screen("PVP")]
public sealed class ExistingRelationshipPopup : Popup
{
    private Avatar _opponent = null!;
    private Label _title = null!,
        _message = null!;
    private RaisedButton _open = null!;
    private PingPongRelationship? _duel;

    public void Show(PingPongRelationship duel)
    {
        // Kept for the button, whose handler is attached in Build before a duel is known. The duel
        // must have an Opponent, as the name is read from it below.
        _duel = duel;
        _opponent.Show(duel.Opponent!);
        var name = duel.Opponent!.shortenedName;
        // The opponent is still picking the first game, so there is nothing to open.
        var choosing = duel.IsWithoutGame;
        (_title.Text, _message.Text) = choosing
            ? ("Their choice", $"{name} has invited you\nand is choosing the first game.")
            : ("One at a time", $"A duel with {name} is running.\nFinish it first, then pick the next game.");
        _open.Node.On = !choosing;
        // Without the button the card ends at 480, below the message (356 + 108 = 464) and above
        // the button's top at 488.
        _chrome.Node.Box.Size = new(650, choosing ? 480 : 624);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ExistingRelationshipPopup>(624, out var card);
        popup.AddClose(beside: true);
        popup._opponent = Avatar.On(card.Put("Opponent", 225, 50, 200, 200), "avatars/default-player");
        popup._title = card.Text("", TextStyle.Title.At(56), 40, 272, 570, 66, Align.Middle);
        popup._message = card.Text("", TextStyle.Body, 40, 356, 570, 108, Align.Middle).Tone(Look.Mist).FromTop().Shrink(20);
        popup._open = card.AddButton("To the duel", ButtonKind.Primary, 48, 488, 554, 88);
        popup._open.Clicked += () =>
        {
            if (popup._duel is { } duel)
                PingPongRelationshipListItem.OpenDuel(duel, popup._displayManager, popup._signalBus);
        };
        return popup.Node;
    }
}
