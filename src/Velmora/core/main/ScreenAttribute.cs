namespace Velmora;

/// <summary>
/// Makes a panel or popup a screen of the main scene. It is created at the first request from the template
/// "Injected/Panels/folder/class". The class must define this template with <c>[Template]</c>, or the app does not start.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ScreenAttribute(string folder) : Attribute, INamesTemplate
{
    internal const string Panels = "Injected/Panels/";

    public string Folder => folder;

    /// <summary>The only class that may request the screen. Null allows all.</summary>
    public Type? OnlyFor { get; set; }

    /// <summary>Creates the screen before the player opens it. See <see cref="ScreenPreloader"/>.</summary>
    public bool Ahead { get; set; }

    public string TemplateOf(Type type) => $"{Panels}{folder}/{type.Name}";
}
