/*
 * Turns two linked switches into one call to ISocial. Setting Player fills them from that player's
 * present state, and OnStart links them so that a report always includes a block. OnDone compares
 * the switches with the player and calls BlockPlayer or UnblockPlayer only if something has
 * changed. The reason field appears, and the popup grows, only while the report switch is on.
 */
namespace Velmora;

/// <summary>Blocks, reports or unblocks a player.</summary>
[Screen("Popups")]
public sealed class ChatBlockerPopup : Popup
{
    /// <summary>
    /// In characters: a reason of 4 is refused, one of 5 passes.
    /// </summary>
    private const int ShortestReason = 5;
    private const float AlertTime = 2;

    [Inject]
    private readonly ISocial _social = null!;

    private Label _blockLabel = null!;
    private Toggle _blockToggle = null!,
        _reportToggle = null!;
    private RaisedButton _doneButton = null!;
    private InputBox _reasonInput = null!;
    private IPlayer? _player;

    public IPlayer? Player
    {
        get => _player;
        set
        {
            _player = value;
            if (value == null)
                return;
            _blockLabel.Text = "Block " + value.shortenedName;
            // Set silently, so the handlers from OnStart do not run and one switch cannot alter
            // the other. ShowReason therefore has to be called below.
            _blockToggle.SetSilently(value.IsChatGeneralBlocked);
            _reportToggle.SetSilently(value.chatBanned);
            ShowReason();
        }
    }

    public string Reason
    {
        get => _reasonInput.Text;
        set => _reasonInput.Text = value;
    }

    protected override void OnStart()
    {
        base.OnStart();
        _blockToggle.Changed += block =>
        {
            // Nobody can be reported without being blocked, so lifting the block withdraws the
            // report. The report handler then leaves the block switch alone, and the two do not
            // call each other in a circle.
            if (!block)
                _reportToggle.IsOn = false;
        };
        _reportToggle.Changed += report =>
        {
            if (report)
                _blockToggle.IsOn = true;
            ShowReason();
        };
        _doneButton.Clicked += OnDone;
    }

    private void ShowReason()
    {
        // The field takes 190 units: without it the height falls from 720 to 530 and the button
        // moves up from 596 to 406.
        var asks = _reasonInput.Node.On = _reportToggle.IsOn;
        _chrome.Node.Box.Height = asks ? 720 : 530;
        _doneButton.Node.At(48, asks ? 596 : 406, 554, 88);
    }

    private void OnDone()
    {
        if (_player is not { } player)
            return;
        var report = _reportToggle.IsOn;
        // A player who is already reported needs no new reason, so Done also works with the field
        // left empty.
        if (report && Reason.Length < ShortestReason && !player.chatBanned)
        {
            _signalBus.Fire(new AlertSignal("Please explain the abuse").SetTimer(AlertTime));
            return;
        }
        var block = _blockToggle.IsOn || report;
        // Also true when only the report changes: withdrawing it while keeping the block calls
        // BlockPlayer with report false.
        if (block != player.IsChatGeneralBlocked || report != player.chatBanned)
        {
            // The service shows the success message. Only then the player counts as blocked.
            _ = block
                ? _social.BlockPlayer(player.velmoraID, report, Reason, why => _signalBus.TellWhyNot(why))
                : _social.UnblockPlayer(player.velmoraID, why => _signalBus.TellWhyNot(why));
        }
        // Closes without waiting for the service; a refusal is told later through the callback.
        Close();
    }

    protected internal override void OnCloseComplete()
    {
        // Otherwise the next player's popup would open with this reason.
        Reason = "";
        base.OnCloseComplete();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ChatBlockerPopup>(732, out var card);
        popup.AddClose();
        card.Text("Left in peace", TextStyle.Title.At(52), 48, 44, 500, 64);
        card.Text("Whoever you block can no longer write to you.", TextStyle.Body, 48, 108, 554, 40).Tone(Look.Mist);
        (popup._blockToggle, popup._blockLabel) = Choice(card, "Block", 180);
        (popup._reportToggle, _) = Choice(card, "Report for abuse", 284);
        popup._reasonInput = card.AddInput("What happened?", 48, 392, 554, 180);
        popup._reasonInput.Field.Limit = Limits.Reason.Typed;
        popup._doneButton = card.AddButton("Done", ButtonKind.Primary, 48, 596, 554, 88);
        return popup.Node;
    }

    private static (Toggle, Label) Choice(Node card, string text, float y)
    {
        var row = card.AddRow(text, 48, y, 554, 88);
        var label = row.Text(text, TextStyle.Name, 24, 24, 400, 40).OneLine();
        return (row.AddSwitch(446, 20).On(row), label);
    }
}
