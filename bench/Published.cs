using System.Diagnostics;

namespace Velmora.Bench;

/// <summary>Programs as players get them: compiled ahead.</summary>
internal static class Published
{
    /// <summary>The repository, above the folder that this program runs in.</summary>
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

    /// <summary>Runs these words in this program's own published build.</summary>
    /// <returns>Its exit code.</returns>
    public static int Run(string[] words)
    {
        var folder = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        To(folder, "bench");
        using var bench = Process.Start(Path.Combine(folder, "Bench"), [.. words, Here]);
        bench.WaitForExit();
        Directory.Delete(folder, recursive: true);
        return bench.ExitCode;
    }

    /// <summary>The last word for the published build: it is the one meant.</summary>
    public const string Here = "--here";
}
