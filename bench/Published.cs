using System.Diagnostics;

namespace Velmora.Bench;

/// <summary>Builds and runs programs as players get them, compiled ahead of time.</summary>
internal static class Published
{
    /// <summary>The root folder of the repository.</summary>
    private static readonly Lazy<string> Root = new(() =>
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (!File.Exists(Path.Combine(folder.FullName, "Velmora.slnx")))
            folder = folder.Parent!;
        return folder.FullName;
    });

    public static void To(string folder, string project)
    {
        using var publish = Process.Start("dotnet", ["publish", Path.Combine(Root.Value, project), "-o", folder, "-v", "q", "--nologo"]);
        publish.WaitForExit();
        if (publish.ExitCode != 0)
            throw new InvalidOperationException($"{project} could not be published");
    }

    /// <summary>Runs the published build of this program with these arguments.</summary>
    /// <returns>The exit code.</returns>
    public static int Run(string[] words)
    {
        var folder = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        To(folder, "bench");
        using var bench = Process.Start(Path.Combine(folder, "Bench"), [.. words, Here]);
        bench.WaitForExit();
        Directory.Delete(folder, recursive: true);
        return bench.ExitCode;
    }

    /// <summary>Last argument for the published build. It tells the program to run the benchmark in its own process.</summary>
    public const string Here = "--here";
}
