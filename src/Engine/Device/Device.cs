using System.Net.NetworkInformation;

namespace Engine;

/// <summary>What the app may ask about the machine it runs on.</summary>
public interface IDevice
{
    /// <summary>Stays the same for the installation, also after a log-out, until <see cref="ForgetId"/>.</summary>
    string UniqueId { get; }

    /// <summary>Gives the installation a new <see cref="UniqueId"/>: it signs in as a new player.</summary>
    void ForgetId();
    string Platform { get; }
    string Kind { get; }
    string PackageId { get; }
    string Version { get; }

    /// <summary>Whether any network is there; a server on this machine counts.</summary>
    bool Online { get; }
    void Vibrate();
}

/// <param name="serverHost">The host the app talks to; one on this machine is reachable without any network.</param>
public sealed class Device(AppFolders folders, string packageId, string version, string serverHost = "localhost") : IDevice
{
    private const int AskAgainAfter = 1000;
    private readonly bool _serverIsHere = new UriBuilder("http", serverHost).Uri.IsLoopback;
    private long _asked = -AskAgainAfter;
    private bool _network;

    /// <summary>Screen units per inch, for speeds that are given in inches.</summary>
    public const float UnitsPerInch = 280;

    public string UniqueId => folders.DeviceId;

    public void ForgetId() => folders.ForgetDeviceId();

    public string Platform => OperatingSystem.IsLinux() ? "LINUX" : "WINDOWS";
    public string Kind => "Desktop";
    public string PackageId => packageId;
    public string Version => version;

    /// <summary>Set in tests; otherwise asked of the system.</summary>
    public bool? OnlineInstead { get; set; }
    public bool Online => OnlineInstead ?? (_serverIsHere || HasNetwork());

    // Screens ask every frame, and the system's answer takes reading files.
    private bool HasNetwork()
    {
        if (Environment.TickCount64 - _asked < AskAgainAfter)
            return _network;
        _asked = Environment.TickCount64;
        return _network = NetworkInterface.GetIsNetworkAvailable();
    }

    /// <summary>A desktop cannot vibrate; the calls are counted.</summary>
    public int Vibrations { get; private set; }

    public void Vibrate() => Vibrations++;
}
