using Newtonsoft.Json;

namespace Velmora;

/// <summary>
/// Saves calls until the server has answered them, and sends them in order. This continues after a restart or after the player
/// has signed in again. Calls may arrive twice, so each needs an id by which the server recognises it.
/// </summary>
internal sealed class RetryQueue : IDisposable
{
    /// <summary>Prefix of the preferences with the saved calls. The player's id is at the end. Logging out does not delete them.</summary>
    public const string Prefix = "keptCalls_";

    // After one failed call, the next one is tried. After more, the server is probably unreachable.
    private const int MaxFailures = 2;
    private const double SecondsUntilNextTry = 60;

    private readonly IService _service;
    private readonly ILocalUser _player;
    private readonly Action<LogEventResponse, bool> _answeredLate;
    private readonly string _kind;
    private readonly Subscriptions _untilDisposed = new();
    private readonly SemaphoreSlim _turn = new(1, 1);

    // Calls whose sender is waiting, with their replies. Another sender may send them too.
    private readonly Dictionary<string, LogEventResponse?> _awaited = [];

    // Calls of this start whose sender no longer waits.
    private readonly HashSet<string> _givenUp = [];

    // The call of a round whose last move is made but whose result is not shown yet.
    private string? _held;

    /// <param name="kind">Separates these calls from those of other queues.</param>
    /// <param name="answeredLate">
    /// Gets replies after their sender has stopped waiting. The flag is true if the call was sent since this start.
    /// </param>
    public RetryQueue(IService service, ILocalUser player, Action<LogEventResponse, bool> answeredLate, string kind = "")
    {
        (_service, _player, _answeredLate, _kind) = (service, player, answeredLate, kind);
        service.OnSocketConnect += TryAgain;
        // Also retry regularly, because a server may recover without a reconnect.
        App.Timers.Every(SecondsUntilNextTry, TryAgain).In(_untilDisposed);
    }

    /// <returns>The reply. Null if there is none yet and the call stays in the queue.</returns>
    public async Task<LogEventResponse?> Send(string call)
    {
        // Save the call first, because earlier calls may take long.
        _awaited[call] = null;
        Keep(call);
        var owner = _player.velmoraID;
        await SendForAWhile(owner);
        _awaited.Remove(call, out var reply);
        if (reply == null)
            _givenUp.Add(call);
        return reply;
    }

    /// <summary>
    /// Saves the call of a round before its result is shown. The next call of the same round replaces it, at the latest that of
    /// <see cref="Send"/>. If the player closes the game, it is sent at the next start. <see cref="Release"/> sends it earlier.
    /// </summary>
    public void Hold(string call)
    {
        Keep(call);
        _held = call;
    }

    private void Keep(string call)
    {
        var owner = _player.velmoraID;
        var former = _held != null && RoundOf(_held) == RoundOf(call) ? _held : null;
        Store(owner, [.. Waiting(owner).Where(waiting => waiting != former), call]);
        if (former != null)
            _held = null;
    }

    /// <summary>Deletes the held call, because the player repeats the round.</summary>
    public void Forget()
    {
        if (_held == null)
            return;
        var owner = _player.velmoraID;
        Store(owner, Waiting(owner).Where(waiting => waiting != _held));
        _held = null;
    }

    /// <summary>Sends the held call, because the player has left the round before the result.</summary>
    public void Release()
    {
        if (_held == null)
            return;
        _held = null;
        TryAgain();
    }

    /// <summary>The player's calls that the server has not answered yet, in order. Does not include a held call.</summary>
    public IEnumerable<RLData> Unanswered =>
        Waiting(_player.velmoraID).Where(call => call != _held).Select(call => RLObject.FromJson(call)!);

    public Task SendWaiting() => SendForAWhile(_player.velmoraID);

    /// <summary>Deletes the player's data on this device. Unsent calls and unsaved levels stay.</summary>
    /// <param name="deleted">Id of a player whose account was deleted. Everything of this player is deleted.</param>
    public static void ForgetPlayer(string? deleted = null) =>
        VelmoraPrefs.Store.DeleteAll(except: key =>
            key.StartsWith(Prefix, StringComparison.Ordinal) && (deleted == null || !key.EndsWith(deleted, StringComparison.Ordinal))
        );

    public void Dispose()
    {
        _service.OnSocketConnect -= TryAgain;
        _untilDisposed.Dispose();
        _held = null;
    }

    private void TryAgain() => _ = SendWaiting();

    // Each player has a separate list, so that nothing is sent for the wrong player.
    private string KeyOf(string owner) => Prefix + _kind + owner;

    private List<string> Waiting(string owner)
    {
        var stored = VelmoraPrefs.Store.GetString(KeyOf(owner), "[]");
        try
        {
            return (Json.Read<List<string?>>(stored) ?? []).OfType<string>().Where(call => RLObject.FromJson(call) is not null).ToList();
        }
        catch (JsonException e)
        {
            Log.Error($"The saved calls cannot be read and are lost: {e.Message} {Json.Masked(stored)}");
            return [];
        }
    }

    private void Store(string owner, IEnumerable<string> calls)
    {
        VelmoraPrefs.Store.Set(KeyOf(owner), Json.Write(calls.ToArray()));
        VelmoraPrefs.Store.Flush();
    }

    // A call without a round counts as a round of its own.
    private static string RoundOf(string call) => RLObject.FromJson(call)!.GetString("roundId") ?? call;

    /// <summary>Sends the saved calls, but waits no longer than for a single one. Sending then continues in the background.</summary>
    private async Task SendForAWhile(string owner)
    {
        try
        {
            await SendAll(owner).WaitAsync(NakamaService.LongestCall, App.Timers);
        }
        catch (TimeoutException)
        {
            Log.Info("Sending the saved calls takes long and continues in the background");
        }
    }

    private async Task SendAll(string owner)
    {
        await _turn.WaitAsync();
        try
        {
            var failed = new List<string>();
            while (
                failed.Count < MaxFailures
                && _service.userId == owner
                && Waiting(owner).Find(waiting => waiting != _held && !failed.Contains(RoundOf(waiting))) is { } call
            )
            {
                var request = new LogEventRequest();
                foreach (var (name, value) in RLObject.FromJson(call)!.BaseData)
                    request.JSONData[name] = value;
                if (await _service.Ask(request) is not { } reply)
                {
                    // Move all calls of this round to the end, because they depend on each other.
                    var round = RoundOf(call);
                    failed.Add(round);
                    Store(owner, Waiting(owner).OrderBy(waiting => RoundOf(waiting) == round));
                    continue;
                }
                Store(owner, Waiting(owner).Where(waiting => waiting != call));
                if (_awaited.ContainsKey(call))
                    _awaited[call] = reply;
                else
                    _answeredLate(reply, _givenUp.Contains(call));
            }
        }
        finally
        {
            _turn.Release();
        }
    }
}
