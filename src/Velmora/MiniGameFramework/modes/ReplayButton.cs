namespace Velmora;

/// <summary>Repeats the current round for a replay token.</summary>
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

    /// <summary>The server has not yet answered whether the token was paid.</summary>
    public bool IsPaying { get; private set; }

    /// <summary>Makes the button a replay button, with a tag that shows the remaining tokens.</summary>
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
        // The replay is only available until the round ends.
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
        // Show the tag even for 0 tokens.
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

    /// <summary>The request that pays the token.</summary>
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
