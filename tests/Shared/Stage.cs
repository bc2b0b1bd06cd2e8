using System.Collections.Concurrent;

namespace Velmora.Tests;

/// <summary>Plays one game without a window, through taps as a real player would.</summary>
public sealed class Stage : IDisposable
{
    /// <summary>Timeout in real seconds. Long, because other threads may be slow on a busy machine.</summary>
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

    /// <param name="pictures">Address of the players' pictures. Empty to load none.</param>
    /// <param name="before">Prepares the texture manager, for example with pictures that another screen has loaded.</param>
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
        // Wait in real time, because other threads load the pictures and sounds.
        var started = app.StepWhileWaiting(HasStarted, Patience);
        Log.Received -= Note;
        if (!started)
            throw new TimeoutException($"{key} did not start: {string.Join("; ", errors)}");

        bool HasStarted()
        {
            if (_host.MgController is { GamePlaying: true })
                return true;
            // Slow down after the first frames: game time would otherwise run ahead of the loading, and the game would give up.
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

    /// <summary>The score that counts if the window closes now. Null when the round would not count.</summary>
    public int? KeptScore => _host.KeptScore;

    public T Get<T>()
        where T : class => (T)Game;

    public void Tap(Node node) => _app.Tap(node);

    /// <summary>Waits until the player can act again or the round is over. A new question cannot be tapped at once.</summary>
    public void WaitForTurn()
    {
        if (!_app.StepWhileWaiting(() => Finished.Count > 0 || Game.GamePlaying && PointerSystem.Interactable(Game.Node), Patience))
            throw new TimeoutException("The next question did not come");
    }

    public void Dispose()
    {
        _scope.Dispose();
        // Remove the screen, or it would receive the taps of the next round.
        _screen.Destroy();
    }
}
