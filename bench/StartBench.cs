using System.Diagnostics;

namespace Velmora.Bench;

/// <summary>How long a player waits for the first picture.</summary>
internal static class StartBench
{
    public static void Run()
    {
        var program = Path.Combine(
            AppContext.BaseDirectory,
            "..",
            "..",
            "..",
            "..",
            "src",
            "Desktop",
            "bin",
            "Release",
            "net10.0",
            "VelmoraGame"
        );
        var home = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        for (var i = 0; i < 5; i++)
        {
            var start = new ProcessStartInfo(program) { RedirectStandardError = true };
            start.Environment["XDG_DATA_HOME"] = home;
            start.Environment["VELMORA_debugBuild"] = "true";
            using var game = Process.Start(start)!;
            while (game.StandardError.ReadLine() is { } line)
            {
                if (!line.StartsWith("First picture")) continue;
                Console.WriteLine(line + (i == 0 ? " (first start)" : ""));
                break;
            }
            game.Kill();
            game.WaitForExit();
        }
        Directory.Delete(home, recursive: true);
    }
}
