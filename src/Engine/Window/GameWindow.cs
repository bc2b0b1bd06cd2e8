using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Engine;

public sealed record WindowOptions
{
    public string Title { get; init; } = "Game";

    /// <summary>Sprite that fills the window behind the game's screen.</summary>
    public string Surround { get; init; } = "";
    public string Icon { get; init; } = "";

    /// <summary>Identifies the program's windows for the desktop. See <see cref="LinkProgram.IdOf"/>.</summary>
    public string Id { get; init; } = "";

    /// <summary>Initial height of the window. Limited by the height of the desktop.</summary>
    public int Height { get; init; } = 1109;

    /// <summary>File for the position of the window. Empty: it always opens in the middle.</summary>
    public string PlaceFile { get; init; } = "";

    /// <summary>Whether OpenGL is used even without graphics hardware.</summary>
    public bool AnyOpenGl { get; init; }
}

/// <summary>
/// The native window. Shows the logical screen as large as possible, receives pointers and keys, and times the frames.
/// </summary>
public sealed unsafe partial class GameWindow : IClipboard
{
    private const int SettledFrames = 8;
    private const float Remainder = 2,
        PageNotches = 8;

    private static readonly TimeSpan LongestSoundEnd = TimeSpan.FromSeconds(2);

    private readonly AppHost _host;
    private readonly WindowOptions _options;
    private readonly SDL_Window* _window;
    private readonly Stopwatch _watch = Stopwatch.StartNew();
    private readonly ScreenWatch _screen = new();
    private GRContext? _gpu;
    private GRBackendRenderTarget? _target;
    private SKSurface? _surface;
    private SKImage? _around;
    private nint _memory;
    private int _width,
        _height;
    private float _scale = 1,
        _pictureScale,
        _left,
        _top,
        _density = 1;
    private long _resized;
    private bool _open = true,
        _background;

    /// <summary>
    /// The window's content was lost, for example after another window covered it, so everything must be drawn again.
    /// </summary>
    private bool _lost = true;

    /// <summary>Opens the window. Without a display it throws an exception whose message can be shown to the player.</summary>
    public GameWindow(AppHost host, WindowOptions options)
    {
        _host = host;
        _options = options;
        SDL_SetHint("SDL_TOUCH_MOUSE_EVENTS", "0");
        // Allow the computer to sleep and lock itself, as with other programs.
        SDL_SetHint("SDL_VIDEO_ALLOW_SCREENSAVER", "1");
        // The click that brings the window to the front also presses what is under it.
        SDL_SetHint("SDL_MOUSE_FOCUS_CLICKTHROUGH", "1");
        // Otherwise closing the window would be reported like a shutdown of the system.
        SDL_SetHint("SDL_QUIT_ON_LAST_WINDOW_CLOSE", "0");
        SDL_SetHint("SDL_APP_NAME", options.Title);
        if (options.Id.Length > 0)
            SDL_SetHint("SDL_APP_ID", options.Id);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
        {
            throw new InvalidOperationException(
                $"{options.Title} needs a display to open its window, and none was found ({SDL_GetError()})."
            );
        }

        var unit = UnitOf(SDL_GetPrimaryDisplay());
        var height = (int)(options.Height * unit);
        SDL_Rect desktop;
        if (SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &desktop))
            height = Math.Min(height, desktop.h - (int)(40 * unit));
        var width = (int)(height * Renderer.Width / Renderer.Height);
        var last = options.PlaceFile.Length > 0 ? WindowPlace.Read(options.PlaceFile) : null;
        if (last?.StandsOn(Screens()) == true)
            (width, height) = (last.Width, last.Height);
        else
            last = null;
        // Hidden until the way of drawing is chosen, so that no empty window flashes up.
        const SDL_WindowFlags flags =
            SDL_WindowFlags.SDL_WINDOW_HIDDEN | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        if (
            (options.AnyOpenGl || MayHaveGraphicsHardware)
            && SDL_CreateWindow(options.Title, width, height, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL) is var window
            && window != null
        )
        {
            _window = window;
            _gpu = StartOpenGl();
            if (_gpu == null)
                SDL_DestroyWindow(window);
        }
        if (_gpu == null)
        {
            Log.Warn("No OpenGL hardware was found; the game is drawn by the processor");
            SDL_SetHint("SDL_FRAMEBUFFER_ACCELERATION", "0");
            _window = SDL_CreateWindow(options.Title, width, height, flags);
            if (_window == null)
                throw new InvalidOperationException($"The window of {options.Title} cannot be opened ({SDL_GetError()}).");
        }
        SDL_SetWindowMinimumSize(_window, (int)(270 * unit), (int)(554 * unit));
        if (last != null)
        {
            // Some systems place windows themselves. Only the size can be restored there.
            if (!PlacesItself)
                SDL_SetWindowPosition(_window, last.X, last.Y);
            if (last.Maximized)
                SDL_MaximizeWindow(_window);
        }
        SDL_ShowWindow(_window);
        _place = last ?? Now();
        host.Clipboard = this;
        host.Keyboard.FocusChanged += TakeText;
    }

    /// <summary>Shows a message when no window can be opened: on the console, and on Windows also in a message box.</summary>
    public static void Tell(string title, string text)
    {
        Console.Error.WriteLine(text);
        if (OperatingSystem.IsWindows())
            SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, null);
    }

    /// <summary>Time from the program's start to the first picture. Zero before.</summary>
    public TimeSpan FirstFrame { get; private set; }

    string IClipboard.Text
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    /// <summary>
    /// Brings the window to the front, also when it is minimized. Can be called from any thread, because a minimized window
    /// runs no frames.
    /// </summary>
    public static void Raise()
    {
        var wake = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_USER };
        SDL_PushEvent(&wake);
    }

    // Trying OpenGL without hardware takes a quarter of a second. These files exist with the drivers of Mesa, of NVIDIA and of
    // Windows (WSL).
    private static bool MayHaveGraphicsHardware =>
        !OperatingSystem.IsLinux() || Directory.Exists("/dev/dri") || File.Exists("/dev/nvidiactl") || File.Exists("/dev/dxg");

    private GRContext? StartOpenGl()
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
        var context = SDL_GL_CreateContext(_window);
        if (context == null)
            return null;
        if (SDL_GL_MakeCurrent(_window, context) && (_options.AnyOpenGl || !IsEmulated()))
        {
            SDL_GL_SetSwapInterval(1);
            using var functions = GRGlInterface.Create();
            if (functions != null)
                return GRContext.CreateGl(functions);
        }
        SDL_GL_DestroyContext(context);
        return null;
    }

    // Drawing with an emulated OpenGL is many times slower than drawing without it.
    private static bool IsEmulated()
    {
        const uint renderer = 0x1F01;
        var getString = (delegate* unmanaged<uint, nint>)SDL_GL_GetProcAddress("glGetString");
        var name = getString == null ? "" : Marshal.PtrToStringUTF8(getString(renderer)) ?? "";
        return name.Contains("llvmpipe") || name.Contains("softpipe") || name.Contains("SwiftShader") || name.Contains("Software");
    }

    private void SetIcon()
    {
        if (_options.Icon.Length == 0 || Sprites.Get(_options.Icon) is not { } sprite)
            return;
        const int side = 128;
        using var bitmap = new SKBitmap(new SKImageInfo(side, side, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        using (var canvas = new SKCanvas(bitmap))
            sprite.Paint(canvas, side, side, Rgba.White);
        var icon = SDL_CreateSurfaceFrom(side, side, SDL_PIXELFORMAT_RGBA32, bitmap.GetPixels(), bitmap.RowBytes);
        SDL_SetWindowIcon(_window, icon);
        SDL_DestroySurface(icon);
    }

    /// <summary>Raised when the window has disappeared. The program may still have work to finish.</summary>
    public event Action? Closed;

    /// <summary>Runs until the window is closed or <see cref="Close"/> is called.</summary>
    public void Run()
    {
        _host.Draw += Draw;
        // The sound system may start slowly, and the first picture must not wait for it.
        var sound = Task.Run(() => new SoundDevice(_host.Sounds));
        var last = _watch.Elapsed.TotalSeconds;
        var next = last;
        while (_open)
        {
            SDL_Event e;
            if (_background)
            {
                _host.SetPaused(true);
                if (SDL_WaitEventTimeout(&e, 200))
                    Take(e);
                if (_background)
                    continue;
                var back = _watch.Elapsed.TotalSeconds;
                _host.Clock.Skip(back - last);
                _host.SetPaused(false);
                last = next = back;
            }
            while (SDL_PollEvent(&e))
                Take(e);

            var now = _watch.Elapsed.TotalSeconds;
            if (now < next - 0.0005)
            {
                Thread.Sleep(Math.Max(1, (int)((next - now) * 1000)));
                continue;
            }
            next = Math.Max(next + 1.0 / _host.FrameRate, now);
            _host.RunFrame(now - last);
            last = now;
            ShowPointer();
        }
        _host.Draw -= Draw;
        if (_options.PlaceFile.Length > 0)
        {
            (_place with { Maximized = (SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) != 0 }).Write(
                _options.PlaceFile
            );
        }
        SDL_HideWindow(_window);
        Closed?.Invoke();
        _host.Quit();

        // A sound system that hangs blocks every call to it, so wait only for a limited time.
        var soundEnds = Task.Run(() => sound.Result.Dispose()).Wait(LongestSoundEnd);
        _surface?.Dispose();
        _target?.Dispose();
        _gpu?.Dispose();
        SDL_DestroyWindow(_window);
        if (soundEnds)
            SDL_Quit();
    }

    public void Close() => _open = false;

    /// <summary>Asked when the player closes the visible window. Not asked when the system shuts down.</summary>
    public Func<bool> MayClose { get; set; } = static () => true;

    // ---- drawing

    private void Draw()
    {
        int width,
            height;
        SDL_GetWindowSizeInPixels(_window, &width, &height);
        if (width <= 0 || height <= 0)
            return;
        if (width != _width || height != _height)
            Resize(width, height);
        if (_gpu == null)
            _surface = WindowMemory();
        if (_surface == null)
            return;
        // Bitmaps are stretched while the player resizes the window. Painting them again in every frame would stutter.
        if (_pictureScale == 0 || (_resized > 0 && _host.Clock.Frame - _resized > SettledFrames))
        {
            (_pictureScale, _resized) = (_scale, 0);
            _around?.Dispose();
            _around = null;
            _lost = true;
        }
        var changes = _screen.Changes(_width, _height, _scale, _left, _top, _pictureScale);
        // With graphics hardware, the last picture is lost after it was shown, so everything is drawn or nothing.
        if (_lost || _resized > 0 || _gpu != null && !changes.IsEmpty)
            changes = new(0, 0, _width, _height);
        if (changes.IsEmpty)
            return;
        _lost = false;
        var canvas = _surface.Canvas;
        // A frame that failed may have left its clips.
        canvas.RestoreToCount(1);
        canvas.ResetMatrix();
        canvas.Save();
        canvas.ClipRect(changes);
        var column = new SKRect(_left, _top, _left + Renderer.Width * _scale, _top + Renderer.Height * _scale);
        if (column.Left >= 1 || column.Top >= 1)
        {
            canvas.ClipRect(column, SKClipOperation.Difference);
            _around ??= PaintAround(column);
            canvas.DrawImage(
                _around,
                new SKRect(0, 0, _width, _height),
                new SKSamplingOptions(_resized > 0 ? SKFilterMode.Linear : SKFilterMode.Nearest)
            );
            canvas.Restore();
            canvas.Save();
            canvas.ClipRect(changes);
        }
        canvas.ClipRect(column);
        if (_gpu == null)
            _screen.Draw(canvas);
        else
            Renderer.Draw(canvas, _scale, _left, _top, _pictureScale);
        canvas.Restore();
        if (_gpu != null)
        {
            _surface.Flush();
            _gpu.Flush();
            SDL_GL_SwapWindow(_window);
        }
        else
        {
            var part = new SDL_Rect
            {
                x = changes.Left,
                y = changes.Top,
                w = changes.Width,
                h = changes.Height,
            };
            SDL_UpdateWindowSurfaceRects(_window, &part, 1);
        }

        if (FirstFrame == default)
        {
            FirstFrame = DateTime.Now - Process.GetCurrentProcess().StartTime;
            Log.Info($"First picture after {FirstFrame.TotalMilliseconds:N0} ms");
            SetIcon();
        }
    }

    private PointerLook _pointer;
    private readonly Dictionary<PointerLook, nint> _cursors = [];

    private void ShowPointer()
    {
        var look = _host.Pointers.Look;
        if (look == _pointer)
            return;
        _pointer = look;
        if (!_cursors.TryGetValue(look, out var cursor))
        {
            cursor = (nint)SDL_CreateSystemCursor(
                look switch
                {
                    PointerLook.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
                    PointerLook.Beam => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
                    _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
                }
            );
            _cursors[look] = cursor;
        }
        SDL_SetCursor((SDL_Cursor*)cursor);
    }

    private void Resize(int width, int height)
    {
        (_width, _height) = (width, height);
        int points;
        SDL_GetWindowSize(_window, &points, null);
        _density = points > 0 ? (float)width / points : 1;
        var (across, down) = (width / Renderer.Width, height / Renderer.Height);
        _scale = MathF.Min(across, down);
        // When the empty border would be only a pixel or two wide, enlarge the picture and cut that much off instead.
        var filling = MathF.Max(across, down);
        if (Renderer.Width * filling - width <= Remainder && Renderer.Height * filling - height <= Remainder)
            _scale = filling;
        _left = MathF.Max(0, MathF.Floor((width - Renderer.Width * _scale) / 2));
        _top = MathF.Max(0, MathF.Floor((height - Renderer.Height * _scale) / 2));
        _resized = _host.Clock.Frame;
        _surface?.Dispose();
        _surface = null;
        if (_gpu == null)
            return;
        _target?.Dispose();
        const uint rgba8 = 0x8058;
        _target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo(0, rgba8));
        _surface = SKSurface.Create(_gpu, _target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
    }

    private SKSurface? WindowMemory()
    {
        var pixels = SDL_GetWindowSurface(_window);
        var memory = pixels == null ? 0 : pixels->pixels;
        if (_surface != null && memory == _memory)
            return _surface;
        _surface?.Dispose();
        _memory = memory;
        _lost = true;
        return pixels == null
            ? null
            : SKSurface.Create(
                new SKImageInfo(pixels->w, pixels->h, SKColorType.Bgra8888, SKAlphaType.Opaque),
                pixels->pixels,
                pixels->pitch
            );
    }

    // The surroundings do not move, so they are painted once for each size of the window.
    private SKImage PaintAround(SKRect column)
    {
        using var surface = SKSurface.Create(new SKImageInfo(_width, _height));
        var canvas = surface.Canvas;
        canvas.Clear(new SKColor(0x0F, 0x12, 0x34));
        if (_options.Surround.Length > 0 && Sprites.Get(_options.Surround) is { } sprite)
        {
            var cover = MathF.Max(_width / sprite.Width, _height / sprite.Height);
            canvas.Save();
            canvas.Translate((_width - sprite.Width * cover) / 2, _height - sprite.Height * cover);
            sprite.Paint(canvas, sprite.Width * cover, sprite.Height * cover, Rgba.White);
            canvas.Restore();
        }
        using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 40 * _scale);
        using var shadow = new SKPaint { Color = SKColors.Black.WithAlpha(153), MaskFilter = blur };
        canvas.DrawRect(column, shadow);
        return surface.Snapshot();
    }
}
