/*
 * Fills a toast with an opponent and a game, for an invitation, for the player's turn or for a new
 * duel. SetRelationship and SetOpponentAndGame choose the case and pass it to Show, which lays out
 * the card at once. Show then loads the game's details while RefreshOpponent updates the opponent
 * beside it, and a stale token from _latest stops either of them from touching the card. The play
 * button works only after the details have arrived. The duel is kept when the toast hides, so that
 * OnShow can present it again if no new one has been set.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Shows the opponent and the game of a duel, with the button that starts it.</summary>
[Screen("PVP")]
public sealed class PvpStartGameToastPopup : Popup
{
    /// <summary>
    /// Height carries the card 40 past Look.Height: it starts at 850 and is Look.Height - 850 + 40
    /// high.
    /// </summary>
    private const float LandTime = 0.35f,
        LandDelay = 0.1f,
        Top = 850,
        Height = Look.Height - Top + 40,
        SceneryHeight = 230;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    /// <summary>The card's colour at the lower end of the background picture.</summary>
    private static readonly Rgba CardThere = "#30398D";

    private readonly Latest _latest;
    private PlayerDisplayWidget _opponentWidget = null!;
    private Node _scenery = null!;
    private MiniGameWidget _game = null!;
    private Awning _awning = null!;
    private Label _name = null!,
        _inviteMessageLabel = null!,
        _title = null!;
    private RaisedButton _playButton = null!,
        _declineButton = null!;
    /// <summary>
    /// Null for a new duel. OnShow uses this to decide which of the two setters repeats the last
    /// duel.
    /// </summary>
    private PingPongRelationship? _pingPongRelationship;
    private IPlayer? _opponent;
    private string? _gameKey;
    /// <summary>
    /// True from the call of Show until the toast hides. It tells the delayed step in OnShow that a
    /// duel has already been set.
    /// </summary>
    private bool _isSetup;

    /// <summary>
    /// Created here because a field initializer cannot refer to this.
    /// </summary>
    public PvpStartGameToastPopup() => _latest = new(this);

    public IPlayer? Opponent => _opponent;
    public string? MinigameKey => _gameKey;

    /// <summary>Shows an invitation, or a duel in which it is the player's turn.</summary>
    public void SetRelationship(PingPongRelationship? relationship)
    {
        // Stored before the check, so a relationship without an opponent or an active game is
        // remembered as well, while _opponent and _gameKey keep their earlier values.
        _pingPongRelationship = relationship;
        if (relationship is not { Opponent: { } opponent, ActivePingPongGame: { } game })
        {
            // The invitation was withdrawn, or the game has ended.
            Close();
            return;
        }
        // Each state other than PlayerTurn is presented as an invitation.
        var isTurn = relationship.CurrentState == PingPongRelationship.State.PlayerTurn;
        Show(opponent, game.Minigame, isTurn ? MiniGameContext.TakeTurn : MiniGameContext.AcceptDuel, game);
    }

    /// <summary>Shows a new duel, or the next game that the player has picked for an existing one.</summary>
    public void SetOpponentAndGame(IPlayer opponent, string? gameKey)
    {
        // Cleared so that the removal of the earlier relationship no longer closes the toast. With
        // a null gameKey nothing else changes on the card.
        _pingPongRelationship = null;
        if (gameKey != null)
            Show(opponent, gameKey, MiniGameContext.StartDuel, null);
    }

    /// <summary>
    /// Callers do not wait for this. The layout and the known data of the opponent are set before
    /// the first await, so they are in place even when the details take long.
    /// </summary>
    private async void Show(IPlayer opponent, string? gameKey, MiniGameContext context, PingPongGame? game)
    {
        (_isSetup, _opponent, _gameKey) = (true, opponent, gameKey);
        var token = _latest.Begin();
        var invited = context == MiniGameContext.AcceptDuel;
        _awning.Tone = invited ? Look.Mint : Look.Gold;
        _inviteMessageLabel.Node.On = invited;
        // "Play" has the same position as on the duel's page, so that a second tap hits it.
        _name.Node.At(40, invited ? 206 : 234, 670, 86);
        // For an invitation the name ends at 206 + 86 = 292, the line "invited you to play..."
        // fills 298 to 342 and the title follows at 344. Without that line the name moves down to
        // 234 and ends at 320, above the title at 346.
        _title.Node.At(40, invited ? 344 : 346, 670, 74);
        // For an invitation the button ends at 448 + 108 = 556, which leaves 18 above the decline
        // button at 574. Otherwise the decline button is hidden and this one can sit lower.
        _playButton.Node.At(48, invited ? 448 : 546, 654, 108);
        // An invitation from a bot can only be accepted or dismissed.
        _declineButton.Node.On = invited && !opponent.isBot;
        (_playButton.Text, _playButton.Kind) = invited ? ("Accept", ButtonKind.Positive) : ("Play", ButtonKind.Primary);
        _playButton.Sign!.Kind = MaterialIconKind.SwordCross;
        // The button needs the game's record.
        _playButton.Interactable = false;
        // Emptied so that the title of the previous game does not stand beside the new opponent
        // while the details load.
        _title.Text = "";
        ShowOpponent(opponent);
        // Not awaited, so a slow refresh of the opponent does not hold back the play button.
        _ = RefreshOpponent(opponent, token);

        var details = await _miniGameManager.GetMinigameDetails(gameKey);
        // Checked after each await, because the card may belong to another duel by then.
        if (token.Stale)
            return;
        if (details == null)
        {
            // Without details the game cannot be started, so the player gets the reason for two
            // seconds and the toast closes with its button still disabled.
            _signalBus.Fire(new AlertSignal(_miniGameManager.WhyMissing(gameKey)).SetTimer(2));
            Close();
            return;
        }
        var knowsRules = await _miniGameManager.GetTutorialSeen(details.key);
        if (token.Stale)
            return;
        _title.Text = details.ShownTitle;
        // A player who has not seen the tutorial gets the rules offered in place of "Play". An
        // invitation keeps "Accept" in both cases.
        if (!invited && !knowsRules)
            (_playButton.Text, _playButton.Sign.Kind) = ("How to play", MaterialIconKind.HelpCircle);
        _playButton.Interactable = true;
        Node.ApplyContext(context, details, opponent, game);
    }

    /// <summary>
    /// Show has already displayed the opponent with the data at hand. This repeats it with the
    /// refreshed data, unless the token has gone stale during the wait.
    /// </summary>
    private async Task RefreshOpponent(IPlayer opponent, Latest.Token token)
    {
        await opponent.RefreshPlayer(false);
        if (!token.Stale)
            ShowOpponent(opponent);
    }

    private void ShowOpponent(IPlayer opponent)
    {
        // Without a background key the scenery is hidden and the plain card is seen in its place.
        _scenery.On = !string.IsNullOrEmpty(opponent.wardrobe?.bg);
        _opponentWidget.RepresentedPlayer = opponent;
        _opponentWidget.Node.Get<Avatar>()!.Introduce(opponent);
        _name.Text = opponent.shortenedName;
    }

    protected override void OnShow()
    {
        base.OnShow();
        // The subscription ends when the toast hides. It closes the toast only for the
        // relationship on display, not for the removal of another one.
        _signalBus
            .Subscribe<PingPongRelationshipRemovedSignal>(signal =>
            {
                if (signal.removedRelationship == _pingPongRelationship)
                    Close();
            })
            .In(UntilHidden);
        foreach (var node in new[] { _opponentWidget.Node.Parent!, _game.Node })
            node.ScaleTo(1, LandTime).From(new(0.6f)).Delay(LandDelay).Ease(Ease.OutBack);
        // Shown again without a new duel: show the same one.
        Frames.NextLate(() =>
        {
            // By now a setter may have run, or the toast may have been hidden again. In both cases
            // there is nothing to repeat.
            if (_isSetup || !ActiveAndEnabled)
                return;
            // SetOpponentAndGame clears the relationship, so a value here means that
            // SetRelationship was the last setter to run. Going through it again also closes the
            // toast if the game has ended since.
            if (_pingPongRelationship != null)
                SetRelationship(_pingPongRelationship);
            else if (_opponent != null)
                SetOpponentAndGame(_opponent, _gameKey);
        });
    }

    protected override void OnHide()
    {
        base.OnHide();
        // Only the flag is reset. The opponent, the game and the relationship stay for the next
        // OnShow.
        _isSetup = false;
    }

    [Template]
    private static Node Build()
    {
        var root = new Node("PvpStartGameToastPopup");
        root.Box.Stretch();
        var dimmer = root.Fill("Dimmer");
        dimmer.AddBox(Styles.Dimmer);
        var popup = root.Add<PvpStartGameToastPopup>();
        var slider = root.Fill("Slider");
        popup._chrome = slider.Add<OpacityGroup>();
        // The animator works on the same opacity group as the popup's own _chrome, and on a second
        // one for the dimmer.
        var slide = root.Add<ToastPopupAnimator>();
        (slide._chrome, slide._dimmer) = (popup._chrome, dimmer.Add<OpacityGroup>());

        var card = slider.Put("Toast", 0, Top, Look.Width, Height);
        card.AddBox(Styles.Popup with { Corner = 0 });
        // The opponent's background, which fades into the card above the text.
        var scenery = popup._scenery = card.Put("Scenery", 0, 0, Look.Width, SceneryHeight);
        scenery.Add<Mask>();
        var background = scenery.Fill("Background");
        // Slightly longer than the background. Otherwise its last row of pixels would be visible.
        scenery
            .Put("Fade", 0, 0, Look.Width, SceneryHeight + 3)
            .AddBox(new BoxStyle { Fill = CardThere.WithAlpha(0.2f), FillTo = CardThere })
            .Hits = false;
        popup._awning = Awning.Over(card, AwningSize.Page, Look.Gold);
        card.Put("Light", 25, -210, 700, 560).Add<Lamp>().Strength = 0.25f;
        var tile = card.Put("Game", 374, -78, 250, 250);
        tile.Angle = 5;
        popup._game = MiniGameWidget.On<MiniGameWidget>(tile, 250, words: false);
        // The face is a button, which stops animations of its own node when it appears. So animate its parent.
        popup._opponentWidget = PlayerDisplayWidget.On(card.Put("Opponent", 84, -140, 316, 316).Put("Face", 0, 0, 316, 316));
        popup._opponentWidget.SetBackgroundAnchor(background);
        popup._opponentWidget.Node.Add<ProfileTap>();
        popup._name = card.Text("", TextStyle.Hero.At(84), 40, 206, 670, 86, Align.Middle).Shrink(40).OneLine();
        popup._inviteMessageLabel = card.Text("invited you to play...", TextStyle.Body.At(28), 40, 298, 670, 44, Align.Middle);
        popup._inviteMessageLabel.Color = Look.Mist;
        popup._title = card.Text("", TextStyle.Title.At(64), 40, 336, 670, 74, Align.Middle).Shrink(32).OneLine();
        // The text, the kind and the rectangle are provisional, as Show sets them for each duel.
        popup._playButton = card.AddButton("Accept", ButtonKind.Positive, 48, 458, 654, 88, MaterialIconKind.SwordCross);
        StartMatchButton.On(popup._playButton);
        FTUE_AcceptInviteToaster.On(root, popup._playButton, popup._opponentWidget.Node.Get<ClickReaction>()!);
        popup._declineButton = card.AddButton("Decline", ButtonKind.Secondary, 48, 574, 654, 88);
        DeclineRelationshipInviteButton.On(popup._declineButton);
        // The button starts 22 above the card, so it overlaps the upper edge.
        popup._dismissButton = card.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, 656, -22, 72).Click;
        return root;
    }
}
