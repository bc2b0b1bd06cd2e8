using Newtonsoft.Json;

namespace Velmora;

public interface ISocial : IRLConfig
{
    /// <summary>The link through which the player arrived, until it is used.</summary>
    LoginContext? LoginContext { get; }

    /// <summary>Ids of the players that the local player follows, newest first.</summary>
    List<string> playerFavorites { get; }

    void AddFavoritePlayerId(string id);
    void RemoveFavoritePlayerId(string id);
    void ClearLoginContext(LoginContextField fields);

    /// <param name="favoritesList">A JSON array of ids.</param>
    void SetLocalFavorites(string favoritesList);

    /// <param name="explanation">What the player complains about, for whoever reads the report.</param>
    void BlockPlayer(string playerId, bool reportAbuse, string explanation);
}

/// <summary>Whom the local player follows, and the link that brought them here.</summary>
[Service]
public sealed class Social : RLConfig, ISocial
{
    private const string PendingContext = "pending_login_context";

    [Inject] private readonly Lazy<ILocalUser> _localUser = null!;
    [Inject] private readonly Lazy<IService> _service = null!;
    [Inject] private readonly Lazy<PlayerManager> _playerManager = null!;

    private readonly IRLConfig[] _required;

    public Social(
        AttributionManager attributionManager,
        PlayerManager playerManager,
        IConnectionManager connectionManager,
        SignalBus signalBus
    )
        : base(signalBus)
    {
        _required = [attributionManager, playerManager, connectionManager];
        WaitForManagers();
    }

    public LoginContext? LoginContext { get; private set; }
    public List<string> playerFavorites { get; private set; } = [];

    private void WaitForManagers() => WaitForRequiredConfigs(_required, Init);

    private void Init()
    {
        if (VelmoraPrefs.Store.Has(PendingContext))
        {
            LoginContext = new LoginContext();
            Json.FillWhatFits(VelmoraPrefs.Store.GetString(PendingContext), LoginContext);
            VelmoraPrefs.Store.Delete(PendingContext);
        }
        RLInitComplete();
    }

    public void ClearLoginContext(LoginContextField fields)
    {
        LoginContext?.ClearFields(fields);
        if (LoginContext is { IsEmpty: true }) LoginContext = null;
    }

    public void SetLocalFavorites(string favoritesList)
    {
        try
        {
            playerFavorites = Json.ReadWhatFits<List<string>>(favoritesList) ?? [];
            _localUser.Value.following = playerFavorites.Count;
        }
        catch (JsonException)
        {
            Log.Error("The list of followed players is unreadable");
        }
    }

    public void AddFavoritePlayerId(string id) => Follow(id, true);
    public void RemoveFavoritePlayerId(string id) => Follow(id, false);

    private async void Follow(string id, bool follow)
    {
        if (playerFavorites.Contains(id) == follow) return;
        var request = new LogEventRequest_UpdateFavoritePlayers().Set_action(follow ? "add" : "remove");
        request.JSONData["playerIds"] = new List<object?> { id };
        if (await _service.Value.Ask(request) is not { HasErrors: false })
        {
            _signalBus.Fire(new AlertSignal("Connection error.\nPlease try again later.").SetTimer(2));
            return;
        }
        playerFavorites.Remove(id);
        if (follow) playerFavorites.Insert(0, id);
        _localUser.Value.following = playerFavorites.Count;
        var words = follow ? "You are now following\n" : "You're no longer following\n";
        _signalBus.Fire(new AlertSignal(words + _playerManager.Value.Get(id)?.shortenedName).SetTimer(2));
    }

    public async void BlockPlayer(string playerId, bool reportAbuse, string explanation)
    {
        var block = new RLRequestData().AddString("playerId", playerId).AddString("explanation", explanation);
        if (reportAbuse) block.AddNumber("reportAbuse", 1);
        var reply = await _service.Value.Ask(new LogEventRequest_BlockListRequest().Set_action("Add").Set_params(block));
        if (reply is not { HasErrors: false })
        {
            VelmoraPrefs.ConnectionErrorMessage();
            Log.Error("Error BlockChatter: " + reply?.JSONString);
            return;
        }
        if (_playerManager.Value.Get(playerId) is not { } player) return;
        (player.chatBlocked, player.chatBanned) = (true, reportAbuse);
        _signalBus.Fire(new AlertSignal(player.shortenedName + " Blocked" + (reportAbuse ? "\nand Reported for abuse" : "")).SetTimer(2));
        _signalBus.Fire(new PlayerProfileUpdateSignal { player = player });
    }

    public override void Reset()
    {
        if (LoginContext != null) VelmoraPrefs.Store.Set(PendingContext, Json.Write(LoginContext));
        LoginContext = null;
        InitAgainSoon(WaitForManagers);
    }
}
