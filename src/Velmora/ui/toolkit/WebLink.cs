namespace Velmora;

/// <summary>The button beside it opens an address outside the app.</summary>
public sealed class WebLink : Component
{
    [Inject]
    private ILinks _links = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    public string url { get; set; } = "";

    protected override void OnCreate() =>
        Node.Get<ClickReaction>()!.Clicked += () =>
        {
            Log.Info("WebLink to : " + url);
            if (url.Length > 0)
                _links.Open(url, _signalBus);
        };
}
