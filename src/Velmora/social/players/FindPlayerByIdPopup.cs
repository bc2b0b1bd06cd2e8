/*
 * Takes a five-character player id, shows it on large cards and looks the player up. An invisible
 * input field holds the text, and each change redraws the cards and decides whether the button can
 * be used. Both the button and the keyboard's submit lead to OnSubmitID, which checks the id
 * before it asks PlayerManager. The player found goes to the callback if one is set, otherwise to
 * the profile card.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Finds a player by the short id that friends share.</summary>
[Screen("Popups")]
public sealed class FindPlayerByIdPopup : Popup
{
    /// <summary>
    /// Sets the number of cards, the input limit and the length that is accepted. The card
    /// positions in Build are made for five.
    /// </summary>
    private const int IdLength = 5;

    private static readonly BoxStyle Card = new()
    {
        Fill = Look.Cream,
        Corner = 26,
        Lip = 12,
        LipColor = Look.CreamLip,
        Shadow = Styles.ButtonShadow,
    };
    private static readonly BoxStyle EmptyWell = Styles.Input with { Corner = 26 },
        NextWell = Styles.InputActive with { Corner = 26 };

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    private Label _yourCodeText = null!;
    private InputField _idInputField = null!;
    private Node _letters = null!;
    private RaisedButton _findButton = null!;
    private Action<IPlayer>? _playerFoundCallback;

    /// <summary>Set the callback after opening the popup.</summary>
    public void NotifyOnPlayerFound(Action<IPlayer> callback) => _playerFoundCallback = callback;

    protected override void OnStart()
    {
        base.OnStart();
        _idInputField.Changed += UpdateIdTextInput;
        // Focus changes which card is marked as next without changing the text, so the cards are
        // drawn again.
        _idInputField.Focused += _ => UpdateIdTextInput(_idInputField.Text);
        _idInputField.Submitted += _ => OnSubmitID();
        _findButton.Clicked += OnSubmitID;
    }

    protected override void OnShow()
    {
        _idInputField.Text = "";
        // Redraws the cards directly, so that letters from the last visit are gone whether or not
        // setting the text raises Changed.
        UpdateIdTextInput("");
        // The focus is set a frame later, and the popup may have been closed by then.
        Frames.Next(() =>
        {
            if (ActiveAndEnabled)
                App.Host.Keyboard.SetFocus(_idInputField);
        });
        _yourCodeText.Text = $"Your player ID: <b>{_localUser.pvpId?.ToUpperInvariant() ?? "~ Not Available ~"}</b>";
    }

    protected override void OnHide()
    {
        base.OnHide();
        // The callback belongs to one opening. If it stayed, a later search from elsewhere would
        // report to the former caller.
        _playerFoundCallback = null;
    }

    private void UpdateIdTextInput(string value)
    {
        for (var i = 0; i < IdLength; i++)
        {
            var cell = _letters.Children[i];
            var label = cell.FindChild<Label>()!;
            // With "AB" typed and the field in focus, cards 0 and 1 are filled, card 2 is marked
            // as next, and 3 and 4 are plain. With five letters no index equals the length, so no
            // card is marked.
            var (before, now) = (label.Text, i < value.Length ? value[i].ToString() : "");
            label.Text = now;
            cell.Get<Box>()!.Style =
                now.Length > 0 ? Card
                : i == value.Length && _idInputField.HasFocus ? NextWell
                : EmptyWell;
            // Only a card that was empty pops. Replacing a letter or redrawing the same text stays
            // still.
            if (now.Length > 0 && before.Length == 0)
                cell.ScaleTo(1, 0.15f).From(new(1.25f));
        }
        _findButton.Interactable = value.Length == IdLength;
    }

    private void OnSubmitID()
    {
        var id = _idInputField.Text;
        // The keyboard can submit at any length, even while the button is disabled, so the length
        // is checked here too.
        if (id.Length != IdLength)
        {
            _signalBus.Fire(new AlertSignal("PLEASE ENTER A VALID CODE").SetTimer(3));
            return;
        }
        // Answers without a request when users enter their own id. If they have no id yet, the
        // null never equals the typed text.
        if (string.Equals(id, _localUser.pvpId, StringComparison.OrdinalIgnoreCase))
        {
            _signalBus.Fire(new AlertSignal("YOU CAN'T CHALLENGE YOURSELF").SetTimer(2));
            return;
        }
        _findButton.Busy = true;
        // Filled by the error callback and read by the player callback, so the reason must arrive
        // before the player callback runs.
        Error? why = null;
        _playerManager.RetrievePlayerWithPvPId(
            id,
            player =>
            {
                // Comes before the check for a closed popup, or the button would still be busy at
                // the next opening.
                _findButton.Busy = false;
                if (!ActiveAndEnabled)
                    return;
                // An error is handled before a missing player, so a failed request is not reported
                // as a wrong id.
                if (why != null)
                {
                    _signalBus.TellWhyNot(why);
                }
                else if (player == null)
                {
                    _letters.PunchPlace(new(-12, 0), 0.5f, 10, 1);
                    _signalBus.Fire(new AlertSignal("Player not found.\nPlease check ID").SetTimer(2));
                }
                else if (_playerFoundCallback is { } found)
                {
                    found(player);
                }
                else
                {
                    _displayManager.ShowProfileCard(player);
                }
            },
            reason => why = reason
        );
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<FindPlayerByIdPopup>(550, out var card);
        card.Text("Find a player", TextStyle.Title.At(52), 48, 44, 500, 64);
        popup._yourCodeText = card.Text("", TextStyle.Body, 48, 116, 554, 40).Tone(Look.Mist);
        popup._yourCodeText.Rich = true;
        popup._letters = card.Put("Letters", 48, 190, 554, 160);
        for (var i = 0; i < IdLength; i++)
        {
            // Cards are 106 wide at steps of 112, which leaves gaps of 6. The fifth ends at 448 +
            // 106 = 554, exactly the width of the area.
            var cell = popup._letters.Put("Letter", i * 112, 0, 106, 160);
            cell.AddBox(EmptyWell);
            cell.Text("", TextStyle.Hero.At(104), 0, 20, 106, 112, Align.Middle).Tone(Look.Ink);
            cell.Angle = i % 2 == 0 ? 2 : -2;
        }
        // An invisible input field covers the cards, which show the typed letters.
        var typed = card.Put("Typed", 48, 190, 554, 160);
        var field = popup._idInputField = typed.Add<InputField>();
        // The field needs a label to write to, but its text is clear, since the cards already show
        // the letters.
        field.Label = typed.Fill("Text").Write("", TextStyle.Body).Tone(Rgba.Clear);
        (field.CaretColor, field.SelectionColor, field.Limit) = (Rgba.Clear, Rgba.Clear, IdLength);
        field.Replace = letter => letter.ToUpperInvariant();
        popup._findButton = card.AddButton("Find", ButtonKind.Primary, 48, 406, 554, 96, MaterialIconKind.Magnify);
        popup.AddClose();
        return popup.Node;
    }
}
