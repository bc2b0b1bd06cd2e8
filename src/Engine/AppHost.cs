using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Runs the frames. The window calls <see cref="RunFrame"/> with the real time; tests have no window and call
/// <see cref="Step"/>. There is one host at a time: a new one replaces the old.
/// </summary>
public sealed class AppHost : IDisposable
{
    private const int MaxStepsPerFrame = 5;

    /// <summary>Seconds that the program may keep running after its window closed, to finish promised work.</summary>
    private const double MaxSecondsToFinish = 5;
    private const int FramesAfterPromised = 5;

    private readonly SynchronizationContext? _contextBefore = SynchronizationContext.Current;
    private readonly List<Task> _promised = [];
    private double _owedSteps;

    static AppHost()
    {
        // Without this call Skia uses its code for the oldest processors, which takes twice as long.
        SKGraphics.Init();
        // Emoji are bitmaps. With the default limit, a text with hundreds of different ones would be rendered again in every
        // frame.
        SKGraphics.SetFontCacheLimit(32 * 1024 * 1024);
        CultureInfo.DefaultThreadCurrentCulture = OwnCulture(CultureInfo.CurrentCulture);
    }

    public AppHost()
        : this(takeThread: true) { }

    /// <param name="takeThread">
    /// Whether awaits on this thread resume in the frames. Only for a host that is stepped, or they never resume.
    /// </param>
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
    /// Numbers are grouped as the player's system says. The calendar and the minus sign are invariant, because programs read
    /// dates and numbers too.
    /// </summary>
    internal static CultureInfo OwnCulture(CultureInfo machine)
    {
        var own = (CultureInfo)machine.Clone();
        own.DateTimeFormat = DateTimeFormatInfo.InvariantInfo;
        // The separators of Arabic numbers reverse ours in right-to-left text: 5,000 would be read as 000,5.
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

    /// <summary>Reads the folder "content" beside the program, unless replaced.</summary>
    public ContentStore Content { get; set; } = new(Path.Combine(AppContext.BaseDirectory, "content"));
    public PointerSystem Pointers { get; } = new();
    public Keyboard Keyboard { get; } = new();
    public IClipboard Clipboard { get; set; } = new OwnClipboard();
    public bool Paused { get; private set; }

    /// <summary>
    /// Time of the last press, or of the program's start. By the calendar, because the frame clock stops while the computer
    /// sleeps.
    /// </summary>
    public DateTimeOffset LastPress { get; internal set; } = DateTimeOffset.UtcNow;

    /// <summary>Frames per second that the window aims for, and that <see cref="Step"/> simulates.</summary>
    public int FrameRate { get; set; } = 60;

    /// <summary>
    /// Part of the screen without notches and system bars, as shares (0 to 1) of the screen. A desktop window has neither.
    /// </summary>
    public Area SafeArea { get; set; } = new(0, 0, 1, 1);

    /// <summary>
    /// Per-frame streams run in the phase of their provider: with the fixed steps, after the updates (the default), after the
    /// late updates, or at the end of the frame.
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

    /// <summary>Raised at the start of a frame, before pointers and keys are processed.</summary>
    public event Action? Input;

    /// <summary>Raised before the queued actions run. Delivers one pushed message per frame.</summary>
    public event Action? Intake;

    /// <summary>Raised after the late updates.</summary>
    public event Action? AfterLate;

    /// <summary>Raised after the layout, to draw the frame.</summary>
    public event Action? Draw;

    /// <summary>
    /// The phases of a frame in order. When one fails, the others still run, so that the player can go on or leave the broken
    /// screen.
    /// </summary>
    private static readonly Action<AppHost>[] Phases =
    [
        static host => host.Input?.Invoke(),
        static host => host.Keyboard.BeginFrame(),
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
                Log.Error("A phase of the frame failed; the others still run", e);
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
        // Frames and steps have different lengths, so moving bodies are shown between their last two positions.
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
            // The frame goes on, so that the player can still leave the game.
            Log.Error("A physics step failed; the frame continues without it", e);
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

    /// <summary>
    /// Call when the window is hidden (true) or visible again. No frames run in between, although real time passes.
    /// </summary>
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

    /// <summary>Registers work that must finish even when the player closes the window at once, such as saving a level.</summary>
    public T Promise<T>(T work)
        where T : Task
    {
        _promised.RemoveAll(done => done.IsCompleted);
        _promised.Add(work);
        return work;
    }

    /// <summary>Call after the window closed. Finishes promised work, then tells every component that the app quits.</summary>
    public void Quit()
    {
        if (_promised.Exists(promise => !promise.IsCompleted))
            FinishPromised();
        Calls.Quit();
    }

    private void FinishPromised()
    {
        SetPaused(false);
        Sounds.Silent = true;
        Pointers.LetGo();
        Keyboard.LetGo();
        var watch = System.Diagnostics.Stopwatch.StartNew();
        var last = 0.0;
        // Finished work may start more work in the next frames.
        for (var rest = 0; rest < FramesAfterPromised && last < MaxSecondsToFinish; rest++)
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

    /// <summary>Steps until the condition holds. False when the limit, in seconds of frame time, was reached first.</summary>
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
    /// Steps while waiting for something outside the frames, such as a server or a file. The limit, in seconds of real time,
    /// only ends a hang: a busy machine is slow.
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

    /// <summary>Taps the middle of the node. Like a player's tap, it hits the topmost node at that point.</summary>
    public void Tap(Node node)
    {
        var at = PointerSystem.ToScreen(node.ToWorld(node.Box.Area.Center));
        Pointers.PressAt(0, at);
        Step();
        Pointers.ReleaseAt(0, at);
        Step();
    }

    /// <summary>Presses at one world point and releases at another, moving a little in every frame.</summary>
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

    /// <summary>Simulates that the app spends this many seconds in the background.</summary>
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
