using SkiaSharp;

namespace Velmora;

/// <summary>A few small pictures kept inside the preferences; the list of their keys runs from the oldest to the latest.</summary>
public static partial class VelmoraPrefs
{
    private const int MaxPictures = 100;
    private static bool hasAlreadyCleanedPictureCachedList;

    private static List<string> CachedPictures
    {
        get => [.. Store.GetString("CachedPicturesList").Split(',', StringSplitOptions.RemoveEmptyEntries)];
        set => Store.Set("CachedPicturesList", string.Join(',', value));
    }

    public static int numberOfCachedPictures => CachedPictures.Count;

    public static void SaveImage(string key, SKImage picture)
    {
        CleanPicturesCacheList();
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        Store.Set("Picture_" + key, Convert.ToBase64String(png.AsSpan()));
        var keys = CachedPictures;
        keys.Remove(key);
        if (keys.Count > MaxPictures)
        {
            Store.Delete("Picture_" + keys[0]);
            keys.RemoveAt(0);
        }
        keys.Add(key);
        CachedPictures = keys;
    }

    public static void PushPictureToCacheListRecent(string key)
    {
        var keys = CachedPictures;
        if (!keys.Remove(key))
            return;
        keys.Add(key);
        CachedPictures = keys;
    }

    /// <summary>Forgets keys whose pictures are gone, once in a process.</summary>
    public static void CleanPicturesCacheList()
    {
        if (hasAlreadyCleanedPictureCachedList)
            return;
        hasAlreadyCleanedPictureCachedList = true;
        var keys = CachedPictures;
        if (keys.RemoveAll(key => !Store.Has("Picture_" + key)) > 0)
            CachedPictures = keys;
    }
}
