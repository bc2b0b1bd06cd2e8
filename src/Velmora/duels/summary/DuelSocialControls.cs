/*
 * Lets the player contact a duel's opponent from a row of buttons, plus a follow button that sits
 * elsewhere on the page. On builds the row and wires the clicks; Show then stores the duel, and
 * ShowNudge, called after it, decides whether the nudge takes the place of the last emoji. The
 * click handlers read the stored duel and do nothing while it has no opponent. Signals and the
 * favorites event repaint the locks, the chat badge and the follow icon while the component is
 * shown.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Buttons to contact the opponent: chat, three emoji, a nudge after a day of silence, and follow.</summary>
public sealed class DuelSocialControls : Component
{
    private const float Side = 88,
        Step = 106,
        EmojiEvery = 5,
        NudgedTime = 3.5f;
    private static readonly TimeSpan Silence = TimeSpan.FromHours(24);
    private static readonly string[] Emoji = ["bigSmile", "heartEyes", "upset"];

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly ChatManager _chatManager = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly Notifications _notifications = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private readonly List<RaisedButton> _emojiButtons = [];
    private readonly List<Node> _locks = [];
    private RaisedButton _followButton = null!,
        _pokeButton = null!;
    private BadgedChatButton _chatBadge = null!;
    private PokeRecord? _pokeRecord;
    private PingPongRelationship? _duel;
    /// <summary>
    /// The game that a click on the nudge refers to. ShowNudge sets it in the same call that
    /// creates _pokeRecord, so a non-null game means that the record exists too.
    /// </summary>
    private PingPongGame? _pokedGame;

    /// <summary>The screen is playing its animations, so the buttons do not react.</summary>
    public Func<bool> IsBusy { get; set; } = () => false;

    private IPlayer? Opponent => _duel?.Opponent;

    /// <summary>
    /// Call this before ShowNudge, which judges the duel stored here.
    /// </summary>
    public void Show(PingPongRelationship duel)
    {
        _duel = duel;
        ShowOpponent();
    }

    private void ShowOpponent()
    {
        if (Opponent is not { } opponent)
            return;
        _followButton.Sign!.Color = opponent.isFavorite ? Look.Gold : Look.Cream;
        _chatBadge.RepresentedPlayer = opponent;
        foreach (var sign in _locks)
            sign.On = IsLocked;
    }

    protected override void OnShow()
    {
        _signalBus.Subscribe<PlayerProfileUpdateSignal>(ShowOpponent).In(UntilHidden);
        _signalBus.Subscribe<LocalUserLevelUpSignal>(ShowOpponent).In(UntilHidden);
        App.Timers.Every(EmojiEvery, JumpOne).In(UntilHidden);
        // A plain event has no In(UntilHidden), so OnHide must remove this handler; otherwise each
        // further OnShow would add it once more.
        _social.OnFavoritesUpdated += ShowOpponent;
    }

    protected override void OnHide() => _social.OnFavoritesUpdated -= ShowOpponent;

    private void JumpOne()
    {
        if (IsLocked)
            return;
        // The draw includes the last emoji even while the nudge has replaced it; the check below
        // then lets this turn pass without a jump.
        var emoji = _emojiButtons[Random.Shared.Next(_emojiButtons.Count)].Node;
        if (emoji.OnInTree)
            emoji.FindChild<SpritePicture>()!.Node.PunchPlace(new(0, 16), 0.8f, 2, 0.5f);
    }

    // ---- the nudge

    /// <summary>Replaces the last emoji with the nudge when the opponent has not moved for a day.</summary>
    /// <param name="newest">The newest game of the week; null if it has none.</param>
    public void ShowNudge(PingPongGame? newest)
    {
        // A duel that was idle for too long disappears from both lists. Offer a nudge, as nothing else can bring it back.
        if (newest == null && _duel != null && !_pingPongManager.ShownRelationships.Contains(_duel))
            newest = _duel.PendingRewardsGame;
        _pokedGame = newest;
        _pokeRecord ??= new(_pingPongManager.RelationshipExists);
        // The nudge needs a game, a duel that waits for the opponent, and 24 hours (86,400,000 ms)
        // since the last nudge for this game or, without one, since the game's last update. A game
        // updated 23 hours ago leaves the button off; after 25 hours it appears.
        _pokeButton.Node.On =
            newest != null
            && _duel is { } duel
            && duel.CurrentState is PingPongRelationship.State.OpponentTurn or PingPongRelationship.State.OpponentChoice
            // Use the absolute difference: a time in the future comes from a device clock that was ahead.
            && Math.Abs(_config.serverTime - (_pokeRecord.GetLastPokeTS(duel.RelationshipId, newest.GameId) ?? newest.LastUpdatedTime))
                >= Silence.TotalMilliseconds;
        // Both buttons sit at x = 318 (3 * 106), so exactly one of them may be on.
        _emojiButtons[^1].Node.On = !_pokeButton.Node.On;
    }

    private void OnClick_Poke()
    {
        if (IsBusy() || _duel is not { Opponent: not null } duel || _pokedGame is not { } game)
            return;
        // Store the time before ShowNudge reads it back: the silence then counts from now, about 0
        // ms, so the nudge gives way to the last emoji at once.
        _pokeRecord!.SetLastPokeTS(duel.RelationshipId, game.GameId, _config.serverTime);
        ShowNudge(game);
        _notifications.PokePlayer(
            duel,
            (poked, _) =>
            {
                if (poked)
                {
                    _signalBus.Fire(
                        new AlertSignal("Nudged!\n\nOpponents have 24 hours to play their turn") { Mood = Mood.Glad }.SetTimer(NudgedTime)
                    );
                }
            },
            why => _signalBus.TellWhyNot(why, "Failed to nudge player. Please try again later.")
        );
    }

    // ---- chat

    private bool IsLocked => Opponent is { isBot: true } || !_chatManager.IsChatAvailable;

    /// <summary>
    /// A refusal also opens the popup that tells the player why, with the bot checked first. So
    /// call it only in answer to a tap, and only when there is an opponent.
    /// </summary>
    private bool IsChatAllowed()
    {
        if (Opponent!.isBot)
            _displayManager.OpenPopup<BotsNoChatPopup>().Bot = Opponent;
        else if (!_chatManager.IsChatAvailable)
            _displayManager.OpenPopup<ChatUnavailablePopup>();
        else
            return true;
        return false;
    }

    private void OnClick_Chat()
    {
        if (IsBusy() || Opponent is not { } opponent)
            return;
        if (opponent.IsChatGeneralBlocked)
            _displayManager.OpenPopup<ChatBlockerPopup>().Player = opponent;
        else if (IsChatAllowed())
            OpenChat(opponent);
    }

    private void OpenChat(IPlayer opponent) => _displayManager.PushGeneric<ChatPanel>().SetChatTarget(opponent.velmoraID);

    private void SendEmoji(string key)
    {
        // IsChatAllowed must come last because it can open a popup and dereferences Opponent.
        if (IsBusy() || Opponent is not { } opponent || !IsChatAllowed())
            return;
        _soundManager.PlayOneShot("chatMessage");
        _chatManager.SendChatMessage(opponent.velmoraID, "::" + key, "PVPemoji", "na");
        OpenChat(opponent);
    }

    // ---- following

    private void OnClick_Follow()
    {
        if (Opponent is not { } opponent)
            return;
        if (opponent.isBot)
            _displayManager.OpenPopup<BotsNoProfilePopup>().Bot = opponent;
        else if (opponent.isFavorite)
            _social.RemoveFavoritePlayerId(opponent.velmoraID);
        else
            _social.AddFavoritePlayerId(opponent.velmoraID);
        ShowOpponent();
    }

    /// <param name="follow">The follow button, which is in the corner of the page.</param>
    public static DuelSocialControls On(Node row, RaisedButton follow)
    {
        var controls = row.Add<DuelSocialControls>();
        controls._followButton = follow;
        follow.Clicked += controls.OnClick_Follow;
        var chat = row.AddIconButton(MaterialIconKind.Chat, ButtonKind.Secondary, 0, 0, Side);
        chat.Clicked += controls.OnClick_Chat;
        controls._chatBadge = BadgedChatButton.On(chat.Node, 66, -12);
        for (var i = 0; i < Emoji.Length; i++)
        {
            // Each round needs its own copy. The click runs after the loop, when a captured i
            // would be 3, past the end of Emoji.
            var key = Emoji[i];
            // The chat button takes the place at 0, so the emoji stand at 106, 212 and 318.
            var place = row.Put(key, (i + 1) * Step, 0, Side, Side);
            var emoji = RaisedButton.On(place, ButtonKind.Secondary, "", TextStyle.Button, corner: Side * 0.36f);
            emoji.Node.Sprite(EmojiManager.SpriteOf(key), 12, 8, 64, 64);
            emoji.Click.ClickSound = "emoji";
            emoji.Clicked += () => controls.SendEmoji(key);
            controls._emojiButtons.Add(emoji);
        }
        // This must follow the loop, as it puts a lock on the chat button and on each emoji
        // created there. The nudge is created later and gets no lock, so ShowOpponent does not
        // affect it.
        controls._locks.AddRange(controls._emojiButtons.Prepend(chat).Select(ChatLock.Cover));
        controls._pokeButton = row.AddIconButton(MaterialIconKind.BellRing, ButtonKind.Primary, Emoji.Length * Step, 0, Side);
        controls._pokeButton.Clicked += controls.OnClick_Poke;
        controls._pokeButton.Node.On = false;
        return controls;
    }
}
