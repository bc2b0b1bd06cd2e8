namespace Velmora;

/// <summary>Log messages for developers. The preference "HideQUILL" hides them.</summary>
public static class Quill
{
    public static void Log(string log)
    {
        if (!VelmoraPrefs.Store.Has("HideQUILL"))
            Engine.Log.Info("[QUILL] " + log);
    }
}
