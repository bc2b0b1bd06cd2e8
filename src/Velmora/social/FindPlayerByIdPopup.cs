/*
 * Looks up a player by a five-character id and hands the result to a callback. Build makes the
 * nodes, OnStart connects the field and the button, and OnShow clears the input whenever the popup
 * appears. OnSubmitID checks the text, asks PlayerManager and answers with the callback or an
 * alert. Hiding drops the callback, so it must be set again after each opening.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Finds a player by the short id that friends tell each other.</summary>
[Screen("Popups")]
public sealed class FindPlayerByIdPopup : Popup
{
    private const int IdLength = 5;

    [Inject] private readonly ILocalUser _localUser = null!;
    [Inject] private readonly PlayerManager _playerManager = null!;

    private Label _yourCodeText = null!;
    private InputBox _idInputField = null!;
    private Slab _findButton = null!;
    private Action<IPlayer>? _playerFoundCallback;

    /// <summary>Receives the player; set it after opening.</summary>
    public void NotifyOnPlayerFound(Action<IPlayer> callback) => _playerFoundCallback = callback;

    protected override void OnStart()
    {
        base.OnStart();
        _idInputField.Field.Changed += UpdateIdTextInput;
        _idInputField.Field.Submitted += _ => OnSubmitID();
        _findButton.Clicked += OnSubmitID;
    }

    protected override void OnShow()
    {
        _idInputField.Text = "";
        // Called directly, so that the button is disabled for the empty field whether or not
        // setting Text raises Changed.
        UpdateIdTextInput("");
        _yourCodeText.Text = $"Your player ID: <b>{_localUser.pvpId?.ToUpperInvariant() ?? "~ Not Available ~"}</b>";
    }

    protected override void OnHide()
    {
        base.OnHide();
        _playerFoundCallback = null;
    }

    private void UpdateIdTextInput(string value) => _findButton.Interactable = value.Length == IdLength;

    private void OnSubmitID()
    {
        var id = _idInputField.Text;
        // The button is disabled at other lengths, but Submitted gets here without the button, so
        // the length is checked again.
        if (id.Length != IdLength)
        {
            _signalBus.Fire(new AlertSignal("PLEASE ENTER A VALID CODE").SetTimer(3));
            return;
        }
        // Ignores case, because the field turns typed letters into capitals while the stored id
        // may have small ones.
        if (string.Equals(id, _localUser.pvpId, StringComparison.OrdinalIgnoreCase))
        {
            _signalBus.Fire(new AlertSignal("YOU CAN'T CHALLENGE YOURSELF").SetTimer(2));
            return;
        }
        _findButton.Busy = true;
        _playerManager.RetrievePlayerWithPvPId(id, player =>
        {
            _findButton.Busy = false;
            // The answer can come after the popup has closed and then brings neither callback nor
            // alert. Busy is reset before this check, so that the button works at the next
            // opening.
            if (!ActiveAndEnabled) return;
            if (player != null) _playerFoundCallback?.Invoke(player);
            else _signalBus.Fire(new AlertSignal("Player not found.\nPlease check ID").SetTimer(2));
        });
    }

    [Template("Injected/Panels/Popups/FindPlayerByIdPopup")]
    private static Node Build()
    {
        var popup = PopupFrame.Build<FindPlayerByIdPopup>(540, out var card);
        popup.AddClose();
        card.Text("Find a player", TextStyle.Title, 40, 50, 570, 70, Align.Middle);
        popup._yourCodeText = card.Text("", TextStyle.Body, 40, 124, 570, 40, Align.Middle).Tone(Look.Mist);
        popup._yourCodeText.Rich = true;
        popup._idInputField = card.AddInput("Their player ID", 48, 212, 554, 88);
        popup._idInputField.Field.Limit = IdLength;
        popup._idInputField.Field.Replace = typed => typed.ToUpperInvariant();
        popup._findButton = card.AddSlab("Find", SlabKind.Primary, 48, 392, 554, 96, MaterialIconKind.Magnify);
        return popup.Node;
    }
}
