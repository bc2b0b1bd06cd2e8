namespace Velmora;

/// <summary>The local player's duels.</summary>
public sealed class PingPongManager : RLConfig
{
    private readonly Config _config;
    private readonly IService _service;
    private readonly PlayerManager _playerManager;

    public PingPongManager(Config config, IService service, PlayerManager playerManager, SignalBus signalBus) : base(signalBus)
    {
        _config = config;
        _service = service;
        _playerManager = playerManager;
        WaitForPlayers();
    }

    /// <summary>The first page of relationships and games as the server sent it.</summary>
    public RLData? FirstPage { get; private set; }

    private void WaitForPlayers() => WaitForRequiredConfigs([_playerManager], Load);

    private async void Load()
    {
        var page = new RLRequestData().AddNumber("entries", _config.pingPongRelationshipPageSize).AddString("pagingToken", null);
        var reply = await AskUntilAnswered(_service, new LogEventRequest_PingPongRequest().Set_action("ListRelationships").Set_params(page));
        if (reply == null) return;
        FirstPage = reply.ScriptData;
        RLInitComplete();
    }

    public override void Reset()
    {
        FirstPage = null;
        InitAgainSoon(WaitForPlayers);
    }
}
