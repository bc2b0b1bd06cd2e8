/*
 * Plays up to five random released games as scenes of 1.8 seconds, over a page that covers the
 * other screens. Play builds the page and returns a task, which End completes with true after the
 * last scene or with false on the close button. OnFrame derives the current scene and the progress
 * bar from the elapsed time, and Show swaps the picture and line. The list of games is computed
 * once and shared by later films.
 */
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>A short film about our games. The player can close it at any time, but then earns no reward.</summary>
public sealed class FairVideo : Component
{
    private const int OverEverything = 20000;
    private const int MaxScenes = 5;
    private const float SceneTime = 1.8f;

    /// <summary>
    /// Lazy runs the search once, off the calling thread. Prepare starts it, and Choose takes the
    /// same result.
    /// </summary>
    private static readonly Lazy<Task<MinigameDetails[]>> Games = new(() =>
        Task.Run(() =>
            VersionedMiniGameList
                .Shipped.miniGameList.Where(game => game is { filmLine: not null, releaseStatus: MiniGameReleaseStatus.Released })
                .ToArray()
        )
    );

    /// <summary>
    /// Chosen while the component is constructed, so the number of scenes is fixed before the first
    /// frame.
    /// </summary>
    private readonly MinigameDetails[] _scenes = Choose();
    private readonly TaskCompletionSource<bool> _watched = new();
    private GamePicture _picture = null!;
    private Label _line = null!;
    private Slider _left = null!;
    private Node _card = null!;
    private Voice? _tune;
    private double _time;
    /// <summary>
    /// -1 differs from scene 0, so the first frame shows a scene.
    /// </summary>
    private int _scene = -1;

    /// <summary>Finds the games in advance, so that the film starts without a delay.</summary>
    public static void Prepare() => _ = Games.Value;

    /// <summary>Returns true when the film was watched to the end.</summary>
    public static Task<bool> Play(bool forReward) =>
        Build(forReward ? "Your reward comes at the end" : "It goes on in a moment").Get<FairVideo>()!._watched.Task;

    // The film has its own music; the music of the screens is paused.
    protected override void OnCreate()
    {
        if (VelmoraPrefs.EnableMusic)
            _tune = App.Host.Sounds.PlayMusic("musicGame", 1);
    }

    protected override void OnFrame()
    {
        _time += App.Clock.RawDelta;
        // With 5 scenes the film takes 9 seconds. At 4 seconds the bar is at 0.44 and the scene is
        // (int)2.22 = 2. At 9 seconds the index reaches 5, the count, and the film ends.
        _left.Value = (float)(_time / (SceneTime * _scenes.Length));
        var scene = (int)(_time / SceneTime);
        if (scene == _scenes.Length)
            End(true);
        else if (scene != _scene)
            Show(scene);
    }

    private void Show(int scene)
    {
        _scene = scene;
        _picture.Art = "tiles/" + _scenes[scene].key;
        _line.Text = _scenes[scene].filmLine!;
        _card.Scale = new(0.7f, 0.7f);
        // Even scenes turn from -9 to 4 degrees and odd ones from 9 to -4, so neighbouring scenes
        // lean in opposite ways.
        _card.Angle = scene % 2 == 0 ? -9 : 9;
        _card.ScaleTo(1, 0.5f).Ease(Ease.OutBack);
        _card.SpinTo(scene % 2 == 0 ? 4 : -4, SceneTime).Ease(Ease.OutCubic);
    }

    private static MinigameDetails[] Choose()
    {
        // Shuffle works in place, so it gets a copy and leaves the shared array alone. Result
        // blocks here if the search has not finished.
        var games = Games.Value.Result.ToArray();
        Random.Shared.Shuffle(games);
        // With fewer than five games, a range up to 5 would throw. Three games make a film of 5.4
        // seconds.
        return games[..Math.Min(games.Length, MaxScenes)];
    }

    private void End(bool watched)
    {
        // The result must be set before the node is destroyed, because OnDestroy sets false and
        // only the first result counts.
        _watched.TrySetResult(watched);
        Node.Destroy();
    }

    protected override void OnDestroy()
    {
        _tune?.Stop();
        // If the page is destroyed in another way than through End, the caller still gets an
        // answer instead of waiting forever.
        _watched.TrySetResult(false);
    }

    private static Node Build(string promise)
    {
        var page = new Node("Video");
        page.Box.Size = new(Look.Width, Look.Height);
        page.Add<CanvasLayer>().Order = OverEverything;
        page.Add<TapArea>();
        var ground = page.Fill("Ground");
        ground.AddBox(Styles.Night);
        ground.AddFair();
        var video = page.Add<FairVideo>();
        page.Sprite("logo", 135, 130, 480, 165);
        video._card = page.Put("Card", 165, 370, 420, 420);
        video._picture = GamePicture.On(video._card, "");
        video._line = page.Text("", TextStyle.Title, Look.Margin, 850, Look.Content, 130, Align.Middle).Shrink(40).OnSky();
        page.Text(promise, TextStyle.Strong, Look.Margin, 984, Look.Content, 44, Align.Middle).Tone(Look.Mist).OnSky();
        video._left = page.AddBar(125, 1430, 500, 28, Look.Gold);
        video._left.Node.Get<Box>()!.Style = Styles.Input with { Corner = 14 };
        page.AddIconButton(MaterialIconKind.Close, ButtonKind.Secondary, Look.Width - 97, 24, 68).Clicked += () => video.End(false);
        return page;
    }
}
