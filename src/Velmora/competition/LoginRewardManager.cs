/*
 * Loads the weekly sign-in calendar once the achievement manager is ready, and keeps the server's
 * record in Calendar. The constructor starts the wait, and Load then asks and reports completion.
 * A reply with errors is logged and still completes, leaving Calendar unchanged. Reset clears the
 * record and schedules the same path again.
 */
namespace Velmora;

/// <summary>The calendar of rewards for signing in every day.</summary>
[Service]
public sealed class LoginRewardManager : RLConfig
{
    private const string Weekly = "Weekly";

    private readonly AchievementManager _achievementManager;
    private readonly IService _service;

    public LoginRewardManager(AchievementManager achievementManager, IService service, SignalBus signalBus) : base(signalBus)
    {
        _achievementManager = achievementManager;
        _service = service;
        WaitForAchievements();
    }

    /// <summary>The weekly calendar's record as the server sent it last.</summary>
    public RLData? Calendar { get; private set; }

    private void WaitForAchievements() => WaitForRequiredConfigs([_achievementManager], Load);

    private async void Load()
    {
        var reply = await AskUntilAnswered(_service, new LogEventRequest_LoginRewardRequest().Set_action("Details").Set_key(Weekly));
        // Without a reply, initialization is not reported as complete.
        if (reply == null) return;
        if (reply.HasErrors) Vex.Log($"[LoginRewards] Error Updating: {Weekly} - {reply.Errors?.JSON}");
        else Calendar = reply.ScriptData;
        RLInitComplete();
    }

    public override void Reset()
    {
        Calendar = null;
        InitAgainSoon(WaitForAchievements);
    }
}
