/*
 * Holds a player's profile and refreshes it on demand. UpdateProfile has PlayerManager queue the
 * id and keeps the caller's callback. The reply arrives in UpdateWithProfileResponse, which fills
 * the JSON members and fires PlayerProfileUpdateSignal; the player's own listener then answers the
 * waiting callbacks with true. A request that brings no record ends in RefreshFailed, which
 * answers them with false. Pictures take one of two paths: portrait names an image in App.Content,
 * and GetProfilePicture downloads a photo when OwnPortrait finds no such image.
 */
using System.Globalization;
using Newtonsoft.Json;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// The public profile of a player. There is one object for each player. Server records update it, so every screen that shows the
/// player sees the change.
/// </summary>
[JsonObject(MemberSerialization.OptIn)]
public class Player : IPlayer, IComparable<IPlayer>
{
    /// <summary>
    /// Seconds after which IsStale lets an ordinary refresh go to the server again.
    /// </summary>
    private const double StaleAfter = 200;

    /// <summary>Prefix in the file names of the stock portraits for guests.</summary>
    public const string RobotPhoto = "Robot_Avatar_";

    private const string Portraits = "avatars/",
        DefaultPicture = Portraits + "default-player",
        BotPicture = "bot";

    /// <summary>The only widths in which photos are requested, so that faces of several sizes share one download.</summary>
    private static readonly int[] photosWidths = [100, 300, 640];

    /// <summary>
    /// Callers waiting for the refresh in progress. Answer empties the list, so each entry is
    /// called once.
    /// </summary>
    private readonly List<Action<bool>> _updateCallbacks = [];
    private IDisposable? _updateListener;
    /// <summary>
    /// True from queueing a request until a record or a failure arrives; callers in between join
    /// that request instead of starting another.
    /// </summary>
    private bool _downloading;
    private string? _name,
        _shortName;
    private int _iq = 1;
    private bool? _isBot;

    [Inject]
    protected readonly Config _config = null!;

    [Inject]
    protected readonly Lazy<MiniGameManager> _minigames = null!;

    [Inject]
    protected readonly Lazy<IIQXPManager> _levelTable = null!;

    /// <summary>
    /// Lazy puts off resolving the manager until a refresh needs it; the manager itself holds the
    /// ProfileFactory that creates players.
    /// </summary>
    [Inject]
    protected readonly Lazy<PlayerManager> _playerManager = null!;

    [Inject]
    protected readonly Lazy<ISocial> _social = null!;

    [Inject]
    private readonly Lazy<TextureManager> _textureManager = null!;

    [Inject]
    private readonly Lazy<PingPongManager> _duels = null!;

    [Inject]
    protected readonly SignalBus _signalBus = null!;

    /// <summary>Creates players. The id is set last, after the members have been injected.</summary>
    [Service]
    public sealed class ProfileFactory : Factory<string, Player>
    {
        public override Player Create(string id)
        {
            var player = Scope.Create<Player>();
            player.velmoraID = id;
            return player;
        }
    }

    [JsonProperty]
    public TimedInt? tournaments { get; set; }

    [JsonProperty("basicGameStats")]
    public TimedMinigameStats basicMinigameStats { get; set; } = new();

    [JsonProperty("detailedGameStats")]
    public DetailedMinigameStats detailedMinigameStats { get; set; } = new();

    [JsonProperty("favoriteGames")]
    protected List<string> _favoriteGames = [];

    [JsonProperty]
    public List<string> publishedGameIds { get; private set; } = [];

    [JsonProperty]
    public Wardrobe? wardrobe { get; set; }

    [JsonProperty]
    public List<AchievementManager.AchievementProgress> achievements { get; set; } = [];

    [JsonProperty]
    public virtual string? gender { get; set; }

    /// <summary>
    /// Write-only way in for the id of a JSON record. It goes through TakeRecordId, so a subclass
    /// can decide what happens to the id, while velmoraID itself is not serialised.
    /// </summary>
    [JsonProperty("velmoraID")]
    private string _recordId
    {
        set => TakeRecordId(value);
    }

    [JsonProperty]
    public string? pvpId { get; set; }

    [JsonProperty]
    public string? unlockedMinigames { get; set; }

    [JsonProperty]
    public bool isFriend { get; private set; }

    [JsonProperty]
    public bool chatBlocked { get; set; }

    [JsonProperty]
    public bool chatBanned { get; set; }

    [JsonProperty]
    public int newMessageCount { get; set; }

    [JsonProperty]
    public string? guestPicture { get; private set; }

    [JsonProperty]
    public string? photoUrl { get; set; }

    [JsonProperty]
    public int iq
    {
        get => _iq;
        // Keeps the level at 1 or more: a record with 0 is stored as 1.
        set => _iq = Math.Max(1, value);
    }

    [JsonProperty]
    public virtual string? country { get; set; }

    [JsonProperty]
    public string? detectedCountry { get; protected set; }

    [JsonProperty]
    public int followers { get; set; }

    [JsonProperty]
    public int following { get; set; }

    [JsonProperty]
    public bool hasPingPongRelationship { get; set; }

    /// <summary>
    /// Division ids start at 0, so -1 means that no division is known yet.
    /// </summary>
    [JsonProperty]
    public int leaguesDivision { get; set; } = -1;

    /// <summary>
    /// Stays at -1 until a record brings a value. For the local player, xp reads the wallet and
    /// ignores this field.
    /// </summary>
    [JsonProperty("xp")]
    private int _xp = -1;

    [JsonProperty("online")]
    private int _online = 0;

    [JsonProperty("displayName")]
    public string? name
    {
        get => _name;
        set
        {
            _name = value;
            _shortName = null;
        }
    }

    public virtual string velmoraID { get; set; } = "";
    public List<int>? unlockedSecretGames { get; protected set; }
    public virtual int bestLoginStreak { get; protected set; }
    public virtual int loginStreak { get; protected set; }

    /// <summary>Time of the last refresh, by the clock of this device.</summary>
    public DateTimeOffset previousLocalUpdate { get; internal set; } = DateTimeOffset.MinValue;

    /// <summary>
    /// A new player has DateTimeOffset.MinValue as its last update and is therefore stale at once.
    /// </summary>
    internal bool IsStale => (App.Clock.UtcNow - previousLocalUpdate).TotalSeconds >= StaleAfter;

    public Gender genderEnum => GenderUtilities.GenderFromRLGender(gender);
    public bool isFavorite => _social.Value.IsFollowed(velmoraID);
    public string countryName => CountryCodes.GetName(country);
    /// <summary>
    /// Stock pictures do not count as a photo, even though they also come with a URL.
    /// </summary>
    public bool hasPhoto => !string.IsNullOrEmpty(photoUrl) && !photoUrl.Contains("profileStockPhotos/");
    public virtual bool isOnline => _online == 1;
    public int xp => isLocalPlayer ? Wallet.Xp.Value : _xp;
    public bool isLocalPlayer => velmoraID == LocalUser.VelmoraId;
    /// <summary>
    /// The null checks matter because a JSON record can replace the default objects with null.
    /// </summary>
    public int wins => basicMinigameStats?.allTime?.pvpWon ?? 0;
    public int gamesCount => basicMinigameStats?.allTime?.pvpTotal ?? 0;
    public bool IsChatGeneralBlocked => chatBlocked || chatBanned;
    public int activePingPongRelationships => _duels.Value.ActiveRelationships.Count();
    public bool hasLeft { get; internal set; }
    /// <summary>
    /// Looked up once and then kept, so the id must be set before the first read; a later change of
    /// id does not alter the answer.
    /// </summary>
    public bool isBot => _isBot ??= _config.botIds.Contains(velmoraID);

    // Picture names come from other players' records, so they may only select an existing portrait.
    private string? OwnPortrait
    {
        // Null means that the player has a picture name without a matching image, so the photo has
        // to be downloaded.
        get
        {
            // A guestPicture that starts with "bot" wins over photoUrl and is used as it stands.
            // Otherwise the file name from the URL counts: "x/Robot_Avatar_5.png" becomes
            // "avatars/robot-5", or "avatars/bot-5" for an id listed in botIds.
            var bot = guestPicture?.StartsWith(BotPicture, StringComparison.Ordinal) == true;
            var picture = (bot ? guestPicture : Path.GetFileNameWithoutExtension(photoUrl)) ?? "";
            // New players get a robot picture too, so robots have their own ones.
            var portrait = Portraits + picture.Replace(RobotPhoto, isBot ? "bot-" : "robot-");
            // A missing bot image or an empty name falls back to the default picture, since
            // neither leaves a photo to download.
            return App.Content.Has(portrait) ? portrait
                : bot || picture.Length == 0 ? DefaultPicture
                : null;
        }
    }

    public string portrait => OwnPortrait ?? DefaultPicture;

    public string shortenedName
    {
        get
        {
            if (!string.IsNullOrEmpty(_shortName))
                return _shortName;
            // The guest name is not cached, so it follows a later change of the id. An id ending
            // in "12ab3c" gives "Guest12AB3C"; one shorter than six characters gives plain
            // "Guest".
            if (string.IsNullOrEmpty(_name))
                return velmoraID is { Length: >= 6 } ? "Guest" + velmoraID[^6..].ToUpperInvariant() : "Guest";
            var words = _name.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            // "Anna Maria Smith" becomes "Anna M." before Label.Name; a single word stays whole.
            // Taking a text element instead of a char keeps an emoji or a combined letter in one
            // piece.
            return _shortName = Label.Name(words.Length > 1 ? $"{words[0]} {StringInfo.GetNextTextElement(words[1])}." : _name);
        }
    }

    /// <summary>
    /// Orders by the raw characters of the id, independent of culture; null sorts first.
    /// </summary>
    public int CompareTo(IPlayer? other) => string.CompareOrdinal(velmoraID, other?.velmoraID);

    public override string ToString() =>
        $"{name} ({velmoraID})\nCoins: {Wallet.Coins.Value}\nLives: {Wallet.Lives.Value}\nPhoto: {photoUrl}";

    protected virtual void TakeRecordId(string id) => velmoraID = id;

    /// <summary>
    /// A missing script data object or key gives an empty string here and 0 in the int version, so
    /// callers need no null checks.
    /// </summary>
    protected static string ExtractStringFromScriptData(RLData? scriptData, string key) => scriptData?.GetString(key) ?? "";

    protected static int ExtractIntFromScriptData(RLData? scriptData, string key) => scriptData?.GetInt(key) ?? 0;

    // ---- the picture

    public async Task<SKImage?> GetProfilePicture(object owner, int width)
    {
        // OwnPortrait is null only if photoUrl yielded a file name, which is why photoUrl cannot
        // be null from here on. Addresses on a host other than the configured image host are not
        // requested.
        if (OwnPortrait != null || !ImageHost.Same(photoUrl!, _config.playerImageAssetURL))
            return null;
        var address = photoUrl!.Replace("http:", "https:");
        Log.Info("Request Photo: " + address);
        // Takes the first width larger than the one asked for, so photosWidths must stay in
        // ascending order: 50 gives 100, 100 gives 300, and 640 or more gives 640. The owner must
        // be passed again to ReleaseProfilePicture.
        return await _textureManager.Value.GetTexture(
            address,
            owner,
            photosWidths.FirstOrDefault(photo => photo > width, photosWidths[^1])
        );
    }

    public void ReleaseProfilePicture(SKImage texture, object owner) => _textureManager.Value.ReleaseImage(texture, owner);

    // ---- records and refreshing

    public void UpdateWithProfileResponse(RLData record, Action? updateHandler)
    {
        // Emptied before filling, so that new entries do not pile up on old ones and a list absent
        // from the record does not keep its former content.
        achievements.Clear();
        _favoriteGames.Clear();
        wardrobe?.ornaments?.Clear();
        publishedGameIds.Clear();
        Json.FillWhatFits(record.JSON, this);
        // The time and the flags are set before the handler and the signal, so code that runs from
        // them sees a fresh player and can start another refresh.
        previousLocalUpdate = App.Clock.UtcNow;
        (_downloading, hasLeft) = (false, false);
        unlockedMinigames = unlockedMinigames?.ToLowerInvariant();
        if (hasPingPongRelationship)
            _ = _duels.Value.RequestPlayerRelationship(this);
        updateHandler?.Invoke();
        _signalBus.Fire(new PlayerProfileUpdateSignal { player = this });
    }

    /// <param name="updateHandler">Gets true after a new record, and false if none was needed or none came.</param>
    public virtual void UpdateProfile(Action<bool>? updateHandler, bool requireFullProfile)
    {
        // A caller that comes during a download skips the checks and only adds its callback, even
        // if it wants the full profile.
        if (!_downloading)
        {
            if (!IsStale && !requireFullProfile)
            {
                updateHandler?.Invoke(false);
                return;
            }
            // requireFullProfile is passed as forceUpdate; without it the manager would drop a
            // player that is not stale.
            _playerManager.Value.UpdatePlayerArray([velmoraID], requireFullProfile);
            _downloading = true;
        }
        if (updateHandler != null)
            _updateCallbacks.Add(updateHandler);
        // One listener serves all waiting callbacks. It compares ids because the signal is fired
        // for every player's record.
        _updateListener ??= _signalBus.Subscribe<PlayerProfileUpdateSignal>(signal =>
        {
            if (signal.player.velmoraID == velmoraID)
                Answer(true);
        });
    }

    /// <summary>The request for this player has returned no record.</summary>
    internal void RefreshFailed()
    {
        // Cleared before answering, so that a callback can ask for a new attempt at once.
        _downloading = false;
        Answer(false);
    }

    private void Answer(bool refreshed)
    {
        _updateListener?.Dispose();
        _updateListener = null;
        // Works on a copy, because a callback may call UpdateProfile and add to the list during
        // the loop. Such a new entry waits for the next answer.
        var callbacks = _updateCallbacks.ToArray();
        _updateCallbacks.Clear();
        foreach (var callback in callbacks)
            callback(refreshed);
    }

    public Task<IPlayer> RefreshPlayer(bool requireFullProfile)
    {
        var refreshed = new TaskCompletionSource<IPlayer>();
        // The bool is ignored: the task also completes when the refresh fails or none was needed,
        // so a result does not prove that the data is new.
        UpdateProfile(_ => refreshed.TrySetResult(this), requireFullProfile);
        return refreshed.Task;
    }

    public void UpdateIfNecessary()
    {
        if (IsStale)
            UpdateProfile(null, false);
    }

    // ---- games and level

    /// <summary>At least three games: the favourites, completed from the catalogue.</summary>
    public virtual List<string> favMinigames()
    {
        const int wanted = 3;
        var available = _favoriteGames.Where(_minigames.Value.MayBeAvailable).ToList();
        if (available.Count >= wanted)
            return _favoriteGames;
        // Fills the gaps in grid order without duplicates: favourites a and b with a grid of b, c,
        // d give a, b, c. If the grid runs out, the list stays shorter.
        foreach (var game in _minigames.Value.MinigamesForGrid())
        {
            if (available.Count < wanted && !available.Contains(game.key))
                available.Add(game.key);
        }

        // Stores and returns the same list, so the caller's copy is emptied when the next record
        // arrives.
        return _favoriteGames = available;
    }

    public virtual void ComputeIQ(int newXP)
    {
        // Turns the -1 of a player without a record into 0 before the lookup. Until the level
        // table is loaded, the present iq is kept.
        if (xp < 1)
            _xp = 0;
        iq = _levelTable.Value.isLoaded ? _levelTable.Value.CalculateIQForXP(xp) : iq;
    }
}
