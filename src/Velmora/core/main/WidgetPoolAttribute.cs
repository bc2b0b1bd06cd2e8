namespace Velmora;

/// <summary>Makes a factory of the main scene keep a pool of widgets. They come from the template "Injected/Widgets/template".</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class WidgetPoolAttribute(string template, int ahead = 0) : Attribute
{
    public string Template => template;

    /// <summary>Number of widgets that are created in advance.</summary>
    public int Ahead => ahead;

    /// <summary>Keeps idle widgets at the top level of the scene instead of under the hidden root.</summary>
    public bool NoIdleParent { get; set; }
}
