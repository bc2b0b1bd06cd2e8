/*
 * Makes, caches and shares invitation links. The general link starts as a configured address and
 * is replaced when MakeInviteLink delivers a personal one. A game's link is made on demand:
 * GetMinigameShareLink starts the work, AddMinigameShareLink completes it through
 * _pendingShareLink, and the result is kept by game key. SendInviteExternal puts one of the two
 * links into a text and copies it to the clipboard.
 */
namespace Velmora;

public sealed partial class Social
{
    private const string Invitation = "Come play with me on ZingGames!";

    private readonly Dictionary<string, string> _gameShareLinks = [];
    /// <summary>
    /// Set while a game's link is being made. There is a single slot because AddMinigameShareLink
    /// receives only the link and not its game, so two requests at once could not be told apart.
    /// </summary>
    private TaskCompletionSource<string?>? _pendingShareLink;

    public string link { get; private set; } = HardConfig.Current.shareLinks;

    public void SetInviteLink(string link) => this.link = link;

    private void MakeInviteLink() =>
        _attribution.MakeLink(
            new Dictionary<string, string>
            {
                ["referrer"] = _localUser.Value.shortenedName,
                ["af_sub1"] = _localUser.Value.velmoraID,
                ["af_sub2"] = nameof(DeepLinkType.Invite),
            },
            SetInviteLink
        );

    // ---- links of games

    /// <summary>Creates the share link of a game. Returns null when it fails, or while another link is being created.</summary>
    public async Task<string?> GetMinigameShareLink(string minigameKey)
    {
        if (_pendingShareLink != null)
            return null;
        if (_gameShareLinks.TryGetValue(minigameKey, out var known))
            return known;
        var pending = _pendingShareLink = new();
        // The link, missing game details and this time limit all complete the same task.
        // TrySetResult lets the first one win and ignores the rest.
        using var limit = App.Timers.After(LongestWait, () => pending.TrySetResult(null));
        if (await _miniGameManager.Value.GetMinigameDetails(minigameKey) is { } game)
            _attribution.MakeLink(ShareParameters(game), AddMinigameShareLink);
        else
            pending.TrySetResult(null);
        var made = await pending.Task;
        // Frees the slot after a failure or timeout too; otherwise each later call would return
        // null.
        if (_pendingShareLink == pending)
            _pendingShareLink = null;
        // A failure is not stored, so the next call tries again.
        if (made != null)
            _gameShareLinks[minigameKey] = made;
        return made;
    }

    public void AddMinigameShareLink(string link) => _pendingShareLink?.TrySetResult(link);

    /// <summary>
    /// The player and the kind of link go out under two names each, matching LoginContext, which
    /// reads deep_link_sub2 before af_sub1 and deep_link_sub1 before af_sub2.
    /// </summary>
    private Dictionary<string, string> ShareParameters(MinigameDetails game) =>
        new()
        {
            ["pid"] = "game_share",
            ["af_sub1"] = _localUser.Value.velmoraID,
            ["af_sub2"] = nameof(DeepLinkType.GameShare),
            ["deep_link_value"] = game.key,
            ["deep_link_sub1"] = nameof(DeepLinkType.GameShare),
            ["deep_link_sub2"] = _localUser.Value.velmoraID,
            ["af_og_title"] = game.ShownTitle,
            ["af_og_description"] = game.description ?? "",
            ["af_og_image"] = Preview(game),
        };

    // The picture host takes size and background colour from the part after "upload/".
    private string Preview(MinigameDetails game)
    {
        const string place = "upload/";
        var address = (_config.minigameIconURL + game.iconUrl).Replace(place, place + "w_256/h_256/");
        if (game.IsPlayerGame)
            return address;
        // For pure red, "upload/a.png" ends as "upload/b_rgb:FF0000/w_256/h_256/a.png". The cast
        // cuts off fractions: 0.5 gives 127, written 7F.
        var (red, green, blue) = ((int)(game.background.R * 255), (int)(game.background.G * 255), (int)(game.background.B * 255));
        return address.Replace(place, $"{place}b_rgb:{red:X2}{green:X2}{blue:X2}/");
    }

    // ---- sharing

    public async void SendInviteExternal(MinigameDetails? gameDetails)
    {
        if (gameDetails == null)
        {
            Share($"{Invitation}\n{postText} {link}");
            _analytics.SendEvent("deepLink", new() { ["action"] = "share", ["info"] = "invite" });
            return;
        }
        var gameLink = await GetMinigameShareLink(gameDetails.key);
        // A null link adds nothing, and TrimEnd then removes the space before it.
        Share($"Come play {gameDetails.ShownTitle} with me on ZingGames! {gameLink}".TrimEnd());
        _analytics.SendEvent("deepLink", new() { ["action"] = "share", ["miniGame"] = gameDetails.key });
    }

    public string postText => $"Join me on ZingGames. I need a challenger! My player ID is: {_localUser.Value.pvpId?.ToUpperInvariant()}.";

    // A desktop has no share dialog, so copy the text for any messenger.
    private void Share(string text)
    {
        App.Host.Clipboard.Text = text;
        _signalBus.Fire(
            new AlertSignal("Invitation copied!\nPaste it into a message to your friends.") { Mood = Mood.Glad }.SetTimer(3.5f)
        );
    }
}
