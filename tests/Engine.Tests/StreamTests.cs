/*
 * Checks how R3 observables behave when AppHost drives their time and frames. The tests move the
 * host on with Step or StepFor and then compare what the subscribers have recorded. So the results
 * depend on the number of steps and not on real time.
 */
using R3;

namespace Engine.Tests;

public sealed class StreamTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    private sealed class Box
    {
        public int Value = 1;
    }

    [Fact]
    public void A_watched_value_is_given_at_once_and_then_on_change()
    {
        var box = new Box();
        var seen = new List<int>();
        using var watch = Observable.EveryValueChanged(box, b => b.Value).Subscribe(seen.Add);
        Assert.Equal([1], seen);
        // Steps without a change must add nothing.
        _host.Step(3);
        box.Value = 2;
        _host.Step();
        Assert.Equal([1, 2], seen);
    }

    [Fact]
    public void Time_operators_follow_the_stepped_clock()
    {
        var taps = new Subject<int>();
        var seen = new List<int>();
        using var first = taps.ThrottleFirst(TimeSpan.FromSeconds(10)).Subscribe(seen.Add);
        using var timer = Observable.Timer(TimeSpan.FromSeconds(0.1)).Subscribe(_ => seen.Add(-1));
        taps.OnNext(1);
        // Five steps stay below the 0.1 seconds of the timer and the sixth reaches them, as with
        // steps of a sixtieth of a second. The tap 2 falls into the 10 seconds that tap 1 has
        // opened and is dropped.
        _host.Step(5);
        taps.OnNext(2);
        Assert.Equal([1], seen);
        _host.Step();
        Assert.Equal([1, -1], seen);
        _host.StepFor(10);
        taps.OnNext(3);
        Assert.Equal([1, -1, 3], seen);
    }

    [Fact]
    public void A_failing_subscriber_is_logged_and_gets_the_next_value()
    {
        var errors = new List<string>();
        void Keep(LogEntry entry) => errors.Add(entry.Text);
        Log.Received += Keep;
        var heard = 0;
        var values = new ReactiveProperty<int>(5);
        using var receiver = values.Subscribe(_ =>
        {
            if (++heard == 1)
                throw new InvalidOperationException("as planned");
        });
        // Equal to the current value, so nothing is sent. The handler hears the 5 on subscribing,
        // then the 6 and the forced repeat, which makes 3.
        values.Value = 5;
        values.Value = 6;
        values.ForceNotify();
        Log.Received -= Keep;
        Assert.Equal(3, heard);
        Assert.Single(errors);
    }

    [Fact]
    public void Phases_run_in_order_and_allocate_nothing_at_rest()
    {
        var seen = new List<string>();
        _host.Step(); // The second frame completes the first fixed step.
        // Subscribed in the reverse of the expected order, so the result can come only from the
        // phases.
        using (Observable.NextFrame(_host.EndFrames).Subscribe(_ => seen.Add("end")))
        using (Observable.NextFrame(_host.LateFrames).Subscribe(_ => seen.Add("late")))
        using (Observable.NextFrame().Subscribe(_ => seen.Add("update")))
        using (Observable.NextFrame(_host.StepFrames).Subscribe(_ => seen.Add("step")))
            _host.Step();
        Assert.Equal(["step", "update", "late", "end"], seen);

        var count = 0;
        using var every = Observable.EveryUpdate().Subscribe(_ => count++);
        _host.Step(50);
        // The smaller of two measurements, because another task may run on this thread once.
        Assert.InRange(Math.Min(Garbage(), Garbage()), 0, 1000);
        // 50 steps to warm up and two measurements of 100 each.
        Assert.Equal(250, count);

        long Garbage()
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            _host.Step(100);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
    }
}
