/*
 * Keeps uploaded pictures in memory under a random name and returns the bytes when a GET path ends
 * in that name, whatever its folder or extension. A request with any other method counts as an
 * upload, and its JSON reply carries the url under which a later GET finds the picture.
 */
using System.Collections.Concurrent;
using System.Net;

namespace Velmora.Gallery;

/// <summary>Accepts every uploaded picture and returns it on request.</summary>
public sealed class StandInPictureHost : HttpMessageHandler
{
    private readonly ConcurrentDictionary<string, byte[]> _taken = [];

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        if (request.Method == HttpMethod.Get)
        {
            return _taken.TryGetValue(Path.GetFileNameWithoutExtension(request.RequestUri!.AbsolutePath), out var picture)
                ? new(HttpStatusCode.OK) { Content = new ByteArrayContent(picture) }
                : new(HttpStatusCode.NotFound);
        }
        // Form fields without a file name are skipped; First throws when no part has one.
        var file = ((MultipartFormDataContent)request.Content!).First(part => part.Headers.ContentDisposition?.FileName != null);
        var name = Guid.NewGuid().ToString("N");
        _taken[name] = await file.ReadAsByteArrayAsync(cancellationToken);
        return new(HttpStatusCode.OK)
        {
            Content = new StringContent($$"""{"url":"http://images.invalid/{{name}}.png","version":7,"public_id":"Icons/{{name}}"}"""),
        };
    }
}
