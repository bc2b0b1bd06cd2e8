using System.Globalization;
using Engine;

namespace Velmora;

/// <summary>Says for a moment that the player has beaten the own best score.</summary>
[Screen("Popups")]
public sealed class NewRecordPopup : Popup
{
    private const float ShownFor = 3.5f;

    private Label _score = null!;

    public void Init(NewRecordMessage message)
    {
        _score.Text = message.newRecord.ToString("N0", CultureInfo.InvariantCulture);
        SetTimer(ShownFor);
    }

    [Template("Injected/Panels/Popups/NewRecordPopup")]
    private static Node Build()
    {
        var root = new Node("NewRecordPopup");
        root.Box.Stretch();
        var popup = root.Add<NewRecordPopup>();
        popup._openType = OpenType.Push;
        // Below the result of the round, clear of the balances that the XP flies to.
        var card = root.Put("Card", 125, 1374, 500, 130);
        popup._chrome = card.Add<OpacityGroup>();
        popup._chrome.BlocksHits = false;
        card.Add<Ticket>();
        card.Sprite("icons/trophy", 36, 20, 90, 90);
        card.Text("Your best yet!", TextStyle.Head, 150, 18, 330, 46).Tone(Look.Ink);
        popup._score = card.Text("", TextStyle.BigNumber, 150, 60, 330, 56).Tone(Look.CoralLip);
        return root;
    }
}
