namespace Velmora;

/// <summary>
/// Makes a panel or popup a screen of the main scene: created when first asked for, from the template
/// "Injected/Panels/folder/class", which the class marks with a plain <c>[Template]</c>. The app doesn't start without it.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ScreenAttribute(string folder) : Attribute, INamesTemplate
{
    internal const string Panels = "Injected/Panels/";

    public string Folder => folder;

    /// <summary>The one class that may ask for the screen.</summary>
    public Type? OnlyFor { get; set; }

    /// <summary>Made while the player looks at an earlier screen: see <see cref="ScreenPreloader"/>.</summary>
    public bool Ahead { get; set; }

    public string TemplateOf(Type type) => $"{Panels}{folder}/{type.Name}";
}
