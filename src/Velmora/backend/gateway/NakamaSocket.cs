using Nakama;

namespace Velmora;

/// <summary>
/// The realtime socket of a session: opened by the service, opened again when it drops, and the intake of pushed messages.
/// Its events come from the library's own thread and are brought to the main thread; only the messages are read where they arrive.
/// </summary>
internal sealed class NakamaSocket(NakamaCallbackInvoker pushes, SignalBus signals, TimeProvider time)
{
    private const int ConnectTimeout = 30;
    private const int OtherDeviceCode = -7;
    private static readonly TimeSpan LongestFarewell = TimeSpan.FromSeconds(2);

    /// <summary>Whoever has pressed nothing for longer may have gone on at another device.</summary>
    private static readonly TimeSpan LongestRest = TimeSpan.FromMinutes(1);
    private static readonly int[] RestoreWaits = [0, 10, 10, 30, 30, 30, 60, 60, 60, 60];

    // Calls start one after the other: what happened first is told first.
    private readonly TaskFactory _calls = new(new ConcurrentExclusiveSchedulerPair().ExclusiveScheduler);

    private volatile ISocket? _active;
    private bool _wasOpen,
        _givenUp;

    private TaskCompletionSource _answer = new();

    // All attempts to restore a dropped socket failed.
    private bool _atRest;

    // Grows whenever the app opens or closes the socket itself: a restoration of an older age stops.
    private int _age;

    /// <summary>There is a socket again. What was pushed since the one before is lost, whoever had closed that.</summary>
    public event Action? Restored;

    public event Action? Closed;

    public Func<ISocket> Create { get; set; } = () => throw new InvalidOperationException("There is no client yet");

    /// <summary>The session, as long as it is good.</summary>
    public Func<ISession?> Session { get; set; } = () => null;

    /// <summary>Gives a session a new token. Calls do so by themselves, sockets do not.</summary>
    public Func<ISession, Task> Renew { get; set; } = _ => Task.CompletedTask;
    public bool IsConnected => _active is { IsConnected: true };

    /// <summary>Opens a new socket in the place of the present one; false when the server could not be reached or refused.</summary>
    public async Task<bool> Open()
    {
        var age = ++_age;
        _atRest = false;
        if (_active is { } old)
        {
            Log.Info($"MIGR: {nameof(NakamaService)}: Closing and disposing socket... ");
            _active = null;
            await Farewell(old);
        }
        // The app also begins anew by itself, as when the computer wakes, and signs in anew when its session is over.
        var isInUse = (App.Clock.UtcNow - App.Host.LastPress).Duration() < LongestRest;
        return age == _age && await Connect(age, isInUse ? "en" : "again");
    }

    /// <summary>The app has begun without one: whatever is pushed until the first is missing.</summary>
    public void Miss() => _wasOpen = true;

    /// <summary>Closes the socket for good, without waiting; false when none was connected.</summary>
    public bool Close()
    {
        _age++;
        _atRest = false;
        if (_active is not { } old)
            return false;
        _active = null;
        var connected = old.IsConnected;
        _ = Farewell(old);
        if (connected)
        {
            Closed?.Invoke();
            Log.Info($"MIGR: {nameof(NakamaService)}: Nakama Socket Closed...");
        }
        return connected;
    }

    public Task Call(string function, string data) =>
        _active is { } socket
            ? _calls.StartNew(() => socket.RpcAsync(function, data)).Unwrap()
            : Task.FromException(new InvalidOperationException("There is no socket"));

    /// <param name="word">The server takes "again" for a game that comes back by itself: another device that is in use by now goes on.</param>
    private async Task<bool> Connect(int age, string word)
    {
        if (Session() is not { } session)
            return false;
        ISocket socket;
        try
        {
            socket = Create();
            socket.Closed += _ => pushes.Enqueue(() => OnClosed(socket));
            socket.ReceivedError += e => Log.Warn($"Socket Error: {e.Message}");
            socket.ReceivedNotification += notification => OnNotification(socket, notification);
            await Task.Run(async () =>
            {
                if (session.HasExpired(time.GetUtcNow().UtcDateTime))
                    await Renew(session);
                await socket.ConnectAsync(session, appearOnline: true, ConnectTimeout, word);
            });
        }
        catch (Exception e)
        {
            Log.Warn($"Nakama Error: {e.Message}, OnAuthenticated: ConnectAsync");
            if (e is not ApiResponseException)
                _ = Doubt(session);
            return false;
        }
        if (age != _age)
        {
            _ = Farewell(socket);
            return false;
        }
        if (!socket.IsConnected)
            return false;
        _active = socket;
        _givenUp = false;
        if (_wasOpen)
            Restored?.Invoke();
        _wasOpen = true;
        return true;
    }

    /// <summary>A socket does not say why it was refused. Only a server that can be reached tells that the session is over.</summary>
    private async Task Doubt(ISession session)
    {
        try
        {
            await Renew(session);
        }
        catch (Exception e)
        {
            Log.Info($"The session could not be renewed: {e.Message}");
        }
    }

    private static async Task Farewell(ISocket socket)
    {
        try
        {
            await Task.Run(socket.CloseAsync).WaitAsync(LongestFarewell);
        }
        catch (Exception e)
        {
            Log.Info($"A socket did not close in good order: {e.Message}");
        }
    }

    private async void OnClosed(ISocket socket)
    {
        // The farewell of an older socket says nothing about the present one.
        if (socket != _active)
            return;
        Log.Info("NakamaService: Socket Closed...");
        _active = null;
        if (!_givenUp)
            await Restore();
    }

    /// <summary>A server that answers can be reached again: a socket that is being restored, or could not be, waits no longer.</summary>
    public void ServerAnswered()
    {
        if (_atRest)
            _ = Restore();
        else
            _answer.TrySetResult();
    }

    private async Task Restore()
    {
        _atRest = false;
        var age = _age;
        for (var attempt = 0; attempt < RestoreWaits.Length; attempt++)
        {
            Log.Info($"Waiting {RestoreWaits[attempt]} seconds");
            _answer = new(TaskCreationOptions.RunContinuationsAsynchronously);
            await Task.WhenAny(Task.Delay(TimeSpan.FromSeconds(RestoreWaits[attempt]), time), _answer.Task);
            if (age != _age || Session() is null)
                return;
            Log.Info($"Attempting to reconnect socket. Attempt {attempt + 1}");
            await Connect(age, "again");
            Log.Info($"Socket Restore Success: {IsConnected}");
            if (IsConnected || age != _age)
                return;
        }
        _atRest = true;
    }

    private void OnNotification(ISocket socket, IApiNotification notification)
    {
        if (notification is { Code: OtherDeviceCode, Subject: "single_socket" })
        {
            pushes.Enqueue(() => OnOtherDevice(socket));
            return;
        }
        Log.Info($"<<<< Notification: {Json.Masked(notification.Content ?? "")}");
        if (RLObject.FromJson(notification.Content) is not { } record)
            return;
        var (type, extCode) = (record.GetString("@class")?.Split('.').ElementAtOrDefault(1), record.GetString("extCode"));
        Log.Info($"extCode: {extCode}, Class: {type}");
        if (PushedMessages.KindOf(type, extCode) is { } kind)
            pushes.EnqueueCallbackInvoke(kind, record);
        else
            Log.Warn($"The pushed message {extCode ?? type} is dropped: no row in a *.messages file delivers it");
        // With a line that breaks off, the game asks how things stand.
        if (pushes.DropHeap())
            _ = Farewell(socket);
    }

    private void OnOtherDevice(ISocket socket)
    {
        if (socket != _active)
            return;
        Log.Info("About to be disconnected due to another client connecting to the same account");
        _givenUp = true;
        TellOfOtherDevice();
    }

    /// <summary>Nothing happens as long as the account is in use here alone.</summary>
    public void TellOfOtherDevice()
    {
        if (!_givenUp)
            return;
        signals.Fire(
            new QueryAlertSignal(
                "Your account has been logged into on another device. \n\n ZingGames will now close.",
                "Ok",
                "",
                answer =>
                {
                    if (answer == 0)
                        AppControl.Quit();
                    // A page that opens closes the question unread.
                    else
                        TellOfOtherDevice();
                }
            )
        );
    }
}
