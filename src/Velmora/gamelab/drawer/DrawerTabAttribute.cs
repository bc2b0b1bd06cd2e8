using Material.Icons;

namespace Velmora;

/// <summary>
/// Gives a panel its tab in the drawer of that editor, and of all editors derived from it. Nothing else lists the panels.
/// </summary>
/// <param name="editor">The screen.</param>
/// <param name="order">Its place from the left.</param>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class DrawerTabAttribute(Type editor, int order, string title, MaterialIconKind sign) : Attribute
{
    public Type Editor => editor;
    public int Order => order;
    public string Title => title;
    public MaterialIconKind Sign => sign;
}
