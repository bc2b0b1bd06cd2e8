using System.Text;
using Nakama;
using NSubstitute;

namespace Velmora.Tests;

/// <summary>The simulated server behind the real gateway and its client library. Sign-ins and sockets can fail.</summary>
public sealed partial class StandInServer
{
    private const long LongFromNow = 2_000_000_000;

    /// <summary>Runs at each sign-in. Throw an exception to make it fail.</summary>
    public Action SignIn = () => { };

    /// <summary>Runs when a socket is opened. Throw an exception to make it fail.</summary>
    public Action OpenSocket = () => { };

    public string PlayerId = "player";

    /// <summary>
    /// When the tokens of new sessions expire, in seconds since 1970. <see cref="RenewalEnds"/> is the time after which they cannot be
    /// renewed.
    /// </summary>
    public long TokenEnds = LongFromNow,
        RenewalEnds = LongFromNow;

    /// <summary>The exception that the client library throws when the connection is lost.</summary>
    public static Exception LostLine => Reply.Lost.Failure!;

    /// <summary>Names of the library's sign-in methods that were called.</summary>
    public readonly List<string> SignIns = [];
    public readonly List<StandInSocket> Sockets = [];

    public static IDevice NewDevice()
    {
        var device = Substitute.For<IDevice>();
        device.UniqueId.Returns("device");
        device.Online.Returns(true);
        return device;
    }

    /// <summary>The app's real gateway, connected to this server.</summary>
    public NakamaService NewService(SignalBus signals, ISecrets secrets, AppHost host)
    {
        var service = new NakamaService(
            signals,
            new NakamaCallbackInvoker(),
            secrets,
            NewDevice(),
            new LocalAttribution("install", ""),
            new WebClient(),
            host.Timers
        )
        {
            NewClient = _ => NewClient(),
            NewSocket = _ =>
            {
                var socket = new StandInSocket(this);
                lock (Sockets)
                    Sockets.Add(socket);
                return socket.Socket;
            },
        };
        NakamaSender.Init(service);
        return service;
    }

    public static ISession NewSession(string playerId, long tokenEnds = LongFromNow, long renewalEnds = LongFromNow)
    {
        string Part(string json) => Convert.ToBase64String(Encoding.UTF8.GetBytes(json)).TrimEnd('=').Replace('+', '-').Replace('/', '_');
        string Token(long ends) => $"{Part("{}")}.{Part($$"""{"uid":"{{playerId}}","usn":"name","exp":{{ends}}}""")}.secrettokentext";
        return Session.Restore(Token(tokenEnds), Token(renewalEnds));
    }

    private IClient NewClient()
    {
        var client = Substitute.For<IClient>();
        client.RpcAsync(Arg.Any<ISession>(), "", "").ReturnsForAnyArgs(call => Call(call.ArgAt<string>(2)));
        client.SessionRefreshAsync(null).ReturnsForAnyArgs(_ => NewSession(nameof(client.SessionRefreshAsync)));
        client.AuthenticateDeviceAsync("").ReturnsForAnyArgs(_ => NewSession(nameof(client.AuthenticateDeviceAsync)));
        client.AuthenticateEmailAsync("", "").ReturnsForAnyArgs(_ => NewSession(nameof(client.AuthenticateEmailAsync)));
        return client;
    }

    private async Task<IApiRpc> Call(string payload)
    {
        var reply = Take(payload);
        if (reply == Reply.Never)
            await Task.Delay(Timeout.Infinite);
        if (reply.Failure is { } failure)
            throw failure;
        var answer = Substitute.For<IApiRpc>();
        answer.Payload.Returns(reply.Json);
        return answer;
    }

    private ISession NewSession(string call)
    {
        lock (SignIns)
            SignIns.Add(call);
        SignIn();
        return NewSession(PlayerId, TokenEnds, RenewalEnds);
    }
}

public sealed class StandInSocket
{
    internal readonly ISocket Socket = Substitute.For<ISocket>();
    private bool _connected;

    /// <summary>The data of all calls over this socket, in order.</summary>
    public readonly List<string> Calls = [];

    internal StandInSocket(StandInServer server)
    {
        Socket.IsConnected.Returns(_ => _connected);
        Socket
            .ConnectAsync(null)
            .ReturnsForAnyArgs(_ =>
            {
                server.OpenSocket();
                _connected = true;
                return Task.CompletedTask;
            });
        Socket
            .RpcAsync("", "")
            .ReturnsForAnyArgs(call =>
            {
                lock (Calls)
                    Calls.Add(call.ArgAt<string>(1));
                return Task.FromResult(Substitute.For<IApiRpc>());
            });
        Socket
            .CloseAsync()
            .Returns(_ =>
            {
                Drop();
                return Task.CompletedTask;
            });
    }

    /// <summary>Closes the connection, from either side.</summary>
    public void Drop()
    {
        _connected = false;
        Socket.Closed += Raise.Event<Action<string>>("");
    }

    public void Notify(string content, int code = 0, string subject = "")
    {
        var notification = Substitute.For<IApiNotification>();
        notification.Content.Returns(content);
        notification.Code.Returns(code);
        notification.Subject.Returns(subject);
        Socket.ReceivedNotification += Raise.Event<Action<IApiNotification>>(notification);
    }
}
