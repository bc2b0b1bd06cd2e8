using SkiaSharp;

namespace Engine;

/// <summary>
/// Cached bitmaps by their look and size. Equal things, such as the rows of a list, share one bitmap. The least recently used
/// ones are removed first when the memory is full.
/// </summary>
public static class PaintCache
{
    private const double Pause = 2;
    private const int MaxPixels = 4096,
        Coarse = 64;

    // Pixels that may be painted within a frame. More would take longer than drawing the whole screen again later.
    private const float FewPixels = 140 * 140;

    private readonly record struct Key(object What, int Width, int Height, int Reach, int Scale);

    private static readonly Dictionary<Key, CachedBitmap> Entries = [];
    private static readonly Dictionary<Key, Task<SKImage>> Ordered = [];
    private static readonly List<Key> Wanted = [];
    private static readonly List<Task> Finer = [];
    private static bool _ordering,
        _finerCame;
    private static float _fewLeft;

    // Bytes that this frame shows and has ordered, and the same sum at the moment when the first bitmap was missing.
    private static long _shown,
        _shownBefore;

    /// <summary>Number of the current drawing of the screen.</summary>
    private static int _pass;

    /// <summary>
    /// Memory limit, nearly five times what the fullest screen needs. Grows with the window, because visible bitmaps must never
    /// be removed.
    /// </summary>
    private static long MaxBytes => (long)((128 << 20) * MathF.Max(1, Renderer.PixelScale * Renderer.PixelScale));

    // Limit while the player rests: bitmaps are removed earlier then, because no frame has to be in time.
    private static long ManyBytes => MaxBytes / 4 * 3;

    /// <summary>Memory of all bitmaps.</summary>
    internal static long Bytes { get; private set; }

    /// <summary>Whether sharper bitmaps have arrived since the last call, so that the screen must be drawn again.</summary>
    internal static bool FinerCame()
    {
        // The next frame already uses the ones that are removed here. Only later ones need another frame.
        var came = Finer.RemoveAll(static painting => painting.IsCompleted) > 0 || _finerCame;
        _finerCame = false;
        return came;
    }

    /// <summary>Whether sharper bitmaps are being painted.</summary>
    internal static bool Refines => Finer.Count > 0;

    /// <summary>Whether this frame needs a bitmap that is still being painted.</summary>
    internal static bool Waits => Wanted.Count > 0;

    /// <summary>Whether a bitmap of that size can be cached. Larger things are painted directly.</summary>
    public static bool Holds(float width, float height, float reach, float scale) =>
        (MathF.Max(width, height) + 2 * reach) * scale <= MaxPixels;

    /// <summary>
    /// Whether there is memory for a bitmap at this scale. A player's level may have hundreds of large pictures, which would
    /// fill the cache and be painted again in every frame. So the last ones get a lower resolution.
    /// </summary>
    public static bool HasRoom(float width, float height, float scale) =>
        _shown + BytesOf(width, height, scale) < MaxBytes / 3 * 2
        || MathF.Max(width, height) * scale <= Coarse * MathF.Max(1, Renderer.PixelScale);

    /// <param name="goesOn">Whether the drawing continues at the first thing whose bitmap was missing.</param>
    internal static void BeginToShow(bool goesOn) => (_pass, _shown) = (_pass + 1, goesOn ? _shownBefore : 0);

    private static long BytesOf(float width, float height, float scale) => (long)(4 * width * height * scale * scale);

    internal static void Show(CachedBitmap painting)
    {
        if (painting.ShownIn == _pass)
            return;
        painting.ShownIn = _pass;
        _shown += painting.Bytes;
    }

    /// <summary>A cached bitmap, or null.</summary>
    public static CachedBitmap? Find(object what, float width, float height, float reach, float scale) =>
        Entries.GetValueOrDefault(KeyOf(what, width, height, reach, scale));

    private static Key KeyOf(object what, float width, float height, float reach, float scale) =>
        new(what, (int)MathF.Round(width * 8), (int)MathF.Round(height * 8), (int)reach, (int)MathF.Round(scale * 64));

    /// <summary>
    /// The bitmap of <paramref name="what"/> (compared by value) at that size in units, painted now if it is missing. <paramref
    /// name="reach"/> is the margin around it.
    /// </summary>
    public static CachedBitmap Get(object what, float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        var key = KeyOf(what, width, height, reach, scale);
        return Entries.GetValueOrDefault(key) ?? Add(key, Paint(width, height, reach, scale, paint));
    }

    /// <summary>
    /// Like <see cref="Get"/>, for drawings that may be painted on another thread. When a screen opens, its missing bitmaps are
    /// painted on all cores. Null until then; the screen is drawn again when they are ready. A few small ones are painted at
    /// once.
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
    /// For things that are visible already, but not sharp after a zoom. No frame waits for the sharper bitmap: it is painted on
    /// another thread, and this returns null until it is ready.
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

    /// <summary>From now on missing bitmaps are painted on other threads.</summary>
    /// <param name="all">Whether this includes the small ones.</param>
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

    /// <summary>Stops waiting for the ordered bitmaps. They are cached when they are ready.</summary>
    internal static void LetPaint()
    {
        _ordering = false;
        Wanted.Clear();
    }

    /// <summary>Waits for the ordered bitmaps. False when there were none.</summary>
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
        { /* It fails again when it is drawn, and is logged there. */
        }
    }

    /// <summary>
    /// Starts to paint on another thread. A frame that needs the bitmap paints it itself when no thread has started yet: a
    /// player's level with a hundred pictures may keep all threads busy for seconds.
    /// </summary>
    private static Task<SKImage> Begin(float width, float height, float reach, float scale, Action<SKCanvas> paint) =>
        Task.Factory.StartNew(
            static painting => ((Lazy<SKImage>)painting!).Value,
            new Lazy<SKImage>(() => Paint(width, height, reach, scale, paint)),
            CancellationToken.None,
            TaskCreationOptions.DenyChildAttach,
            TaskScheduler.Default
        );

    /// <summary>Paints a bitmap without caching it. May run on any thread.</summary>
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

    /// <summary>
    /// Adds a bitmap that was made on another thread. It must have the size that <see cref="Get"/> would give it.
    /// </summary>
    public static void Keep(object what, float width, float height, float reach, float scale, SKImage image)
    {
        // The call may come late from any thread, when its app has ended and the next one already uses the cache.
        if (!App.Host.MainThread.IsCurrent)
            return;
        Add(KeyOf(what, width, height, reach, scale), image, shared: true);
    }

    private static CachedBitmap Add(in Key key, SKImage image, bool shared = false)
    {
        // A frame may have painted it in the meantime.
        if (Entries.TryGetValue(key, out var painting))
            return painting;
        Entries[key] = painting = new(image, shared);
        Bytes += painting.Bytes;
        return painting;
    }

    internal static bool IsNearlyFull => Bytes > ManyBytes;

    /// <summary>Removes old bitmaps between two frames: early while the player rests, otherwise only at the limit.</summary>
    internal static void Tidy()
    {
        var rests = App.Host.Pointers.Rested > Pause;
        // Bitmaps that are being painted may use others from the cache.
        if (Bytes > (rests ? ManyBytes : MaxBytes) && Ordered.Values.All(static painting => painting.IsCompleted))
            MakeRoom(rests);
    }

    // Not in Tidy, where the closure would allocate an object in every frame.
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
        // Freeing this much memory takes longer than a frame.
        Task.Run(() => freed.ForEach(static image => image.Dispose()));
        // Shared bitmaps are freed by the garbage collector. It does not know their size, and a game that allocates nothing
        // would never trigger it.
        if (rests)
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
    }
}

/// <summary>
/// A bitmap that the cache may remove. Graphics keep this object instead of the image; otherwise every screen that was ever
/// open would keep its memory.
/// </summary>
public sealed class CachedBitmap
{
    private static long _uses;
    private readonly bool _shared;
    private SKImage? _image;

    /// <param name="shared">Whether the image is also used elsewhere, so that only the garbage collector may free it.</param>
    internal CachedBitmap(SKImage image, bool shared) =>
        (_image, _shared, Bytes, LastUse) = (image, shared, 4L * image.Width * image.Height, ++_uses);

    internal long Bytes { get; }
    internal long LastUse { get; private set; }
    internal int ShownIn { get; set; }

    /// <summary>Whether the cache has removed the bitmap, so that it must be painted again.</summary>
    public bool IsGone => _image == null;

    /// <summary>The image. Use it in this frame only.</summary>
    public SKImage Use()
    {
        LastUse = ++_uses;
        PaintCache.Show(this);
        return _image ?? throw new InvalidOperationException("The bitmap was removed from the cache");
    }

    /// <returns>The image to dispose, or null when it is shared.</returns>
    internal SKImage? LetGo()
    {
        var image = _shared ? null : _image;
        _image = null;
        return image;
    }
}
