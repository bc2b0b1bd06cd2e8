using Newtonsoft.Json;

namespace Velmora;

/// <summary>
/// Calls that must reach the server: stored until it has answered, and sent in their order, if need be after a restart or when
/// their player is back. A call whose answer was lost goes out again, so the server must know it by the id of its round or game.
/// </summary>
internal sealed class RetryQueue : IDisposable
{
    /// <summary>
    /// What the preferences begin with that wait for the return of their player, whose id stands at the end. Logging out leaves them.
    /// </summary>
    public const string Prefix = "keptCalls_";

    // One call that the server stumbles over does not hold up the others; more say that it is away.
    private const int MaxFailures = 2;
    private const double SecondsUntilNextTry = 60;

    private readonly IService _service;
    private readonly ILocalUser _player;
    private readonly Action<LogEventResponse, bool> _answeredLate;
    private readonly string _kind;
    private readonly Subscriptions _untilDisposed = new();
    private readonly SemaphoreSlim _turn = new(1, 1);

    // With their replies, for those who wait: the turn of one call may carry others along.
    private readonly Dictionary<string, LogEventResponse?> _awaited = [];

    // Those of this start for which nobody waits any more.
    private readonly HashSet<string> _givenUp = [];

    // Its round is played, but not over yet.
    private string? _held;

    /// <param name="kind">Sets these calls apart from those that others keep.</param>
    /// <param name="answeredLate">Gets the replies that nobody waits for any more; true when their calls are of this start.</param>
    public RetryQueue(IService service, ILocalUser player, Action<LogEventResponse, bool> answeredLate, string kind = "")
    {
        (_service, _player, _answeredLate, _kind) = (service, player, answeredLate, kind);
        service.OnSocketConnect += TryAgain;
        // A server in trouble may get over it without the line ever breaking.
        App.Timers.Every(SecondsUntilNextTry, TryAgain).In(_untilDisposed);
    }

    /// <returns>The reply, or null when none came and the call waits.</returns>
    public async Task<LogEventResponse?> Send(string call)
    {
        // Stored before its turn comes: the calls before it may hang.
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
    /// Stores the call of a round that is played but not over yet: the round's next one takes its place, at the latest that of
    /// <see cref="Send"/>. Should the player not see the end, it is sent at the next start, or as soon as its screen lets it go.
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

    /// <summary>A replay takes the place of the round.</summary>
    public void Forget()
    {
        if (_held == null)
            return;
        var owner = _player.velmoraID;
        Store(owner, Waiting(owner).Where(waiting => waiting != _held));
        _held = null;
    }

    /// <summary>The player has left the round before its end: it counts as it was played.</summary>
    public void Release()
    {
        if (_held == null)
            return;
        _held = null;
        TryAgain();
    }

    /// <summary>The player's calls that the server has not answered yet, in their order; none of a round that is not over.</summary>
    public IEnumerable<RLData> Unanswered =>
        Waiting(_player.velmoraID).Where(call => call != _held).Select(call => RLObject.FromJson(call)!);

    public Task SendWaiting() => SendForAWhile(_player.velmoraID);

    /// <summary>Makes the device forget its player, but nothing that players still have to send or to save.</summary>
    /// <param name="deleted">The player, when nothing at all may stay of him.</param>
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

    // What one player has earned is not sent for the next.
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
            Log.Error($"The waiting calls cannot be read and are lost: {e.Message} {Json.Masked(stored)}");
            return [];
        }
    }

    private void Store(string owner, IEnumerable<string> calls)
    {
        VelmoraPrefs.Store.Set(KeyOf(owner), Json.Write(calls.ToArray()));
        VelmoraPrefs.Store.Flush();
    }

    // A call without a round stands for itself.
    private static string RoundOf(string call) => RLObject.FromJson(call)!.GetString("roundId") ?? call;

    /// <summary>Nobody waits for his call and for those before it longer than for a single one. They go on without him.</summary>
    private async Task SendForAWhile(string owner)
    {
        try
        {
            await SendAll(owner).WaitAsync(NakamaService.LongestCall, App.Timers);
        }
        catch (TimeoutException)
        {
            Log.Info("What is kept takes long to be sent");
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
                    // The round's other calls build on this one. Together they go behind those of the other rounds.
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
