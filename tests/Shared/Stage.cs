using System.Collections.Concurrent;

namespace Velmora.Tests;

/// <summary>A host that plays one game on the headless screen, as a player would: by taps.</summary>
public sealed class Stage : IDisposable
{
    /// <summary>Real seconds: a busy machine may keep other threads waiting for long.</summary>
    private const double Patience = 90;

    private const int QuickFrames = 300;

    private readonly Scope _scope;
    private readonly StageHost _host;
    private readonly AppHost _app;
    private readonly Node _screen = new("Screen");

    public readonly List<GameRound> Finished = [];

    private sealed class StageHost : BaseGameController
    {
        public int? KeptScore;

        public override void ScoreStands(int score) => KeptScore = score;
    }

    /// <param name="pictures">Where the players' pictures are asked for; nowhere by default.</param>
    /// <param name="before">What other screens did with them.</param>
    public Stage(
        AppHost app,
        string key,
        string? config = null,
        float width = Look.Width,
        float height = Look.Height,
        string pictures = "",
        Action<TextureManager>? before = null
    )
    {
        _app = app;
        _scope = new Scope(null, DevSceneInstaller.InstallBindings);
        _screen.Box.Size = new(width, height);
        var node = new Node("GameController");
        GameControllerView.Build(node);
        _scope.Inject(node);
        _scope.Add<PointsDisplayManager>(node);
        _host = _scope.Add<StageHost>(node);
        node.SetParent(_screen, Keep.Local);
        node.On = true;
        _scope.Signals.Subscribe<FinishedRoundSignal>(signal => Finished.Add(signal.round));
        if (config is not null)
            _scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!.ApplyTheme(new() { config = config });
        var textures = _scope.Get<TextureManager>();
        textures.playerImageAssetURL = pictures;
        before?.Invoke(textures);
        _host.Run(key);
        var errors = new ConcurrentQueue<string>();
        var frames = 0;
        Log.Received += Note;
        // Pictures and sounds are read on other threads, which have real time only.
        var started = app.StepWhileWaiting(HasStarted, Patience);
        Log.Received -= Note;
        if (!started)
            throw new TimeoutException($"{key} did not start: {string.Join("; ", errors)}");

        bool HasStarted()
        {
            if (_host.MgController is { GamePlaying: true })
                return true;
            // Frames that run far ahead of the reading would use up the game's own patience.
            if (++frames > QuickFrames)
                Thread.Sleep(30);
            return false;
        }

        void Note(LogEntry entry)
        {
            if (entry.Level != LogLevel.Info)
                errors.Enqueue($"{entry.Text} {entry.Exception?.Message}");
        }
    }

    public BaseGameController Host => _host;
    public IMiniGameController Game => _host.MgController!;

    /// <summary>What the round counts with when the window closes now; none when it is still played.</summary>
    public int? KeptScore => _host.KeptScore;

    public T Get<T>()
        where T : class => (T)Game;

    public void Tap(Node node) => _app.Tap(node);

    /// <summary>Goes on until the player may act again or the round is over. A question that just came cannot be touched yet.</summary>
    public void WaitForTurn()
    {
        if (!_app.StepWhileWaiting(() => Finished.Count > 0 || Game.GamePlaying && PointerSystem.Interactable(Game.Node), Patience))
            throw new TimeoutException("The next question did not come");
    }

    public void Dispose()
    {
        _scope.Dispose();
        // Left standing, it would lie under the fingers of the next round.
        _screen.Destroy();
    }
}
