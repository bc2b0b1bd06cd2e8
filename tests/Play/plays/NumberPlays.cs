/*
 * Answers each question of a higher-or-lower game with the same upward swipe until one is right,
 * and gives up after twelve swipes.
 */
namespace Velmora.Play;

internal static class NumberPlays
{
    [Play]
    private static void A_card_swiped_the_right_way_counts(Table table)
    {
        var player = table.Exhibit("games/highorlow");
        player.See("Higher");
        for (var questions = 0; GamePlays.RightAnswers(player) == 0; questions++)
        {
            if (questions == 12)
                throw new Disappointment("No swipe was right");
            player.Drag(375, 900, 375, 600);
            Thread.Sleep(1000);
        }
    }
}
