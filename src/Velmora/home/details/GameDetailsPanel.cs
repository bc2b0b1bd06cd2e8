/*
 * Loads one minigame, shows it, and closes the page when the game is gone. Setup does the loading
 * for the opener, for a return to the page, for changed details and for a new score. It keeps the
 * details with their context and passes both on to the widgets that Build has placed. A finished
 * round waits in GameRound until TakeRound hands it out or the page is hidden. LeaveGame holds
 * back the closing until results, popups and animations are over.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The page of one minigame: description, best players, and buttons to play.</summary>
[Screen("Minigame", Ahead = true)]
public sealed class GameDetailsPanel : AppPanel
{
    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private const float GoneTime = 3,
        SheetTop = 604;

    private const string TakenDown = "This game is gone.\nIts maker has taken it down.";

    private readonly Latest _latest;
    private Routine? _leaving;
    private MinigameDetails? _gameDetails;
    /// <summary>
    /// Kept from the last successful Setup, so that OnScoreRecorded can reload without changing how
    /// the page was opened.
    /// </summary>
    private MiniGameContext _context;
    private bool _isSetup;

    public GameDetailsPanel() => _latest = new(this);

    /// <summary>The round that was just played, until its result has been shown; null otherwise.</summary>
    public GameRound? GameRound { get; private set; }

    public string? MinigameKey => _gameDetails?.key;

    public override string AnalyticsName => "GameDetailsPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    public async void Setup(string? minigameKey, MiniGameContext context, GameRound? gameRound = null)
    {
        // Set before the await, because the late callback of OnShow checks it and would otherwise
        // start a second load with the Discover context.
        _isSetup = true;
        // Reloads pass no round, and they must not wipe one whose result is still waiting.
        if (gameRound is not null)
            GameRound = gameRound;
        var token = _latest.Begin();
        var found = await _miniGameManager.GetMinigameDetails(minigameKey);
        // A null key ends here and leaves the page as it was, while a key without details goes on
        // to LeaveGame.
        if (token.Stale || minigameKey == null)
            return;
        if (found is not { } details)
        {
            LeaveGame(_miniGameManager.WhyMissing(minigameKey));
            return;
        }
        (_gameDetails, _context) = (details, context);
        Node.ApplyContext(context, details);
        // The widgets get a hidden game too, because the page stays open until LeaveGame has
        // waited for everything else.
        if (details.state == MinigameState.Hidden)
            LeaveGame(TakenDown);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        _signalBus.Subscribe<MinigameDetailsUpdateSignal>(OnDetailsUpdated).In(UntilDestroyed);
        _signalBus.Subscribe<PlayerMinigameInfoSignal>(OnScoreRecorded).In(UntilDestroyed);
    }

    // The opener calls Setup right after this. When the player returns to the page, it sets itself up again.
    protected override void OnShow() =>
        Frames.NextLate(() =>
        {
            if (!_isSetup && ActiveAndEnabled)
                Setup(_gameDetails?.key, MiniGameContext.Discover);
        });

    protected override void OnHide()
    {
        base.OnHide();
        GameRound = null;
        // Makes the next OnShow load again. _gameDetails is kept, because its key tells which game
        // to load.
        _isSetup = false;
    }

    public override void PresentOverlaysAndPopups()
    {
        base.PresentOverlaysAndPopups();
        Celebrate<LevelUpPopup>();
        // The result of the very first round is shown by an introduction step.
        if (currentOverlay != OverlayTypes.FTUE_GameCompleted1 && GameRound != null)
            Celebrate(ShowResult);
    }

    /// <summary>Returns the finished round and clears it, so that its result is shown only once.</summary>
    public GameRound? TakeRound()
    {
        var round = GameRound;
        GameRound = null;
        return round;
    }

    private void ShowResult()
    {
        if (TakeRound() is not { } round)
            return;
        var shown = false;
        // The callback has to run before this call returns, as shown is read right after it. A
        // round with 20 XP then gives either the popup or the XP animation, and a round with 0 XP
        // and no popup gives neither.
        ShowConditionalPopup<SoloGameDoubleXPPopup>(popup =>
        {
            shown = true;
            popup.Show(round);
        });
        if (!shown && round.xpEarned > 0)
            _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Xp, round.xpEarned, Node, true));
    }

    // After the very first round go home: an invitation waits there.
    private void GoBack()
    {
        if (_localUser.basicMinigameStats.allTime.roundCount == 1)
            _displayManager.GoHome();
        else
            _displayManager.Pop();
    }

    /// <summary>
    /// Signals about other games are ignored. When the shown game becomes hidden, the page acts
    /// only if it is the current panel: the maker goes straight back, and other players get the
    /// reason through LeaveGame.
    /// </summary>
    private void OnDetailsUpdated(MinigameDetailsUpdateSignal update)
    {
        if (update.gameDetails.key != _gameDetails?.key)
            return;
        if (update.gameDetails.state != MinigameState.Hidden)
            Setup(_gameDetails.key, MiniGameContext.Discover);
        else if (_displayManager.CurrentPanel != this)
            return;
        else if (update.gameDetails.creatorId == _localUser.velmoraID)
            _displayManager.Pop();
        else
            LeaveGame(TakenDown);
    }

    /// <summary>Whether a result, popup or animation must finish before the page closes.</summary>
    private bool HasMoreToShow =>
        GameRound != null || currentOverlay != OverlayTypes.none || _displayManager.CurrentPopup != null || Tweens.Any(Node);

    /// <summary>
    /// The first reason wins: while the routine runs, further calls are dropped together with their
    /// text.
    /// </summary>
    private void LeaveGame(string why)
    {
        if (_leaving is not { Running: true })
            _leaving = Run(Leave());

        IEnumerator<Wait> Leave()
        {
            // One frame passes before the first check, so the code that called LeaveGame can
            // finish its own work first.
            do yield return Wait.Frame;
            while (HasMoreToShow);
            // Pop acts on the display, not on this page, so it must not run once another panel is
            // current.
            if (_displayManager.CurrentPanel != this)
                yield break;
            _displayManager.Pop();
            _signalBus.Fire(new AlertSignal(why).SetTimer(GoneTime));
        }
    }

    private void OnScoreRecorded(PlayerMinigameInfoSignal update)
    {
        if (update.info.minigame == _gameDetails?.key)
            Setup(_gameDetails!.key, _context);
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("GameDetails");
        var panel = page.Add<GameDetailsPanel>();
        panel._chrome = page.Add<OpacityGroup>();
        page.Ground();
        MiniGamePreviewImageWidget.On(page.Put("Hero", 0, 0, Look.Width, 660));
        PanelRemixParentWidget.On(page.Put("RemixOf", Look.Margin, 520, 380, 64));
        GameMakerTools.On(page.Put("Tools", Look.Width - Look.Margin - 300, 520, 300, 64));
        // The sheet begins at 604 and the picture ends at 660, so they overlap by 56.
        var sheet = page.Put("Sheet", 0, SheetTop, Look.Width, Look.Height - SheetTop);
        sheet.AddBox(Styles.Sheet);
        GameDetailsAdvancedWidget.On(sheet.Put("Facts", Look.SheetMargin, 36, Look.Width - 2 * Look.SheetMargin, 240));
        MiniGameSocialCapsule.On(sheet.Put("Social", Look.SheetMargin, 264, Look.Width - 2 * Look.SheetMargin, 52));
        TopScores.On(sheet.Put("Scores", Look.SheetMargin, 344, Look.Width - 2 * Look.SheetMargin, 476));
        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24).Clicked += panel.GoBack;
        var footer = page.AddFooter();
        new Node("FirstResult", page) { On = false }.Add<FTUE_GameCompleted1>();
        var play = page.AddButton("Play", ButtonKind.Primary, Look.SheetMargin, Kit.MainTop, 430, 88, MaterialIconKind.Play);
        PlaySoloButton.On(play, footer);
        FTUE_DeepLink.On(page);
        FTUE_GameSelected1.On(page, play);
        PickOpponentButton.On(page.AddButton("Duel", ButtonKind.Positive, 476, Kit.MainTop, 242, 88, MaterialIconKind.SwordCross));
        // Takes the same place as the duel button. RemixGameButton turns itself on only in the Lab
        // context, so the duel button has to be off there.
        RemixGameButton.On(page.AddButton("Remix", ButtonKind.Positive, 476, Kit.MainTop, 242, 88, MaterialIconKind.ShuffleVariant));
        return page;
    }
}
