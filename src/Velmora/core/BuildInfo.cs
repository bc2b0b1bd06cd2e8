using System.Reflection;

namespace Velmora;

/// <summary>What the build says about itself.</summary>
public static class BuildInfo
{
    /// <summary>Digits and dots only.</summary>
    public static string Version { get; } = typeof(BuildInfo).Assembly.GetName().Version!.ToString(3);

    /// <summary>The build's version text, shown and logged.</summary>
    public static string BuildString { get; } =
        typeof(BuildInfo).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion.Split('+')[0];
}
