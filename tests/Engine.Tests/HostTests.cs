using System.Globalization;

namespace Engine.Tests;

public sealed class HostTests
{
    [Theory]
    [InlineData("th-TH", "5,000")] // counts years from Buddha
    [InlineData("fa-IR", "5,000")] // the sun's months, and a minus of its own
    [InlineData("ar-SA", "5,000")] // the moon's months
    [InlineData("da-DK", "5.000")] // 13.05
    [InlineData("sv-SE", "5\u00a0000")]
    public void A_machines_language_groups_numbers_and_changes_neither_dates_nor_signs(string machine, string number)
    {
        CultureInfo.CurrentCulture = AppHost.OwnCulture(new(machine));
        Assert.Equal($"2026-12-25 13:05 -7 {number}", $"{new DateTime(2026, 12, 25, 13, 5, 0):yyyy-MM-dd HH:mm} {-7} {5000:N0}");
    }

    [Fact]
    public async Task What_awaits_a_host_that_ended_goes_on_without_it()
    {
        var host = new AppHost();
        var started = Task.Run(() => 1);
        var waiting = Wait(started);
        host.Dispose();
        Assert.Equal(1, await waiting.WaitAsync(TimeSpan.FromSeconds(60)));

        static async Task<int> Wait(Task<int> task)
        {
            await Task.Yield();
            return await task;
        }
    }

    [Fact]
    public void What_comes_late_never_runs_beside_the_next_host()
    {
        var answer = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        var thread = 0;
        using (new AppHost())
            Wait();
        using var next = new AppHost();
        answer.SetResult();
        Assert.True(next.StepWhileWaiting(() => thread != 0));
        Assert.Equal(Environment.CurrentManagedThreadId, thread);

        async void Wait()
        {
            await answer.Task;
            thread = Environment.CurrentManagedThreadId;
        }
    }
}
