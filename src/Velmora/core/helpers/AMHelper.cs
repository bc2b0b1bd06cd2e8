namespace Velmora;

public static class AMHelper
{
    /// <summary>Runs a routine that outlives the screen or object that started it, reloads included.</summary>
    public static Routine PerformRoutine(IEnumerator<Wait> routine) => App.Host.Routines.Start(routine);
}

public static class AMDebug
{
    /// <summary>Logs a broken assumption and goes on.</summary>
    public static void Assert(bool condition, string log = "")
    {
        if (!condition) Log.Error("Bad assertion: " + log);
    }
}
