/*
 * Checks the screen that LoaderScene shows after a failed start. Messages about a full disk, an
 * I/O error or a read-only file system are turned into advice for the player, and others appear as
 * they are.
 */
namespace Velmora.Tests;

public class FailedStartTests : TestApp
{
    [Theory]
    [InlineData("The disk is gone", "The disk is gone")]
    [InlineData("No space left on device : '/home/eva/.local/share/Velmora/device.tmp'", "The disk is full. Please make")]
    [InlineData("SQLite Error 13: 'database or disk is full'.", "The disk is full. Please make")]
    [InlineData(
        "Failed to create '/home/eva/server.key' with allocation size 64 because the disk was full.",
        "The disk is full. Please make"
    )]
    [InlineData("SQLite Error 10: 'disk I/O error'.", "Perhaps it is full.")]
    [InlineData("Read-only file system : '/home/eva/.local/share/Velmora'", "The game cannot save anything on this computer.")]
    public void A_failed_start_shows_the_reason_and_a_retry_button(string failure, string word)
    {
        var tries = 0;
        // The reason sits in the inner exception, so the outer text must not hide it.
        LoaderScene.ShowFailure(new InvalidOperationException("outside", new IOException(failure)), () => tries++);
        Host.StepFor(2);
        Assert.Contains(App.Scenes.All<Label>(), label => label.Text.Contains(word));
        // Single also requires that exactly one such button is shown.
        Host.Tap(App.Scenes.All<RaisedButton>().Single().Node);
        Host.StepFor(1);
        Assert.Equal(1, tries);
    }
}
