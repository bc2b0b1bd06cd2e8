/*
 * Exercises the life cycle and frame loop of AppHost: which culture it derives, what becomes of
 * awaits that outlive a host, and whether a failure inside a frame or in log output stays
 * contained. Tests create and dispose hosts themselves, because the moment at which one ends or
 * the next begins is often the thing tested. The await tests control timing with a
 * TaskCompletionSource, while the failure test plants a throwing component and collects what
 * reaches the log.
 */
using System.Globalization;
using SkiaSharp;

namespace Engine.Tests;

public sealed class HostTests
{
    [Theory]
    [InlineData("th-TH", "5,000")] // Buddhist calendar
    [InlineData("fa-IR", "5,000")] // Persian calendar and another minus sign
    [InlineData("ar-SA", "5,000")] // Islamic calendar
    [InlineData("da-DK", "5.000")] // writes times as 13.05
    [InlineData("sv-SE", "5\u00a0000")]
    public void The_system_language_affects_digit_groups_but_not_dates_or_minus_signs(string machine, string number)
    {
        // The interpolated string below formats with the current culture, so the culture has to be
        // set first.
        CultureInfo.CurrentCulture = AppHost.OwnCulture(new(machine));
        Assert.Equal($"2026-12-25 13:05 -7 {number}", $"{new DateTime(2026, 12, 25, 13, 5, 0):yyyy-MM-dd HH:mm} {-7} {5000:N0}");
    }

    [Fact]
    public async Task Awaits_resume_after_their_host_has_ended()
    {
        var host = new AppHost();
        var started = Task.Run(() => 1);
        // Wait runs up to its Yield while the host exists. No frame is stepped afterwards, so the
        // remainder must not depend on one.
        var waiting = Wait(started);
        host.Dispose();
        // The limit turns a lost continuation into a failure instead of a test that hangs.
        Assert.Equal(1, await waiting.WaitAsync(TimeSpan.FromSeconds(60)));

        static async Task<int> Wait(Task<int> task)
        {
            await Task.Yield();
            return await task;
        }
    }

    [Fact]
    public void Late_awaits_do_not_resume_in_the_next_host()
    {
        // Without this option SetResult could run the rest of Wait inline, on the thread that
        // calls it.
        var answer = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        var resumed = false;
        using (new AppHost())
            Wait();
        using var next = new AppHost();
        answer.SetResult();
        // Steps the second host for half a real second; false means the continuation of the first
        // host's await did not run meanwhile.
        Assert.False(next.StepWhileWaiting(() => resumed, realSeconds: 0.5));

        async void Wait()
        {
            await answer.Task;
            resumed = true;
        }
    }

    [Fact]
    public void A_host_starts_only_after_an_await_that_resumes_without_one()
    {
        var answer = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        using var resumed = new ManualResetEventSlim();
        var finished = false;
        using (new AppHost())
            Wait();
        answer.SetResult();
        resumed.Wait(TestContext.Current.CancellationToken);
        // Wait has signalled but still sleeps for 100 ms, so finished is true below only if this
        // constructor holds until the continuation is done.
        using var next = new AppHost();
        Assert.True(finished);

        async void Wait()
        {
            await answer.Task;
            resumed.Set();
            Thread.Sleep(100);
            finished = true;
        }
    }

    /// <summary>Throws in one of the phases of a frame.</summary>
    private sealed class Trap : Graphic, ITextTarget
    {
        /// <summary>
        /// Doubles as the exception message, by which the test recognises its own failure in the
        /// log.
        /// </summary>
        public string What = "";

        public override void Draw(SKCanvas canvas, float width, float height, float alpha) { }

        public IEnumerator<Wait> Routine()
        {
            try
            {
                yield return Wait.Seconds(9);
            }
            finally
            {
                // Runs when the enumerator is disposed while suspended at the yield, so destroying
                // the node triggers it long before the 9 seconds pass.
                throw new InvalidOperationException(What);
            }
        }

        public bool OnKey(Key key, bool shift, bool command) => throw new InvalidOperationException(What);

        public void OnText(string text) { }

        public void OnComposing(string text) { }

        public void OnFocus() { }

        public void OnFocusLost() { }

        public Area CaretArea => default;
    }

    [Theory]
    [InlineData("typed")]
    [InlineData("ended")]
    public void A_failing_phase_stops_neither_its_frame_nor_the_next(string trap)
    {
        using var host = new AppHost();
        var errors = new List<string?>();
        void Note(LogEntry entry) => errors.Add(entry.Exception?.Message);
        var drawn = 0;
        host.Draw += () => drawn++;
        var broken = new Node("broken").Add<Trap>();
        broken.What = trap;
        broken.Node.Box.Size = new(100);
        // The event outlives this test, hence the removal in the finally block.
        Log.Received += Note;
        try
        {
            switch (trap)
            {
                case "typed":
                    host.Keyboard.SetFocus(broken);
                    host.Keyboard.KeyDown(Key.Enter);
                    break;
                case "ended":
                    broken.Run(broken.Routine());
                    broken.Node.Destroy();
                    break;
            }
            // An exception escaping from here would fail the test; it has to arrive in errors
            // while both frames still get drawn.
            host.Step(2);
        }
        finally
        {
            Log.Received -= Note;
        }
        Assert.Contains(trap, errors);
        Assert.Equal(2, drawn);
    }

    private sealed class FullDisk : StringWriter
    {
        public override void WriteLine(string? value) => throw new IOException("No space left on device");
    }

    [Fact]
    public void Logging_to_a_full_disk_does_not_throw()
    {
        var before = Console.Error;
        // Console.Error is shared by the whole process and must be put back even when the test
        // fails.
        Console.SetError(new FullDisk());
        try
        {
            Log.Warn("There is no sound output here");
        }
        finally
        {
            Console.SetError(before);
        }
    }
}
