using System.Diagnostics;
using Microsoft.Win32;

namespace Engine;

/// <summary>
/// Makes this program the one that opens its links, for this user only and with the rights every program has. An entry that points to
/// a program elsewhere is corrected at each start.
/// </summary>
public static class LinkProgram
{
    /// <summary>With one of these in it a program stands in quotes.</summary>
    private static readonly char[] Reserved = [.. " \t\n\"'\\><~|&;$*?#()`"];

    /// <summary>The program's name among the desktop's entries: by it a window finds its title and icon in the bar.</summary>
    public static string IdOf(string scheme) => scheme + "-links";

    /// <param name="name">What the system calls the program.</param>
    /// <param name="icon">A picture file for the desktop.</param>
    public static void Register(string scheme, string name, string icon)
    {
        // Run by a development tool, or as another player of this machine: neither is what links should open from now on.
        if (Environment.ProcessPath is not { } program || Path.GetFileNameWithoutExtension(program) == "dotnet")
            return;
        try
        {
            if (OperatingSystem.IsWindows())
                InRegistry(scheme, name, program);
            else if (OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("XDG_DATA_HOME") is null or "")
                AsDesktopEntry(scheme, name, program, icon);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or System.Security.SecurityException)
        {
            Log.Warn($"Links will not open this program: {e.Message}");
        }
    }

    [System.Runtime.Versioning.SupportedOSPlatform("windows")]
    private static void InRegistry(string scheme, string name, string program)
    {
        var command = $"\"{program}\" \"%1\"";
        using var key = Registry.CurrentUser.CreateSubKey($@"Software\Classes\{scheme}");
        using var open = key.CreateSubKey(@"shell\open\command");
        if (open.GetValue("") as string == command)
            return;
        key.SetValue("", "URL:" + name);
        key.SetValue("URL Protocol", "");
        open.SetValue("", command);
    }

    private static void AsDesktopEntry(string scheme, string name, string program, string icon)
    {
        var folder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "applications");
        var file = IdOf(scheme) + ".desktop";
        var entry = DesktopEntry(scheme, name, program, icon);
        if (File.Exists(Path.Combine(folder, file)) && File.ReadAllText(Path.Combine(folder, file)) == entry)
            return;
        SafeFile.Write(Path.Combine(folder, file), entry);
        // Tells the desktop; where there is none nobody asks for links either.
        Run("xdg-mime", "default", file, "x-scheme-handler/" + scheme);
        Run("update-desktop-database", folder);
    }

    /// <summary>With TryExec the desktop forgets the entry when the program is gone.</summary>
    internal static string DesktopEntry(string scheme, string name, string program, string icon) =>
        $"""
            [Desktop Entry]
            Type=Application
            Name={name}
            Icon={icon.Replace(@"\", @"\\")}
            Exec={Quoted(program)} %u
            TryExec={program.Replace(@"\", @"\\")}
            NoDisplay=true
            StartupWMClass={IdOf(scheme)}
            MimeType=x-scheme-handler/{scheme};

            """;

    // One rule for the value, one for the command in it. Where no desktop reads the entry, a plain script does: it takes quotes for a part
    // of the name.
    private static string Quoted(string program)
    {
        if (program.IndexOfAny(Reserved) < 0)
            return program.Replace("%", "%%");
        foreach (var special in (ReadOnlySpan<string>)[@"\", "\"", "`", "$"])
            program = program.Replace(special, @"\" + special);
        return '"' + program.Replace(@"\", @"\\").Replace("%", "%%") + '"';
    }

    private static void Run(string program, params string[] arguments)
    {
        try
        {
            using var process = Process.Start(new ProcessStartInfo(program, arguments) { RedirectStandardError = true });
        }
        catch (System.ComponentModel.Win32Exception)
        {
            Log.Info($"There is no {program} here");
        }
    }
}
