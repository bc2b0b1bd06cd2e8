using System.Diagnostics;
using System.Globalization;
using Engine;

namespace Velmora.Play;

internal static class SurvivorPlays
{
    private const float X = 375,
        Y = 1100,
        Push = 110;

    /// <summary>Steers in wide circles for a while and then stops. The hazards must end the round, and the player continues.</summary>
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
        // Read only the digits at the start, because stars that fly to the score look like characters behind them.
        var score = string.Concat(player.Read(330, 20, 150, 80).TakeWhile(sign => char.IsDigit(sign) || sign == ','));
        player.LetGo();
        // Flying without hitting anything earns 150 points in this time.
        if (!int.TryParse(score, NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var points) || points < 180)
            throw new Disappointment($"Hardly a saucer was hit: {score}");
        player.See("Enemies", 60);
        player.Tap("Continue");
        player.Miss("Enemies");
    }
}
