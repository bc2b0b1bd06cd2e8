using SkiaSharp;

namespace Engine;

/// <summary>
/// Finished paintings by what they show and how large. Equal things (the rows of a list, buttons of one kind) share one
/// picture; those not used for longest go first when the memory is full.
/// </summary>
public static class PaintCache
{
    private const double Pause = 2;
    private const int MaxPixels = 4096,
        Coarse = 64;

    // Painted in the frame itself, so many pixels cost less than drawing the whole screen again.
    private const float FewPixels = 140 * 140;

    private readonly record struct Key(object What, int Width, int Height, int Reach, int Scale);

    private static readonly Dictionary<Key, CachedBitmap> Entries = [];
    private static readonly Dictionary<Key, Task<SKImage>> Ordered = [];
    private static readonly List<Key> Wanted = [];
    private static readonly List<Task> Finer = [];
    private static bool _ordering,
        _finerCame;
    private static float _fewLeft;

    // What the frame shows and has ordered so far, and what it had shown when the first painting was missing.
    private static long _shown,
        _shownBefore;

    /// <summary>Tells apart the times at which the screen is drawn.</summary>
    private static int _pass;

    /// <summary>
    /// Nearly five times what the fullest page shows at once. In a large window all pictures are large, and what can be seen must
    /// never go.
    /// </summary>
    private static long MaxBytes => (long)((128 << 20) * MathF.Max(1, Renderer.PixelScale * Renderer.PixelScale));

    // Making room begins earlier where nobody waits for a frame.
    private static long ManyBytes => MaxBytes / 4 * 3;

    /// <summary>What all paintings take.</summary>
    internal static long Bytes { get; private set; }

    /// <summary>Whether sharper pictures have come since the last time: all may look different then.</summary>
    internal static bool FinerCame()
    {
        // Those that are taken here are received in the frame that is drawn next; only later ones need another.
        var came = Finer.RemoveAll(static painting => painting.IsCompleted) > 0 || _finerCame;
        _finerCame = false;
        return came;
    }

    /// <summary>Sharper pictures are on their way.</summary>
    internal static bool Refines => Finer.Count > 0;

    /// <summary>This frame lacks something that is being painted.</summary>
    internal static bool Waits => Wanted.Count > 0;

    /// <summary>Whether a picture of that size can be kept; larger things are painted directly.</summary>
    public static bool Holds(float width, float height, float reach, float scale) =>
        (MathF.Max(width, height) + 2 * reach) * scale <= MaxPixels;

    /// <summary>
    /// Whether a drawing of that size may be as sharp. Levels come from other players: one with hundreds of large things would fill the
    /// memory, and each frame would paint anew what the one before had to let go. So the last ones are coarse.
    /// </summary>
    public static bool HasRoom(float width, float height, float scale) =>
        _shown + BytesOf(width, height, scale) < MaxBytes / 3 * 2
        || MathF.Max(width, height) * scale <= Coarse * MathF.Max(1, Renderer.PixelScale);

    /// <param name="goesOn">With the first thing that lacked its painting.</param>
    internal static void BeginToShow(bool goesOn) => (_pass, _shown) = (_pass + 1, goesOn ? _shownBefore : 0);

    private static long BytesOf(float width, float height, float scale) => (long)(4 * width * height * scale * scale);

    internal static void Show(CachedBitmap painting)
    {
        if (painting.ShownIn == _pass)
            return;
        painting.ShownIn = _pass;
        _shown += painting.Bytes;
    }

    /// <summary>A painting that is there already, or none.</summary>
    public static CachedBitmap? Find(object what, float width, float height, float reach, float scale) =>
        Entries.GetValueOrDefault(KeyOf(what, width, height, reach, scale));

    private static Key KeyOf(object what, float width, float height, float reach, float scale) =>
        new(what, (int)MathF.Round(width * 8), (int)MathF.Round(height * 8), (int)reach, (int)MathF.Round(scale * 64));

    /// <summary>
    /// The painting of <paramref name="what"/> (compared by value) at that size in units, with room for what reaches beyond.
    /// </summary>
    public static CachedBitmap Get(object what, float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        var key = KeyOf(what, width, height, reach, scale);
        return Entries.GetValueOrDefault(key) ?? Add(key, Paint(width, height, reach, scale, paint));
    }

    /// <summary>
    /// The same for paintings that share nothing with others while they are made: when a screen opens, its missing ones are made
    /// side by side on all cores. Until then there is none, and the screen is drawn again when they are ready. A few small ones are
    /// made at once instead.
    /// </summary>
    public static CachedBitmap? Order(object what, float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        if (!_ordering || Find(what, width, height, reach, scale) != null)
            return Get(what, width, height, reach, scale, paint);
        var key = KeyOf(what, width, height, reach, scale);
        if (!Ordered.ContainsKey(key))
        {
            if (Wanted.Count == 0 && (_fewLeft -= width * height * scale * scale) >= 0)
                return Get(what, width, height, reach, scale, paint);
            Ordered[key] = Begin(width, height, reach, scale, paint);
        }
        if (Wanted.Count == 0)
            _shownBefore = _shown;
        _shown += BytesOf(width, height, scale);
        Wanted.Add(key);
        return null;
    }

    /// <summary>
    /// For what can be seen already, only not as sharp: while a view is zoomed no frame waits for a better picture. It is painted
    /// beside and there is none until it has come.
    /// </summary>
    public static CachedBitmap? Refine(object what, float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        if (!_ordering || Find(what, width, height, reach, scale) != null)
            return Get(what, width, height, reach, scale, paint);
        var key = KeyOf(what, width, height, reach, scale);
        if (!Ordered.ContainsKey(key))
            Finer.Add(Ordered[key] = Begin(width, height, reach, scale, paint));
        _shown += BytesOf(width, height, scale);
        return null;
    }

    /// <summary>From here on missing paintings are ordered.</summary>
    /// <param name="all">The small ones too.</param>
    internal static void TakeOrders(bool all = false)
    {
        _ordering = true;
        _fewLeft = all ? 0 : FewPixels;
        _finerCame |= Finer.RemoveAll(static painting => painting.IsCompleted) > 0;
        foreach (var (key, painting) in Ordered)
        {
            if (painting.IsCompleted)
                Receive(key);
        }
    }

    /// <summary>Nobody waits for what was ordered: it is there when it is looked for later.</summary>
    internal static void LetPaint()
    {
        _ordering = false;
        Wanted.Clear();
    }

    /// <summary>Waits for what was ordered; false when nothing was.</summary>
    internal static bool Deliver()
    {
        _ordering = false;
        if (Wanted.Count == 0)
            return false;
        foreach (var key in Wanted)
            Receive(key);
        Wanted.Clear();
        return true;
    }

    private static void Receive(in Key key)
    {
        if (!Ordered.Remove(key, out var painting))
            return;
        try
        {
            Add(key, ((Lazy<SKImage>)painting.AsyncState!).Value);
        }
        catch
        { /* It fails again, and is named, where it is drawn. */
        }
    }

    /// <summary>
    /// Paints beside. The frame that needs the painting makes it itself when nobody has begun: a stranger's hundred pictures may keep
    /// all other threads busy for seconds.
    /// </summary>
    private static Task<SKImage> Begin(float width, float height, float reach, float scale, Action<SKCanvas> paint) =>
        Task.Factory.StartNew(
            static painting => ((Lazy<SKImage>)painting!).Value,
            new Lazy<SKImage>(() => Paint(width, height, reach, scale, paint)),
            CancellationToken.None,
            TaskCreationOptions.DenyChildAttach,
            TaskScheduler.Default
        );

    /// <summary>A painting that is not kept yet; on any thread.</summary>
    internal static SKImage Paint(float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        var w = Math.Clamp((int)MathF.Ceiling((width + 2 * reach) * scale), 1, MaxPixels);
        var h = Math.Clamp((int)MathF.Ceiling((height + 2 * reach) * scale), 1, MaxPixels);
        using var surface = SKSurface.Create(new SKImageInfo(w, h));
        surface.Canvas.Scale(scale);
        surface.Canvas.Translate(reach, reach);
        paint(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>Hands in a painting that was made on another thread, of the size that <see cref="Get"/> would give it.</summary>
    public static void Keep(object what, float width, float height, float reach, float scale, SKImage image)
    {
        // It may come when its app has ended, on any thread: nobody looks for it then, and the next app may begin to use the cache.
        if (!App.Host.MainThread.IsCurrent)
            return;
        Add(KeyOf(what, width, height, reach, scale), image, shared: true);
    }

    private static CachedBitmap Add(in Key key, SKImage image, bool shared = false)
    {
        // What was ordered may have been painted in a frame meanwhile.
        if (Entries.TryGetValue(key, out var painting))
            return painting;
        Entries[key] = painting = new(image, shared);
        Bytes += painting.Bytes;
        return painting;
    }

    internal static bool IsNearlyFull => Bytes > ManyBytes;

    /// <summary>Makes room between two frames: in good time while nobody taps, else when there is none left.</summary>
    internal static void Tidy()
    {
        var rests = App.Host.Pointers.Rested > Pause;
        // What is being painted may consist of pictures from here.
        if (Bytes > (rests ? ManyBytes : MaxBytes) && Ordered.Values.All(static painting => painting.IsCompleted))
            MakeRoom(rests);
    }

    // Apart from Tidy, where what is captured would cost an object in every frame.
    private static void MakeRoom(bool rests)
    {
        var freed = new List<SKImage>();
        foreach (var (key, painting) in Entries.OrderBy(static entry => entry.Value.LastUse).ToArray())
        {
            if (Bytes <= MaxBytes / 2)
                break;
            Entries.Remove(key);
            Bytes -= painting.Bytes;
            if (painting.LetGo() is { } image)
                freed.Add(image);
        }
        // So much memory takes more than a frame's time.
        Task.Run(() => freed.ForEach(static image => image.Dispose()));
        // Pictures that are no longer used elsewhere wait for the collector. It does not see how large they are, and a game without
        // garbage would keep them for ever.
        if (rests)
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
    }
}

/// <summary>
/// A picture for as long as the cache has room for it. Whoever shows it keeps this instead of the picture, or all pages that were
/// ever open would hold on to theirs.
/// </summary>
public sealed class CachedBitmap
{
    private static long _uses;
    private readonly bool _shared;
    private SKImage? _image;

    /// <param name="shared">Somebody else uses the picture too, so the collector has to free it.</param>
    internal CachedBitmap(SKImage image, bool shared) =>
        (_image, _shared, Bytes, LastUse) = (image, shared, 4L * image.Width * image.Height, ++_uses);

    internal long Bytes { get; }
    internal long LastUse { get; private set; }
    internal int ShownIn { get; set; }

    /// <summary>It must be painted again.</summary>
    public bool IsGone => _image == null;

    /// <summary>The picture, to be drawn in this frame only.</summary>
    public SKImage Use()
    {
        LastUse = ++_uses;
        PaintCache.Show(this);
        return _image ?? throw new InvalidOperationException("The painting is gone");
    }

    /// <returns>What is to be freed.</returns>
    internal SKImage? LetGo()
    {
        var image = _shared ? null : _image;
        _image = null;
        return image;
    }
}
