namespace Velmora;

/// <summary>Tells the server what players do. Events are sent and forgotten: a lost one harms nobody.</summary>
[Service]
public sealed class ClientAnalytics : RLConfig
{
    private readonly IService _backendService;
    private readonly ILocalUser _localUser;

    public ClientAnalytics(ILocalUser localUser, IService backendService, SignalBus signalBus)
        : base(signalBus)
    {
        _localUser = localUser;
        _backendService = backendService;
        WaitForUser();
    }

    private void WaitForUser() => WaitForRequiredConfigs([_localUser], RLInitComplete);

    public override void Reset() => InitAgainSoon(WaitForUser);

    /// <param name="data">Texts, numbers and booleans by name, in the order in which they are sent.</param>
    public void SendEvent(string eventName, Dictionary<string, object?> data)
    {
        _ = SendAndForget(Json.WriteFull(new { eventName, data }));
        Log.Info($"ClientAnalytics SendEvent[{eventName}] AnalyticsId:  Data: {Json.WriteFull(data)}");
    }

    public void SendFtueEvent(string ftueStepName, string? info = "na")
    {
        Log.Info($"ClientAnalytics ftueStepCompleted {ftueStepName} : {info}");
        SendEvent("ftueStepCompleted", new() { ["stepName"] = ftueStepName, ["info"] = info ?? "null" });
    }

    public void SendQuickReactionForceEvent(
        string action,
        string? info = "na",
        string? kind = "na",
        string? placementId = "na",
        string? featureID = "na",
        string? itemID = "na",
        int itemAmount = 0
    )
    {
        Log.Info($"ClientAnalytics quickReactionForce {action} : {info}");
        SendEvent(
            "quickReactionForce",
            new()
            {
                ["action"] = action,
                ["info"] = info ?? "null",
                ["kind"] = kind ?? "null",
                ["placementId"] = placementId ?? "null",
                ["featureID"] = featureID ?? "null",
                ["itemID"] = itemID ?? "null",
                ["userLevel"] = _localUser.iq,
                ["itemAmount"] = itemAmount,
            }
        );
    }

    private async Task SendAndForget(string payload)
    {
        try
        {
            await _backendService.SendRTRequest("processEvent", payload);
        }
        catch (Exception e)
        {
            Log.Info("ClientAnalytics: an event was lost: " + e.Message);
        }
    }
}
