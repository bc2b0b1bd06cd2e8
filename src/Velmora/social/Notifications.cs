namespace Velmora;

/// <summary>Registers this installation for push messages, and nudges opponents.</summary>
[Service]
public sealed class Notifications
{
    private const string Registered = "RegisteredForPN",
        PushId = "pushId";

    [Inject]
    private readonly Lazy<IService> _service = null!;

    [Inject]
    private readonly IPushMessages _pushMessages = null!;

    /// <summary>Always true. Reading it registers on first use, because a desktop needs no permission.</summary>
    public bool isRegisteredForPN
    {
        get
        {
            if (VelmoraPrefs.Store.GetInt(Registered) == 0)
                RegisterForPush();
            return true;
        }
        set => VelmoraPrefs.Store.Set(Registered, value ? 1 : 0);
    }

    public void RegisterForPush() => isRegisteredForPN = true;

    /// <summary>
    /// Sends the push token if it has changed since the last successful call. A failed call is repeated at the next start.
    /// </summary>
    public async void SendPushToken()
    {
        if (_pushMessages.Token is not { Length: > 0 } token)
            return;
        if (VelmoraPrefs.Store.GetString(PushId) == token)
        {
            Log.Info("The push token is already registered");
            return;
        }
        VelmoraPrefs.Store.Set(PushId, token);
        var reply = await _service.Value.Ask(new PushRegistrationRequest().SetDeviceOS("fcm").SetPushId(token));
        if (reply is { HasErrors: false })
            return;
        Log.Warn("The push token could not be registered. The next start tries again");
        VelmoraPrefs.Store.Delete(PushId);
    }

    /// <summary>Reminds the opponent that it is their turn.</summary>
    /// <param name="completionHandler">Called with whether the server has sent it, and the server's message if not.</param>
    public async void PokePlayer(PingPongRelationship relationship, Action<bool, string?> completionHandler, Action<Error>? whyNot = null)
    {
        var request = new LogEventRequest_PokePlayer().Set_opponentId(relationship.Opponent!.velmoraID);
        // There is no game while the opponent is still picking one.
        if (relationship.ActivePingPongGame is { } game)
            request.Set_gameId(game.GameId);
        string? said = null;
        var poked =
            await _service
                .Value.Ask(request)
                .OrWhyNot(why =>
                {
                    said = why.originalJSON;
                    whyNot?.Invoke(why);
                }) != null;
        completionHandler(poked, said);
    }

    /// <summary>Makes the next player on this device register again.</summary>
    public void ClearPushRegistration()
    {
        isRegisteredForPN = false;
        VelmoraPrefs.Store.Delete(PushId);
    }
}
