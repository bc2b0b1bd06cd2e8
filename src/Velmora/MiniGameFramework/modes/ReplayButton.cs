namespace Velmora;

/// <summary>Pays a replay token and starts the present round anew.</summary>
public sealed class ReplayButton : Component
{
    [Inject]
    private readonly CurrencyGateWidget _currencyGate = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private RaisedButton _slab = null!;
    private Label _replayTokens = null!;
    private string? _source;
    private Dictionary<string, object?>? _replayParams;
    private Action<bool>? _callback;

    /// <summary>The token is being taken; the answer is still to come.</summary>
    public bool IsPaying { get; private set; }

    /// <summary>Makes the slab such a button, with the tokens left on a tag.</summary>
    public static ReplayButton On(RaisedButton slab)
    {
        var button = slab.Node.Add<ReplayButton>();
        button._slab = slab;
        var tag = slab.Node.Put("Tokens", slab.Node.Box.Size.X - 24, -12, 36, 34);
        tag.AddBox(new BoxStyle { Fill = Look.Cream, Corner = 12 }).Hits = false;
        button._replayTokens = tag.Fill("Count").Write("", TextStyle.SmallButton.At(20), Align.Middle).Tone(Look.Ink);
        return button;
    }

    protected override void OnCreate()
    {
        _slab.Clicked += Replay;
        // A replay can be bought only while its round lasts.
        _signalBus.Subscribe<FinishedRoundSignal>(ResetParams).In(UntilDestroyed);
    }

    protected override void OnShow()
    {
        ShowBalance(Wallet.Replays.Value);
        Wallet.Replays.OnValueChanged += ShowBalance;
    }

    protected override void OnHide() => Wallet.Replays.OnValueChanged -= ShowBalance;

    private void ShowBalance(int value)
    {
        _replayTokens.Count(value);
        // That there is none left is worth knowing too.
        _replayTokens.Node.Parent!.On = true;
    }

    public void SetReplayParams(string source, Dictionary<string, object?> replayParams, Action<bool> callback) =>
        (_source, _replayParams, _callback) = (source, replayParams, callback);

    public void ResetParams() => (_source, _replayParams, _callback) = (null, null, null);

    private void Replay()
    {
        if (_callback is null || IsPaying)
            return;
        IsPaying = true;
        _currencyGate.Withdraw(
            Wallet.Replays,
            1,
            (success, _) =>
            {
                IsPaying = false;
                _callback?.Invoke(success);
            },
            NotifyRelaycast()
        );
    }

    /// <summary>The server takes the token.</summary>
    public RelaycastSender NotifyRelaycast() =>
        new(
            new Dictionary<string, object?>
            {
                ["@class"] = ".LogEventRequest",
                ["eventKey"] = "ReplayMinigame",
                ["params"] = _replayParams,
                ["source"] = _source,
            }
        );
}
