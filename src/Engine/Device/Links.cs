using System.ComponentModel;
using System.Diagnostics;

namespace Engine;

public interface ILinks
{
    /// <summary>Shows an address in the system's browser, store or mail program; false when it may not or cannot be opened.</summary>
    bool Open(string address);

    /// <summary>Starts a mail in the player's mail program.</summary>
    bool Mail(string to, string subject, string body);
}

/// <param name="ownScheme">The app's own link scheme, allowed beside http, https and mailto.</param>
/// <param name="open">Takes the place of the system in tests.</param>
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

        Log.Warn("An address that is no web, mail or app link was not opened");
        return false;
    }

    public bool Mail(string to, string subject, string body) =>
        Open(
            $"mailto:{Uri.EscapeDataString(to).Replace("%40", "@")}"
                + $"?subject={Uri.EscapeDataString(subject)}&body={Uri.EscapeDataString(body)}"
        );

    // The address is one argument of the program; no shell reads it.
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
