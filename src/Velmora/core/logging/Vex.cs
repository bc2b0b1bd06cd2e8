namespace Velmora;

/// <summary>Log messages for developers. The preference "HideVex" hides them.</summary>
public static class Vex
{
    public static void Log(string log)
    {
        if (!VelmoraPrefs.Store.Has("HideVex"))
            Engine.Log.Info($"***** Vex - {log} *****");
    }
}
