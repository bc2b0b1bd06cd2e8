using System.Net.WebSockets;
using Nakama;

namespace Velmora;

/// <summary>
/// The connection of one realtime socket. It uses the HTTP client of all other calls and so the same certificate check. The
/// library's own adapter also downloads certificate revocation lists. It never connects if that fails or if the date of the
/// device is some days ahead.
/// </summary>
internal sealed class SocketLine(HttpClient http) : ISocketAdapter
{
    private const int LongestMessage = 256 * 1024;
    private static readonly TimeSpan BetweenSigns = TimeSpan.FromSeconds(15);

    private readonly ClientWebSocket _socket = new();

    public event Action? Connected;
    public event Action<string>? Closed;
    public event Action<Exception>? ReceivedError;
    public event Action<ArraySegment<byte>>? Received;

    public bool IsConnected => _socket.State == WebSocketState.Open;
    public bool IsConnecting => _socket.State == WebSocketState.Connecting;

    public async Task ConnectAsync(Uri uri, int timeout)
    {
        _socket.Options.KeepAliveInterval = _socket.Options.KeepAliveTimeout = BetweenSigns;
        using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(timeout));
        await _socket.ConnectAsync(uri, http, patience.Token);
        Connected?.Invoke();
        _ = Task.Run(Listen);
    }

    public Task SendAsync(ArraySegment<byte> buffer, bool reliable = true, CancellationToken canceller = default) =>
        _socket.SendAsync(buffer, WebSocketMessageType.Text, endOfMessage: true, canceller);

    public async Task CloseAsync()
    {
        if (IsConnected)
            await _socket.CloseAsync(WebSocketCloseStatus.NormalClosure, "", CancellationToken.None);
        else
            _socket.Abort();
    }

    private async Task Listen()
    {
        var message = new byte[LongestMessage];
        var length = 0;
        try
        {
            while (length < message.Length)
            {
                var part = await _socket.ReceiveAsync(message.AsMemory(length), CancellationToken.None);
                if (part.MessageType == WebSocketMessageType.Close)
                {
                    if (_socket.State == WebSocketState.CloseReceived)
                        await _socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", CancellationToken.None);
                    break;
                }
                length += part.Count;
                if (!part.EndOfMessage)
                    continue;
                Read(new(message, 0, length));
                length = 0;
            }
        }
        catch (Exception e) when (e is WebSocketException or OperationCanceledException or ObjectDisposedException)
        {
            // The connection has dropped or the game has closed it.
        }
        _socket.Dispose();
        Closed?.Invoke("");
    }

    private void Read(ArraySegment<byte> message)
    {
        try
        {
            Received?.Invoke(message);
        }
        catch (Exception e)
        {
            ReceivedError?.Invoke(e);
        }
    }
}
