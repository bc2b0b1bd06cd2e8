/*
 * Checks that data left on a device goes back to the player who made it, and that old reminders do
 * not outlive a restart. The tests switch players by changing the id on one shared ILocalUser
 * substitute. They then create new ChatOutbox, UnsavedLevel or ZWNotificationManager objects,
 * which can know earlier work only from what was stored or scheduled.
 */
namespace Velmora.Tests;

/// <summary>Tests several players who use the same device in turn.</summary>
public sealed class ReturnTests : TestApp
{
    private readonly ILocalUser _player = Substitute.For<ILocalUser>();
    private readonly StandInServer _server = new();

    /// <summary>
    /// The id must be set before the objects are created. Both are new on each call, so the result
    /// comes from storage and not from memory.
    /// </summary>
    private (string[] Letters, string? Level) Waiting(string player)
    {
        _player.velmoraID.Returns(player);
        using var outbox = new ChatOutbox(_server, _player);
        return ([.. outbox.To("amara").Select(letter => letter.text)], new UnsavedLevel(_player).Game?.key);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Unsent_messages_and_unsaved_levels_are_kept_for_their_player(bool areOfAnOlderVersion)
    {
        _player.velmoraID.Returns("ben");
        var level = new MinigameDetails { key = "mine", creatorId = "ben" };
        if (areOfAnOlderVersion)
        {
            ChatOutbox.Letter Letter(string sender) =>
                new()
                {
                    sender = sender,
                    recipientId = "amara",
                    text = "from " + sender,
                };
            // The older form has one list for all senders and one level for the device.
            Prefs.Set("unsentChat", Json.Write(new[] { Letter("ben"), Letter("eva") }));
            Prefs.Set("UnsavedLevel", level.JSON);
            // Eva, who does not own the level, is the first to read the old data. Converting it
            // must not give her Ben's entries or lose them.
            Waiting("eva");
        }
        else
        {
            using var outbox = new ChatOutbox(_server, _player);
            outbox.Send("amara", "from ben", "typed", 1);
            new UnsavedLevel(_player).Keep(level);
        }

        RetryQueue.ForgetPlayer();

        var (letters, unsaved) = Waiting("eva");
        Assert.Equal((areOfAnOlderVersion ? "from eva" : "", null), (string.Concat(letters), unsaved));
        (letters, unsaved) = Waiting("ben");
        Assert.Equal(("from ben", "mine"), (string.Concat(letters), unsaved));
    }

    [Fact]
    public void Several_unsaved_levels_are_kept_in_order()
    {
        _player.velmoraID.Returns("ben");
        var unsaved = new UnsavedLevel(_player);
        foreach (var key in "abcda")
            unsaved.Keep(new() { key = $"{key}", creatorId = "ben" });
        // The latest comes first and a repeated key moves to the front: "abcda" gives a, d, c, b.
        // Without c, "adb" remains.
        unsaved.Forget("c");
        var found = "";
        while (unsaved.Game is { } game)
        {
            found += game.key;
            unsaved.Forget(game.key);
        }
        Assert.Equal("adb", found);
    }

    [Fact]
    public void Reminders_of_robots_are_cancelled_when_the_app_starts()
    {
        var signals = new SignalBus();
        signals.Declare<ZingwellPauseSignal>();
        var notes = Substitute.For<ILocalNotifications>();
        var scheduled = new List<int>();
        notes
            .Schedule("", "", default)
            .ReturnsForAnyArgs(_ =>
            {
                scheduled.Add(scheduled.Count + 1);
                return scheduled.Count;
            });
        notes.WhenForAnyArgs(n => n.Cancel(0)).Do(call => scheduled.Remove(call.Arg<int>()));
        _player.PlayerBotData.Returns(
            new Dictionary<string, LocalUser.PlayerBotDataRecord> { ["robot"] = new() { notificationContent = ["Come back!"] } }
        );
        // The manager is disposed while paused, so no signal of a return cancels the reminder. The
        // next constructor has to do it.
        using (new ZWNotificationManager(_player, notes, signals))
            signals.Fire(new ZingwellPauseSignal { paused = true });
        Assert.Single(scheduled);

        // After a long pause the app restarts and does not send the signal that it is back.
        using (new ZWNotificationManager(_player, notes, signals))
            Assert.Empty(scheduled);
    }
}
