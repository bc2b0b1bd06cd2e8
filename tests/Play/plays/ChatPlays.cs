/*
 * Lets two invited players chat, each in a game of their own. The duel must exist before the chats
 * open, because OpenChat reaches the chat through the duel's card. Say then types into the open
 * chat, and the text must appear on the other player's screen. The playable game is sent as a
 * direct server request instead of through the screen.
 */
namespace Velmora.Play;

internal static class ChatPlays
{
    [Play]
    private static void Two_players_talk(Table table)
    {
        var (amara, kofi) = (table.Host().Invite("Amara"), table.Host().Invite("Kofi"));
        amara.Duel(kofi);
        var (one, two) = (table.GameOf("Amara"), table.GameOf("Kofi"));
        OpenChat(one, 553, 754);
        OpenChat(two, 196, 1048);

        Say(one, "Hello Kofi");
        two.See("Hello Kofi", 5);
        Say(two, "Well played");
        one.See("Well played", 5);

        // Send an emoji and a gift.
        one.TapAt(61, 1479);
        Thread.Sleep(800);
        one.TapAt(275, 961);
        Thread.Sleep(1500);
        one.TapAt(145, 1479);
        Thread.Sleep(800);
        one.TapAt(108, 880);
        one.Tap("Send");
        two.Tap("Open");
        two.Miss("Open");

        // Send a game that can be started from the chat.
        amara
            .Ask(
                "ChatRequest",
                new()
                {
                    ["action"] = "Send",
                    ["recipientId"] = kofi.Id,
                    ["text"] = "^^game:reflex:How quick are you today?",
                }
            )
            .Wait();
        two.Tap("Play");
        two.Miss("Say something");
        two.Tap("Play");
        two.See("Make it yours");
        // PlayRound taps "Play" itself, so the two taps above only lead from the chat to the page
        // with "Make it yours".
        GamePlays.PlayRound(two);
    }

    /// <summary>Opens the chat from the duel whose card is at this position.</summary>
    private static void OpenChat(Player player, float x, float y)
    {
        player.See("Your duels", 60);
        Thread.Sleep(1000);
        player.TapAt(x, y);
        player.See("This week");
        player.TapAt(215, 564);
        player.See("Say something");
    }

    /// <summary>
    /// Needs an open chat, as OpenChat leaves it: the tap puts the text field in focus, and Return
    /// sends the words.
    /// </summary>
    private static void Say(Player player, string words)
    {
        player.TapAt(400, 1479);
        player.Type(words);
        player.Press("Return");
    }
}
