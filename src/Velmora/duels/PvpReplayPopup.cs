/*
 * Shows the score of a duel turn with a replay button and reports through one callback whether a
 * replay was bought. OnShow resets the look and picks a random message, then Setup fills in the
 * score, the praise and the timer. Setup has to come second, because OnShow would otherwise
 * replace the message that goes with the praise. The answer of the replay button and the end of
 * the timer both lead to closing, and OnCloseComplete then hands _responseValue to the callback.
 */
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>Offers a replay for a token after a duel turn, for a limited time.</summary>
[Screen("PVP")]
public sealed class PvpReplayPopup : Popup
{
    private const float DismissAfter = 1,
        GrowTime = 0.3f;

    private static readonly string[] _messageList =
    [
        "Think you can do better?\nTry again.",
        "Great try!\nCan you top it?",
        "Good effort.\nHow about another?",
        "You are on a roll.\nSecond chance?",
        Praising,
    ];

    /// <summary>
    /// Being a constant, this can stand in the list above although it is declared below it. A
    /// static readonly field would still be null when the list is filled.
    /// </summary>
    private const string Praising = "Nicely done.\nGive it another shot?";

    private Label _turnScoreText = null!,
        _head = null!,
        _praise = null!,
        _message = null!;
    private ReplayButton _replay = null!;
    private Node _progressGroup = null!;
    private Sector _timerDisplay = null!;
    private Action<bool>? _responseCallback;
    /// <summary>
    /// Stays false unless OnReplayFinished sets it, so closing in another way reports that no
    /// replay was bought.
    /// </summary>
    private bool _responseValue;
    /// <summary>
    /// A duration of 0 means that no countdown runs. OnFrame then leaves the ring as it is and
    /// never divides by 0.
    /// </summary>
    private double _timerStart,
        _timerDuration;

    /// <param name="responseCallback">Called once after the popup has closed, with whether a replay was bought.</param>
    /// <param name="praise">Praise for a good turn, shown in place of the request to improve.</param>
    public void Setup(
        Dictionary<string, object?> replayParams,
        Action<bool> responseCallback,
        int turnScore,
        float autoCloseTime,
        string praise = ""
    )
    {
        _praise.Text = praise;
        // The head and the praise share the same place on the card, so only one of them may be
        // visible.
        _head.Node.On = praise.Length == 0;
        if (praise.Length > 0)
            _message.Text = Praising;
        (_responseValue, _responseCallback) = (false, responseCallback);
        _replay.SetReplayParams("PVP", replayParams, OnReplayFinished);
        _turnScoreText.Text = VelmoraPrefs.FormatScoreForDisplay(turnScore);
        SetTimer(autoCloseTime);
    }

    protected override void OnShow()
    {
        base.OnShow();
        // A tap meant for the game must not spend a token.
        Rest();
        // Only ShowDismiss turns the button on again, and OnTimerSet schedules that call.
        _dismissButton!.Node.On = false;
        _message.Text = ArrayUtilities.RandomDifferent(_messageList);
        _progressGroup.ScaleTo(1, GrowTime).From(System.Numerics.Vector2.Zero).Ease(Ease.OutBack);
    }

    protected override void OnTimerSet(float duration)
    {
        (_timerStart, _timerDuration) = (App.Clock.Time, duration);
        // Without this, a call left from an earlier timer could show the button before the new
        // second is over.
        CancelCalls(ShowDismiss);
        CallLater(ShowDismiss, DismissAfter);
    }

    private void ShowDismiss() => _dismissButton!.Node.On = true;

    protected override void OnFrame()
    {
        base.OnFrame();
        // The arc shrinks from 1 to 0. With a duration of 10 seconds, 4 seconds after the start it
        // is 1 - 0.4 = 0.6. Math.Min holds it at 0 when time runs over.
        if (_timerDuration > 0)
            _timerDisplay.Arc = 1 - (float)Math.Min((App.Clock.Time - _timerStart) / _timerDuration, 1);
    }

    /// <summary>
    /// If the currency popup is open when the time is up, the decision waits until that popup is
    /// hidden and one frame more, and then depends on its Result. Otherwise the state of the replay
    /// button decides.
    /// </summary>
    protected override void OnTimerExpired()
    {
        var offer = _displayManager.FindPanel<BuyMoreCurrencyPopup>();
        if (offer.ActiveAndEnabled)
            offer.NotifyOnHidden(() => Frames.Next(() => CloseUnlessPaying(offer.Result)));
        else
            CloseUnlessPaying(_replay.IsPaying);
    }

    // While a payment is running, its answer closes the popup.
    private void CloseUnlessPaying(bool paying)
    {
        if (!paying)
            base.OnTimerExpired();
    }

    private void OnReplayFinished(bool success)
    {
        // Must be set before Close, because OnCloseComplete passes it on. A replay that failed
        // closes the popup too, with false.
        _responseValue = success;
        _timerDuration = 0;
        Close();
    }

    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        _timerDuration = 0;
        _replay.ResetParams();
        // The field is cleared before the call, so a second close does not report again and a
        // callback that runs Setup keeps its new value.
        var callback = _responseCallback;
        _responseCallback = null;
        callback?.Invoke(_responseValue);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<PvpReplayPopup>(920, out var card, Look.Violet);
        popup._head = card.Text("Your score", TextStyle.Body, 40, 116, 570, 40, Align.Middle).Tone(Look.Mist);
        popup._praise = card.Text("", TextStyle.Title, 40, 98, 570, 70, Align.Middle).Shrink(36);
        popup._turnScoreText = card.Text("", TextStyle.Board, 40, 156, 570, 180, Align.Middle).Tone(Look.Gold).Shrink(60).OneLine();
        var group = popup._progressGroup = card.Put("Progress", 40, 358, 570, 390);
        group.Put("Light", 105, -50, 360, 360).Add<Lamp>().Strength = 0.25f;
        // The corner of 130 is half of the side of 260, which makes the box a circle. The ring
        // below has the same rectangle and runs around it.
        group.Put("Disc", 155, 0, 260, 260).AddBox(new BoxStyle { Fill = Look.Night9, Corner = 130 }).Hits = false;
        popup._timerDisplay = group.Put("Ring", 155, 0, 260, 260).Add<Sector>();
        (popup._timerDisplay.Ring, popup._timerDisplay.Color, popup._timerDisplay.Hits) = (30, Look.Gold, false);
        group.Put("Token", 195, 40, 180, 180).Add<SpritePicture>().Key = "icons/replay-token-1";
        popup._message = group.Text("", TextStyle.SmallTitle, 0, 290, 570, 100, Align.Middle);
        popup._replay = ReplayButton.On(card.AddButton("Replay", ButtonKind.Primary, 48, 784, 554, 88, MaterialIconKind.Replay));
        popup.AddClose();
        return popup.Node;
    }
}
