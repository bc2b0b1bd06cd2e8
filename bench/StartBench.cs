using System.Diagnostics;
using Engine;

namespace Velmora.Bench;

/// <summary>
/// Measures how long a player waits for the first picture, and for the first screen that accepts taps. Uses the published build.
/// </summary>
internal static class StartBench
{
    private const string Picture = "First picture",
        Usable = "FirstScreenUsable";

    // The screen accepts taps while the splash screen fades out, which takes this many milliseconds.
    private const double Fade = 500;

    [Bench("start", "the time until the first usable screen; needs a display")]
    public static void Run()
    {
        var home = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        var program = Path.Combine(home, "program");
        Published.To(program, "src/Desktop");
        // The published game writes no log without this setting.
        SafeFile.Write(Path.Combine(home, "Velmora", "preferences"), """{"LogEnabled":1}""");
        for (var i = 0; i < 5; i++)
        {
            var start = new ProcessStartInfo(Path.Combine(program, "VelmoraGame")) { RedirectStandardError = true };
            start.Environment["XDG_DATA_HOME"] = home;
            start.Environment["VELMORA_debugBuild"] = "true";
            var watch = Stopwatch.StartNew();
            using var game = Process.Start(start)!;
            double picture = 0;
            while (game.StandardError.ReadLine() is { } line)
            {
                if (line.StartsWith(Picture))
                    picture = watch.Elapsed.TotalMilliseconds;
                if (!line.Contains(Usable))
                    continue;
                Console.WriteLine(
                    $"first picture {picture, 6:N0} ms, the splash fades after {(watch.Elapsed.TotalMilliseconds - Fade).Within(1800)}, "
                        + $"{game.TotalProcessorTime.TotalMilliseconds, 6:N0} ms of the processors{(i == 0 ? " (first start)" : "")}"
                );
                break;
            }
            game.Kill();
            game.WaitForExit();
        }
        Directory.Delete(home, recursive: true);
    }
}
