using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;
using SkiaSharp;

namespace Velmora;

/// <summary>Where a picture shows: a face on any page, a game's tile, or the level of a round.</summary>
public enum PictureIn
{
    Page,
    Tile,
    Level,
}

/// <summary>
/// Fetches pictures and keeps their files in the temporary folder. A file's time says when it was last wanted: the oldest go
/// when the folder grows too large.
/// </summary>
public sealed class ImageDiskCache : IDisposable
{
    /// <summary>Pixels of a picture's longer side; larger ones are made smaller.</summary>
    public const int Largest = 2048;

    private const int MaxDownloads = 5,
        MaxRead = 3;
    private const long MaxSize = 40_000_000,
        TargetSize = 20_000_000;

    /// <summary>No file counts as less: games of strangers have thousands of tiny ones, and all are looked through whenever one comes.</summary>
    private const long MinCounted = 20_000;
    private static readonly TimeSpan Expiration = TimeSpan.FromDays(30),
        Slow = TimeSpan.FromSeconds(2);
    private static int requestedImages;

    // A level may name hundreds of pictures, a board shows dozens of faces: read all at once they would take a gigabyte.
    private sealed record Line
    {
        public readonly SemaphoreSlim Downloads = new(MaxDownloads),
            Reading = new(MaxRead);
    }

    private readonly WebClient _web;
    private readonly DirectoryInfo _folder;

    // Games of strangers may have the heaviest pictures: faces do not wait for them, nor does a round for the games in a list.
    private readonly Dictionary<PictureIn, Line> _lines = Enum.GetValues<PictureIn>().ToDictionary(place => place, _ => new Line());
    private readonly Lock _trimming = new();
    private readonly FileWork _files = new();

    public ImageDiskCache(AppFolders folders, WebClient web)
    {
        _web = web;
        _folder = new(Path.Combine(folders.Temporary, "images"));
        Log.Info("[TEMP] Construct image cache with base cache path: " + _folder);
        _ = _files.Run(() => DownsizeCache(handleExpiration: true));
    }

    /// <summary>None when the picture cannot be had.</summary>
    /// <param name="largest">Pixels of its longer side at most, whatever the host sends.</param>
    /// <param name="place">It waits only for others there.</param>
    public async Task<SKImage?> Get(string resourceUrl, int largest = Largest, PictureIn place = PictureIn.Page)
    {
        var request = requestedImages++;
        var path = CachePathForResource(resourceUrl);
        var line = _lines[place];
        if (await InTurn(line.Reading, () => Read(path, largest)) is { } kept)
            return kept;
        await line.Downloads.WaitAsync();
        try
        {
            var began = Stopwatch.GetTimestamp();
            var reply = await _web.GetBytes(ImageHost.Reach(resourceUrl));
            if (Stopwatch.GetElapsedTime(began) is var time && time > Slow)
                Vex.Log($"ImageRequest[{request}] URL:{resourceUrl} Completion Time:{time}");
            var image = reply.Ok ? await InTurn(line.Reading, () => PhotoFile.Decode(reply.Bytes, largest)) : null;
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
            line.Downloads.Release();
        }
    }

    /// <summary>Keeps a picture's file as if it had been fetched from that address.</summary>
    public void CacheTexture(string resourceUrl, byte[] bytes) =>
        _files.Run(() =>
        {
            var path = CachePathForResource(resourceUrl);
            try
            {
                // A file that is not whole yet would vanish while another call counts them.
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

    /// <summary>Whoever leaves for good leaves no photo behind.</summary>
    public void Clear()
    {
        lock (_trimming)
            Files().ForEach(file => Delete(file));
    }

    /// <summary>For developers: how full the folder is.</summary>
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
            // Trimmed at this very moment, or not ours to read: it is fetched again.
            return null;
        }
    }

    private static long Counted(FileInfo file) => Math.Max(file.Length, MinCounted);

    private List<FileInfo> Files() =>
        Directory.Exists(_folder.FullName) ? [.. _folder.GetFiles().OrderBy(file => file.LastWriteTimeUtc)] : [];

    /// <summary>At the start also what was not wanted for a month goes; later there is nothing to do until the folder is full.</summary>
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
