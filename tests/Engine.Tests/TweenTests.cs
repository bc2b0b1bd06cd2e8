/*
 * Checks tweens and sequences by starting them on one bare node, moving simulated time on with the
 * host and comparing position, scale and recorded callbacks. xUnit builds a new instance for each
 * test, so no tween or position carries over, and Dispose shuts the host down afterwards.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class TweenTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly Node _node = new("node");

    public void Dispose() => _host.Dispose();

    [Fact]
    public void A_delayed_tween_reads_its_start_after_the_delay()
    {
        // The node moves to 50 after the tween is made but before its delay ends. One second is
        // then half a second of linear motion from 50 to 100, giving 75; a start read at creation
        // would give 50.
        _node.MoveXTo(100, 1).Delay(0.5f).Ease(Ease.Linear);
        _node.Position = new(50, 0);
        _host.StepFor(1);
        Assert.Equal(75, _node.Position.X, 0.5f);
        _host.StepFor(0.5);
        Assert.Equal(100, _node.Position.X);
    }

    [Fact]
    public void Kill_stops_without_callbacks_and_Complete_runs_them()
    {
        var calls = new List<string>();
        var killed = _node.MoveXTo(100, 1).OnEnd(() => calls.Add("killed"));
        var completed = new Sequence()
            .Append(_node.MoveYTo(10, 1).OnEnd(() => calls.Add("inner")))
            .Then(() => calls.Add("call"))
            .OnEnd(() => calls.Add("outer"));
        _host.StepFor(0.5);
        killed.Kill();
        var x = _node.Position.X;
        completed.Complete();
        Assert.Equal(new Vector2(x, 10), _node.Position);
        // These two seconds would bring out a late callback of the killed tween or a second run of
        // the completed ones.
        _host.StepFor(2);
        Assert.Equal(["inner", "call", "outer"], calls);
        Assert.Equal(x, _node.Position.X);
    }

    [Fact]
    public void A_sequence_knows_its_length_while_it_is_built_and_runs_in_order()
    {
        var seen = new List<string>();
        var sequence = new Sequence();
        sequence.Append(_node.MoveXTo(10, 0.5f).OnEnd(() => seen.Add("x")));
        // Join starts beside the tween appended before it, so the length is the longer of 0.5 and
        // 0.5 + 0.2. The pause adds 0.3 and puts the last call at 1.0, between the two steps
        // below.
        sequence.Join(_node.ScaleTo(2, 0.2f).Delay(0.5f).OnEnd(() => seen.Add("scale")));
        Assert.Equal(0.7f, sequence.Length, 3);
        sequence.Pause(0.3f).Then(() => seen.Add("end"));
        Assert.Equal(1f, sequence.Length, 3);
        _host.StepFor(0.95);
        Assert.Equal(["x", "scale"], seen);
        _host.StepFor(0.1);
        Assert.Equal(["x", "scale", "end"], seen);
        Assert.False(sequence.Running);
    }

    [Fact]
    public void Overlapping_punches_and_shakes_leave_no_drift_even_when_killed()
    {
        _node.Position = new(5, 5);
        _node.PunchPlace(new(-30, 0), 0.5f, 10, 100, true);
        _node.Shake(0.7f);
        _node.PunchScale(0.3f, 0.6f, 2, 0.5f);
        _host.StepFor(0.2);
        Assert.NotEqual(new Vector2(5, 5), _node.Position);
        // Starts while the node is displaced, so taking the current position as its rest point
        // would leave an offset after the kill.
        _node.PunchPlace(new(-30, 0), 0.5f).OnEnd(() => { });
        _host.StepFor(0.1);
        Tweens.Kill(_node);
        Assert.True(Vector2.Distance(new(5, 5), _node.Position) < 0.01f);
        Assert.True(Vector2.Distance(Vector2.One, _node.Scale) < 0.001f);
    }

    [Fact]
    public void Loops_go_back_and_forth_and_a_destroyed_target_ends_silently()
    {
        var ended = 0;
        _node.MoveXTo(10, 0.5f).Ease(Ease.Linear).Loops(2, Loop.BackAndForth).OnEnd(() => ended++);
        // 0.5 s out and 0.25 s back leave the node halfway, at 5. The end callback then counts
        // once for both loops.
        _host.StepFor(0.75);
        Assert.Equal(5, _node.Position.X, 0.5f);
        _host.StepFor(0.3);
        Assert.Equal((0f, 1), (_node.Position.X, ended));
        var endless = _node.MoveXTo(10, 0.5f).Loops(-1).OnEnd(() => ended++);
        _host.StepFor(3);
        Assert.True(endless.Running);
        // A paused tween on the destroyed node must go too, or the count at the end would not
        // reach zero.
        _node.ScaleTo(2, 1).Paused = true;
        _node.Destroy();
        _host.Step(2);
        Assert.False(endless.Running);
        Assert.Equal(1, ended);
        Assert.Equal(0, _host.Tweens.Count);
    }
}
