using System.Net;

namespace Engine;

/// <summary>
/// Uses the proxy only for hosts outside this machine and its local network. A school's proxy cannot reach those, and its PCs
/// rarely have the exceptions configured.
/// </summary>
public sealed class OutsideProxy(IWebProxy outside) : IWebProxy
{
    private static readonly IPNetwork[] _near =
    [
        .. new[] { "10.0.0.0/8", "172.16.0.0/12", "192.168.0.0/16", "169.254.0.0/16", "fc00::/7", "fe80::/10" }.Select(text =>
            IPNetwork.Parse(text)
        ),
    ];

    public ICredentials? Credentials
    {
        get => outside.Credentials;
        set => outside.Credentials = value;
    }

    public Uri? GetProxy(Uri destination) => IsBypassed(destination) ? null : outside.GetProxy(destination);

    public bool IsBypassed(Uri host) => IsNear(host) || outside.IsBypassed(host);

    private static bool IsNear(Uri host) =>
        host.IsLoopback
        || (
            IPAddress.TryParse(host.IdnHost, out var address)
                ? _near.Any(network => network.Contains(address))
                : !host.IdnHost.Contains('.') || host.IdnHost.EndsWith(".local", StringComparison.OrdinalIgnoreCase)
        );
}
