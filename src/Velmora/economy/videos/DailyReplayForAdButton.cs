namespace Velmora;

/// <summary>Gives the daily free token and shows the time until the next one.</summary>
public sealed class DailyReplayForAdButton : Component
{
    [Inject]
    private readonly DailyReplayToken _token = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private RaisedButton _slab = null!;
    private string _offer = "";

    public bool IsDailyTokenAvailable => _token.IsAvailable;

    protected override void OnCreate() => _slab.Clicked += OnClick;

    protected override void OnShow()
    {
        UpdateUI();
        App.Timers.Every(1, UpdateUI).In(UntilHidden);
    }

    public void UpdateUI()
    {
        var waits = !IsDailyTokenAvailable;
        _slab.Text = waits ? VelmoraPrefs.FormattedSeconds(Math.Max(0, _token.SecondsLeft)) : _offer;
        _slab.Label!.Color = waits ? Look.Mist : Look.Cream;
    }

    public void OnClick()
    {
        if (IsDailyTokenAvailable)
            _token.Watch(Node, UpdateUI);
        else
            _signalBus.Fire(new AlertSignal("Come back tomorrow\nfor a Free Replay!") { Mood = Mood.Calm }.SetTimer(2));
    }

    /// <summary>Adds this behaviour to a button. The button's text is shown while the token is available.</summary>
    public static DailyReplayForAdButton On(RaisedButton slab)
    {
        var button = slab.Node.Add<DailyReplayForAdButton>();
        (button._slab, button._offer) = (slab, slab.Text);
        return button;
    }
}
