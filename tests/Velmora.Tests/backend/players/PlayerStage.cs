namespace Velmora.Tests;

/// <summary>Base class with the managers of a signed-in player and a stand-in server.</summary>
public abstract class PlayerStage : TestApp
{
    protected readonly StandInServer _service = new();
    private protected readonly Scope _app;
    private readonly IIQXPManager _levels = Substitute.For<IIQXPManager>();

    /// <summary>The requested web addresses. All downloads fail.</summary>
    protected readonly List<string> _fetched = [];

    /// <summary>
    /// Notes the address and answers 404, so that a test sees which download was tried without
    /// using the network.
    /// </summary>
    private sealed class EmptyWeb(List<string> asked) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            asked.Add(request.RequestUri!.AbsoluteUri);
            return Task.FromResult(new HttpResponseMessage(System.Net.HttpStatusCode.NotFound));
        }
    }

    protected PlayerStage()
    {
        // Stored before the scope is built, so that the managers find a signed-in player when they
        // are created.
        Prefs.Set("LoggedInUserID", "me0001");
        _app = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            AppInstaller.InstallBindings,
            app =>
            {
                app.Instance<IService>(_service);
                app.Instance(_levels);
                app.Instance(Folders);
                app.Instance(new RecordCache(Path.Combine(Folders.Persistent, "cache")));
                app.Instance(new Engine.WebClient(new EmptyWeb(_fetched)));
                app.Instance(Substitute.For<IConnectionManager>());
                app.Instance(Substitute.For<IAttribution>());
                app.Instance(Substitute.For<ILocalNotifications>());
            }
        );
        Players = _app.Get<PlayerManager>();
        _levels.Ready();
    }

    protected PlayerManager Players { get; }

    public override void Dispose()
    {
        // The scope goes first, while the folders and preferences of the base class still exist.
        _app.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// Parses the recorded requests and keeps those with this eventKey, in the order they were
    /// sent.
    /// </summary>
    protected List<RLData> Asked(string eventKey) =>
        _service
            .Asked.Select(json => (RLData)RLObject.FromJson(json)!)
            .Where(request => request.GetString("eventKey") == eventKey)
            .ToList();

    protected static RLData Record(string json) => RLObject.FromJson(json)!;
}
