using Newtonsoft.Json;

namespace Velmora;

/// <summary>Whether the service is open, and what to tell the player when it is not.</summary>
public sealed class ServerStatus
{
    public bool available;
    public string? title;
    public string? message;
}

/// <summary>The lowest version that may still play; 0 or less: any.</summary>
public sealed class VersionInfo
{
    public int iOS;
    public int Android;

    /// <summary>The member that this program goes by.</summary>
    [JsonIgnore]
    public int CurrentVersion => Android;
}

/// <summary>A notice that the game will end.</summary>
public sealed class Sunset
{
    public bool active;
    public string? title;
    public string? message;

    public Sunset() { }

    public Sunset(bool active, string? title, string? message) => (this.active, this.title, this.message) = (active, title, message);
}
