/*
 * Takes two players from following through a shared comment to a block, and checks both their
 * screens and the server's answers. The host and friend objects talk to the server directly, while
 * amara and kofi operate the two games. Amara must be back on her list of followed players before
 * she can open Kofi's profile and block him. At the end, Kofi's message is sent as a server
 * request until the refusal appears in the reply.
 */
using System.Text.Json.Nodes;

namespace Velmora.Play;

internal static class FriendPlays
{
    [Play]
    private static void Two_players_meet_talk_about_a_game_and_part(Table table)
    {
        var host = table.Host().Invite("Amara");
        var friend = table.Host().Invite("Kofi");
        // Asks the server anew on each call, so the check for followers below sees the current
        // count and not the one from before the tap.
        JsonNode Profile() => friend.Ask("PlayerProfiles", new() { ["playerIDs"] = friend.Id }).Result["scriptData"]!["profiles"]![0]!;
        var (amara, kofi) = (table.GameOf("Amara"), table.GameOf("Kofi"));

        amara.Tap("Friends", 60);
        amara.See("Meet players");
        amara.TapAt(683, 42);
        amara.See("Your player ID");
        amara.TapAt(300, 730);
        amara.Type((string)Profile()["pvpId"]!);
        amara.Press("Return");
        amara.Tap("Follow");
        // Null means "not yet" and an empty string ends the wait, so the count must become exactly
        // 1.
        amara.Until(15, "she follows him", () => (int)Profile()["followers"]! == 1 ? "" : null);
        amara.Miss("You are now following");

        // Amara comments on a game. Kofi must see the comment on its page.
        amara.Tap("Bottom");
        // Only the height is looked up, from the "Share" text in the same row; the horizontal
        // position is fixed.
        amara.TapAt(330, amara.See("Share").Y);
        amara.Tap("Say something");
        amara.Type("Count them twice");
        amara.Press("Return");
        GamePlays.OpenGames(kofi);
        kofi.Tap("Bottom");
        kofi.TapAt(330, kofi.See("Share").Y);
        kofi.See("Count them twice");

        amara.TapAt(375, 60);
        amara.Miss("Say something");
        amara.TapAt(61, 60);
        amara.Tap("Following");
        // Tap the position of the only player in the list: the portrait makes the name hard to read.
        amara.See("Play");
        amara.TapAt(186, 283);
        amara.See("Favorite games");
        amara.TapAt(632, 756);
        amara.Tap("Block Kofi");
        amara.Tap("Done");
        // Kofi cannot send messages to Amara any more.
        amara.Until(
            15,
            "she is left in peace",
            () =>
                friend
                    .Ask(
                        "ChatRequest",
                        new()
                        {
                            ["action"] = "Send",
                            ["recipientId"] = host.Id,
                            ["text"] = "Are you there?",
                        }
                    )
                    .Result["error"]
                    ?.ToJsonString()
                    .Contains("takes no messages") == true
                    ? ""
                    : null
        );
    }
}
