using Material.Icons;

namespace Velmora;

/// <summary>
/// Adds a <see cref="DrawerPanel"/> as a tab to an editor and to all editors derived from it. Panels are not listed anywhere else.
/// </summary>
/// <param name="editor">The type of the editor's screen.</param>
/// <param name="order">Sorts the tabs from left to right.</param>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class DrawerTabAttribute(Type editor, int order, string title, MaterialIconKind sign) : Attribute
{
    public Type Editor => editor;
    public int Order => order;
    public string Title => title;
    public MaterialIconKind Sign => sign;
}
