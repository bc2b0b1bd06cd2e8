using System.Security.Cryptography;
using System.Text;

namespace Velmora;

/// <summary>
/// Fetches pictures and keeps their files in the temporary folder. A file's time says when it was last wanted: the oldest go
/// when the folder grows too large.
/// </summary>
public sealed class ImageDiskCache
{
    private const int MostDownloads = 5;
    private const long MaxSize = 40_000_000, TargetSize = 20_000_000;
    private static readonly TimeSpan Expiration = TimeSpan.FromDays(30);

    private readonly WebClient _web;
    private readonly DirectoryInfo _folder;
    private readonly SemaphoreSlim _downloads = new(MostDownloads);
    private readonly Lock _trimming = new();

    public ImageDiskCache(AppFolders folders, WebClient web)
    {
        _web = web;
        _folder = new(Path.Combine(folders.Temporary, "images"));
        _ = Task.Run(DownsizeCache);
    }

    /// <summary>The picture's file; none when it cannot be had.</summary>
    public async Task<byte[]?> Get(string resourceUrl)
    {
        string path = CachePathForResource(resourceUrl);
        if (await Task.Run(() => Read(path)) is { } kept) return kept;
        await _downloads.WaitAsync();
        try
        {
            var reply = await _web.GetBytes(ImageHost.Reach(resourceUrl));
            if (!reply.Ok)
            {
                Log.Warn($"[Image Cache] Failed to download texture: {reply.Fault} resource url: {resourceUrl}");
                return null;
            }
            _ = Task.Run(() => Keep(path, reply.Bytes));
            return reply.Bytes;
        }
        finally
        {
            _downloads.Release();
        }
    }

    private string CachePathForResource(string url) =>
        Path.Combine(_folder.FullName, Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(url)).AsSpan(0, 16)) + ".cachedImage");

    private static byte[]? Read(string path)
    {
        try
        {
            if (!File.Exists(path)) return null;
            File.SetLastWriteTimeUtc(path, DateTime.UtcNow);
            return File.ReadAllBytes(path);
        }
        catch (IOException)
        {
            // Trimmed at this very moment.
            return null;
        }
    }

    private void Keep(string path, byte[] bytes)
    {
        try
        {
            SafeFile.Write(path, bytes, waitForDisk: false);
            DownsizeCache();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"[Image Cache] A picture could not be kept: {e.Message}");
        }
    }

    internal void DownsizeCache()
    {
        lock (_trimming)
        {
            if (!_folder.Exists) return;
            var files = _folder.GetFiles().OrderBy(file => file.LastWriteTimeUtc).ToList();
            long total = files.Sum(file => file.Length);
            bool tooLarge = total > MaxSize;
            foreach (var file in files)
            {
                if (DateTime.UtcNow - file.LastWriteTimeUtc < Expiration && !(tooLarge && total > TargetSize)) return;
                total -= file.Length;
                try { file.Delete(); }
                catch (IOException e) { Log.Warn($"[Image Cache] Failed to downsize cache: {e.Message}"); }
            }
        }
    }
}
