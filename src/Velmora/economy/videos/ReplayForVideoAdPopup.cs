/*
 * Offers the daily token in a popup. Build lays out the card and hands its button and token
 * picture to the component, and OnStart wires the click. A click goes to DailyReplayToken.Watch,
 * which calls back only when the video brought a reward. While it is shown, the popup holds a
 * display request on the currency bar, which OnClose gives back.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Offers the daily free token to a player who has no replays left.</summary>
[Screen("Popups")]
public sealed class ReplayForVideoAdPopup : Popup
{
    private const float CloseDelay = 1.5f;

    [Inject]
    private readonly DailyReplayToken _token = null!;

    [Inject]
    private readonly CurrencyBar _currencyBar = null!;

    private CurrencyBar.DisplayRequest? _currencyBarDisplayRequest;
    private RaisedButton _watchButton = null!;
    private Node _currencyAnimationSource = null!;

    protected override void OnStart()
    {
        base.OnStart();
        _watchButton.Clicked += OnClick_Claim;
    }

    protected override void OnShow()
    {
        base.OnShow();
        // A reward disables the button, so it must be enabled again each time the popup is shown.
        _watchButton.Interactable = true;
        _currencyBarDisplayRequest = _currencyBar.RequestDisplayCurrencyBar(Node, false);
    }

    public override void OnClose()
    {
        base.OnClose();
        _currencyBar.RemoveRequest(_currencyBarDisplayRequest);
    }

    public void OnClick_Claim() =>
        _token.Watch(
            _currencyAnimationSource,
            () =>
            {
                // Runs only after a reward above 0; a failed video leaves the button usable for
                // another try.
                _watchButton.Interactable = false;
                // The token's animation has just started from a node of this popup, so the popup
                // stays open for another 1.5 seconds.
                App.Timers.After(CloseDelay, () => Close()).In(UntilHidden);
            }
        );

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ReplayForVideoAdPopup>(638, out var card, Look.Mint);
        popup._openType = OpenType.Push;
        popup.AddClose(beside: true);
        card.Put("Light", 125, 20, 400, 400).Add<Lamp>().Tone = Look.Mint;
        popup._currencyAnimationSource = card.Sprite("icons/replay-token-1", 215, 104, 220, 220).Node;
        card.Text("A free replay", TextStyle.Title, 40, 326, 570, 70, Align.Middle).Shrink(36);
        card.Text("Watch a short video. There is one every day.", TextStyle.Body, 60, 404, 530, 70, Align.Middle).Tone(Look.Mist);
        popup._watchButton = card.AddButton("Watch", ButtonKind.Primary, 48, 494, 554, 96, MaterialIconKind.PlayBox);
        return popup.Node;
    }
}
