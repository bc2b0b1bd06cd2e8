using System.Collections.Concurrent;
using System.Diagnostics;
using System.Reflection;
using Velmora.Play;

// Plays the real programs on a virtual screen: every method marked with [Play], or those whose names contain a word given.
// What was seen at a failure lies in out/play; with --film also what was seen before every tap.
// "--read PICTURE" says which words it finds there.
const string pictures = "out/play";

// Each program that is killed would leave its doors for debuggers in the temporary folder.
Environment.SetEnvironmentVariable("DOTNET_EnableDiagnostics", "0");
if (args is ["--read", var file])
{
    using var picture = SkiaSharp.SKBitmap.Decode(file);
    foreach (var word in Reader.Words(picture))
        Console.WriteLine($"{word.Line, -14} {word.Place.MidX, 5:N0} {word.Place.MidY, 5:N0}  {word.Text}");
    return 0;
}
var film = args.TakeWhile(arg => arg == "--film").ToArray();
if (film.Length > 0)
    Player.FilmFolder = Path.Combine(pictures, "film");
args = args[film.Length..];
var plays = typeof(PlayAttribute)
    .Assembly.GetTypes()
    .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
    .Where(method => method.IsDefined(typeof(PlayAttribute)))
    .OrderByDescending(method => method.GetCustomAttribute<PlayAttribute>()!.Long)
    .ToList();
if (args is ["--here", var name])
    return Play(plays.Single(play => play.Name == name)) ? 0 : 1;
if (args.Length > 0)
    plays.RemoveAll(play => !args.Any(word => play.Name.Contains(word, StringComparison.OrdinalIgnoreCase)));
int passed = 0,
    failed = 0;

// Several at once make each other wait, and a late hand fails where a quick one wins: such a play has one more try, by itself.
var again = new ConcurrentBag<MethodInfo>();

// They begin in their order: a list alone would be cut into a part for each lane.
Parallel.ForEach(
    Partitioner.Create(plays, EnumerablePartitionerOptions.NoBuffering),
    new ParallelOptions { MaxDegreeOfParallelism = Math.Max(2, Environment.ProcessorCount - 2) },
    play =>
    {
        if (!Try(play))
            again.Add(play);
    }
);
foreach (var play in again)
{
    Console.WriteLine($"  again, by itself: {play.Name}");
    if (!Try(play))
        failed++;
}
Console.WriteLine($"{passed} passed, {failed} failed");
return failed == 0 && passed > 0 ? 0 : 1;

// In a process of its own: a play that breaks down takes no other with it.
bool Try(MethodInfo play)
{
    using var process = Process.Start(Environment.ProcessPath!, [.. film, "--here", play.Name]);
    process.WaitForExit();
    if (process.ExitCode == 0)
        Interlocked.Increment(ref passed);
    else if (process.ExitCode != 1)
        Console.WriteLine($"  FAILED  {play.Name}: its process ended with {process.ExitCode}");
    return process.ExitCode == 0;
}

static bool Play(MethodInfo play)
{
    var watch = Stopwatch.StartNew();
    using var table = new Table();
    try
    {
        play.CreateDelegate<Action<Table>>()(table);
        Console.WriteLine($"  passed  {play.Name} ({watch.Elapsed.TotalSeconds:N1} s)");
        return true;
    }
    catch (Exception e)
    {
        var outputs = table.Players.Select(player => player.Output);
        Console.WriteLine($"  FAILED  {play.Name}: {(e is Disappointment ? e.Message : e)}\n{string.Join('\n', outputs)}");
        using var seen = table.Display.Picture();
        Player.Save(seen, Path.Combine(pictures, play.Name + ".png"));
        return false;
    }
}
