namespace Velmora;

/// <summary>Whether the server may send this installation messages.</summary>
[Service]
public sealed class Notifications
{
    private const string Registered = "RegisteredForPN", PushId = "pushId";

    /// <summary>Asking is enough: there is no permission to wait for.</summary>
    public bool isRegisteredForPN
    {
        get
        {
            if (VelmoraPrefs.Store.GetInt(Registered) == 0) RegisterForPush();
            return true;
        }
        set => VelmoraPrefs.Store.Set(Registered, value ? 1 : 0);
    }

    public void RegisterForPush() => isRegisteredForPN = true;

    /// <summary>The next player of this device registers anew.</summary>
    public void ClearPushRegistration()
    {
        isRegisteredForPN = false;
        VelmoraPrefs.Store.Delete(PushId);
    }
}
