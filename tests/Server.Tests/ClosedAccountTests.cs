/*
 * Plays through the life of an account from its deletion to its final removal or its return to the
 * owner. JoinWithAddress ties one address and the password "old password" to the device "phone",
 * Delete closes the account, and SignIn and MailsTo then show what the address still opens and
 * what was mailed to it. Time passes by moving server.Clock.Ahead. IsGone has to come after such a
 * move, since its requests give the server the occasion to clear up, and it moves the clock by six
 * seconds itself.
 */
using System.Globalization;
using System.Text.Json.Nodes;

namespace Server.Tests;

public sealed class ClosedAccountTests
{
    private const string Address = "ann@example.com";

    private static async Task<Player> JoinWithAddress(TestServer server)
    {
        var player = await server.Join("phone");
        await player.Ask("SocialConnect", AccountTests.Email(Address, "old password"));
        return player;
    }

    private static Task Delete(Player player) => player.Ask("DeleteAccount", new() { ["currentPassword"] = "old password" });

    /// <summary>
    /// With create: false a wrong password or an unknown address fails instead of making a new
    /// account, so the tests can count on the 401.
    /// </summary>
    private static async Task<Player> SignIn(TestServer server, string password, Dictionary<string, string>? vars = null)
    {
        var client = server.Client();
        return new(client, await client.AuthenticateEmailAsync(Address, password, create: false, vars: vars));
    }

    /// <summary>
    /// The line break after the address belongs to the match, so that a mail to a longer address
    /// that begins the same is not counted.
    /// </summary>
    private static string[] MailsTo(TestServer server, string address) =>
        [
            .. Directory
                .GetFiles(Path.Combine(server.Folder, "data", "outbox"))
                .Select(File.ReadAllText)
                .Where(mail => mail.StartsWith($"To: {address}\r\n", StringComparison.Ordinal)),
        ];

    /// <summary>Whether all that goes by itself within some seconds has taken the player along.</summary>
    internal static async Task<bool> IsGone(TestServer server, string player)
    {
        var other = await server.Join("somebody's phone");
        for (var i = 0; i < 3; i++)
        {
            server.Clock.Ahead += TimeSpan.FromSeconds(2);
            await other.Call("GetBalances");
        }
        using var database = server.OpenDatabase();
        return database.Value($"SELECT id FROM player WHERE id = '{player}'") == null;
    }

    [Fact]
    public async Task An_account_that_a_thief_deletes_comes_back_whole_with_a_mailed_password()
    {
        await using var server = await TestServer.StartWithoutRobots();
        var (player, friend) = (await JoinWithAddress(server), await server.Join("ben's phone"));
        await player.Ask("ChangeUserDetailsRequest", new() { ["displayName"] = "Ann" });
        server.Grow();
        await player.Follow(friend);
        await friend.Follow(player);
        await player.Play("reflex", 500);
        await player.Ask("GameLabRequest", Player.Action("Create", new() { ["templateId"] = "brickbreaker" }));
        using (var database = server.OpenDatabase())
            database.Run($"UPDATE player SET photo_url = 'her face' WHERE id = '{player.Id}'");
        async Task<JsonNode> Seen() => (await friend.Ask("PlayerProfiles", new() { ["playerIDs"] = player.Id }))["profiles"]![0]!;
        // Taken before the deletion and compared as text at the end, so the account has to come
        // back with the same belongings and the same profile.
        var (had, seen) = (await AttackTests.Belongings(player), (await Seen()).ToJsonString());

        await Delete(await SignIn(server, "old password"));

        Assert.Equal(401, await Player.Failure(() => player.Call("AccountDetailsRequest")));
        // Created tells that the phone has got a new player and no longer opens the closed
        // account.
        Assert.True((await server.Join("phone")).Session.Created);
        Assert.Equal((null, null), ((string?)(await Seen())["displayName"], (string?)(await Seen())["photoUrl"]));
        Assert.Contains("TAKEN", await friend.Refused("SocialConnect", AccountTests.Email(Address, "his own password")));
        var mail = Assert.Single(MailsTo(server, Address));
        Assert.Contains(server.Clock.GetUtcNow().AddDays(14).ToString("'for good on' d MMMM yyyy.", CultureInfo.InvariantCulture), mail);
        // The search starts behind the first line, because the address there contains "ann" and
        // case is ignored.
        Assert.DoesNotContain("Ann", mail[mail.IndexOf("\r\n", StringComparison.Ordinal)..], StringComparison.OrdinalIgnoreCase);

        // A game that has the password stored does it without being asked.
        Assert.Equal(401, await Player.Failure(() => SignIn(server, "old password")));
        var password = await AccountTests.Mailed(server, await server.Join("phone"));
        var again = await SignIn(server, password);

        Assert.Equal(player.Id, again.Id);
        Assert.Equal((had, seen), (await AttackTests.Belongings(again), (await Seen()).ToJsonString()));
        Assert.Equal(401, await Player.Failure(() => SignIn(server, "old password")));
        // Sixteen days beyond the two weeks: the account would be gone by now if signing in had
        // not called the deletion off.
        server.Clock.Ahead = TimeSpan.FromDays(30);
        Assert.False(await IsGone(server, player.Id));
    }

    [Fact]
    public async Task A_deleted_account_with_an_address_is_gone_after_two_weeks()
    {
        await using var server = await TestServer.Start();
        var player = await JoinWithAddress(server);
        await player.Play("reflex", 500);
        await Delete(player);
        // 13.9 days and the six seconds of IsGone stay just below the 14 days.
        server.Clock.Ahead = TimeSpan.FromDays(13.9);
        Assert.False(await IsGone(server, player.Id));

        server.Clock.Ahead = TimeSpan.FromDays(15);
        Assert.True(await IsGone(server, player.Id));
        Assert.Empty(MailsTo(server, Address));
        Assert.Equal(401, await Player.Failure(() => SignIn(server, "old password")));
        // This needs the address to be free again; while the account is merely closed, connecting
        // the address is refused as taken.
        await JoinWithAddress(server);
    }

    [Fact]
    public async Task Whoever_runs_the_server_removes_a_deleted_account_at_once()
    {
        await using var server = await TestServer.Start();
        var player = await JoinWithAddress(server);
        await Delete(player);
        // She has thought better of it, twice.
        player = await SignIn(server, "old password", new() { ["typed"] = "true" });
        // The sign-in above passes typed = "true" and is let in with the old password; without it
        // the first test gets 401 for the same password.
        await Delete(player);
        using (var database = server.OpenDatabase())
            database.Run($"DELETE FROM player WHERE id = '{player.Id}'");
        Assert.True(await IsGone(server, player.Id));
    }

    /// <summary>A new password would be mailed to the thief.</summary>
    /// <param name="hasNone">He takes his own address away from it too.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Whoever_lost_her_address_first_hears_of_it_and_gets_her_account_back(bool hasNone)
    {
        await using var server = await TestServer.Start();
        var player = await JoinWithAddress(server);
        await player.Ask("ChangeUserDetailsRequest", new() { ["userName"] = "his@example.com", ["currentPassword"] = "old password" });
        server.Clock.Ahead = TimeSpan.FromDays(7);
        if (hasNone)
        {
            var his = await server.Join("his phone");
            var mailed = await AccountTests.Mailed(server, his, "his@example.com");
            var takes = new JsonObject { ["takesAddress"] = 1 };
            await his.Ask(
                "ChangeUserDetailsRequest",
                new()
                {
                    ["userName"] = "his@example.com",
                    ["newPassword"] = mailed,
                    ["scriptData"] = takes,
                }
            );
        }
        // The device still opens the account after its address was changed, so the deletion does
        // not depend on the address.
        await Delete(await server.Join("phone"));
        // The address she had a week ago is told in both cases; his is expected to be told too as
        // long as the account still has it.
        foreach (var address in hasNone ? [Address] : new[] { Address, "his@example.com" })
            Assert.Contains(MailsTo(server, address), mail => mail.Contains("for good", StringComparison.Ordinal));

        // As the guide says, on the last day.
        server.Clock.Ahead += TimeSpan.FromDays(13.9);
        // last_day counts in days, so adding 14 moves the end from day 14 to day 28 after the
        // deletion.
        using (var database = server.OpenDatabase())
        {
            database.Run(
                $"""
                UPDATE player SET email = '{Address}', password = NULL WHERE id = '{player.Id}';
                UPDATE closed_account SET last_day = last_day + 14 WHERE player = '{player.Id}';
                """
            );
        }
        // 13.9 + 7 = 20.9 days after the deletion: past the first end, but before the postponed
        // one.
        server.Clock.Ahead += TimeSpan.FromDays(7);
        Assert.False(await IsGone(server, player.Id));
        Assert.Equal(player.Id, (await SignIn(server, await AccountTests.Mailed(server, await server.Join("tablet")))).Id);
    }
}
