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

    /// <summary>Sets the given coordinates in the world and keeps the others.</summary>
    public static void Set(Node trans, float? x = null, float? y = null, float? z = null)
    {
        trans.WorldPosition = new Vector2(x ?? trans.WorldPosition.X, y ?? trans.WorldPosition.Y);
        if (z != null) trans.Z += z.Value - trans.WorldZ;
    }

    /// <summary>Sets the given coordinates under the parent and keeps the others.</summary>
    public static void SetLocal(Node trans, float? x = null, float? y = null, float? z = null)
    {
        trans.Position = new Vector2(x ?? trans.Position.X, y ?? trans.Position.Y);
        trans.Z = z ?? trans.Z;
    }

    public static void DestroySceneObjectsAndClear<T>(List<T> components) where T : Component
    {
        foreach (var component in components) component.Node.Destroy();
        components.Clear();
    }

    /// <summary>At most two decimals: "1.23", "2".</summary>
    public static string ToTimeString(float t) => $"{Math.Round(t * 100) / 100}";

    /// <summary>0.256 is "26%".</summary>
    public static string DecimalToPercentageString(float t) => $"{Math.Round(t * 100)}%";

    /// <summary>1500 is "1.5".</summary>
    public static string MSToTimeString(int ms) => ToTimeString(ms / 1000f);
}

public static class AMDebug
{
    /// <summary>Logs a broken assumption and goes on.</summary>
    public static void Assert(bool condition, string log = "")
    {
        if (!condition) Log.Error("Bad assertion: " + log);
    }
}
