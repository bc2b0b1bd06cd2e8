/*
 * Collects the static methods marked with BenchAttribute and runs the one named by the first
 * argument. A published benchmark is handed to Published.Run, which starts this program again with
 * a last argument that prevents another handover.
 */
using System.Reflection;
using Velmora.Bench;

// Runs the benchmark with the given name. Without a name, it lists all benchmarks.
var benches = typeof(BenchAttribute)
    .Assembly.GetTypes()
    .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
    .Where(method => method.IsDefined(typeof(BenchAttribute)))
    .ToDictionary(method => method.GetCustomAttribute<BenchAttribute>()!);
var here = args is [.., Published.Here];
if (here)
    args = args[..^1];
if (benches.Keys.Any(bench => bench.Published && bench.Name == args.FirstOrDefault()) && !here)
    return Published.Run(args);
// Without a match, FirstOrDefault gives a pair whose Value is null, which leads to the list.
if (benches.FirstOrDefault(bench => bench.Key.Name == args.FirstOrDefault()).Value is { } chosen)
{
    object[] words = chosen.GetParameters().Length > 0 ? [args[1..]] : [];
    if (chosen.Invoke(null, BindingFlags.DoNotWrapExceptions, null, words, null) is Task running)
        await running;
}
else
{
    foreach (var bench in benches.Keys.OrderBy(bench => bench.Name, StringComparer.Ordinal))
        Console.WriteLine($"bench {bench.Name, -8} {bench.Measures}");
}
return Goal.Missed ? 1 : 0;
