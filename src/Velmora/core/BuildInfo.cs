using System.Reflection;

namespace Velmora;

/// <summary>Version details of this build.</summary>
public static class BuildInfo
{
    /// <summary>The version as digits and dots, for example "1.2.3".</summary>
    public static string Version { get; } = typeof(BuildInfo).Assembly.GetName().Version!.ToString(3);

    /// <summary>The version text that the game shows and logs.</summary>
    public static string BuildString { get; } =
        typeof(BuildInfo).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion.Split('+')[0];
}
