namespace Velmora;

/// <summary>
/// Makes a panel or popup a screen of the main scene: created when first asked for, from the template
/// "Injected/Panels/folder/class". Without that template the player sees that the screen is not there yet.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ScreenAttribute(string folder) : Attribute
{
    public string Folder => folder;

    /// <summary>The one class that may ask for the screen.</summary>
    public Type? OnlyFor { get; set; }

    /// <summary>Made while the player looks at an earlier screen: see <see cref="ScreensAhead"/>.</summary>
    public bool Ahead { get; set; }
}
