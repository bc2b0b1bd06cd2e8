using System.Net.Http.Headers;
using System.Text;

namespace Engine;

/// <summary>The answer to a call, or the reason why there is none.</summary>
/// <param name="Status">HTTP status. 0 when the server did not answer.</param>
/// <param name="Fault">Reason for a missing answer or an error status. Empty after a success.</param>
public sealed record WebReply(int Status, byte[] Bytes, string Fault)
{
    public bool Ok => Status is >= 200 and < 300;
    public bool Answered => Status != 0;
    public string Body => Encoding.UTF8.GetString(Bytes);
}

public sealed record WebFile(string Field, string Name, string Type, byte[] Bytes);

/// <summary>
/// Calls web addresses (only http and https). A call never throws. It always gives one reply, on the main thread when awaited
/// there.
/// </summary>
public sealed class WebClient : IDisposable
{
    /// <summary>Bytes of an answer. Pictures are smaller, and a broken server may never stop sending.</summary>
    private const int MaxBytes = 10 * 1024 * 1024;

    /// <summary>
    /// Bytes per second. The timeout grows with the size of an upload, so that a photo can be sent over a connection this slow.
    /// </summary>
    private const int MinSpeed = 5000;

    private readonly HttpClient _http;
    private readonly TimeSpan _timeout;

    /// <param name="handler">Replaces the network in tests.</param>
    /// <param name="timeout">For all calls. Uploads get additional time for their size.</param>
    public WebClient(HttpMessageHandler? handler = null, TimeSpan? timeout = null)
    {
        _timeout = timeout ?? TimeSpan.FromSeconds(30);
        _http = new HttpClient(
            handler ?? new SocketsHttpHandler { ConnectCallback = async (context, stop) => await HostLine.Open(context.DnsEndPoint, stop) }
        )
        {
            Timeout = Timeout.InfiniteTimeSpan,
            MaxResponseContentBufferSize = MaxBytes,
        };
    }

    public Task<WebReply> GetText(string address, IReadOnlyDictionary<string, string>? headers = null) =>
        Send(HttpMethod.Get, address, null, headers);

    public Task<WebReply> GetBytes(string address) => Send(HttpMethod.Get, address, null, null);

    public Task<WebReply> PostJson(string address, string json, IReadOnlyDictionary<string, string>? headers = null) =>
        Send(HttpMethod.Post, address, new StringContent(json, Encoding.UTF8, "application/json"), headers);

    /// <summary>Sends the fields in this order, then the file.</summary>
    public Task<WebReply> PostForm(
        string address,
        IEnumerable<KeyValuePair<string, string>> fields,
        WebFile? file = null,
        IReadOnlyDictionary<string, string>? headers = null
    )
    {
        var form = new MultipartFormDataContent();
        foreach (var (name, value) in fields)
            form.Add(new StringContent(value), Quoted(name));
        if (file != null)
        {
            var content = new ByteArrayContent(file.Bytes);
            content.Headers.ContentType = MediaTypeHeaderValue.Parse(file.Type);
            form.Add(content, Quoted(file.Field), Quoted(file.Name));
        }
        return Send(HttpMethod.Post, address, form, headers);
    }

    private static string Quoted(string text) => $"\"{text.Replace("\"", "%22").Replace("\r", "%0D").Replace("\n", "%0A")}\"";

    private async Task<WebReply> Send(HttpMethod method, string address, HttpContent? content, IReadOnlyDictionary<string, string>? headers)
    {
        using (content)
        {
            if (
                !Uri.TryCreate(address, UriKind.Absolute, out var uri)
                || (uri.Scheme != Uri.UriSchemeHttp && uri.Scheme != Uri.UriSchemeHttps)
            )
            {
                return new(0, [], "not a web address");
            }

            using var request = new HttpRequestMessage(method, uri) { Content = content };
            foreach (var (name, value) in headers ?? new Dictionary<string, string>())
            {
                if (!request.Headers.TryAddWithoutValidation(name, value))
                    content?.Headers.TryAddWithoutValidation(name, value);
            }

            using var deadline = new CancellationTokenSource(
                _timeout + TimeSpan.FromSeconds((content?.Headers.ContentLength ?? 0) / MinSpeed)
            );
            try
            {
                using var response = await _http.SendAsync(request, deadline.Token);
                var bytes = await response.Content.ReadAsByteArrayAsync();
                return new(
                    (int)response.StatusCode,
                    bytes,
                    response.IsSuccessStatusCode ? "" : $"{(int)response.StatusCode} {response.ReasonPhrase}"
                );
            }
            catch (OperationCanceledException)
            {
                return new(0, [], "Request timeout");
            }
            catch (HttpRequestException e)
            {
                return new(0, [], e.Message);
            }
        }
    }

    public void Dispose() => _http.Dispose();
}
