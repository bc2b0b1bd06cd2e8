using System.Text;
using Nakama;
using NSubstitute;

namespace Velmora.Tests;

/// <summary>The same server behind the real gateway and its client library, with sign-ins and sockets that can fail.</summary>
public sealed partial class StandInServer
{
    private const long LongFromNow = 2_000_000_000;

    /// <summary>Throws what any sign-in shall end with.</summary>
    public Action SignIn = () => { };

    /// <summary>Throws what opening a socket shall end with.</summary>
    public Action OpenSocket = () => { };

    public string PlayerId = "player";

    /// <summary>When the tokens of new sessions run out, and when they can no longer be renewed, in seconds since 1970.</summary>
    public long TokenEnds = LongFromNow,
        RenewalEnds = LongFromNow;

    /// <summary>What a lost connection looks like to the client library's caller.</summary>
    public static Exception LostLine => Reply.Lost.Failure!;

    /// <summary>The sign-ins tried, by the names of the library.</summary>
    public readonly List<string> SignIns = [];
    public readonly List<StandInSocket> Sockets = [];

    public static IDevice NewDevice()
    {
        var device = Substitute.For<IDevice>();
        device.UniqueId.Returns("device");
        device.Online.Returns(true);
        return device;
    }

    /// <summary>The app's real way to the server, ending here.</summary>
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

    /// <summary>The data of the calls over this socket, in the order in which they came.</summary>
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

    /// <summary>The connection ends, whoever ended it.</summary>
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
