/*
 * Checks the ways an account can disappear: by its player's own request, confirmed with a password
 * or a recent sign-in, and by the operator's remove command. Each test starts its own server, lets
 * devices join as players, and then looks at both the server's answers and its database. Refused
 * gives the text of a refusal, or null when the request was accepted.
 */
using System.Diagnostics;

namespace Server.Tests;

public sealed class AccountDeletionTests
{
    [Fact]
    public async Task An_account_is_deleted_after_its_player_enters_the_password()
    {
        await using var server = await TestServer.StartWithoutRobots();
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", AccountTests.Email("ann@example.com", "old password"));
        await player.Play("reflex", 500);

        // The wrong password must leave the account in place, or the right one could not delete it
        // in the next step.
        Assert.Contains("NEEDED", await player.Refused("DeleteAccount", new() { ["currentPassword"] = "a guess" }));
        Assert.Null(await player.Refused("DeleteAccount", new() { ["currentPassword"] = "old password" }));

        Assert.Equal(401, await Player.Failure(() => player.Call("AccountDetailsRequest")));
        using var database = server.OpenDatabase();
        Assert.Equal(0L, database.Value($"SELECT count(*) FROM player WHERE id = '{player.Id}'"));
        // Counts the whole table, which works because this player alone has played here.
        Assert.Equal(0L, database.Value("SELECT count(*) FROM score"));
        // The same device must get a fresh account, and the email address must be free to use with
        // another password.
        var next = await server.Join("phone");
        Assert.True(next.Session.Created);
        await next.Ask("SocialConnect", AccountTests.Email("ann@example.com", "another password"));
    }

    [Fact]
    public async Task An_account_without_a_password_is_deleted_after_a_new_sign_in_with_Apple()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        using var database = server.OpenDatabase();
        // Copies the identity made by joining, so the Apple sign-in begins with the same time as
        // the join.
        database.Run(
            "INSERT INTO identity (kind, id, player, session, signed_in) SELECT 'apple', 'ann', player, session, signed_in FROM identity"
        );
        server.Clock.Ahead = TimeSpan.FromMinutes(11);
        Assert.Contains("sign in with Apple", await player.Refused("DeleteAccount"));

        // The clock is 11 minutes ahead, so moving the sign-in by 600 seconds makes it about one
        // minute old.
        database.Run("UPDATE identity SET signed_in = signed_in + 600 WHERE kind = 'apple'");
        Assert.Null(await player.Refused("DeleteAccount"));
    }

    [Fact]
    public async Task The_operator_can_remove_a_player_while_the_server_is_running_or_stopped()
    {
        await using var server = await TestServer.Start();
        var (troll, other, player) = (await server.Join("phone"), await server.Join("tablet"), await server.Join("laptop"));
        using (var database = server.OpenDatabase())
        {
            // A robot is refused with the same exit code as an unknown id.
            Assert.Equal(1, await Remove((string)database.Value("SELECT player FROM robot")!));
            Assert.Equal(1, await Remove("NOBODY"));
        }

        // The command takes a username here and an id further down.
        Assert.Equal(0, await Remove(troll.Session.Username));
        await IsGone(server, troll);
        await server.Stop();
        Assert.Equal(0, await Remove(other.Id));
        await server.Restart();
        await IsGone(server, other);
        // The third player was not named in any command, so the laptop must still lead to the same
        // account.
        Assert.Equal(player.Id, (await server.Join("laptop")).Id);

        async Task<int> Remove(string id)
        {
            // Only the data folder ties the command to this test's server.
            string[] command = ["Velmora.Server.dll", "remove", id, "--data", Path.Combine(server.Folder, "data")];
            using var remove = Process.Start("dotnet", command);
            await remove.WaitForExitAsync();
            return remove.ExitCode;
        }
    }

    /// <summary>
    /// Polls, because the player may still be there when the command has ended. The token cancels
    /// the delay once the patience is used up, so the test fails instead of waiting forever.
    /// </summary>
    private static async Task IsGone(TestServer server, Player player)
    {
        using var database = server.OpenDatabase();
        using var patience = new CancellationTokenSource(TestServer.Patience);
        while (database.Value($"SELECT id FROM player WHERE id = '{player.Id}'") != null)
            await Task.Delay(50, patience.Token);
    }
}
