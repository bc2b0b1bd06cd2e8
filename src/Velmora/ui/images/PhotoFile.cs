using System.Buffers.Binary;
using SkiaSharp;

namespace Velmora;

/// <summary>Decodes pictures from files and downloads, and encodes those that are uploaded.</summary>
internal static class PhotoFile
{
    // Limits in pixels, at four bytes each: a file of a few kilobytes can claim to be a picture of any size. The player's own photo may
    // be as large as cameras make them, if the decoder can scale it down while reading.
    private const long MaxPoints = 4096 * 4096,
        MaxOwnPoints = 16 * MaxPoints,
        MaxOwnRead = 4 * MaxPoints;

    /// <summary>
    /// Maximum size in bytes of a file that the player picks. No photo is larger, and the whole file is in memory before the decoder
    /// can reject it.
    /// </summary>
    private const long LongestOwn = 100_000_000;

    /// <summary>
    /// Maximum number of scans in a progressive JPEG. Cameras and programs write about ten. Hundreds of pictures with a hundred nearly
    /// empty scans each would block the decoder for a minute.
    /// </summary>
    private const int MaxPasses = 20;

    private const int JpegQuality = 90;

    private static readonly string[] Endings = [".jpg", ".jpeg", ".png", ".webp", ".gif", ".bmp"];

    public static bool Is(string path) => Endings.Contains(Path.GetExtension(path), StringComparer.OrdinalIgnoreCase);

    public static SKImage? Load(string path, int largest)
    {
        try
        {
            // A device or a pipe has no length, and reading it would never end.
            var file = new FileInfo(path);
            file = (FileInfo?)file.ResolveLinkTarget(returnFinalTarget: true) ?? file;
            return file.Length is 0 or > LongestOwn ? null : Decode(File.ReadAllBytes(path), largest, MaxOwnPoints, MaxOwnRead);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"The picture cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>
    /// Decodes a downloaded picture upright, its longer side at most this many pixels. Null when the bytes are no picture or a huge
    /// one.
    /// </summary>
    public static SKImage? Decode(byte[] bytes, int largest)
    {
        // The player's own photos are not checked: many phones append a short video, in which the marker bytes occur by chance.
        if (bytes is [0xFF, 0xD8, ..] && MemoryExtensions.Count<byte>(bytes, (ReadOnlySpan<byte>)[0xFF, 0xDA]) > MaxPasses)
        {
            Log.Warn($"A downloaded JPEG with more than {MaxPasses} scans is ignored");
            return null;
        }
        return Decode(bytes, largest, MaxPoints, MaxPoints);
    }

    private static SKImage? Decode(byte[] bytes, int largest, long maxPoints, long maxRead)
    {
        try
        {
            using var data = SKData.CreateCopy(OnlyPoints(bytes));
            using var codec = SKCodec.Create(data);
            if (codec == null)
                return null;
            var whole = codec.Info;
            var scale = MathF.Min(1, (float)largest / Math.Max(whole.Width, whole.Height));
            // Only some formats can be scaled down while reading.
            var read = codec.GetScaledDimensions(scale);
            if ((long)whole.Width * whole.Height > maxPoints || (long)read.Width * read.Height > maxRead)
            {
                Log.Warn($"A picture of {whole.Width} x {whole.Height} pixels is too large and is ignored");
                return null;
            }
            var alpha = whole.AlphaType == SKAlphaType.Opaque ? SKAlphaType.Opaque : SKAlphaType.Premul;
            using var bitmap = new SKBitmap(new SKImageInfo(read.Width, read.Height, SKImageInfo.PlatformColorType, alpha));
            if (codec.GetPixels(bitmap.Info, bitmap.GetPixels()) is not (SKCodecResult.Success or SKCodecResult.IncompleteInput))
                return null;
            // Without this, the image would be a copy and take the memory twice.
            bitmap.SetImmutable();
            using var pixels = SKImage.FromBitmap(bitmap);
            var quarters = codec.EncodedOrigin switch
            {
                SKEncodedOrigin.RightTop => 1,
                SKEncodedOrigin.BottomRight => 2,
                SKEncodedOrigin.LeftBottom => 3,
                _ => 0,
            };
            return Turn(pixels, quarters, MathF.Min(1, (float)largest / Math.Max(read.Width, read.Height)));
        }
        catch (Exception e) when (e is ArgumentException or OutOfMemoryException)
        {
            Log.Warn($"The picture cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>
    /// Removes the metadata of a PNG. A small file can hold hundreds of compressed texts, or a colour profile of gigabytes: the decoder
    /// would unpack them all and take gigabytes of memory, or seconds.
    /// </summary>
    private static ReadOnlySpan<byte> OnlyPoints(ReadOnlySpan<byte> picture)
    {
        const int Sign = 8,
            Frame = 12;
        if (picture is not [0x89, (byte)'P', (byte)'N', (byte)'G', _, _, _, _, ..])
            return picture;
        var kept = new MemoryStream(picture.Length);
        kept.Write(picture[..Sign]);
        for (var rest = picture[Sign..]; rest.Length >= Frame; )
        {
            var length = (int)Math.Min(rest.Length, Frame + (long)BinaryPrimitives.ReadUInt32BigEndian(rest));
            var name = rest[4..8];
            // Keep the critical chunks, whose names begin with a capital, and those for transparency and orientation.
            if (name[0] < 'a' || name.SequenceEqual("tRNS"u8) || name.SequenceEqual("eXIf"u8))
                kept.Write(rest[..length]);
            rest = rest[length..];
        }
        return kept.GetBuffer().AsSpan(0, (int)kept.Length);
    }

    /// <summary>
    /// The smaller of PNG and JPEG, to save the player's space on the server. A picture with transparency is always a PNG.
    /// </summary>
    public static (byte[] File, string Ending) Encode(SKImage picture)
    {
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        using var pixels = picture.PeekPixels();
        if (pixels?.ComputeIsOpaque() == true && EncodeJpeg(picture) is var jpeg && jpeg.Length < png.Size)
            return (jpeg, ".jpg");
        return (png.ToArray(), ".png");
    }

    public static byte[] EncodeJpeg(SKImage picture)
    {
        using var data = picture.Encode(SKEncodedImageFormat.Jpeg, JpegQuality);
        return data.ToArray();
    }

    /// <summary>A copy, turned clockwise by a number of right angles.</summary>
    public static SKImage Turn(SKImage image, int quarters, float scale = 1)
    {
        float width = image.Width * scale,
            height = image.Height * scale;
        var (w, h) = quarters % 2 == 0 ? (width, height) : (height, width);
        using var surface = SKSurface.Create(
            new SKImageInfo(Math.Max(1, (int)w), Math.Max(1, (int)h), SKImageInfo.PlatformColorType, image.AlphaType)
        );
        var canvas = surface.Canvas;
        canvas.Translate(w / 2, h / 2);
        canvas.RotateDegrees(90 * quarters);
        canvas.DrawImage(image, new SKRect(-width / 2, -height / 2, width / 2, height / 2), Sampling.Smooth);
        return surface.Snapshot();
    }
}
