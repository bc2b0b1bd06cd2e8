using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;
using SkiaSharp;

namespace Velmora;

/// <summary>Where a picture is shown: on a page (such as an avatar), on a game's tile, or in the level of a round.</summary>
public enum PictureIn
{
    Page,
    Tile,
    Level,
}

/// <summary>
/// Downloads pictures and caches their files in the temporary folder. The time of a file is its last use: when the folder is too large,
/// the oldest files are deleted first.
/// </summary>
public sealed class ImageDiskCache : IDisposable
{
    /// <summary>Maximum of a picture's longer side in pixels. Larger pictures are scaled down.</summary>
    public const int Largest = 2048;

    private const int MaxDownloads = 5,
        MaxRead = 3;
    private const long MaxSize = 40_000_000,
        TargetSize = 20_000_000;

    /// <summary>
    /// Bytes that a smaller file counts as. It limits the number of files: the whole folder is listed each time a picture is added.
    /// </summary>
    private const long MinCounted = 20_000;
    private static readonly TimeSpan Expiration = TimeSpan.FromDays(30),
        Slow = TimeSpan.FromSeconds(2);
    private static int requestedImages;

    // Limits for the pictures that are loaded at the same time. A level can name hundreds: decoding all at once would take a gigabyte.
    private sealed record LoadQueue
    {
        public readonly SemaphoreSlim Downloads = new(MaxDownloads),
            Reading = new(MaxRead);
    }

    private readonly WebClient _web;
    private readonly DirectoryInfo _folder;

    // Separate queues: large pictures in players' games must not delay avatars, and pictures in lists must not delay a round.
    private readonly Dictionary<PictureIn, LoadQueue> _queues = Enum.GetValues<PictureIn>()
        .ToDictionary(place => place, _ => new LoadQueue());
    private readonly Lock _trimming = new();
    private readonly FileWork _files = new();

    public ImageDiskCache(AppFolders folders, WebClient web)
    {
        _web = web;
        _folder = new(Path.Combine(folders.Temporary, "images"));
        Log.Info("[TEMP] Construct image cache with base cache path: " + _folder);
        _ = _files.Run(() => DownsizeCache(handleExpiration: true));
    }

    /// <summary>The picture, or null when it cannot be loaded.</summary>
    /// <param name="largest">Maximum of its longer side in pixels.</param>
    /// <param name="place">The queue: a request waits only for others of the same kind.</param>
    public async Task<SKImage?> Get(string resourceUrl, int largest = Largest, PictureIn place = PictureIn.Page)
    {
        var request = requestedImages++;
        var path = CachePathForResource(resourceUrl);
        var queue = _queues[place];
        if (await InTurn(queue.Reading, () => Read(path, largest)) is { } kept)
            return kept;
        await queue.Downloads.WaitAsync();
        try
        {
            var began = Stopwatch.GetTimestamp();
            var reply = await _web.GetBytes(ImageHost.Reach(resourceUrl));
            if (Stopwatch.GetElapsedTime(began) is var time && time > Slow)
                Vex.Log($"ImageRequest[{request}] URL:{resourceUrl} Completion Time:{time}");
            var image = reply.Ok ? await InTurn(queue.Reading, () => PhotoFile.Decode(reply.Bytes, largest)) : null;
            if (image == null)
            {
                Log.Error(
                    $"[Image Cache] Failed to download texture: {(reply.Ok ? "not a picture" : reply.Fault)} resource url: {resourceUrl}"
                );
            }
            else
            {
                CacheTexture(resourceUrl, reply.Bytes);
            }
            return image;
        }
        finally
        {
            queue.Downloads.Release();
        }
    }

    /// <summary>Adds a picture's file to the cache as if it had been downloaded from that address.</summary>
    public void CacheTexture(string resourceUrl, byte[] bytes) =>
        _files.Run(() =>
        {
            var path = CachePathForResource(resourceUrl);
            try
            {
                // Take the lock: while another call checks the size of the folder, a file that is half written could disappear.
                lock (_trimming)
                {
                    SafeFile.Write(path, bytes, waitForDisk: false);
                    DownsizeCache(handleExpiration: false);
                }
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Error($"Failed to cache resource: {resourceUrl} to cache path: {path}", e);
            }
        });

    /// <summary>Deletes all cached pictures, when the player deletes the account.</summary>
    public void Clear()
    {
        lock (_trimming)
            Files().ForEach(file => Delete(file));
    }

    /// <summary>For developers: how full the cache is.</summary>
    public string StatusString()
    {
        var files = Files();
        var size = files.Sum(Counted);
        return $"Entries: {files.Count}, Size: {size * 1e-6:F}mb, Capacity: {100.0 * size / MaxSize:F}%";
    }

    public void Dispose() => _files.Dispose();

    private string CachePathForResource(string url) =>
        Path.Combine(
            _folder.FullName,
            Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(url)).AsSpan(0, 16)) + ".cachedImage"
        );

    private static async Task<SKImage?> InTurn(SemaphoreSlim reading, Func<SKImage?> read)
    {
        await reading.WaitAsync();
        try
        {
            return await Task.Run(read);
        }
        finally
        {
            reading.Release();
        }
    }

    private static SKImage? Read(string path, int largest)
    {
        try
        {
            if (!File.Exists(path))
                return null;
            var bytes = File.ReadAllBytes(path);
            File.SetLastWriteTimeUtc(path, DateTime.UtcNow);
            return PhotoFile.Decode(bytes, largest);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // The file was just deleted to free space, or may not be read: download the picture again.
            return null;
        }
    }

    private static long Counted(FileInfo file) => Math.Max(file.Length, MinCounted);

    private List<FileInfo> Files() =>
        Directory.Exists(_folder.FullName) ? [.. _folder.GetFiles().OrderBy(file => file.LastWriteTimeUtc)] : [];

    /// <summary>
    /// Deletes the oldest files when the folder is too large. With <paramref name="handleExpiration"/>, also files unused for 30 days.
    /// </summary>
    internal void DownsizeCache(bool handleExpiration)
    {
        lock (_trimming)
        {
            var files = Files();
            var total = files.Sum(Counted);
            if (total > MaxSize)
                Log.Warn($"[Image Cache] New size {total}b exceeds max size {MaxSize}b");
            else if (!handleExpiration)
                return;
            foreach (var file in files)
            {
                var expired = handleExpiration && DateTime.UtcNow - file.LastWriteTimeUtc >= Expiration;
                if (!expired && total <= TargetSize)
                    return;
                var left = total - Counted(file);
                if (!Delete(file))
                    continue;
                Log.Info($"[Image Cache] Downsizing cache, removed {file.Name}, old size: {total} new size: {left}");
                total = left;
            }
        }
    }

    private static bool Delete(FileInfo file)
    {
        try
        {
            file.Delete();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Failed to downsize cache: {e.Message} cachedPath: {file.FullName}");
            return false;
        }
    }
}
