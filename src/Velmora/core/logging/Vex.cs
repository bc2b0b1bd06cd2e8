namespace Velmora;

/// <summary>Developer traces, hidden by the preference "HideVex".</summary>
public static class Vex
{
    public static void Log(string log)
    {
        if (!VelmoraPrefs.Store.Has("HideVex"))
            Engine.Log.Info($"***** Vex - {log} *****");
    }
}
