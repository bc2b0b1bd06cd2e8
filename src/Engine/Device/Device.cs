using System.Net.NetworkInformation;

namespace Engine;

/// <summary>Facts about the machine that the app runs on.</summary>
public interface IDevice
{
    /// <summary>ID of the installation. Stays the same after a log-out, until <see cref="ForgetId"/>.</summary>
    string UniqueId { get; }

    /// <summary>Creates a new <see cref="UniqueId"/>, so that the next login makes a new player.</summary>
    void ForgetId();
    string Platform { get; }
    string Kind { get; }
    string PackageId { get; }
    string Version { get; }

    /// <summary>Whether a network is available. Always true when the server runs on this machine.</summary>
    bool Online { get; }
    void Vibrate();
}

/// <param name="serverHost">Host name of the server. One on this machine needs no network.</param>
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

    /// <summary>Replaces the system's answer in tests.</summary>
    public bool? OnlineInstead { get; set; }
    public bool Online => OnlineInstead ?? (_serverIsHere || HasNetwork());

    // Asked once a second, because screens ask in every frame and the system has to read files.
    private bool HasNetwork()
    {
        if (Environment.TickCount64 - _asked < AskAgainAfter)
            return _network;
        _asked = Environment.TickCount64;
        return _network = NetworkInterface.GetIsNetworkAvailable();
    }

    /// <summary>Number of calls. A desktop cannot vibrate.</summary>
    public int Vibrations { get; private set; }

    public void Vibrate() => Vibrations++;
}
