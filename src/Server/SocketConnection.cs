using System.Net.WebSockets;
using System.Text.Json;
using System.Threading.Channels;

namespace Velmora.Server;

/// <summary>One open socket of a game.</summary>
internal sealed class SocketConnection(Session session, bool isOnline) : IDisposable
{
    /// <summary>Maximum messages that the client has not read yet. With more the connection is closed.</summary>
    private const int MaxUnread = 256;

    /// <summary>Maximum calls that wait for the one before. More are not read yet.</summary>
    private const int MaxWaiting = 16;

    /// <summary>Bytes that are sent at once. Each part has the timeout <see cref="Http.Patience"/>, also on a slow connection.</summary>
    private const int PartLength = 16 * 1024;

    private readonly Channel<(byte[] Text, TaskCompletionSource? Sent)> _outgoing = Channel.CreateBounded<(byte[], TaskCompletionSource?)>(
        MaxUnread
    );
    private readonly Channel<byte[]> _incoming = Channel.CreateBounded<byte[]>(MaxWaiting);
    private readonly CancellationTokenSource _gone = new();
    private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);

    public Session Session => session;

    public bool IsOnline => isOnline;

    public Task Ended => _ended.Task;

    public CancellationToken Gone => _gone.Token;

    public void Send(byte[] text)
    {
        if (!_outgoing.Writer.TryWrite((text, null)))
            Finish();
    }

    /// <summary>Sends what is waiting, then closes the socket.</summary>
    public void Finish() => _outgoing.Writer.TryComplete();

    /// <summary>Runs until either side closes the socket.</summary>
    /// <param name="answer">Answers a message. The messages are answered one after the other.</param>
    public async Task Run(WebSocket socket, Func<byte[], Task<byte[]>> answer, CancellationToken stop)
    {
        var writing = Write(socket, stop);
        var reading = Task.WhenAll(Read(socket, stop), AnswerAll(answer));
        await Task.WhenAny(writing, reading);
        Finish();
        // The client may still send something before it closes too.
        await Task.WhenAny(Task.WhenAll(writing, reading), Task.Delay(TimeSpan.FromSeconds(2), stop));
    }

    public void Dispose()
    {
        _ended.TrySetResult();
        _gone.Cancel();
    }

    private async Task Write(WebSocket socket, CancellationToken stop)
    {
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(stop, Gone);
        try
        {
            await foreach (var (text, sent) in _outgoing.Reader.ReadAllAsync(patience.Token))
            {
                for (var at = 0; at < text.Length; at += PartLength)
                {
                    var part = text.AsMemory(at, Math.Min(PartLength, text.Length - at));
                    patience.CancelAfter(Http.Patience);
                    await socket.SendAsync(part, WebSocketMessageType.Text, at + PartLength >= text.Length, patience.Token);
                }
                patience.CancelAfter(Timeout.InfiniteTimeSpan);
                sent?.SetResult();
            }
            patience.CancelAfter(Http.Patience);
            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, patience.Token);
        }
        catch (Exception failure) when (failure is WebSocketException or OperationCanceledException)
        {
            // The connection is lost, or the client reads nothing.
        }
    }

    /// <summary>Reads on while calls wait. Otherwise pings would get no answer, and the client would take the connection for lost.</summary>
    private async Task Read(WebSocket socket, CancellationToken stop)
    {
        var buffer = new byte[4096];
        var length = 0;
        try
        {
            while (await socket.ReceiveAsync(buffer.AsMemory(length), stop) is { MessageType: not WebSocketMessageType.Close } part)
            {
                length += part.Count;
                if (part.EndOfMessage)
                {
                    await _incoming.Writer.WriteAsync(buffer[..length], Gone);
                    length = 0;
                }
                else if (length == Http.LargestFromStranger)
                {
                    break;
                }
                else if (length == buffer.Length)
                {
                    Array.Resize(ref buffer, length * 2);
                }
            }
        }
        catch (Exception failure) when (failure is WebSocketException or OperationCanceledException or ChannelClosedException)
        {
            // The connection is lost.
        }
        _incoming.Writer.TryComplete();
    }

    private async Task AnswerAll(Func<byte[], Task<byte[]>> answer)
    {
        try
        {
            await foreach (var message in _incoming.Reader.ReadAllAsync(Gone))
            {
                var sent = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
                // The next call waits until this answer is on its way: unread answers would fill the memory.
                if (_outgoing.Writer.TryWrite((await answer(message), sent)))
                    await Task.WhenAny(sent.Task, Ended);
            }
        }
        catch (Exception failure) when (failure is OperationCanceledException or JsonException)
        {
            // The connection is lost, or the client has sent invalid JSON.
            Finish();
        }
    }
}
