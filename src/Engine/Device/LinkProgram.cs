using System.Diagnostics;
using Microsoft.Win32;

namespace Engine;

/// <summary>
/// Registers this program for links with the app's scheme, for this user only and without special rights. Runs at each start,
/// so that an entry for an old location is corrected.
/// </summary>
public static class LinkProgram
{
    /// <summary>A program path with one of these characters needs quotes.</summary>
    private static readonly char[] Reserved = [.. " \t\n\"'\\><~|&;$*?#()`"];

    /// <summary>Name of the program's desktop entry. The desktop uses it to find the title and icon of the window.</summary>
    public static string IdOf(string scheme) => scheme + "-links";

    /// <param name="name">Name of the program that the system shows.</param>
    /// <param name="icon">Path of the icon for the desktop.</param>
    public static void Register(string scheme, string name, string icon)
    {
        // Skipped under a development tool and for a second player on this machine: links should not open those.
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
            Log.Warn($"The program could not be registered for its links: {e.Message}");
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
        // Tells the desktop. Machines without these tools have no links to open either.
        Run("xdg-mime", "default", file, "x-scheme-handler/" + scheme);
        Run("update-desktop-database", folder);
    }

    /// <summary>TryExec makes the desktop ignore the entry when the program is gone.</summary>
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

    // Escaped twice: once for the command, once for the value. Quotes only where needed, because some simple scripts that read
    // the entry take them as part of the name.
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
            Log.Info($"'{program}' is not installed, so links may not open the program");
        }
    }
}
