/*
 * Lets the player give up a game for a price in coins or, if allowed, start it again with a
 * replay. Init sets both buttons and keeps the callback and the price. A click on the surrender
 * button asks the currency gate whether the coins are there, and only then runs the callback and
 * closes the popup. The popup checks the price but does not take the coins itself.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Asks whether to give up a game and shows the price. It can offer a replay too.</summary>
[Screen("Popups")]
public sealed class SurrenderPopup : Popup
{
    [Inject]
    private readonly CurrencyGateWidget _currencyGateWidget = null!;

    private RaisedButton _surrenderButton = null!;
    private ReplayButton _replayButton = null!;
    private Action? _surrenderCallback;
    /// <summary>
    /// A value below 0 hides the button in Init and also stops OnClick_Surrender.
    /// </summary>
    private int _costToSurrender;

    /// <param name="costToSurrender">Price in coins; below 0 the game cannot be given up. The callback takes the coins.</param>
    /// <param name="replayCallback">Called with whether a replay was bought.</param>
    public void Init(
        int costToSurrender,
        bool allowReplay,
        Action surrenderCallback,
        string replaySource,
        Dictionary<string, object?> replayParams,
        Action<bool>? replayCallback = null
    )
    {
        (_costToSurrender, _surrenderCallback) = (costToSurrender, surrenderCallback);
        _surrenderButton.Node.On = costToSurrender >= 0;
        _surrenderButton.Cost = costToSurrender;
        _replayButton.Node.On = allowReplay;
        // The replay arguments, including replayCallback, are not used in this case.
        if (!allowReplay)
            return;
        _replayButton.SetReplayParams(
            replaySource,
            replayParams,
            success =>
            {
                // Only a successful replay closes the popup. After a failed one it stays open, so
                // the player can still choose, and replayCallback hears of both results.
                if (success)
                    Close();
                replayCallback?.Invoke(success);
            }
        );
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        // Attached here and not in Init, because a second Init would otherwise add a second
        // handler and one click would surrender twice.
        _surrenderButton.Clicked += OnClick_Surrender;
    }

    public void OnClick_Surrender()
    {
        // The method is public, so it can be called while the button is hidden.
        if (_costToSurrender < 0)
            return;
        // The gate only checks here and neither prompts for a purchase nor opens the store. If
        // coins are short, the player sees an alert for one second and the popup stays open.
        _currencyGateWidget.CheckOnly(
            Wallet.Coins,
            _costToSurrender,
            promptPurchase: false,
            allowStorePanel: false,
            covered =>
            {
                if (!covered)
                {
                    _signalBus.Fire(new AlertSignal("Insufficient Coins").SetTimer(1));
                    return;
                }
                _surrenderCallback?.Invoke();
                Close();
            }
        );
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<SurrenderPopup>(600, out var card);
        popup.AddClose();
        // The card is as high as its visible buttons need.
        var column = card.Add<Column>();
        (column.Spacing, column.Align, column.Padding) = (24, Corner.Upper, new(48, 48, 40, 48));
        card.Add<FitContent>().Height = true;
        // Keeps the close button out of the column, which would otherwise line it up with the head
        // and the other buttons.
        popup._dismissButton!.Node.Add<LayoutElement>().Ignore = true;
        var head = card.Put("Head", 48, 40, 554, 270);
        Critter.On(head, "critters/fox-sorry", 197, 0, 160);
        head.Text("Give up?", TextStyle.Title, 0, 168, 554, 64, Align.Middle);
        head.Text("The other player wins this game.", TextStyle.Body, 0, 232, 554, 38, Align.Middle).Tone(Look.Mist);
        // The position of 0, 0 has no effect on this button and the next one, because the column
        // places them. When one is hidden, the other closes the gap.
        popup._replayButton = ReplayButton.On(card.AddButton("Start again", ButtonKind.Positive, 0, 0, 554, 88, MaterialIconKind.Replay));
        popup._surrenderButton = card.AddButton("Give up", ButtonKind.Destructive, 0, 0, 554, 88);
        return popup.Node;
    }
}
