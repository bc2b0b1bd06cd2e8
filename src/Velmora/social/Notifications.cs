namespace Velmora;

/// <summary>Whether the server may send this installation messages.</summary>
[Service]
public sealed class Notifications
{
    private const string Registered = "RegisteredForPN", PushId = "pushId";

    [Inject] private readonly Lazy<IService> _service = null!;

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

    /// <summary>Reminds the opponent that it is their move.</summary>
    /// <param name="completionHandler">Whether the server did, and what it said when it did not.</param>
    public async void PokePlayer(PingPongRelationship relationship, Action<bool, string?> completionHandler)
    {
        var request = new LogEventRequest_PokePlayer().Set_opponentId(relationship.Opponent!.velmoraID);
        // There is no game while the opponent has to pick one.
        if (relationship.ActivePingPongGame is { } game) request.Set_gameId(game.GameId);
        var reply = await _service.Value.Ask(request);
        var poked = reply is { HasErrors: false };
        completionHandler(poked, poked ? null : reply?.JSONString);
    }

    /// <summary>The next player of this device registers anew.</summary>
    public void ClearPushRegistration()
    {
        isRegisteredForPN = false;
        VelmoraPrefs.Store.Delete(PushId);
    }
}
