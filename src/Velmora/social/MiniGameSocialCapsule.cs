/*
 * Shows a row of buttons for one game and holds the player's like and save choices until they are
 * committed. ApplyContext commits the choices for the previous game, reads the stored state of the
 * new one, draws at once and draws again when the counters arrive. Taps on like and save change
 * only local state and the shown count. Commit compares that state with the lists of ILocalUser
 * and passes on the differences. The row must be made with On, which fills the parts that Refresh
 * draws.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Buttons of a game's page: like, save, comment, share, and rules.</summary>
public sealed class MiniGameSocialCapsule : Component, IMinigameContextual
{
    private const float AskAgain = 30;

    private static readonly AbbreviatedCountFormat Count = new();

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    /// <summary>
    /// Gives each load a token, so that a late answer for an earlier game does not overwrite the
    /// counters of the current one.
    /// </summary>
    private readonly Latest _latest;
    private Part _like = null!,
        _favorite = null!,
        _comments = null!,
        _share = null!;
    private MinigameDetails? _gameDetails;
    private IPlayer? _opponent;
    /// <summary>
    /// Null until the counters of the current game arrive. Until then the buttons show words
    /// instead of numbers, and Watch requests nothing.
    /// </summary>
    private DynamicDetails? _dynamicDetails;
    /// <summary>
    /// The choices as shown. They can differ from the lists of ILocalUser until Commit runs.
    /// </summary>
    private bool _isLiked,
        _isFavorite;

    public MiniGameSocialCapsule() => _latest = new(this);

    public async void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        // Must run before the fields below change; otherwise the choices made for the old game
        // would be lost.
        Commit();
        var token = _latest.Begin();
        (_gameDetails, _opponent, _dynamicDetails) = (gameDetails, opponent, null);
        _isLiked = _localUser.likedMinigames().Contains(gameDetails.key);
        _isFavorite = _localUser.favMinigames().Contains(gameDetails.key);
        var open = gameDetails.GameType != MinigameGameType.Private;
        var talkedAbout = context == MiniGameContext.Discover || (context == MiniGameContext.Lab && open);
        // A private game gets this button only if it is already saved, so that the player can
        // still take it off the list.
        _favorite.Node.On = _isFavorite || open;
        _like.Node.On = _comments.Node.On = _share.Node.On = talkedAbout;
        Refresh();
        var counters = await _miniGameManager.GetMinigameDynamicDetails(gameDetails.key);
        if (token.Stale)
            return;
        _dynamicDetails = counters;
        Refresh();
    }

    protected override void OnShow()
    {
        // Nothing here changes commentCount, so this only redraws the value that the details hold
        // by then.
        _signalBus.Subscribe<CommentAddedSignal>(Refresh).In(UntilHidden);
        _signalBus.Subscribe<DynamicDetailsUpdatedSignal>(OnCountersUpdated).In(UntilHidden);
        Run(Watch());
    }

    protected override void OnHide() => Commit();

    /// <summary>Updates the counters while the page is open. The catalogue requests only outdated ones.</summary>
    private IEnumerator<Wait> Watch()
    {
        while (true)
        {
            yield return Wait.Seconds(AskAgain);
            // The result is not needed here, since OnCountersUpdated does the redrawing.
            if (_dynamicDetails != null)
                _ = _miniGameManager.GetMinigameDynamicDetails(_gameDetails!.key);
        }
    }

    private void OnCountersUpdated(DynamicDetailsUpdatedSignal update)
    {
        // Ignores updates for other games and those that come before the first load. The signal's
        // counters are not copied, so the redraw relies on the update being written into the
        // object that _dynamicDetails already holds.
        if (_dynamicDetails == null || update.GameId != _gameDetails?.key)
            return;
        // The server does not know about a like until the page closes, so add it here.
        if (_isLiked != _localUser.likedMinigames().Contains(update.GameId))
            CountLike();
        Refresh();
    }

    private void Refresh()
    {
        _like.Show(
            _isLiked ? MaterialIconKind.Heart : MaterialIconKind.HeartOutline,
            _isLiked ? Look.Coral : Look.Mist,
            Number(_dynamicDetails?.likeCount, "Like")
        );
        _favorite.Show(
            _isFavorite ? MaterialIconKind.Star : MaterialIconKind.StarOutline,
            _isFavorite ? Look.Gold : Look.Mist,
            _isFavorite ? "Saved" : "Save"
        );
        _comments.Show(MaterialIconKind.Chat, Look.Mist, Number(_dynamicDetails?.commentCount, "Talk"));
    }

    /// <summary>
    /// A null count fails the comparison just as zero does, so both give the word: 0 likes show
    /// "Like".
    /// </summary>
    private static string Number(long? count, string none) => count > 0 ? string.Format(Count, "{0}", count) : none;

    // ---- liking and saving: sent when the player leaves, so that taking it back costs no request

    private void Commit()
    {
        // Runs on hiding and again when the next game is applied. Once the lists of ILocalUser
        // hold the change, the second run finds no difference and sends nothing.
        if (_gameDetails is not { key: var game })
            return;
        if (_isLiked != _localUser.likedMinigames().Contains(game))
        {
            if (_isLiked)
                _localUser.AddLikedGame(game);
            else
                _localUser.RemoveLikedGame(game);
        }
        if (_isFavorite != _localUser.favMinigames().Contains(game))
        {
            if (_isFavorite)
                _localUser.AddFavoriteGame(game);
            else
                _localUser.RemoveFavoriteGame(game);
        }
    }

    private void Like()
    {
        if (_gameDetails == null)
            return;
        _isLiked = !_isLiked;
        // Must follow the toggle, because CountLike reads the new _isLiked to choose between
        // adding and subtracting.
        CountLike();
        Refresh();
        if (_isLiked)
            _like.Sign.Node.PunchScale(0.35f, 0.4f, 2);
    }

    private void CountLike()
    {
        // With 12 likes, a tap gives 13 and a second tap 12 again. The lower limit keeps an
        // outdated count of 0 from becoming -1.
        if (_dynamicDetails != null)
            _dynamicDetails.likeCount = Math.Max(0, _dynamicDetails.likeCount + (_isLiked ? 1 : -1));
    }

    private void Save()
    {
        if (_gameDetails == null)
            return;
        _isFavorite = !_isFavorite;
        Refresh();
        if (_isFavorite)
            _favorite.Sign.Node.PunchAngle(72, 0.4f, 2);
    }

    // ---- comments, sharing, rules

    private void OpenComments()
    {
        if (_gameDetails == null)
            return;
        // Read before the new popup opens, so that it describes the state before that, and then
        // handed to the popup.
        var open = _displayManager.PopupToComeBack;
        _displayManager.OpenPopup<GameCommentsToastPopup>().Setup(_gameDetails.key, open);
    }

    private void Share()
    {
        if (_gameDetails == null)
            return;
        var open = _displayManager.PopupToComeBack;
        _displayManager.OpenPopup<ShareGameToastPopup>().SetUp(_gameDetails, open);
    }

    /// <summary>
    /// Uses the pages that came with the game if there are any, and otherwise requests the details.
    /// A failed request counts as having no pages, which ends in a report instead of an empty
    /// popup.
    /// </summary>
    private async void ShowRules()
    {
        if (_gameDetails is not { } game)
            return;
        var pages = game.tutorialPages;
        if (pages.Count > 0)
        {
            _analytics.SendQuickReactionForceEvent(
                "TutorialOpened",
                game.assetId,
                itemAmount: _localUser.basicMinigameStats.allTime.roundCount,
                isFact: true
            );
        }
        else
        {
            pages = (await _miniGameManager.GetMinigameDetails(game.assetId))?.tutorialPages ?? [];
            // Store it without an event: a player who has read the rules is not asked to read them again.
            if (pages.Count > 0)
                _analytics.KeepFact("quickReactionForce", new() { ["action"] = "TutorialOpened", ["info"] = game.assetId });
        }

        if (pages.Count > 0)
            _displayManager.OpenPopup<TutorialSwipePopup>().Setup(pages, game, _opponent, true, false);
        else
            TutorialGate.ReportMissingPages(game, _signalBus);
    }

    // ---- template

    private sealed record Part(Node Node, Glyph Sign, Label Words)
    {
        public void Show(MaterialIconKind sign, Rgba tone, string words) => (Sign.Kind, Sign.Color, Words.Text) = (sign, tone, words);
    }

    /// <param name="row">A node that is 52 high.</param>
    public static MiniGameSocialCapsule On(Node row)
    {
        var capsule = row.Add<MiniGameSocialCapsule>();
        // Five places of equal width: in a row 700 wide each is 140, so "Save" at place 1 starts
        // at 140 and its text has 94 left after the icon.
        var each = row.Box.Size.X / 5;
        capsule._like = Add(0, MaterialIconKind.HeartOutline, "Like", capsule.Like);
        capsule._favorite = Add(1, MaterialIconKind.StarOutline, "Save", capsule.Save);
        capsule._comments = Add(2, MaterialIconKind.Chat, "Talk", capsule.OpenComments);
        capsule._share = Add(3, MaterialIconKind.Share, "Share", capsule.Share);
        Add(4, MaterialIconKind.HelpCircle, "Rules", capsule.ShowRules);
        return capsule;

        // The words name the node and are also its first text. Refresh later replaces the text of
        // like, save and comments, while "Share" and "Rules" keep theirs.
        Part Add(int place, MaterialIconKind sign, string words, Action tapped)
        {
            var node = row.Put(words, place * each, 0, each, 52);
            node.Add<TapArea>();
            node.Add<ClickReaction>().Clicked += tapped;
            return new(node, node.Sign(sign, Look.Mist, 4, 9, 34), node.Text(words, TextStyle.Strong, 46, 0, each - 46, 52).OneLine());
        }
    }
}
