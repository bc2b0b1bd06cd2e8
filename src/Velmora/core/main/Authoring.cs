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
}

/// <summary>
/// Makes a widget factory of the main scene, with a pool of widgets from the template "Injected/Widgets/template".
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class WidgetPoolAttribute(string template, int ahead = 0) : Attribute
{
    public string Template => template;

    /// <summary>How many the pool makes in advance.</summary>
    public int Ahead => ahead;

    /// <summary>Idle widgets lie at the top of the scene instead of under the hidden root.</summary>
    public bool NoIdleParent { get; set; }
}
