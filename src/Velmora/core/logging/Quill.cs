namespace Velmora;

/// <summary>Developer traces, hidden by the preference "HideQUILL".</summary>
public static class Quill
{
    public static void Log(string log)
    {
        if (!VelmoraPrefs.Store.Has("HideQUILL"))
            Engine.Log.Info("[QUILL] " + log);
    }
}
