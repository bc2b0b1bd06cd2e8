/*
 * Opens two exhibits, the playground and the example, and taps through them; each step starts from
 * the screen the previous one left, and the texts that appear or vanish show that the taps worked.
 */
namespace Velmora.Play;

internal static class PlaygroundPlays
{
    [Play]
    private static void Everything_on_the_playground_answers(Table table)
    {
        var player = table.Exhibit("playground");
        // A tap on the chick puts it into a cabin of the wheel.
        player.TapAt(518, 1003);
        player.See("Chick");

        player.Tap("Guests");
        player.See("89,996");
        // Dragging up by 500 scrolls the guests, so the number just seen must leave the screen.
        player.Drag(375, 1400, 375, 900);
        player.Miss("89,996");
        player.Tap("Find a guest");
        player.Type("zola");
        player.See("Zola");
        player.Miss("Walter");

        player.Tap("Prizes");
        player.Tap("Open the chest");
        player.Tap("Claim");
        player.Miss("A chest full");
        player.See("12,980");
    }

    [Play]
    private static void The_example_waves(Table table)
    {
        var player = table.Exhibit("example");
        player.Tap("Amara");
        player.See("You waved at Amara");
        player.Tap("Fine");
        player.Miss("You waved");
    }
}
