using SkiaSharp;

namespace Engine;

/// <summary>
/// Finished paintings by what they show and how large. Equal things (the rows of a list, buttons of one kind) share one
/// picture; those not used for longest go first when the memory is full.
/// </summary>
public static class PaintCache
{
    private const long MostBytes = 160L << 20;

    // Making room takes longer than a frame, so it begins earlier where nobody waits for one.
    private const long ManyBytes = MostBytes / 4 * 3;
    private const double Pause = 2;
    private const int MostPixels = 4096;

    // Painted in the frame itself, so many pixels cost less than drawing the whole screen again.
    private const float FewPixels = 140 * 140;

    private readonly record struct Key(object What, int Width, int Height, int Reach, int Scale);

    private sealed class Entry
    {
        public required SKImage Image;
        public required long Bytes;
        public long LastUse;
    }

    private static readonly Dictionary<Key, Entry> Entries = [];
    private static readonly Dictionary<Key, Task<SKImage>> Ordered = [];
    private static readonly List<Key> Wanted = [];
    private static readonly List<Task> Finer = [];
    private static bool _ordering,
        _finerCame;
    private static float _fewLeft;
    private static long _bytes,
        _uses;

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
        (MathF.Max(width, height) + 2 * reach) * scale <= MostPixels;

    /// <summary>A painting that is there already, or none.</summary>
    public static SKImage? Find(object what, float width, float height, float reach, float scale)
    {
        if (!Entries.TryGetValue(KeyOf(what, width, height, reach, scale), out var entry))
            return null;
        entry.LastUse = ++_uses;
        return entry.Image;
    }

    private static Key KeyOf(object what, float width, float height, float reach, float scale) =>
        new(what, (int)MathF.Round(width * 8), (int)MathF.Round(height * 8), (int)reach, (int)MathF.Round(scale * 64));

    /// <summary>
    /// The painting of <paramref name="what"/> (compared by value) at that size in units, with room for what reaches beyond.
    /// </summary>
    public static SKImage Get(object what, float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        var key = KeyOf(what, width, height, reach, scale);
        if (!Entries.TryGetValue(key, out var entry))
        {
            entry = Add(key, Paint(width, height, reach, scale, paint));
        }
        entry.LastUse = ++_uses;
        if (_bytes > MostBytes)
            Trim();
        return entry.Image;
    }

    /// <summary>
    /// The same for paintings that share nothing with others while they are made: when a screen opens, its missing ones are made
    /// side by side on all cores. Until then there is none, and the screen is drawn again when they are ready. A few small ones are
    /// made at once instead.
    /// </summary>
    public static SKImage? Order(object what, float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        if (!_ordering || Find(what, width, height, reach, scale) != null)
            return Get(what, width, height, reach, scale, paint);
        var key = KeyOf(what, width, height, reach, scale);
        if (!Ordered.ContainsKey(key))
        {
            if (Wanted.Count == 0 && (_fewLeft -= width * height * scale * scale) >= 0)
                return Get(what, width, height, reach, scale, paint);
            Ordered[key] = Task.Run(() => Paint(width, height, reach, scale, paint));
        }
        Wanted.Add(key);
        return null;
    }

    /// <summary>
    /// For what can be seen already, only not as sharp: while a view is zoomed no frame waits for a better picture. It is painted
    /// beside and there is none until it has come.
    /// </summary>
    public static SKImage? Refine(object what, float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        if (!_ordering || Find(what, width, height, reach, scale) != null)
            return Get(what, width, height, reach, scale, paint);
        var key = KeyOf(what, width, height, reach, scale);
        if (!Ordered.ContainsKey(key))
            Finer.Add(Ordered[key] = Task.Run(() => Paint(width, height, reach, scale, paint)));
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
        // Waiting for a painting that nobody has begun makes it here.
        try
        {
            Add(key, painting.GetAwaiter().GetResult()).LastUse = ++_uses;
        }
        catch
        { /* It fails again, and is named, where it is drawn. */
        }
    }

    /// <summary>A painting that is not kept yet; on any thread.</summary>
    internal static SKImage Paint(float width, float height, float reach, float scale, Action<SKCanvas> paint)
    {
        var w = Math.Clamp((int)MathF.Ceiling((width + 2 * reach) * scale), 1, MostPixels);
        var h = Math.Clamp((int)MathF.Ceiling((height + 2 * reach) * scale), 1, MostPixels);
        using var surface = SKSurface.Create(new SKImageInfo(w, h));
        surface.Canvas.Scale(scale);
        surface.Canvas.Translate(reach, reach);
        paint(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>Hands in a painting that was made on another thread, of the size that <see cref="Get"/> would give it.</summary>
    public static void Keep(object what, float width, float height, float reach, float scale, SKImage image)
    {
        // It may come when its app has ended, on any thread: nobody looks for it then, and another app may be using the cache.
        if (!App.Host.MainThread.IsCurrent)
            return;
        var key = KeyOf(what, width, height, reach, scale);
        if (!Entries.ContainsKey(key))
            Add(key, image).LastUse = ++_uses;
    }

    private static Entry Add(in Key key, SKImage image)
    {
        var entry = new Entry { Image = image, Bytes = 4L * image.Width * image.Height };
        Entries[key] = entry;
        _bytes += entry.Bytes;
        return entry;
    }

    internal static bool IsNearlyFull => _bytes > ManyBytes;

    /// <summary>Makes room in good time, while nobody taps.</summary>
    internal static void Tidy()
    {
        if (IsNearlyFull && App.Host.Pointers.Rested > Pause)
            Trim();
    }

    private static void Trim()
    {
        foreach (var (key, entry) in Entries.OrderBy(e => e.Value.LastUse).ToArray())
        {
            if (_bytes <= MostBytes / 2 || entry.LastUse == _uses)
                break;
            Entries.Remove(key);
            _bytes -= entry.Bytes;
        }
        // Components may still hold a picture, so the finalizer frees it when the last one lets go. The collector does not see
        // how large the pictures are, and a game without garbage would wait for it for ever.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
    }
}
