/*
 * Keeps the login context, which is the player and game a link names, and the list of recently
 * viewed players. The constructor waits for the required managers, then Init subscribes to opening
 * links, and each link passes through SetLoginContext to LoadPlayer and LoadGame. Those two can
 * run side by side and mark themselves in _loadingPlayer and _loadingGame; CheckInitComplete
 * reports readiness only while both are null. Reset stores the context in the preferences and
 * starts the wait again, so that the next Init can restore it.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Followed and blocked players, invitations, and the link that opened the app.</summary>
[Service]
public sealed partial class Social : RLConfig, ISocial
{
    /// <summary>
    /// Preference key under which Reset leaves the context for the next Init.
    /// </summary>
    private const string PendingContext = "pending_login_context";
    /// <summary>
    /// In seconds, for both waits of LoadGame together.
    /// </summary>
    private const double LongestWait = 10;

    [Inject]
    private readonly Lazy<ILocalUser> _localUser = null!;

    [Inject]
    private readonly Lazy<IService> _service = null!;

    [Inject]
    private readonly Lazy<PlayerManager> _playerManager = null!;

    [Inject]
    private readonly Lazy<MiniGameManager> _miniGameManager = null!;

    [Inject]
    private readonly Lazy<ChatManager> _chats = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly IAttribution _attribution = null!;

    [Inject(Optional = true)]
    private readonly OpeningLinks? _openingLinks = null;

    /// <summary>
    /// Kept in a field because Reset waits for the same managers again.
    /// </summary>
    private readonly IRLConfig[] _required;

    // Links whose player or game is still loading. The first screen waits for them.
    private LoginContext? _loadingPlayer,
        _loadingGame;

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

    /// <summary>
    /// Null rather than empty: SetLoginContext and ClearLoginContext both replace a context without
    /// content by null.
    /// </summary>
    public LoginContext? LoginContext { get; private set; }

    private void WaitForManagers() => WaitForRequiredConfigs(_required, Init);

    private void Init()
    {
        // Subscribing also delivers the link that opened the app.
        if (_openingLinks != null)
        {
            // Init runs again after a Reset, so an earlier subscription is removed first;
            // otherwise TakeLink would run twice for one link.
            _openingLinks.Opened -= TakeLink;
            _openingLinks.Opened += TakeLink;
        }
        MakeInviteLink();
        // Runs before the stored context is restored, so at this point only a link delivered by
        // the subscription above can hold back completion.
        CheckInitComplete();
        if (!VelmoraPrefs.Store.Has(PendingContext))
            return;
        // With fromLink false, the restored context loads its player and game again, but sends no
        // event or signal and thanks no host.
        SetLoginContext(VelmoraPrefs.Store.GetString(PendingContext), fromLink: false);
        VelmoraPrefs.Store.Delete(PendingContext);
    }

    private void CheckInitComplete()
    {
        // Init and the ends of both loads call this, since either load may finish last;
        // initComplete keeps a later link from completing again.
        if (!initComplete && _loadingPlayer == null && _loadingGame == null)
            RLInitComplete();
    }

    private void TakeLink(string parameters) => SetLoginContext(parameters, fromLink: true);

    // ---- the link that opened the app

    public void SetLoginContext(string contextJSON, bool fromLink)
    {
        var context = new LoginContext();
        // Text that cannot be read, or that holds nothing, also removes the previous context.
        LoginContext = Json.FillWhatFits(contextJSON, context) && !context.IsEmpty ? context : null;
        if (LoginContext == null)
            return;
        // Runs up to its first await before returning, so its mark is already set when the signal
        // fires and a subscriber that clears the link can remove it.
        LoadPlayer(context);
        if (fromLink)
        {
            // Read it first: a subscriber of the signal may clear the link.
            var host = context.PlayerId;
            _analytics.SendEvent(
                "deepLink",
                new()
                {
                    ["action"] = "launch",
                    ["miniGame"] = context.MinigameKey ?? "na",
                    ["otherUserID"] = host,
                }
            );
            _signalBus.Fire(new LoginContextSignal { context = context });
            // No rounds of all time is the test for a new player.
            if (host != null && _localUser.Value.basicMinigameStats.allTime.roundCount == 0)
                ThankHost(host);
        }
        // Reads the property again instead of the local variable: if a subscriber has cleared the
        // link, no game is loaded.
        if (LoginContext?.MinigameKey is { Length: > 0 } game)
            LoadGame(context, game);
    }

    // Rewards the friend whose link has brought a new player.
    private async void ThankHost(string host)
    {
        var reply = await _service.Value.Ask(new LogEventRequest_InstallNewAppByRef().Set_idCreatorRefLink(host));
        // A missing reply counts as a failure too. It is only logged, and nothing waits for it.
        if (reply is not { HasErrors: false })
            Log.Warn($"The server did not count the invitation by {host}: {reply?.JSONString}");
    }

    private async void LoadPlayer(LoginContext context)
    {
        // An unknown player sets no mark, so the start is not held back.
        if (_playerManager.Value.Get(context.PlayerId) is not { } player)
            return;
        _loadingPlayer = context;
        AddRecentlyViewedPlayerId(player.velmoraID);
        await player.RefreshPlayer(false);
        // A newer link may have put its own context here during the await, and that mark must stay
        // until its own load ends.
        if (_loadingPlayer == context)
            _loadingPlayer = null;
        CheckInitComplete();
    }

    private async void LoadGame(LoginContext context, string key)
    {
        _loadingGame = context;
        var game = _miniGameManager.Value.GetMinigameDetails(key);
        // Limit the wait: without a connection the game never loads, and a player's game may have any number of pictures.
        var late = Task.Delay(TimeSpan.FromSeconds(LongestWait), App.Timers);
        // The same timer limits the wait for the pictures below: details that arrive after 4
        // seconds leave 6 for the pictures.
        await Task.WhenAny(game, late);
        // Covers a load that is still running as well as one that failed, because WhenAny throws
        // for neither. Past this check, reading Result cannot block.
        if (!game.IsCompletedSuccessfully)
        {
            Log.Warn($"Game {key} of a link did not load in time. The app starts without it");
        }
        // The key comes from outside, so accept only games of the catalogue.
        else if (game.Result != null)
        {
            _localUser.Value.UpdateRecentGames(key);
            await Task.WhenAny(_miniGameManager.Value.PreloadMinigameAssets(key), late);
        }
        else
        {
            Log.Warn($"Game {key} of a link is unknown and ignored");
            // Leaves the context alone if another link has replaced it during the wait.
            if (LoginContext == context)
                ClearLoginContext(LoginContextField.Minigame);
        }
        if (_loadingGame == context)
            _loadingGame = null;
        CheckInitComplete();
    }

    public void ClearLoginContext(LoginContextField fields)
    {
        LoginContext?.ClearFields(fields);
        // Without a player id, neither load is waited for any longer. This does not complete the
        // start itself: the loads still running call CheckInitComplete when they end.
        if (LoginContext?.PlayerId == null)
            _loadingPlayer = _loadingGame = null;
        if (LoginContext is { IsEmpty: true })
            LoginContext = null;
    }

    // ---- recently viewed players

    public event Action? OnRecentlyViewedUpdated;
    public List<string> playerRecentlyViewed { get; } = [];

    public void AddRecentlyViewedPlayerId(string id)
    {
        // The own id, and one that is already first, change nothing and raise no event.
        if (id == _localUser.Value.velmoraID || (playerRecentlyViewed.Count > 0 && playerRecentlyViewed[0] == id))
            return;
        // Removing before inserting moves a known player to the front: adding A to [B, A] gives
        // [A, B].
        playerRecentlyViewed.Remove(id);
        playerRecentlyViewed.Insert(0, id);
        OnRecentlyViewedUpdated?.Invoke();
    }

    // ---- reset

    public override void Reset()
    {
        playerRecentlyViewed.Clear();
        _underWay = [];
        // Must come before the clearing below, which sets LoginContext to null.
        if (LoginContext != null)
            VelmoraPrefs.Store.Set(PendingContext, Json.Write(LoginContext));
        ClearLoginContext(LoginContextField.All);
        InitAgainSoon(WaitForManagers);
    }

    public override void Dispose()
    {
        if (_openingLinks != null)
            _openingLinks.Opened -= TakeLink;
        base.Dispose();
    }
}
