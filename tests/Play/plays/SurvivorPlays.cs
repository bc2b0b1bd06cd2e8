using System.Diagnostics;
using System.Globalization;
using Engine;

namespace Velmora.Play;

internal static class SurvivorPlays
{
    private const float X = 375,
        Y = 1100,
        Push = 110;

    /// <summary>Flies in wide circles for a while, then lets go: the saucers end it, and the player goes on.</summary>
    [Play]
    private static void A_thumb_steers_the_rocket(Table table)
    {
        var player = table.Exhibit("games/arcadesurvivor");
        player.SeeColor(375, 1340, Look.Cream, 15);
        player.Hold(X, Y);
        for (var watch = Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < 15; Thread.Sleep(30))
        {
            var (sin, cos) = MathF.SinCos((float)watch.Elapsed.TotalSeconds * 1.3f);
            player.MoveTo(X + cos * Push, Y + sin * Push);
        }
        // Stars that fly to the score are read as signs behind it.
        var score = string.Concat(player.Read(330, 20, 150, 80).TakeWhile(sign => char.IsDigit(sign) || sign == ','));
        player.LetGo();
        // Somebody who only flies earns 150 in that time.
        if (!int.TryParse(score, NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var points) || points < 180)
            throw new Disappointment($"Hardly a saucer was hit: {score}");
        player.See("Enemies", 60);
        player.Tap("Continue");
        player.Miss("Enemies");
    }
}
