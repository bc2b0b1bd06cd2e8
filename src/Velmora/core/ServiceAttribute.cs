namespace Velmora;

/// <summary>
/// Makes a class a service of the app: made once, the first time something asks for it, and handed what its constructor and its
/// injected members name. It is reachable as itself and as each interface it implements, and lives from one start (or reload)
/// of the app to the next. A factory is marked like any other class.
/// </summary>
/// <param name="contract">The one interface it is reachable as.</param>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ServiceAttribute(Type? contract = null) : Attribute
{
    public Type? Contract => contract;

    /// <summary>Made with the app, before anything asks.</summary>
    public bool Eager { get; set; }

    /// <summary>Lives as long as the main scene, and sees its screens.</summary>
    public bool InMainScene { get; set; }
}
