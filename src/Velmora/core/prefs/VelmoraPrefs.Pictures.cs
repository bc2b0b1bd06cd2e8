/*
 * Keeps each picture as Base64 text of a PNG under its own key, and the order of the keys in a
 * separate comma-separated entry. SaveImage cleans that list once, stores the picture and moves
 * its key to the end, while PushPictureToCacheListRecent only moves the key. Both entries must
 * stay in step, and a key must not contain a comma, because the list would split it.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Stores up to 100 small pictures in the preferences. Their keys are listed from oldest to newest.</summary>
public static partial class VelmoraPrefs
{
    private const int MaxPictures = 100;
    private static bool hasAlreadyCleanedPictureCachedList;

    private static List<string> CachedPictures
    {
        // Each read parses a new list, so a change is lost unless the list is assigned back.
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
        // Removing the key first avoids a duplicate when a picture is saved again: a,b,c becomes
        // b,c,a after saving a.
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
        // An unlisted key is ignored, so this call can't list a key that has no picture.
        if (!keys.Remove(key))
            return;
        keys.Add(key);
        CachedPictures = keys;
    }

    /// <summary>Removes keys without a picture. Runs only once per process.</summary>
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
