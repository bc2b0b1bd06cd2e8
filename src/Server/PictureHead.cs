using System.Buffers.Binary;

namespace Velmora.Server;

/// <summary>The kind of a picture, "png" or "jpg", and its size in pixels, read from the beginning of its file.</summary>
internal sealed record PictureHead(string Kind, int Width, int Height)
{
    public const byte FirstOfPng = 0x89;

    private static readonly byte[] Png = [FirstOfPng, .. "PNG\r\n\x1a\n\0\0\0\rIHDR"u8];

    /// <returns>Null for anything but a PNG or JPEG.</returns>
    public static PictureHead? Read(ReadOnlySpan<byte> picture)
    {
        if (picture is [0xFF, 0xD8, ..])
            return ReadJpeg(picture[2..]);
        return picture.StartsWith(Png) && picture[Png.Length..] is { Length: >= 8 } size
            ? new("png", BinaryPrimitives.ReadInt32BigEndian(size), BinaryPrimitives.ReadInt32BigEndian(size[4..]))
            : null;
    }

    /// <summary>
    /// Reads the segments of a JPEG up to the one with the size. Segments that cameras do not write there are refused: a decoder could
    /// read them in another way and find a much larger size.
    /// </summary>
    private static PictureHead? ReadJpeg(ReadOnlySpan<byte> rest)
    {
        while (rest is [0xFF, var kind, _, _, _, _, _, _, _, ..])
        {
            if (kind is >= 0xC0 and <= 0xCF and not (0xC4 or 0xC8 or 0xCC))
                return new("jpg", BinaryPrimitives.ReadUInt16BigEndian(rest[7..]), BinaryPrimitives.ReadUInt16BigEndian(rest[5..]));
            var length = 2 + BinaryPrimitives.ReadUInt16BigEndian(rest[2..]);
            if (kind is not (0xC4 or 0xDB or 0xDD or 0xFE or >= 0xE0 and <= 0xEF) || length < 4 || length > rest.Length)
                return null;
            rest = rest[length..];
        }
        return null;
    }
}
