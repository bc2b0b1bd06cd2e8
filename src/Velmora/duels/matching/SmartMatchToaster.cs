/*
 * A popup that proposes an opponent and a game, and proposes again on request. Opening it, the
 * refresh button and a picked shortcut all lead to Propose, which hides the old opponent, finds
 * the new pair, shows the game and after a short delay calls ShowOpponent. That method fills the
 * play button with the pair and enables it. _gameKey remembers the last game while the popup is
 * open, and a token from _latest drops proposals that have been overtaken.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Suggests an opponent, hidden behind a question mark at first, and a game.</summary>
[Screen("PVP")]
public sealed class SmartMatchToaster : Popup, ICreateRelationshipPlacementProvider
{
    private const float RevealDelay = 0.5f,
        RevealTime = 0.4f,
        Height = 842,
        HeightWithShortcuts = 978;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly QuickDuel _quickDuel = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly ISoundManager _sounds = null!;

    /// <summary>
    /// Propose checks its token after waiting, so that only the newest proposal is shown when
    /// several overlap.
    /// </summary>
    private readonly Latest _latest;
    private ICreateRelationshipPlacementProvider? _createRelationshipPlacementProvider;
    private Avatar _opponentWidget = null!;
    private Node _questionOpponentImage = null!;
    private Label _name = null!;
    private DuelGameWidget _game = null!;
    private Label _title = null!;
    private RaisedButton _playButton = null!,
        _refreshButton = null!;
    private MinigameShortcutList _shortcuts = null!;
    /// <summary>
    /// Null until the first proposal since opening has succeeded. That is how Propose knows to
    /// offer the robot first, and later which game not to repeat.
    /// </summary>
    private string? _gameKey;

    public SmartMatchToaster() => _latest = new(this);

    public IPlayer? Opponent { get; private set; }

    /// <summary>
    /// The robot outranks the provider: a duel with it counts as FTUE wherever the popup was
    /// opened. Without a provider the result is Unknown.
    /// </summary>
    public PingPongCreateRelationshipPlacement Placement =>
        Opponent?.velmoraID == _config.secondBotId
            ? PingPongCreateRelationshipPlacement.FTUE
            : _createRelationshipPlacementProvider?.Placement ?? PingPongCreateRelationshipPlacement.Unknown;

    public void Init(ICreateRelationshipPlacementProvider provider) => _createRelationshipPlacementProvider = provider;

    protected override void OnStart()
    {
        base.OnStart();
        _refreshButton.Clicked += RefreshToaster;
    }

    protected override void OnShow()
    {
        // The shortcut row begins at 830 and ends at 930, which needs the taller card of 978.
        // Checked on each opening, before the first proposal.
        _chrome.Node.Box.Size = new(_chrome.Node.Box.Size.X, _shortcuts.IsVisible ? HeightWithShortcuts : Height);
        RefreshToaster();
    }

    public void RefreshToaster() => Propose(null);

    /// <summary>Suggests the practice robot with its game first, because it can always play; then other players.</summary>
    /// <param name="game">The game that the player has picked; null to suggest one.</param>
    private async void Propose(string? game)
    {
        var token = _latest.Begin();
        ShowQuestion();
        var opponent = _gameKey == null ? _quickDuel.FreeRobot : null;
        // A game picked by the player is kept. Otherwise a free robot brings its own game unless
        // that is locked, and in the remaining cases game stays null and the next line draws one.
        game ??= opponent != null && !_miniGameManager.IsLocked(_config.firstBotMinigame) ? _config.firstBotMinigame : null;
        var details = game != null ? await _miniGameManager.GetMinigameDetails(game) : await _quickDuel.DrawGame(_gameKey);
        // A robot chosen above stays. If there is none, the server is asked first, and the robot
        // is the fallback when nobody is found, even after the first proposal.
        if (details != null)
            opponent ??= await _quickDuel.FindOpponent(details.key) ?? _quickDuel.FreeRobot;
        // Comes before the failure branch, so that an overtaken proposal cannot raise the alert or
        // close the popup.
        if (token.Stale)
            return;
        if (details == null || opponent == null)
        {
            _signalBus.Fire(new AlertSignal("No opponent found.\nPlease try again later").SetTimer(2));
            Close();
            return;
        }
        _gameKey = details.key;
        _game.Show(details.key);
        _title.Text = details.ShownTitle;
        // The game is already visible during this half second while the opponent is still a
        // question mark.
        await Task.Delay(TimeSpan.FromSeconds(RevealDelay), App.Timers);
        if (!token.Stale)
            ShowOpponent(opponent, details);
    }

    /// <summary>
    /// Both buttons stay disabled until ShowOpponent. The shortcuts are not disabled here, so
    /// another Propose can begin in the meantime.
    /// </summary>
    private void ShowQuestion()
    {
        Opponent = null;
        _playButton.Interactable = _refreshButton.Interactable = false;
        _questionOpponentImage.On = true;
        _opponentWidget.Node.On = false;
        _name.Text = "Who will it be?";
    }

    private void ShowOpponent(IPlayer opponent, MinigameDetails details)
    {
        // Set before the signal below, because Placement compares this opponent with the robot.
        Opponent = opponent;
        _questionOpponentImage.On = false;
        _opponentWidget.Node.On = true;
        _opponentWidget.Introduce(opponent);
        _opponentWidget.Node.Scale = default;
        _opponentWidget.Node.ScaleTo(1, RevealTime).Ease(Ease.OutBack);
        _name.Text = opponent.shortenedName;
        _sounds.PlayOneShot("reveal");
        _signalBus.Fire(new PingPongUpdateSourceSignal { PlacementId = Placement });
        // Gives the play button the pair that it is to start; this class adds no click handler of
        // its own to it.
        _playButton.Node.ApplyContext(MiniGameContext.StartDuel, details, opponent);
        _playButton.Interactable = _refreshButton.Interactable = true;
    }

    protected override void OnHide()
    {
        base.OnHide();
        // The next opening counts as a first proposal again and may offer the robot.
        _gameKey = null;
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<SmartMatchToaster>(Height, out var card, Look.Sky);
        card.Put("Light", 75, 60, 500, 500).Add<Lamp>().Strength = 0.25f;
        // Lies exactly where the opponent's avatar goes; only one of the two is switched on at a
        // time.
        popup._questionOpponentImage = card.AddUnknownFace(70, 120, 270);
        popup._opponentWidget = Avatar.On(card.Put("Opponent", 70, 120, 270, 270), "avatars/default-player");
        popup._opponentWidget.Node.Add<ProfileTap>();
        var tile = card.Put("Game", 344, 164, 230, 230);
        tile.Angle = 5;
        popup._game = DuelGameWidget.On(tile, null);
        popup._name = card.Text("", TextStyle.Title.At(64), 40, 424, 570, 74, Align.Middle).Shrink(36).OneLine();
        popup._title = card.Text("", TextStyle.Head, 40, 504, 570, 50, Align.Middle).Tone(Look.Mist).Shrink(26).OneLine();
        popup._playButton = card.AddButton("Play", ButtonKind.Primary, 48, 600, 554, 96, MaterialIconKind.SwordCross);
        StartMatchButton.On(popup._playButton);
        popup._refreshButton = card.AddButton("Somebody else", ButtonKind.Secondary, 48, 722, 554, 72, MaterialIconKind.Refresh);
        // A picked shortcut calls Propose with its game, which then only has to find an opponent.
        popup._shortcuts = MinigameShortcutList.On(card.Put("Shortcuts", 48, 830, 554, 100), popup.Propose);
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
