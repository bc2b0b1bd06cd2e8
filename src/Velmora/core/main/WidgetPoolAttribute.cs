namespace Velmora;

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
