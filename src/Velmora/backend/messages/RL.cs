namespace Velmora;

/// <summary>The remains of an older connection, which is never opened.</summary>
public static class RL
{
    static RL()
    {
        ScriptMessage.RegisterMessageType();
        PushedMessages.RegisterStandard();
    }

    public static bool Available => false;
    public static bool Authenticated => false;
    public static int RequestQueueCount => 0;
    public static Action<bool>? RelaycastAvailable { get; set; }
    public static Action<string>? RelaycastAuthenticated { get; set; }
}
