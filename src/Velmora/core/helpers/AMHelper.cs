using System.Numerics;

namespace Velmora;

public static class AMHelper
{
    /// <summary>Runs a routine that outlives the screen or object that started it, reloads included.</summary>
    public static Routine PerformRoutine(IEnumerator<Wait> routine) => App.Host.Routines.Start(routine);

    public static IEnumerator<Wait> WaitAndPerform(float waitSeconds, Action act)
    {
        yield return Wait.Seconds(waitSeconds);
        act();
    }

    /// <summary>Acts only when a context was given; one that has ended meanwhile still counts.</summary>
    public static IEnumerator<Wait> WaitAndPerform(float waitSeconds, object? context, Action act)
    {
        yield return Wait.Seconds(waitSeconds);
        if (context != null)
            act();
    }

    public static void SafeWait(float waitSeconds, Component? context, Action act) =>
        PerformRoutine(WaitAndPerform(waitSeconds, context, act));

    /// <summary>Sets the given coordinates in the world and keeps the others.</summary>
    public static void Set(Node trans, float? x = null, float? y = null, float? z = null)
    {
        trans.WorldPosition = new Vector2(x ?? trans.WorldPosition.X, y ?? trans.WorldPosition.Y);
        if (z != null)
            trans.Z += z.Value - trans.WorldZ;
    }

    /// <summary>Sets the given coordinates under the parent and keeps the others.</summary>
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

    /// <summary>Reaches the children too, but nothing below them.</summary>
    public static void SetLayerRecursively(Node go, string layer)
    {
        go.Layer = layer;
        foreach (var child in go.Children)
            child.Layer = layer;
    }

    /// <summary>The nearest one upwards, the component's own node first.</summary>
    public static T? GetComponentInParent<T>(Component behaviour)
        where T : class => behaviour.Node.FindParent<T>();

    /// <summary>The places of the node and everything above it added up, without their turns and sizes.</summary>
    public static Vector3 CumulativeLocalPosition(Node? node) =>
        node == null ? default : new Vector3(node.Position, node.Z) + CumulativeLocalPosition(node.Parent);

    /// <summary>An area of the screen in shares of it.</summary>
    public static Area NormalizePixelsToScreen(Area area) =>
        new(area.X / Renderer.Width, area.Y / Renderer.Height, area.Width / Renderer.Width, area.Height / Renderer.Height);

    /// <summary>At most two decimals: "1.23", "2".</summary>
    public static string ToTimeString(float t) => $"{Math.Round(t * 100) / 100}";

    /// <summary>0.256 is "26%".</summary>
    public static string DecimalToPercentageString(float t) => $"{Math.Round(t * 100)}%";

    /// <summary>1500 is "1.5".</summary>
    public static string MSToTimeString(int ms) => ToTimeString(ms / 1000f);
}

public static class AMVector3
{
    /// <summary>The lower bound wins where the bounds cross.</summary>
    public static Vector3 Clamp(Vector3 inVec, Vector3 minVec, Vector3 maxVec) => Vector3.Max(minVec, Vector3.Min(inVec, maxVec));
}

public static class AMDebug
{
    /// <summary>Logs a broken assumption and goes on.</summary>
    public static void Assert(bool condition, string log = "")
    {
        if (!condition)
            Log.Error("Bad assertion: " + log);
    }
}
