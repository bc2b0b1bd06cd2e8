using System.Buffers.Binary;
using System.Diagnostics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Velmora.Play;

/// <summary>A virtual screen on which the programs open their windows.</summary>
internal sealed class Display : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-display-").FullName;
    private readonly Process _server;

    public Display(int width, int height)
    {
        _server = Process.Start(
            new ProcessStartInfo(
                "Xvfb",
                ["-displayfd", "1", "-screen", "0", $"{width}x{height}x24", "-fbdir", _folder, "-nolisten", "tcp", "-nocursor", "-noreset"]
            )
            {
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            }
        )!;
        _server.BeginErrorReadLine();
        Name = ":" + _server.StandardOutput.ReadLine();
    }

    public string Name { get; }

    /// <summary>
    /// A picture of the whole screen. The virtual screen stores it in a file with a header, a colour table and the pixels.
    /// </summary>
    public SKBitmap Picture()
    {
        var file = File.ReadAllBytes(Path.Combine(_folder, "Xvfb_screen0"));
        int Field(int index) => BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(index * 4));
        int start = Field(0) + Field(19) * 12,
            row = Field(12);
        var picture = new SKBitmap(new SKImageInfo(Field(4), Field(5), SKColorType.Bgra8888, SKAlphaType.Opaque));
        for (var y = 0; y < picture.Height; y++)
            Marshal.Copy(file, start + y * row, picture.GetPixels() + y * picture.RowBytes, picture.Width * 4);
        return picture;
    }

    public void Dispose()
    {
        _server.Kill();
        _server.WaitForExit();
        Directory.Delete(_folder, recursive: true);
    }
}
