namespace Velmora;

/// <summary>The tournaments on offer and the rooms that the local player is in.</summary>
[Service]
public sealed class TournamentManager : RLConfig
{
    private readonly LoginRewardManager _loginRewardManager;
    private readonly IService _service;

    public TournamentManager(LoginRewardManager loginRewardManager, IService service, SignalBus signalBus) : base(signalBus)
    {
        _loginRewardManager = loginRewardManager;
        _service = service;
        WaitForLoginRewards();
    }

    /// <summary>The tournaments and rooms as the server listed them last.</summary>
    public RLData? Listed { get; private set; }

    private void WaitForLoginRewards() => WaitForRequiredConfigs([_loginRewardManager], Load);

    private async void Load()
    {
        var request = new LogEventRequest_TournamentRequest().Set_action("List").Set_descriptor("").Set_roomId("").Set_params(new RLData());
        var reply = await AskUntilAnswered(_service, request);
        if (reply == null) return;
        Listed = reply.ScriptData;
        RLInitComplete();
    }

    public override void Reset()
    {
        Listed = null;
        InitAgainSoon(WaitForLoginRewards);
    }
}
