using Nakama;

namespace Velmora;

/// <summary>
/// The realtime socket of a session. Opens it, reopens it after a drop and receives pushed messages. The library raises its
/// events on its own thread. Messages are parsed there, and everything else is moved to the main thread.
/// </summary>
internal sealed class NakamaSocket(NakamaCallbackInvoker pushes, SignalBus signals, TimeProvider time)
{
    private const int ConnectTimeout = 30;
    private const int OtherDeviceCode = -7;
    private static readonly TimeSpan CloseTimeout = TimeSpan.FromSeconds(2);

    /// <summary>After a longer time without input, the player may have switched to another device.</summary>
    private static readonly TimeSpan MaxIdle = TimeSpan.FromMinutes(1);
    private static readonly int[] RestoreWaits = [0, 10, 10, 30, 30, 30, 60, 60, 60, 60];

    // Run calls one after the other, so that the server gets them in order.
    private readonly TaskFactory _calls = new(new ConcurrentExclusiveSchedulerPair().ExclusiveScheduler);

    private volatile ISocket? _active;
    private bool _wasOpen,
        _givenUp;

    /// <summary>The message that the account is in use on another device.</summary>
    private QueryAlertPopup? _question;

    private TaskCompletionSource _answer = new();

    // All attempts to restore a dropped socket have failed.
    private bool _atRest;

    // Increases whenever the app opens or closes the socket itself. Older attempts to restore it then stop.
    private int _age;

    /// <summary>A new socket has replaced an earlier one. Messages that were pushed in between are lost.</summary>
    public event Action? Restored;

    public event Action? Closed;

    public Func<ISocket> Create { get; set; } = () => throw new InvalidOperationException("There is no client yet");

    /// <summary>Returns the session, or null if it is not valid.</summary>
    public Func<ISession?> Session { get; set; } = () => null;

    /// <summary>Renews the token of a session. Sockets do not do that themselves, unlike calls.</summary>
    public Func<ISession, Task> Renew { get; set; } = _ => Task.CompletedTask;
    public bool IsConnected => _active is { IsConnected: true };

    /// <summary>Replaces the current socket with a new one. Returns false if the server cannot be reached or refuses.</summary>
    public async Task<bool> Open()
    {
        var age = ++_age;
        _atRest = false;
        if (_active is { } old)
        {
            Log.Info($"MIGR: {nameof(NakamaService)}: Closing and disposing socket... ");
            _active = null;
            await CloseQuietly(old);
        }
        // The app also reconnects by itself, for example after the computer wakes or when the session has expired.
        var isInUse = (App.Clock.UtcNow - App.Host.LastPress).Duration() < MaxIdle;
        return age == _age && await Connect(age, isInUse ? "en" : "again");
    }

    /// <summary>
    /// Remembers that the app started without a socket, so that the first one counts as restored: pushes before it are missing.
    /// </summary>
    public void Miss() => _wasOpen = true;

    /// <summary>Closes the socket for good, without waiting. Returns false if none was connected.</summary>
    public bool Close()
    {
        _age++;
        _atRest = false;
        if (_active is not { } old)
            return false;
        _active = null;
        var connected = old.IsConnected;
        _ = CloseQuietly(old);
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

    /// <param name="word">
    /// "en" if the player is active here. "again" for an automatic reconnect, which must not disconnect another device that is in
    /// use.
    /// </param>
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
                _ = CheckSession(session);
            return false;
        }
        if (age != _age)
        {
            _ = CloseQuietly(socket);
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

    /// <summary>Checks if the session is still valid. A refused socket gives no reason, so try to renew the token.</summary>
    private async Task CheckSession(ISession session)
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

    private static async Task CloseQuietly(ISocket socket)
    {
        try
        {
            await Task.Run(socket.CloseAsync).WaitAsync(CloseTimeout);
        }
        catch (Exception e)
        {
            Log.Info($"A socket could not be closed properly: {e.Message}");
        }
    }

    private async void OnClosed(ISocket socket)
    {
        // Ignore the close event of an older socket.
        if (socket != _active)
            return;
        Log.Info("NakamaService: Socket Closed...");
        _active = null;
        if (!_givenUp)
            await Restore();
    }

    /// <summary>Call this after any reply of the server: a dropped socket then reconnects at once.</summary>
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
        // Close the socket after dropping messages. When it reconnects, the game asks for the current state.
        if (pushes.DropHeap())
            _ = CloseQuietly(socket);
    }

    private void OnOtherDevice(ISocket socket)
    {
        if (socket != _active)
            return;
        Log.Info("About to be disconnected due to another client connecting to the same account");
        _givenUp = true;
        TellOfOtherDevice();
    }

    /// <summary>Tells the player that the account is in use on another device. Does nothing otherwise.</summary>
    public void TellOfOtherDevice()
    {
        // Two of these questions would close and reopen each other for ever, and no other screen could open.
        if (!_givenUp || _question.Exists())
            return;
        signals.Fire(
            new QueryAlertSignal(
                "Your account has been logged into on another device. \n\n ZingGames will now close.",
                "Ok",
                "",
                answer =>
                {
                    _question = null;
                    if (answer == 0)
                        AppControl.Quit();
                    // Ask again: the question closes without an answer when another screen opens.
                    else
                        TellOfOtherDevice();
                },
                question => _question = question
            )
        );
    }
}
