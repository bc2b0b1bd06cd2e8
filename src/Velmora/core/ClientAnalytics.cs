/*
 * Sends analytics to the backend by two paths. SendEvent makes a single call whose failure is only
 * logged, KeepFact hands its call to a RetryQueue, and SendFact does both. SendFtueEvent and
 * SendQuickReactionForceEvent build their data and then use these paths. Once the local user is
 * ready, WaitForUser sends the waiting facts and completes the init.
 */
namespace Velmora;

/// <summary>
/// Sends analytics events to the server. Events may get lost. Facts are also sent as retried calls, and the server counts each
/// only once.
/// </summary>
[Service]
public sealed class ClientAnalytics : RLConfig
{
    private const string EventFunction = "processEvent";

    private readonly IService _backendService;
    private readonly ILocalUser _localUser;
    private readonly RetryQueue _facts;

    public ClientAnalytics(ILocalUser localUser, IService backendService, SignalBus signalBus)
        : base(signalBus)
    {
        _localUser = localUser;
        _backendService = backendService;
        _facts = new RetryQueue(backendService, localUser, (_, _) => { }, "facts_").In(UntilDisposed);
        WaitForUser();
    }

    private void WaitForUser() =>
        WaitForRequiredConfigs(
            [_localUser],
            () =>
            {
                // Not awaited, so the init completes without waiting for the old facts to be sent.
                _ = _facts.SendWaiting();
                RLInitComplete();
            }
        );

    /// <summary>
    /// Only repeats the wait for the user. The queue of facts is not cleared here.
    /// </summary>
    public override void Reset() => InitAgainSoon(WaitForUser);

    /// <param name="data">Texts, numbers and booleans by name. They are sent in this order.</param>
    public void SendEvent(string eventName, Dictionary<string, object?> data)
    {
        _ = SendAndForget(Json.WriteFull(new { eventName, data }));
        Log.Info($"ClientAnalytics SendEvent[{eventName}] AnalyticsId:  Data: {Json.WriteFull(data)}");
    }

    public void SendFact(string eventName, Dictionary<string, object?> data)
    {
        SendEvent(eventName, data);
        KeepFact(eventName, data);
    }

    /// <summary>Sends a fact that is not an event. The call is retried until the server has it.</summary>
    public void KeepFact(string eventName, Dictionary<string, object?> data) =>
        _ = _facts.Send(
            Json.WriteFull(
                new
                {
                    eventKey = EventFunction,
                    eventName,
                    data,
                }
            )
        );

    public void SendFtueEvent(string ftueStepName, string? info = "na")
    {
        Log.Info($"ClientAnalytics ftueStepCompleted {ftueStepName} : {info}");
        // An omitted info is sent as "na" and an explicit null as the text "null", so the two stay
        // distinguishable.
        SendEvent("ftueStepCompleted", new() { ["stepName"] = ftueStepName, ["info"] = info ?? "null" });
    }

    public void SendQuickReactionForceEvent(
        string action,
        string? info = "na",
        string? kind = "na",
        string? placementId = "na",
        string? featureID = "na",
        string? itemID = "na",
        long itemAmount = 0,
        bool isFact = false
    )
    {
        Log.Info($"ClientAnalytics quickReactionForce {action} : {info}");
        // With isFact the same data is also queued for retries; without it, one failed call loses
        // the event.
        Action<string, Dictionary<string, object?>> send = isFact ? SendFact : SendEvent;
        send(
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

    /// <summary>
    /// Callers discard the task, so failures of the call must be caught here or nobody would see
    /// them. The payload is serialised before this method runs, so an error in that step reaches
    /// the caller of SendEvent instead.
    /// </summary>
    private async Task SendAndForget(string payload)
    {
        try
        {
            await _backendService.SendRTRequest(EventFunction, payload);
        }
        catch (Exception e)
        {
            Log.Info("ClientAnalytics: an event was lost: " + e.Message);
        }
    }
}
