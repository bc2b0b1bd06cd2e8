namespace Velmora;

/// <summary>Makes the button on the same node open an address in the browser.</summary>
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
