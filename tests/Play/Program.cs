using System.Collections.Concurrent;
using System.Diagnostics;
using System.Reflection;
using Velmora.Play;

// Runs the real programs on a virtual screen and plays them like a user. Each method marked with [Play] is one play.
// Arguments are parts of their names. Without arguments, all plays run.
//   --film          also saves a picture before every tap (pictures of failures are always saved in out/play)
//   --read PICTURE  lists the words that the text recognition finds in a picture
const string pictures = "out/play";

// Without this, each program that is killed would leave its debugger files in the temporary folder.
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

// Parallel plays slow each other down, and a play may then react too late. Each failed play is therefore repeated alone.
var again = new ConcurrentBag<MethodInfo>();

// Start the plays in their order. Without the partitioner, each thread would get a fixed part of the list.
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

// Runs a play in its own process, so that a crash does not end the others.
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
