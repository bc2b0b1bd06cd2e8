namespace Velmora;

public static class SceneObjectExtensions
{
    public static T GetOrAddComponent<T>(this Node node)
        where T : Component, new() => node.GetOrAdd<T>();
}

public static class PointerEventDataUtilities
{
    /// <summary>False for a finger that was lifted: views that are moved and zoomed forget it.</summary>
    public static bool IsPointerDown(this PointerEvent pointer) => pointer.IsDown;
}
