using System.Net;
using System.Net.Sockets;

namespace Engine;

/// <summary>
/// A connection to a host. It may have several addresses, and networks often lead to some of them only. So each is tried a moment after the one
/// before, and whichever answers first is taken.
/// </summary>
public static class HostLine
{
    private static readonly TimeSpan NextAddress = TimeSpan.FromSeconds(0.25);

    // As the system calls them: its own patience with what is sent and not acknowledged takes many minutes, and the signs of life below wait for that.
    private const int Tcp = 6,
        UserTimeout = 18,
        LongestUnheard = 20_000;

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
        var line = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            // A computer that goes over to another network hears nothing of its old connections any more. Each would take a call and half a minute.
            line.SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.KeepAlive, true);
            line.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveTime, 5);
            line.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveInterval, 1);
            line.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveRetryCount, 3);
            if (OperatingSystem.IsLinux())
                line.SetRawSocketOption(Tcp, UserTimeout, BitConverter.GetBytes(LongestUnheard));
            await line.ConnectAsync(address, stop);
            return line;
        }
        catch
        {
            line.Dispose();
            throw;
        }
    }
}
