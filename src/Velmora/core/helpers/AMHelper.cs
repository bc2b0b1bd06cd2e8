using System.Numerics;

namespace Velmora;

public static class AMHelper
{
    /// <summary>Runs a routine that continues after its screen closes and even after a reload of the app.</summary>
    public static Routine PerformRoutine(IEnumerator<Wait> routine) => App.Host.Routines.Start(routine);

    public static IEnumerator<Wait> WaitAndPerform(float waitSeconds, Action act)
    {
        yield return Wait.Seconds(waitSeconds);
        act();
    }

    /// <summary>Runs the action only if the context is not null. A destroyed context still counts.</summary>
    public static IEnumerator<Wait> WaitAndPerform(float waitSeconds, object? context, Action act)
    {
        yield return Wait.Seconds(waitSeconds);
        if (context != null)
            act();
    }

    public static void SafeWait(float waitSeconds, Component? context, Action act) =>
        PerformRoutine(WaitAndPerform(waitSeconds, context, act));

    /// <summary>Sets the given world coordinates and keeps the others.</summary>
    public static void Set(Node trans, float? x = null, float? y = null, float? z = null)
    {
        trans.WorldPosition = new Vector2(x ?? trans.WorldPosition.X, y ?? trans.WorldPosition.Y);
        if (z != null)
            trans.Z += z.Value - trans.WorldZ;
    }

    /// <summary>Sets the given coordinates relative to the parent and keeps the others.</summary>
    public static void SetLocal(Node trans, float? x = null, float? y = null, float? z = null)
    {
        trans.Position = new Vector2(x ?? trans.Position.X, y ?? trans.Position.Y);
        trans.Z = z ?? trans.Z;
    }

    public static void DestroySceneObjectsAndClear<T>(List<T> components)
        where T : Component
    {
        foreach (var component in components)
            component.Node.Destroy();
        components.Clear();
    }

    /// <summary>Sets the layer of the node and its direct children, but not of deeper ones.</summary>
    public static void SetLayerRecursively(Node go, string layer)
    {
        go.Layer = layer;
        foreach (var child in go.Children)
            child.Layer = layer;
    }

    /// <summary>The nearest component of this type on the node or a parent.</summary>
    public static T? GetComponentInParent<T>(Component behaviour)
        where T : class => behaviour.Node.FindParent<T>();

    /// <summary>Sum of the positions of the node and all its parents. Ignores rotation and scale.</summary>
    public static Vector3 CumulativeLocalPosition(Node? node) =>
        node == null ? default : new Vector3(node.Position, node.Z) + CumulativeLocalPosition(node.Parent);

    /// <summary>Converts pixels to fractions of the screen size.</summary>
    public static Area NormalizePixelsToScreen(Area area) =>
        new(area.X / Renderer.Width, area.Y / Renderer.Height, area.Width / Renderer.Width, area.Height / Renderer.Height);

    /// <summary>Rounds to two decimals: "1.23" or "2".</summary>
    public static string ToTimeString(float t) => $"{Math.Round(t * 100) / 100}";

    /// <summary>0.256 becomes "26%".</summary>
    public static string DecimalToPercentageString(float t) => $"{Math.Round(t * 100)}%";

    /// <summary>1500 becomes "1.5".</summary>
    public static string MSToTimeString(int ms) => ToTimeString(ms / 1000f);
}

public static class AMVector3
{
    /// <summary>If the bounds are reversed, the lower one is used.</summary>
    public static Vector3 Clamp(Vector3 inVec, Vector3 minVec, Vector3 maxVec) => Vector3.Max(minVec, Vector3.Min(inVec, maxVec));
}

public static class AMDebug
{
    /// <summary>Logs an error if the condition is false. Does not throw.</summary>
    public static void Assert(bool condition, string log = "")
    {
        if (!condition)
            Log.Error("Bad assertion: " + log);
    }
}
