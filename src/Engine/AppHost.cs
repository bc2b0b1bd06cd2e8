using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Runs the frames. The window calls <see cref="RunFrame"/> with the real time; without a window tests call
/// <see cref="Step"/>. One host at a time: making a new one puts it in the place of the old.
/// </summary>
public sealed class AppHost : IDisposable
{
    private const int MaxStepsPerFrame = 5;

    /// <summary>So long the program goes on behind a closed window.</summary>
    private const double LongestEnding = 5;
    private const int FramesAfterPromise = 5;

    private readonly SynchronizationContext? _contextBefore = SynchronizationContext.Current;
    private readonly List<Task> _promised = [];
    private double _owedSteps;

    static AppHost()
    {
        // Until it is told, Skia draws with code for the oldest processors, which takes twice as long.
        SKGraphics.Init();
        // Emoji are pictures: of a text with hundreds of different ones too few are kept otherwise, and each frame draws all anew.
        SKGraphics.SetFontCacheLimit(32 * 1024 * 1024);
        CultureInfo.DefaultThreadCurrentCulture = OwnCulture(CultureInfo.CurrentCulture);
    }

    public AppHost()
        : this(takeThread: true) { }

    /// <param name="takeThread">Awaits on this thread resume with the frames. Not for a host that nobody steps.</param>
    internal AppHost(bool takeThread)
    {
        NativeMemory.ReturnPictures();
        Timers = new(Clock);
        Routines = new(Clock);
        Tweens = new(Clock);
        Sounds = new(Clock);
        App.Host = this;
        StreamSetup.Apply(this);
        if (takeThread)
            SynchronizationContext.SetSynchronizationContext(MainThread);
    }

    /// <summary>
    /// The player's PC says how numbers are grouped. Its calendar and its minus sign stay out: programs read dates and numbers too.
    /// </summary>
    internal static CultureInfo OwnCulture(CultureInfo machine)
    {
        var own = (CultureInfo)machine.Clone();
        own.DateTimeFormat = DateTimeFormatInfo.InvariantInfo;
        // What separates Arabic digits turns ours around: 5,000 would be read as 000,5.
        if (machine.TextInfo.IsRightToLeft)
            own.NumberFormat = NumberFormatInfo.InvariantInfo;
        else
            own.NumberFormat.NegativeSign = "-";
        return own;
    }

    public Clock Clock { get; } = new();
    public Timers Timers { get; }
    public Routines Routines { get; }
    public Tweens Tweens { get; }
    public Mixer Sounds { get; }
    public MainThread MainThread { get; } = new();
    public Scenes Scenes { get; } = new();

    /// <summary>The content folder beside the program, unless another is set.</summary>
    public ContentStore Content { get; set; } = new(Path.Combine(AppContext.BaseDirectory, "content"));
    public PointerSystem Pointers { get; } = new();
    public Keyboard Keyboard { get; } = new();
    public IClipboard Clipboard { get; set; } = new OwnClipboard();
    public bool Paused { get; private set; }

    /// <summary>When somebody last pressed anything, or started the program. By the calendar: frames know nothing of a computer's sleep.</summary>
    public DateTimeOffset LastPress { get; internal set; } = DateTimeOffset.UtcNow;

    /// <summary>Frames a second that the window aims for, and that <see cref="Step"/> makes.</summary>
    public int FrameRate { get; set; } = 60;

    /// <summary>The part of the screen free of notches and system bars, in shares of the screen. A window has neither.</summary>
    public Area SafeArea { get; set; } = new(0, 0, 1, 1);

    /// <summary>
    /// Per-frame streams run in the phase of their provider: with the fixed steps, after the updates (unless said), after the
    /// late updates, at the frame's end.
    /// </summary>
    public FramePhase StepFrames { get; } = new();
    public FramePhase UpdateFrames { get; } = new();
    public FramePhase LateFrames { get; } = new();
    public FramePhase EndFrames { get; } = new();

    internal Component.CallLists Calls { get; } = new();
    internal List<CanvasLayer> Layers { get; } = [];
    internal List<Component> Starting { get; } = [];
    internal List<Node> Dying { get; } = [];
    internal List<Physics> Worlds { get; } = [];
    internal ShotList OneShots { get; } = new();
    internal ShotList LateShots { get; } = new();
    internal ShotList LaidOutShots { get; } = new();
    internal ShotList EndShots { get; } = new();

    /// <summary>Phase 1, before pointers and keys are worked off.</summary>
    public event Action? Input;

    /// <summary>Phase 2, before the queued actions: one pushed message.</summary>
    public event Action? Intake;

    /// <summary>Phase 10, after the late updates.</summary>
    public event Action? AfterLate;

    /// <summary>Phase 13.</summary>
    public event Action? Draw;

    /// <summary>Whatever fails in one of them, the others still run: the player can go on, or leave what is broken.</summary>
    private static readonly Action<AppHost>[] Phases =
    [
        static host => host.Input?.Invoke(),
        static host => host.Pointers.Run(),
        static host => host.Keyboard.Run(),
        static host => host.Intake?.Invoke(),
        static host => host.MainThread.RunActions(),
        static host => host.RunStarts(),
        static host => host.RunSteps(),
        static host => host.RunStarts(),
        static host => host.Calls.Frame(),
        static host => host.Routines.Run(),
        static host => host.MainThread.RunContinuations(),
        static host => host.Timers.Run(),
        static host => host.UpdateFrames.Run(),
        static host => host.Tweens.Run(),
        static host => host.Sounds.Run(),
        static host => host.OneShots.Run(host.Clock.Frame),
        static host => host.Calls.Late(),
        static host => host.LateShots.Run(host.Clock.Frame),
        static host => host.AfterLate?.Invoke(),
        static host => host.LateFrames.Run(),
        static _ => LayoutSystem.Run(),
        static host => host.Calls.LaidOut(),
        static host => host.LaidOutShots.Run(host.Clock.Frame),
        static host => host.Draw?.Invoke(),
        static host => host.Routines.RunEnd(),
        static host => host.EndShots.Run(host.Clock.Frame),
        static host => host.EndFrames.Run(),
        static host => host.RunDestruction(),
        static _ => PaintCache.Tidy(),
    ];

    public void RunFrame(double seconds)
    {
        if (Paused)
            return;
        Clock.Advance(seconds);
        foreach (var phase in Phases)
        {
            try
            {
                phase(this);
            }
            catch (Exception e)
            {
                Log.Error("A phase of the frame failed", e);
            }
        }
    }

    private void RunStarts()
    {
        for (var i = 0; i < Starting.Count; i++)
            Starting[i].CallStart();
        Starting.Clear();
    }

    private void RunSteps()
    {
        _owedSteps += Clock.Delta;
        for (var i = 0; i < MaxStepsPerFrame && _owedSteps + 1e-9 >= Clock.FixedStep; i++)
        {
            if (i == 0)
            {
                foreach (var world in Worlds)
                    world.Settle();
            }

            _owedSteps -= Clock.FixedStep;
            Clock.StepTime += Clock.FixedStep;
            Calls.Step();
            Routines.RunStep();
            StepFrames.Run();
            for (var w = Worlds.Count - 1; w >= 0; w--)
                StepWorld(Worlds[w]);
        }
        if (_owedSteps > Clock.FixedStep)
            _owedSteps = 0;
        // Frames and steps have different lengths: what moves is shown between its last two places.
        foreach (var world in Worlds)
            world.Show((float)(_owedSteps / Clock.FixedStep));
    }

    private static void StepWorld(Physics world)
    {
        try
        {
            world.Step();
        }
        catch (Exception e)
        {
            // The player can still leave the game.
            Log.Error("A world could not go on", e);
        }
    }

    private void RunDestruction()
    {
        if (Dying.Count == 0)
            return;
        for (var i = 0; i < Dying.Count; i++)
            Dying[i].Finish();
        Dying.Clear();
        Calls.DropDestroyed();
        Scenes.DropLeft();
    }

    /// <summary>The window was hidden or is back. In between no frames run, real time does.</summary>
    public void SetPaused(bool paused)
    {
        if (Paused == paused)
            return;
        Paused = paused;
        Sounds.Silent = paused;
        if (paused)
        {
            Pointers.LetGo();
            Keyboard.LetGo();
        }
        Calls.Pause(paused);
    }

    /// <summary>What the player has confirmed is carried out, also when he closes the window at once.</summary>
    public T Promise<T>(T work)
        where T : Task
    {
        _promised.RemoveAll(done => done.IsCompleted);
        _promised.Add(work);
        return work;
    }

    /// <summary>The window is gone: what is promised is kept, then every component has its last words.</summary>
    public void Quit()
    {
        if (_promised.Exists(promise => !promise.IsCompleted))
            KeepPromises();
        Calls.Quit();
    }

    private void KeepPromises()
    {
        SetPaused(false);
        Sounds.Silent = true;
        Pointers.LetGo();
        Keyboard.LetGo();
        var watch = System.Diagnostics.Stopwatch.StartNew();
        var last = 0.0;
        // One that is kept may lead to others in the next frames.
        for (var rest = 0; rest < FramesAfterPromise && last < LongestEnding; rest++)
        {
            if (_promised.Exists(promise => !promise.IsCompleted))
                rest = 0;
            Thread.Sleep(5);
            var now = watch.Elapsed.TotalSeconds;
            RunFrame(now - last);
            last = now;
        }
    }

    // ---- without a window

    public void Step(int frames = 1)
    {
        for (var i = 0; i < frames; i++)
            RunFrame(1.0 / FrameRate);
    }

    public void StepFor(double seconds) => Step((int)Math.Ceiling(seconds * FrameRate - 1e-6));

    /// <summary>Steps until the condition holds; false when the limit in seconds of frame time came first.</summary>
    public bool StepUntil(Func<bool> condition, double limit = 10)
    {
        for (var end = Clock.RawTime + limit; Clock.RawTime < end; Step())
        {
            if (condition())
                return true;
        }

        return condition();
    }

    /// <summary>
    /// Steps while something outside the frame (a server, a file) is awaited; real time passes between the frames. The limit only
    /// ends what hangs: on a busy machine everything takes long.
    /// </summary>
    public bool StepWhileWaiting(Func<bool> condition, double realSeconds = 60)
    {
        for (var watch = System.Diagnostics.Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < realSeconds; Step())
        {
            if (condition())
                return true;
            Thread.Sleep(1);
        }
        return condition();
    }

    /// <summary>A finger taps the middle of the node, through whatever lies above it: like a player, it hits what is on top.</summary>
    public void Tap(Node node)
    {
        var at = PointerSystem.ToScreen(node.ToWorld(node.Box.Area.Center));
        Pointers.PressAt(0, at);
        Step();
        Pointers.ReleaseAt(0, at);
        Step();
    }

    /// <summary>Presses at one world point and lets go at another, moving a little in every frame.</summary>
    public void Drag(Vector2 from, Vector2 to, int frames = 10)
    {
        (from, to) = (PointerSystem.ToScreen(from), PointerSystem.ToScreen(to));
        Pointers.PressAt(0, from);
        Step();
        for (var i = 1; i <= frames; i++)
        {
            Pointers.MoveTo(0, Vector2.Lerp(from, to, (float)i / frames));
            Step();
        }
        Pointers.ReleaseAt(0, to);
        Step();
    }

    public void Type(string text)
    {
        Keyboard.Type(text);
        Step();
    }

    public void Press(Key key, bool shift = false, bool command = false)
    {
        Keyboard.KeyDown(key, shift, command);
        Step();
        Keyboard.KeyUp(key);
        Step();
    }

    /// <summary>The app spends this long in the background.</summary>
    public void Background(double seconds)
    {
        SetPaused(true);
        Clock.Skip(seconds);
        SetPaused(false);
    }

    public void Dispose()
    {
        foreach (var scene in Scenes.Loaded.ToArray())
        {
            foreach (var root in scene.Roots.ToArray())
                root.DestroyNow();
        }

        LayoutSystem.Forget();
        MainThread.End();
        SynchronizationContext.SetSynchronizationContext(_contextBefore);
    }
}
