using System.Net;
using System.Net.Sockets;

namespace Engine;

/// <summary>
/// Opens a connection to a host with several addresses. Some networks reach only a few of them, so the next address is tried
/// after a short time, and the first that answers is used.
/// </summary>
public static class HostLine
{
    private static readonly TimeSpan NextAddress = TimeSpan.FromSeconds(0.25);

    // Linux numbers for the TCP user timeout, and its value in ms. By default, data that is not acknowledged keeps a dead
    // connection open for many minutes, and no keep-alive probes are sent meanwhile.
    private const int Tcp = 6,
        UserTimeout = 18,
        MaxUnacknowledged = 20_000;

    public static async Task<Stream> Open(DnsEndPoint host, CancellationToken stop)
    {
        using var others = CancellationTokenSource.CreateLinkedTokenSource(stop);
        try
        {
            var left = new Queue<IPAddress>(await Dns.GetHostAddressesAsync(host.Host, stop));
            var attempts = new List<Task<Socket>>();
            while (true)
            {
                if (left.TryDequeue(out var address))
                    attempts.Add(Connect(new(address, host.Port), others.Token));
                if (await Task.WhenAny(left.Count > 0 ? [.. attempts, Task.Delay(NextAddress, stop)] : attempts) is not Task<Socket> first)
                    continue;
                attempts.Remove(first);
                if (first.IsCompletedSuccessfully || attempts.Count + left.Count == 0)
                    return new NetworkStream(await first, ownsSocket: true);
            }
        }
        finally
        {
            others.Cancel();
        }
    }

    private static async Task<Socket> Connect(IPEndPoint address, CancellationToken stop)
    {
        var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            // Detect dead connections early. After a change of the network, each old connection would otherwise cost a failed
            // call and half a minute.
            socket.SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.KeepAlive, true);
            socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveTime, 5);
            socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveInterval, 1);
            socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveRetryCount, 3);
            if (OperatingSystem.IsLinux())
                socket.SetRawSocketOption(Tcp, UserTimeout, BitConverter.GetBytes(MaxUnacknowledged));
            await socket.ConnectAsync(address, stop);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
