namespace Velmora;

/// <summary>Shows the build's version in the label beside it.</summary>
public sealed class VersionText : Component
{
    protected override void OnStart()
    {
        if (Node.Get<Label>() is { } label) label.Text = BuildInfo.BuildString;
    }
}

/// <summary>The button beside it opens an address outside the app.</summary>
public sealed class WebLink : Component
{
    [Inject] private ILinks _links = null!;

    public string url { get; set; } = "";

    protected override void OnCreate() => Node.Get<ClickReaction>()!.Clicked += () =>
    {
        Log.Info("WebLink to : " + url);
        if (url.Length > 0) _links.Open(url);
    };
}

/// <summary>Names the button beside it for whoever counts clicks.</summary>
public sealed class TrackClick : Component
{
    private const double CLICK_COOLDOWN = 1;

    private double _nextClickTime;

    public string eventName { get; set; } = "";
    public string location { get; set; } = "";

    /// <summary>Clicks that follow within the cool-down are one.</summary>
    public bool _forceSingleClick { get; set; } = true;

    protected override void OnCreate() => Node.Get<ClickReaction>()!.Clicked += () =>
    {
        if (_forceSingleClick && App.Clock.RawTime < _nextClickTime) return;
        _nextClickTime = App.Clock.RawTime + CLICK_COOLDOWN;
    };
}
