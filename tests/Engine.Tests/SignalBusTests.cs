/*
 * Checks the order and lifetime of subscriptions on a SignalBus. The tests get their buses from
 * Bus, which declares Hit, and compare what the handlers recorded with an exact sequence or count.
 * Handlers run inside Fire, so each test can assert right after it without waiting.
 */
using R3;

namespace Engine.Tests;

public class SignalBusTests
{
    private sealed record Hit(int Value);

    private sealed class Plain;

    private static SignalBus Bus(SignalBus? parent = null)
    {
        var bus = new SignalBus(parent);
        bus.Declare<Hit>();
        return bus;
    }

    [Fact]
    public void Subscribers_run_in_order_even_when_one_fails()
    {
        var bus = Bus();
        var seen = new List<string>();
        bus.Subscribe<Hit>(hit => seen.Add("first " + hit.Value));
        // If this exception ended the round, "last" would be missing below.
        bus.Subscribe<Hit>(_ => throw new InvalidOperationException("as planned"));
        bus.Subscribe<Hit>(() => seen.Add("last"));
        bus.Fire(new Hit(3));
        Assert.Equal(["first 3", "last"], seen);
    }

    [Fact]
    public void Unsubscribing_takes_effect_at_once_and_subscribing_with_the_next_signal()
    {
        var bus = Bus();
        var seen = new List<string>();
        IDisposable? second = null;
        using var first = bus.Subscribe<Hit>(hit =>
        {
            seen.Add("a" + hit.Value);
            if (hit.Value != 1)
                return;
            second!.Dispose();
            bus.Subscribe<Hit>(late => seen.Add("late" + late.Value));
            // This nested signal already reaches the late subscriber. The outer signal 1 is still
            // running but does not, so "late1" is not in the list.
            bus.Fire(new Hit(2));
        });
        second = bus.Subscribe<Hit>(_ => seen.Add("never"));
        bus.Fire(new Hit(1));
        bus.Fire(new Hit(3));
        Assert.Equal(["a1", "a2", "late2", "a3", "late3"], seen);
    }

    [Fact]
    public void A_child_bus_uses_its_parent_and_ends_its_subscriptions_there()
    {
        var parent = Bus();
        var child = new SignalBus(parent);
        child.Declare<Plain>();
        int above = 0,
            below = 0,
            streamed = 0;
        parent.Subscribe<Hit>(() => above++);
        child.Subscribe<Hit>(() => below++);
        child.Stream<Hit>().Subscribe(_ => streamed++);
        child.Fire(new Hit(1));
        child.Dispose();
        parent.Fire(new Hit(2));
        Assert.Equal((2, 1, 1), (above, below, streamed));
        // Plain was declared on the child alone, so the parent does not know it.
        Assert.Throws<InvalidOperationException>(() => parent.Fire<Plain>());
    }
}
