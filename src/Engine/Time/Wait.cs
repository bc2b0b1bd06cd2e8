/*
 * Lets iterator methods run as routines that pause between steps. A routine yields a Wait, Advance
 * stores it with the current frame and the target time, and Due later checks it against the clock.
 * Run, RunStep and RunEnd each handle their own kinds of wait, so a routine moves on only in the
 * matching phase. An exception in a step or a condition is logged and stops that routine alone.
 */
namespace Engine;

/// <summary>Returned by a routine to say when it continues.</summary>
public readonly struct Wait
{
    internal enum Kind
    {
        /// <summary>
        /// Must stay the first value: Wait.Frame is the default struct, whose kind is 0.
        /// </summary>
        Frame,
        Seconds,
        RealSeconds,
        Step,
        EndOfFrame,
        Until,
    }

    internal readonly Kind What;
    internal readonly double Length;
    internal readonly Func<bool>? Condition;

    private Wait(Kind what, double length = 0, Func<bool>? condition = null)
    {
        What = what;
        Length = length;
        Condition = condition;
    }

    public static Wait Frame => default;

    /// <summary>Scaled seconds. 0 waits for the next frame.</summary>
    public static Wait Seconds(double seconds) => new(Kind.Seconds, seconds);

    public static Wait RealSeconds(double seconds) => new(Kind.RealSeconds, seconds);

    public static Wait Step => new(Kind.Step);
    public static Wait EndOfFrame => new(Kind.EndOfFrame);

    public static Wait Until(Func<bool> condition) => new(Kind.Until, 0, condition);

    /// <summary>
    /// Also continues when the other routine was stopped or failed, since Running is false then
    /// too.
    /// </summary>
    public static Wait For(Routine routine) => Until(() => !routine.Running);

    public static Wait For(Tween tween) => Until(() => !tween.Running);

    /// <summary>
    /// A failed or cancelled task counts as completed, and its exception is not thrown into the
    /// routine.
    /// </summary>
    public static Wait For(Task task) => Until(() => task.IsCompleted);
}

public sealed class Routine
{
    internal IEnumerator<Wait>? Steps;
    internal Component? Owner;
    internal Wait Pending;
    internal double Until;
    /// <summary>
    /// The frame of the last step. Frame and time waits need a later frame, so even Seconds(0)
    /// cannot step twice in one frame.
    /// </summary>
    internal long Since;

    public bool Running => Steps != null;

    public void Stop()
    {
        var steps = Steps;
        // Cleared before disposal, so that finally blocks in the iterator already see Running as
        // false and a nested Stop does nothing.
        Steps = null;
        steps?.Dispose();
    }
}

/// <summary>Steps every routine once a frame.</summary>
public sealed class Routines(Clock clock)
{
    private const double Tolerance = 1e-6;
    private readonly List<Routine> _running = [];

    public int Count => _running.Count;

    /// <summary>Starts a routine and runs its first step at once. Without an owner it runs until it ends.</summary>
    public Routine Start(IEnumerator<Wait> steps, Component? owner = null)
    {
        var routine = new Routine { Steps = steps, Owner = owner };
        // The first step runs before the caller has the routine. If it ends there, it never enters
        // the list.
        Advance(routine);
        if (routine.Running)
            _running.Add(routine);
        return routine;
    }

    internal void Run() => Run(static kind => kind is not (Wait.Kind.Step or Wait.Kind.EndOfFrame));

    internal void RunStep() => Run(static kind => kind == Wait.Kind.Step);

    internal void RunEnd() => Run(static kind => kind == Wait.Kind.EndOfFrame);

    private void Run(Func<Wait.Kind, bool> phase)
    {
        // Routines started by a step are appended beyond n and wait for the next pass. Ended ones
        // are removed only after the loop, which keeps the indexes valid.
        for (int i = 0, n = _running.Count; i < n; i++)
        {
            var routine = _running[i];
            if (routine.Running && phase(routine.Pending.What) && Due(routine))
                Advance(routine);
        }
        _running.RemoveAll(static r => !r.Running);
    }

    private bool Due(Routine routine)
    {
        try
        {
            // Until has no frame check, so its condition may be tested in the frame in which it
            // was yielded. Step and EndOfFrame fall to the last case, because reaching their phase
            // is all they wait for.
            return routine.Pending.What switch
            {
                Wait.Kind.Frame => routine.Since < clock.Frame,
                Wait.Kind.Seconds => routine.Since < clock.Frame && clock.Time + Tolerance >= routine.Until,
                Wait.Kind.RealSeconds => routine.Since < clock.Frame && clock.RawTime + Tolerance >= routine.Until,
                Wait.Kind.Until => routine.Pending.Condition!(),
                _ => true,
            };
        }
        catch (Exception e)
        {
            Fail(routine, e);
            return false;
        }
    }

    private void Advance(Routine routine)
    {
        try
        {
            if (routine.Steps!.MoveNext())
            {
                // The step may have stopped its own routine. Steps is null then, and reading
                // Current would be logged as a failure.
                if (!routine.Running)
                    return;
                routine.Pending = routine.Steps.Current;
                routine.Since = clock.Frame;
                // Seconds(0.5) yielded at time 2 gives 2.5. Real seconds must start from RawTime,
                // because Due compares them with it.
                routine.Until = routine.Pending.Length + (routine.Pending.What == Wait.Kind.RealSeconds ? clock.RawTime : clock.Time);
            }
            else
            {
                routine.Stop();
            }
        }
        catch (Exception e)
        {
            Fail(routine, e);
        }
    }

    private static void Fail(Routine routine, Exception e)
    {
        Log.Error($"A routine of '{routine.Owner?.Node.Path ?? "the app"}' failed", e);
        routine.Stop();
    }
}
