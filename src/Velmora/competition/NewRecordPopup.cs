using Engine;

namespace Velmora;

/// <summary>Shows for a few seconds that the player has a new best score.</summary>
[Screen("Popups")]
public sealed class NewRecordPopup : Popup
{
    private const float ShownFor = 3.5f,
        Below = 260;

    private static readonly string[] MsgList =
    [
        "Good job. Keep improving!",
        "Nice progress!",
        "Keep playing. You’re getting faster.",
        "Wow! Nice record.",
        "Awesome. You are on fire!",
        "What a sweet time!",
        "Well done. That was fast.",
        "Bravo. Impressive time.",
        "That was super-fast!",
        "Respect. You’re getting quicker.",
        "Keep playing. You’re getting faster.",
    ];

    private MiniGameWidget _miniGameWidget = null!;
    private Label _timeLabel = null!,
        _messageLabel = null!;

    public void Init(NewRecordMessage message)
    {
        _miniGameWidget.MiniGameKey = message.minigameKey;
        // Records are scores, never times.
        _timeLabel.Text = $"{message.newRecord:N0}";
        _messageLabel.Text = MsgList[Random.Shared.Next(MsgList.Length)];
        SetTimer(ShownFor);
    }

    // It slides in from the lower edge.
    public override Tween OpenAnimation() => Slide(-Below, 0, Ease.OutBack);

    public override Tween CloseAnimation() => Slide(0, -Below, Ease.InBack);

    private Sequence Slide(float from, float to, Ease ease)
    {
        var card = _chrome.Node;
        card.Scale = new(1);
        card.Box.Place = new(card.Box.Place.X, _restsAt + from);
        return new Sequence(Node).Append(card.PlaceTo(new(card.Box.Place.X, _restsAt + to), animDuration).Ease(ease));
    }

    private float _restsAt;

    [Template]
    private static Node Build()
    {
        var root = new Node("NewRecordPopup");
        root.Box.Stretch();
        var popup = root.Add<NewRecordPopup>();
        popup._openType = OpenType.Push;
        // Below the result of the round, clear of the balances that the XP flies to. It must cover the page's buttons completely.
        var card = root.Put("Card", Look.Margin, 1386, Look.Content, 138);
        popup._restsAt = card.Box.Place.Y;
        popup._chrome = card.Add<OpacityGroup>();
        popup._chrome.BlocksHits = false;
        // A dark background, so that the buttons do not show through the notches of the ticket.
        card.AddBox(new BoxStyle { Fill = Look.Night8, Corner = 24 });
        card.Fill("Ticket").Add<Ticket>();
        popup._miniGameWidget = MiniGameWidget.On<MiniGameWidget>(card.Put("Game", 34, 19, 100, 100), 100, words: false);
        popup._messageLabel = card.Text("", TextStyle.Strong.At(25), 154, 16, 510, 40).Tone(Look.Ink).Shrink(20).OneLine();
        popup._timeLabel = card.Text("", TextStyle.BigNumber, 154, 60, 510, 60).Tone(Look.Ink);
        return root;
    }
}
