using System.ComponentModel;
using System.Diagnostics;

namespace Engine;

public interface ILinks
{
    /// <summary>
    /// Opens an address in the system's browser, store or mail program. False when the address is not allowed or cannot be
    /// opened.
    /// </summary>
    bool Open(string address);

    /// <summary>Opens a new mail in the player's mail program.</summary>
    bool Mail(string to, string subject, string body);
}

/// <param name="ownScheme">The app's own link scheme, allowed in addition to http, https and mailto.</param>
/// <param name="open">Replaces the system in tests.</param>
public sealed class Links(string ownScheme = "", Func<string, bool>? open = null) : ILinks
{
    private readonly Func<string, bool> _open = open ?? OpenInSystem;

    public bool Open(string address)
    {
        if (
            Uri.TryCreate(address, UriKind.Absolute, out var uri)
            && (uri.Scheme is "http" or "https" or "mailto" || (ownScheme != "" && uri.Scheme == ownScheme))
        )
        {
            return _open(uri.AbsoluteUri);
        }

        Log.Warn("An address was not opened because it is no web, mail or app link");
        return false;
    }

    public bool Mail(string to, string subject, string body) =>
        Open(
            $"mailto:{Uri.EscapeDataString(to).Replace("%40", "@")}"
                + $"?subject={Uri.EscapeDataString(subject)}&body={Uri.EscapeDataString(body)}"
        );

    // The address is a single argument and no shell reads it, so it cannot run commands.
    private static bool OpenInSystem(string address)
    {
        var program =
            OperatingSystem.IsWindows() ? "explorer"
            : OperatingSystem.IsMacOS() ? "open"
            : "xdg-open";
        try
        {
            using var process = Process.Start(new ProcessStartInfo(program) { ArgumentList = { address }, UseShellExecute = false });
            return process != null;
        }
        catch (Exception e) when (e is Win32Exception or InvalidOperationException)
        {
            Log.Warn($"The system has no program that opens links ({program})");
            return false;
        }
    }
}
