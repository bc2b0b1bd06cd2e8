using System.Diagnostics;

namespace Velmora.Play;

internal static class SkiingPlays
{
    /// <summary>A finger takes the skier from side to side. When it rests, the run ends in the woods, and the points are counted.</summary>
    [Play]
    private static void A_skier_goes_down_until_nobody_steers(Table table)
    {
        var player = table.Exhibit("games/skiing");
        for (var watch = Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < 12; )
        {
            player.TapAt(375, 900);
            Thread.Sleep(520);
        }
        player.See("Flag Points", 40);
        player.See("Continue");
    }
}
