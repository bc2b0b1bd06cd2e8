using System.Buffers.Binary;
using SkiaSharp;

namespace Velmora;

/// <summary>Reads pictures from files and downloads, and packs those that are sent.</summary>
internal static class PhotoFile
{
    // A few kilobytes can claim to be a picture of any size, and each point takes four bytes. A photo of the player's own may have
    // as many points as cameras make, as long as it can be read smaller.
    private const long MaxPoints = 4096 * 4096,
        MaxOwnPoints = 16 * MaxPoints,
        MaxOwnRead = 4 * MaxPoints;

    /// <summary>No photo's file is longer. A download may be, and is all in the memory before anybody sees that it is no picture.</summary>
    private const long LongestOwn = 100_000_000;

    /// <summary>
    /// A JPEG may come in passes over the whole picture, of which cameras and programs make about ten. Hundreds of pictures with a hundred
    /// nearly empty ones each would hold up all others for a minute.
    /// </summary>
    private const int MaxPasses = 20;

    private const int JpegQuality = 90;

    private static readonly string[] Endings = [".jpg", ".jpeg", ".png", ".webp", ".gif", ".bmp"];

    public static bool Is(string path) => Endings.Contains(Path.GetExtension(path), StringComparer.OrdinalIgnoreCase);

    public static SKImage? Load(string path, int largest)
    {
        try
        {
            // What has no length is a device or a pipe: reading it would never end.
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

    /// <summary>The picture upright, its longer side at most this many pixels; none from bytes without one or with a huge one.</summary>
    public static SKImage? Decode(byte[] bytes, int largest)
    {
        // Not of the player's own: many phones write a short film behind a photo, in which the same letters stand by chance.
        if (bytes is [0xFF, 0xD8, ..] && MemoryExtensions.Count<byte>(bytes, (ReadOnlySpan<byte>)[0xFF, 0xDA]) > MaxPasses)
        {
            Log.Warn("A picture in too many passes is not read");
            return null;
        }
        return Decode(bytes, largest, MaxPoints, MaxPoints);
    }

    private static SKImage? Decode(byte[] bytes, int largest, long mostPoints, long mostRead)
    {
        try
        {
            using var data = SKData.CreateCopy(OnlyPoints(bytes));
            using var codec = SKCodec.Create(data);
            if (codec == null)
                return null;
            var whole = codec.Info;
            var scale = MathF.Min(1, (float)largest / Math.Max(whole.Width, whole.Height));
            // Some kinds are read smaller right away, others are not.
            var read = codec.GetScaledDimensions(scale);
            if ((long)whole.Width * whole.Height > mostPoints || (long)read.Width * read.Height > mostRead)
            {
                Log.Warn($"A picture of {whole.Width} x {whole.Height} points is not read");
                return null;
            }
            var alpha = whole.AlphaType == SKAlphaType.Opaque ? SKAlphaType.Opaque : SKAlphaType.Premul;
            using var bitmap = new SKBitmap(new SKImageInfo(read.Width, read.Height, SKImageInfo.PlatformColorType, alpha));
            if (codec.GetPixels(bitmap.Info, bitmap.GetPixels()) is not (SKCodecResult.Success or SKCodecResult.IncompleteInput))
                return null;
            // Or the image would be a copy, of as many megabytes again.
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
    /// Beside its points a PNG may hold hundreds of packed texts, or a colour profile of gigabytes. The decoder unpacks them all, and
    /// whoever shows such a picture of a stranger's would need gigabytes, or seconds. So only what it cannot do without is left to it.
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
            // Such parts begin with a capital. The others here say what can be seen through, and which way is up.
            if (name[0] < 'a' || name.SequenceEqual("tRNS"u8) || name.SequenceEqual("eXIf"u8))
                kept.Write(rest[..length]);
            rest = rest[length..];
        }
        return kept.GetBuffer().AsSpan(0, (int)kept.Length);
    }

    /// <summary>
    /// The smaller of PNG and JPEG, since the player has limited room on the server. Always a PNG when something shows through.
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

    /// <summary>A copy turned clockwise.</summary>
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
