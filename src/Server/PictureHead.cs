using System.Buffers.Binary;

namespace Velmora.Server;

/// <summary>What a picture's first bytes say about it. A small file can claim any size, and whoever shows it pays for that.</summary>
internal sealed record PictureHead(string Kind, int Width, int Height)
{
    /// <summary>None when it is no picture that the game shows.</summary>
    public static PictureHead? Read(ReadOnlySpan<byte> bytes) =>
        bytes switch
        {
            [
                0x89,
                (byte)'P',
                (byte)'N',
                (byte)'G',
                13,
                10,
                26,
                10,
                0,
                0,
                0,
                13,
                (byte)'I',
                (byte)'H',
                (byte)'D',
                (byte)'R',
                _,
                _,
                _,
                _,
                _,
                _,
                _,
                _,
                ..,
            ] => new("png", BinaryPrimitives.ReadInt32BigEndian(bytes[16..]), BinaryPrimitives.ReadInt32BigEndian(bytes[20..])),
            [0xFF, 0xD8, ..] => Jpeg(bytes[2..]),
            _ => null,
        };

    // Anything out of the ordinary before the size is refused, so that no decoder can find another one.
    private static PictureHead? Jpeg(ReadOnlySpan<byte> rest)
    {
        while (rest is [0xFF, var marker, _, _, _, _, _, _, _, ..])
        {
            if (marker is >= 0xC0 and <= 0xCF and not (0xC4 or 0xC8 or 0xCC))
                return new("jpg", BinaryPrimitives.ReadUInt16BigEndian(rest[7..]), BinaryPrimitives.ReadUInt16BigEndian(rest[5..]));
            var length = 2 + BinaryPrimitives.ReadUInt16BigEndian(rest[2..]);
            if (marker is not (0xC4 or 0xDB or 0xDD or 0xFE or >= 0xE0 and <= 0xEF) || length < 4 || length > rest.Length)
                return null;
            rest = rest[length..];
        }
        return null;
    }
}
