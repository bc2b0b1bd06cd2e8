using System.Security.Cryptography;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http.Features;

namespace Velmora.Server;

/// <summary>
/// Keeps the pictures that players upload, where no picture host does. Names are made here at random, so nobody can change or
/// guess another player's picture; only the profile, which takes a sign-in to change, says whose it is.
/// </summary>
[Service]
internal sealed partial class Images(ServerOptions options, TimeProvider clock)
{
    public const string UploadPath = "/v1_1/zingwell/upload", DownloadPath = "/zingwell/image/upload/";

    private const int LargestPicture = 6 * 1024 * 1024;

    private readonly string _folder = Path.Combine(options.DataFolder, "images");

    // The folder and width in front of the name are for hosts that sort and scale.
    [GeneratedRegex("/([0-9a-f]{32})(\\.[a-z]+)?$")]
    private static partial Regex Name { get; }

    public async Task<object> Take(HttpContext context)
    {
        context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = LargestPicture;
        if (!context.Request.HasFormContentType || (await Form(context)).Files["file"] is not { Length: > 0 } file)
            throw new ProtocolError(400, 3, "The form holds no file");
        using var bytes = new MemoryStream();
        await file.CopyToAsync(bytes, context.RequestAborted);
        if (Kind(bytes.GetBuffer()) is not { } kind)
            throw new ProtocolError(400, 3, "The file is no picture");
        PrivateFiles.CreateFolder(_folder);
        var name = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        PrivateFiles.Write(Path.Combine(_folder, name), bytes.GetBuffer().AsSpan(0, (int)bytes.Length));
        var version = clock.GetUtcNow().ToUnixTimeSeconds();
        return new
        {
            url = $"{options.ImageHost.TrimEnd('/')}{DownloadPath}v{version}/PlayerContent/{name}.{kind}",
            version,
            public_id = "PlayerContent/" + name,
        };
    }

    public async Task Give(HttpContext context, string path)
    {
        var file = Name.Match(path) is { Success: true } match ? Path.Combine(_folder, match.Groups[1].Value) : null;
        if (!File.Exists(file))
            throw new ProtocolError(404, 5, "There is no such picture");
        var bytes = await File.ReadAllBytesAsync(file, context.RequestAborted);
        context.Response.ContentType = Kind(bytes) == "png" ? "image/png" : "image/jpeg";
        context.Response.Headers.CacheControl = "public, max-age=31536000, immutable";
        await context.Response.Body.WriteAsync(bytes, context.RequestAborted);
    }

    private static async Task<IFormCollection> Form(HttpContext context)
    {
        try
        {
            return await context.Request.ReadFormAsync(context.RequestAborted);
        }
        catch (Exception e) when (e is InvalidDataException or BadHttpRequestException)
        {
            throw new ProtocolError(400, 3, "The form cannot be read");
        }
    }

    // By what the file holds, whatever its sender calls it.
    private static string? Kind(byte[] bytes) => bytes switch
    {
        [0xFF, 0xD8, 0xFF, ..] => "jpg",
        [0x89, (byte)'P', (byte)'N', (byte)'G', ..] => "png",
        _ => null,
    };
}
