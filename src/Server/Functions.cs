using System.Diagnostics;
using System.Runtime;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Everything a signed-in player can call, by name, and the one road every call takes.</summary>
[Service]
internal sealed class Functions(
    Database database,
    Sessions sessions,
    Sockets sockets,
    Timetable timetable,
    Lanes lanes,
    Turns turns,
    Room room,
    Places places,
    TimeProvider clock,
    Faults faults
)
{
    /// <summary>Letters. Understood, a short text may take sixty times its length of the memory, and thousands of calls may wait for others.</summary>
    private const int LongestThatWaits = 4 * 1024;

    /// <summary>Bytes in a millionth of a second.</summary>
    private const double SlowDisk = 10;

    private readonly Dictionary<(string Name, string? Action), Func<Call, Task<Func<JsonObject>>>> _functions = [];

    /// <summary>Adds a function that works inside the transaction and returns the reply.</summary>
    public void Add(string name, Func<Call, JsonObject> run) => Add(name, null, run);

    /// <summary>Adds one action of a function whose actions belong to several features.</summary>
    public void Add(string name, string? action, Func<Call, JsonObject> run) =>
        _functions.Add((name, action), call => Task.FromResult(() => run(call)));

    /// <summary>Adds a function with slow work before the transaction, such as hashing: it returns what is to run inside.</summary>
    public void Add(string name, Func<Call, Task<Func<JsonObject>>> prepare) =>
        _functions.Add(
            (name, null),
            async call =>
            {
                // Whoever has called it goes on without it.
                await Task.Yield();
                if (call.Length > LongestThatWaits)
                    throw new Refusal("This is too long.");
                // It may use up what others have a share in. Whoever has signed out gets nothing done with it.
                return await sessions.IsOpen(new(call.Session, call.Player)) ? await prepare(call) : throw ProtocolError.SessionEnded;
            }
        );

    /// <param name="read">Finds the call's text in what was sent.</param>
    /// <param name="gone">Nobody waits for the answer any more.</param>
    /// <returns>The reply's text, or null when the session has ended.</returns>
    public async Task<byte[]?> Run(Session session, string name, Func<string> read, CancellationToken gone)
    {
        JsonObject? request = null;
        try
        {
            Call? call = null;
            Task<Func<JsonObject>>? prepared = null;
            var (isAnswered, busy, written) = (false, TimeSpan.Zero, 0L);
            // What waits for its turn is not understood yet: then it would take ten times the memory.
            var reply = await Turn(() => Start(read()));
            if (isAnswered)
                return reply;
            // It waits for others: here nobody behind the same address waits with it.
            var run = await prepared!;
            return await Turn(() => Answer(run));

            async Task<byte[]?> Start(string text)
            {
                request = Busy(() => Parse(text));
                var function =
                    _functions.GetValueOrDefault((name, request.Text("action")))
                    ?? _functions.GetValueOrDefault((name, null))
                    ?? throw new Refusal("The server does not know this call.");
                await timetable.CatchUp();
                call = new Call(new(database, clock.GetUtcNow()), session.Player, request)
                {
                    Session = session.Id,
                    Sender = session.Sender,
                    Length = text.Length,
                    Gone = gone,
                };
                prepared = function(call);
                isAnswered = prepared.IsCompleted;
                return isAnswered ? await Answer(await prepared) : null;
            }

            Task<byte[]?> Turn(Func<Task<byte[]?>> turn)
            {
                busy = default;
                // An address has a few turns at once then, and each takes its time.
                return room.IsLogTooLong ? lanes.Fairly("log " + session.Sender, session.Player, Slowly, gone) : Run();

                Task<byte[]?> Run() => turns.Run(session, turn, () => busy, gone);

                async Task<byte[]?> Slowly()
                {
                    var text = await Run();
                    if (written > 0)
                        await database.Rest(written);
                    return text;
                }
            }

            async Task<byte[]?> Answer(Func<JsonObject> run)
            {
                var (log, done) = (0L, 0L);
                var answer = await database.Transaction(
                    () =>
                    {
                        log = database.LogLength;
                        call!.Begin(clock.GetUtcNow());
                        var answer = Busy(() =>
                        {
                            if (!Sessions.IsOpen(database, session, call.Now))
                                return null;
                            places.Keep(database, session.Player, session.Sender);
                            return room.Run(call, run);
                        });
                        done = Stopwatch.GetTimestamp();
                        return answer;
                    },
                    () =>
                    {
                        written = database.LogLength - log;
                        // A slow disk takes longer to write much than the machine to work it out. Whoever has written little waits for
                        // what others have.
                        busy += TimeSpan.FromMicroseconds(
                            Math.Clamp(written / SlowDisk, 0, Stopwatch.GetElapsedTime(done).TotalMicroseconds)
                        );
                        call!.Committed(sockets);
                    }
                );
                // Still in its turn: some answers take many times their length of the memory until they are written.
                return answer == null ? null : Busy(() => Write(answer, request));
            }

            // Not while it waits for others.
            T Busy<T>(Func<T> work)
            {
                var (begun, others) = (Stopwatch.GetTimestamp(), NobodysDoing());
                try
                {
                    return work();
                }
                finally
                {
                    busy += Stopwatch.GetElapsedTime(begun) - (NobodysDoing() - others);
                }
            }

            // While the memory is tidied everything stands still, and whoever comes first after a start has the code compiled.
            static TimeSpan NobodysDoing() => GC.GetTotalPauseDuration() + JitInfo.GetCompilationTime(currentThread: true);
        }
        catch (Refusal refusal)
        {
            return Write(new() { ["error"] = refusal.Error.DeepClone() }, request);
        }
        catch (Exception failure) when (failure is not (ProtocolError or OperationCanceledException))
        {
            // The payload may hold a password, so the log names the call only.
            faults.Log(failure, name, session.Player);
            // No answer to the call: a game that keeps what it sends until it is answered sends it again.
            throw ProtocolError.Internal;
        }
    }

    private static byte[] Write(JsonObject reply, JsonObject? request)
    {
        if (request?.Text("requestId") is { } id)
            reply["requestId"] = id;
        return Http.Text(reply);
    }

    private static JsonObject Parse(string payload)
    {
        if (payload.Length == 0)
            return [];
        try
        {
            return JsonReading.Read(Encoding.UTF8.GetBytes(payload)) as JsonObject ?? throw new Refusal("The call is not a record.");
        }
        catch (JsonException)
        {
            throw new Refusal("The call is not a record.");
        }
    }
}
