namespace Velmora;

/// <summary>
/// Registers a class as a service of the app. It is created at the first request and lives until the app reloads. Its constructor
/// and injected members get other services. It can be requested as itself and as each of its interfaces. Factories use this
/// attribute too.
/// </summary>
/// <param name="contract">If set, the service can only be requested as this interface.</param>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ServiceAttribute(Type? contract = null) : Attribute
{
    public Type? Contract => contract;

    /// <summary>Creates the service with the app instead of at the first request.</summary>
    public bool Eager { get; set; }

    /// <summary>The service lives as long as the main scene and can use its screens.</summary>
    public bool InMainScene { get; set; }
}
