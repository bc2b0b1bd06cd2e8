namespace Velmora.Server;

/// <summary>Smaller copies of players' pictures. Each is made when a game first asks for its width, and kept beside the picture.</summary>
[Service]
internal sealed class Thumbnails(ServerOptions options, RateLimits limits)
{
    /// <summary>The widths in pixels that games ask for.</summary>
    private static readonly int[] Widths = [100, 256, 300, 640, 720, 1024];

    /// <summary>One copy is made at a time: thirty at once would take all processor cores from other calls.</summary>
    private readonly SemaphoreSlim _free = new(1);

    /// <summary>The file to send for an address such as "…/upload/w_256/…": a copy in this width, or the picture itself.</summary>
    /// <param name="sender">The network address of the request.</param>
    /// <param name="gone">Ends the wait when the caller has hung up.</param>
    public async Task<string> Find(string picture, string address, string sender, CancellationToken gone)
    {
        var width = Array.Find(Widths, width => address.Contains($"/upload/w_{width}/", StringComparison.Ordinal));
        if (width == 0)
            return picture;
        var thumbnail = FileOf(picture, width);
        if (!File.Exists(thumbnail) && options.HasRoomFor(0))
        {
            using var turn = await limits.WaitForSlowWork(sender, gone);
            await _free.WaitAsync(gone);
            try
            {
                if (!File.Exists(thumbnail))
                    Make(thumbnail, picture, width);
            }
            finally
            {
                _free.Release();
            }
        }
        return new FileInfo(thumbnail) is { Exists: true, Length: > 0 } ? thumbnail : picture;
    }

    public static void Delete(string picture)
    {
        foreach (var width in Widths)
            File.Delete(FileOf(picture, width));
    }

    private static string FileOf(string picture, int width) => $"{picture}.w_{width}";

    /// <summary>The file stays empty when the picture cannot be read or the copy would not be smaller.</summary>
    private static void Make(string thumbnail, string picture, int width)
    {
        var whole = File.ReadAllBytes(picture);
        var scaled = Scale(whole, width);
        PrivateFiles.Write(thumbnail, scaled?.Length < whole.Length ? scaled : []);
        // The player may have deleted the picture meanwhile.
        if (!File.Exists(picture))
            File.Delete(thumbnail);
    }

    private static byte[]? Scale(byte[] picture, int width)
    {
        using var whole = PhotoFile.Decode(picture, Images.MaxSide);
        if (whole == null || whole.Width <= width)
            return null;
        // A little more, since the size is rounded down.
        using var scaled = PhotoFile.Turn(whole, quarters: 0, (width + 0.01f) / whole.Width);
        return PhotoFile.Encode(scaled).File;
    }
}
