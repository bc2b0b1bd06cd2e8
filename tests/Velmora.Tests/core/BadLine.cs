/*
 * Forwards TCP connections from the game to a local server and disturbs them on purpose. Accept
 * runs in the background from the constructor on, pairs each accepted game with a new server
 * connection and starts one Pass per direction. Cut closes the pairs collected so far, and Dispose
 * also stops the listener, which ends the loop.
 */
using System.Net;
using System.Net.Sockets;

namespace Velmora.Tests;

/// <summary>A proxy to the server that refuses, interrupts or cuts connections while it is set to be bad.</summary>
internal sealed class BadLine : IDisposable
{
    /// <summary>
    /// Port 0 lets the system choose a free port, which Port reports once the listener has started.
    /// </summary>
    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    private readonly int _serverPort;
    private readonly Random _random;
    private readonly List<TcpClient> _open = [];

    public BadLine(int serverPort, int seed)
    {
        (_serverPort, _random) = (serverPort, new(seed));
        _listener.Start();
        _ = Accept();
    }

    /// <summary>
    /// Read when a connection is accepted, so a change does not affect the byte limits of open
    /// connections.
    /// </summary>
    public volatile bool Bad = true;

    public int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;

    private async Task Accept()
    {
        while (true)
        {
            TcpClient game;
            try
            {
                game = await _listener.AcceptTcpClientAsync();
            }
            catch (SocketException)
            {
                return;
            }
            if (Bad && _random.Next(4) == 0)
            {
                game.Client.Close(0);
                continue;
            }
            var server = new TcpClient();
            try
            {
                await server.ConnectAsync(IPAddress.Loopback, _serverPort);
            }
            catch (SocketException)
            {
                // Refuse the connection.
                game.Client.Close(0);
                continue;
            }
            lock (_open)
                _open.AddRange([game, server]);
            var most = Bad ? _random.Next(200, 6000) : int.MaxValue;
            _ = Pass(game, server, most);
            _ = Pass(server, game, most);
        }
    }

    private static async Task Pass(TcpClient from, TcpClient to, int most)
    {
        var buffer = new byte[4096];
        try
        {
            // A chunk that exceeds the limit is not passed on. With 300 bytes allowed, a chunk of
            // 200 goes through and a following one of 150 ends the connection.
            for (int read; (read = await from.GetStream().ReadAsync(buffer)) > 0 && (most -= read) >= 0; )
                await to.GetStream().WriteAsync(buffer.AsMemory(0, read));
        }
        catch (Exception e) when (e is IOException or InvalidOperationException)
        {
            // The other end has closed the connection.
        }
        // Closing both ends also stops the Pass of the other direction, whose read or write then
        // fails.
        from.Close();
        to.Close();
    }

    public void Cut()
    {
        lock (_open)
        {
            foreach (var end in _open)
                end.Close();
            _open.Clear();
        }
    }

    public void Dispose()
    {
        _listener.Stop();
        Cut();
    }
}
