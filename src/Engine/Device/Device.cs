using System.Net.NetworkInformation;

namespace Engine;

/// <summary>What the app may ask about the machine it runs on.</summary>
public interface IDevice
{
    /// <summary>Stays the same for the installation, also after a log-out.</summary>
    string UniqueId { get; }
    string Platform { get; }
    string Kind { get; }
    string PackageId { get; }
    string Version { get; }
    /// <summary>Whether any network is there; a server on this machine counts.</summary>
    bool Online { get; }
    void Vibrate();
}

public sealed class Device(AppFolders folders, string packageId, string version) : IDevice
{
    /// <summary>Screen units per inch, for speeds that are given in inches.</summary>
    public const float UnitsPerInch = 280;

    public string UniqueId => folders.DeviceId;
    public string Platform => "LINUX";
    public string Kind => "Desktop";
    public string PackageId => packageId;
    public string Version => version;

    /// <summary>Set in tests; otherwise asked of the system.</summary>
    public bool? OnlineInstead { get; set; }
    public bool Online => OnlineInstead ?? NetworkInterface.GetAllNetworkInterfaces().Any(net => net.OperationalStatus != OperationalStatus.Down);

    /// <summary>A desktop cannot vibrate; the calls are counted.</summary>
    public int Vibrations { get; private set; }
    public void Vibrate() => Vibrations++;
}
