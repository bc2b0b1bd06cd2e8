using System.Diagnostics;
using System.Reflection;
using SkiaSharp;
using Velmora.Play;

// Plays the real programs on a virtual screen: every method marked with [Play], or those whose names contain a word given.
// What was seen at a failure lies in out/play.
var plays = typeof(PlayAttribute).Assembly.GetTypes()
    .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
    .Where(method => method.IsDefined(typeof(PlayAttribute)) && (args.Length == 0 || args.Any(word => method.Name.Contains(word, StringComparison.OrdinalIgnoreCase))))
    .ToList();
int passed = 0, failed = 0;
foreach (var play in plays)
{
    var watch = Stopwatch.StartNew();
    using var table = new Table();
    try
    {
        play.CreateDelegate<Action<Table>>()(table);
        passed++;
        Console.WriteLine($"  passed  {play.Name} ({watch.Elapsed.TotalSeconds:N1} s)");
    }
    catch (Exception e)
    {
        failed++;
        Console.WriteLine($"  FAILED  {play.Name}: {(e is Disappointment ? e.Message : e)}");
        Directory.CreateDirectory("out/play");
        using var seen = table.Display.Picture();
        using var png = seen.Encode(SKEncodedImageFormat.Png, 90);
        File.WriteAllBytes($"out/play/{play.Name}.png", png.ToArray());
        foreach (var player in table.Players) Console.WriteLine(player.Output);
    }
}
Console.WriteLine($"{passed} passed, {failed} failed");
return failed == 0 && passed > 0 ? 0 : 1;
