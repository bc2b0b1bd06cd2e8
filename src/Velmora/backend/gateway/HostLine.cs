using System.Net;
using System.Net.Sockets;

namespace Velmora;

/// <summary>
/// A connection to a host. It may have several addresses, and networks often lead to some of them only. So each is tried a moment after the one
/// before, and whichever answers first is taken.
/// </summary>
internal static class HostLine
{
    private static readonly TimeSpan NextAddress = TimeSpan.FromSeconds(0.25);

    public static async Task<Stream> Open(DnsEndPoint host, CancellationToken stop)
    {
        using var others = CancellationTokenSource.CreateLinkedTokenSource(stop);
        try
        {
            var addresses = await Dns.GetHostAddressesAsync(host.Host, stop);
            var attempts = addresses.Select((address, i) => Connect(new(address, host.Port), i * NextAddress, others.Token)).ToList();
            while (true)
            {
                var first = await Task.WhenAny(attempts);
                attempts.Remove(first);
                if (first.IsCompletedSuccessfully || attempts.Count == 0)
                    return new NetworkStream(await first, ownsSocket: true);
            }
        }
        finally
        {
            others.Cancel();
        }
    }

    private static async Task<Socket> Connect(IPEndPoint address, TimeSpan wait, CancellationToken stop)
    {
        await Task.Delay(wait, stop);
        var line = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            // A computer that goes over to another network hears nothing of its old connections any more. Each would take a call and half a minute.
            line.SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.KeepAlive, true);
            line.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveTime, 5);
            line.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveInterval, 1);
            line.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveRetryCount, 3);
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
