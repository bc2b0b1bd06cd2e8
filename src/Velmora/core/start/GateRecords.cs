using Newtonsoft.Json;

namespace Velmora;

/// <summary>Whether the service is available, and the message if it is not.</summary>
public sealed class ServerStatus
{
    public bool available;
    public string? title;
    public string? message;
}

/// <summary>The lowest version that may still connect. If 0 or less, all may.</summary>
public sealed class VersionInfo
{
    public int iOS;
    public int Android;

    /// <summary>The value that applies to this program.</summary>
    [JsonIgnore]
    public int CurrentVersion => Android;
}

/// <summary>A notice that the game will be shut down.</summary>
public sealed class Sunset
{
    public bool active;
    public string? title;
    public string? message;

    public Sunset() { }

    public Sunset(bool active, string? title, string? message) => (this.active, this.title, this.message) = (active, title, message);
}
