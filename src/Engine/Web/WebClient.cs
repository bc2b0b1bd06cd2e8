using System.Net.Http.Headers;
using System.Text;

namespace Engine;

/// <summary>The one answer to a call: what the server said, or why there is none.</summary>
/// <param name="Status">The server's status; 0 when it did not answer.</param>
/// <param name="Fault">Why there is no answer or why it is a refusal; empty after a success.</param>
public sealed record WebReply(int Status, byte[] Bytes, string Fault)
{
    public bool Ok => Status is >= 200 and < 300;
    public bool Answered => Status != 0;
    public string Body => Encoding.UTF8.GetString(Bytes);
}

public sealed record WebFile(string Field, string Name, string Type, byte[] Bytes);

/// <summary>
/// Calls to web addresses (http and https only). No call raises; each gives exactly one reply, on the main thread when awaited
/// there.
/// </summary>
public sealed class WebClient : IDisposable
{
    /// <summary>Bytes. Pictures are smaller, and an answer may have no end.</summary>
    private const int Largest = 10 * 1024 * 1024;

    /// <summary>Bytes a second. On such a line a photo is on its way for a minute, and would never arrive.</summary>
    private const int Slowest = 5000;

    private readonly HttpClient _http;
    private readonly TimeSpan _timeout;

    /// <param name="handler">Stands in for the network in tests.</param>
    /// <param name="timeout">For all but what is sent, which may take longer.</param>
    public WebClient(HttpMessageHandler? handler = null, TimeSpan? timeout = null)
    {
        _timeout = timeout ?? TimeSpan.FromSeconds(30);
        _http = new HttpClient(
            handler ?? new SocketsHttpHandler { ConnectCallback = async (context, stop) => await HostLine.Open(context.DnsEndPoint, stop) }
        )
        {
            Timeout = Timeout.InfiniteTimeSpan,
            MaxResponseContentBufferSize = Largest,
        };
    }

    public Task<WebReply> GetText(string address, IReadOnlyDictionary<string, string>? headers = null) =>
        Send(HttpMethod.Get, address, null, headers);

    public Task<WebReply> GetBytes(string address) => Send(HttpMethod.Get, address, null, null);

    public Task<WebReply> PostJson(string address, string json, IReadOnlyDictionary<string, string>? headers = null) =>
        Send(HttpMethod.Post, address, new StringContent(json, Encoding.UTF8, "application/json"), headers);

    /// <summary>Sends the fields in their order, then the file.</summary>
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

            using var patience = new CancellationTokenSource(
                _timeout + TimeSpan.FromSeconds((content?.Headers.ContentLength ?? 0) / Slowest)
            );
            try
            {
                using var response = await _http.SendAsync(request, patience.Token);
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
