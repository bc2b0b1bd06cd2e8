namespace Velmora;

public static class SceneObjectExtensions
{
    public static T GetOrAddComponent<T>(this Node node)
        where T : Component, new() => node.GetOrAdd<T>();
}

public static class PointerEventDataUtilities
{
    /// <summary>False after the finger was lifted. Views that pan and zoom then ignore it.</summary>
    public static bool IsPointerDown(this PointerEvent pointer) => pointer.IsDown;
}
