/*
 * Shows a tournament entry between its games and leads on to the next game or the standings.
 * Showing the panel, or setting RepresentedEntry while it is active, runs UpdateDisplay, which
 * lays out the tiles and counts the last score into the total. OfferNext then puts a play button
 * on the next tile, while a complete entry moves on to the leaderboard after FinalSeconds. The
 * score animation and StartNextGame compare _representedEntry with the entry they began with, so
 * clearing that field cancels what they would do next.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Shown between the games of an entry: the total score, the games played so far, and the next game.</summary>
[Screen("Tournaments")]
public sealed class TournamentUpNextPanel : AppPanel
{
    private const float SheetTop = 434,
        FinalSeconds = 3,
        AlertSeconds = 2;
    private const float FirstCard = 30,
        CardGap = 14;
    /// <summary>
    /// Upper limit for the games of an entry, since Build makes this many tiles and ShowGames has
    /// none for a further game.
    /// </summary>
    private const int MaxGames = 5;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    private readonly List<MiniGameGridWidget> _gameWidgets = [];
    private TournamentDisplay _tournamentDisplay = null!;
    private AnimatedCounter _totalScore = null!;
    private Label _totaScoreLabel = null!;
    private RaisedButton _surrenderButton = null!;
    private Node _finale = null!;
    private MiniGameGridWidget? _nextMiniGameGridWidget;
    private ITournamentEntry? _representedEntry;
    /// <summary>
    /// True while the surrender question is open, so that a score animation ending meanwhile does
    /// not bring the play button back.
    /// </summary>
    private bool _isAsking;

    public override string AnalyticsName => "TournamentUpNextPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    public ITournamentEntry? RepresentedEntry
    {
        get => _representedEntry;
        set
        {
            _representedEntry = value;
            _tournamentDisplay.tournamentDescriptor = value?.tournamentDescriptor;
            // An entry set before the panel is active is drawn later by OnShow.
            if (ActiveAndEnabled)
                UpdateDisplay();
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        _surrenderButton.Clicked += Surrender;
    }

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<ZingwellPauseSignal>(signal =>
            {
                // Acts on the end of a pause, not on its start, and leaves a complete entry alone
                // so that its final score stays.
                if (!signal.paused && _representedEntry is { isComplete: false })
                    Leave("Your entry was cancelled.");
            })
            .In(UntilHidden);
        App.Timers.Every(1, () => LeaveEndedRoom()).In(UntilHidden);
        UpdateDisplay();
    }

    protected override void OnHide()
    {
        base.OnHide();
        // The property also empties the tournament display. A score animation that ends after this
        // no longer matches the entry and does nothing.
        RepresentedEntry = null;
    }

    // ---- content

    private void UpdateDisplay()
    {
        if (_representedEntry is not { } entry)
            return;
        var played = entry.currentRound;
        _totaScoreLabel.Text = entry.isComplete ? "Final Score" : "Current Score";
        _surrenderButton.Node.On = !entry.isComplete;
        ShowGames(entry);
        // Before the first game there is no last score to count up, and the index played - 1 would
        // be out of range.
        if (played == 0)
        {
            _totalScore.SetCountTextImmediate(0);
            OfferNext();
            return;
        }
        if (!entry.isComplete)
        {
            new UnfinishedPlay("this tournament", _signalBus).In(UntilHidden);
        }
        else
        {
            _signalBus.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.Tournament });
            App.Timers.After(FinalSeconds, () => ShowStandings(entry)).In(UntilHidden);
        }
        var last = entry.scores[played - 1];
        // Starts at the total without the last game. Scores of 300, 200 and 450 set the counter to
        // 500, and Animate gets the remaining 450.
        _totalScore.SetCountTextImmediate(entry.scores.Sum() - last);
        _soundManager.PlayOneShot("progressScore");
        _totalScore.Animate(
            last,
            _gameWidgets[played - 1].Node.WorldPosition,
            () =>
            {
                // The entry may have been replaced or cleared during the animation, and then
                // neither the sound nor the offer belongs to what is shown.
                if (_representedEntry != entry)
                    return;
                _soundManager.PlayOneShot("totalScore");
                if (!entry.isComplete)
                    OfferNext();
            }
        );
    }

    // The next game is shown large, below the others.
    private void ShowGames(ITournamentEntry entry)
    {
        var others = new List<MiniGameGridWidget>();
        // Stays null if no visible tile is at currentRound, so a tile of an earlier entry cannot
        // get the play button.
        _nextMiniGameGridWidget = null;
        for (var i = 0; i < _gameWidgets.Count; i++)
        {
            var tile = _gameWidgets[i];
            tile.Node.On = i < entry.games.Length;
            if (!tile.Node.On)
                continue;
            tile.MiniGameKey = entry.games[i].gameKey;
            tile.Stand(
                i == entry.currentRound ? MiniGameGridWidget.NextSize
                    : entry.isComplete ? MiniGameGridWidget.PlayedSize
                    : MiniGameGridWidget.CardSize,
                toCome: i > entry.currentRound
            );
            if (i == entry.currentRound)
                _nextMiniGameGridWidget = tile;
            else
                others.Add(tile);
            // Only rounds before the current one have a score to read at this index.
            if (i < entry.currentRound)
                tile.ShowMiniGameScore(entry.scores[i]);
        }
        var (card, large) = (entry.isComplete ? MiniGameGridWidget.PlayedSize : MiniGameGridWidget.CardSize, MiniGameGridWidget.NextSize);
        var columns = entry.isComplete ? 3 : 2;
        for (var i = 0; i < others.Count; i++)
        {
            // Centre the last row.
            var row = i / columns;
            // The last row may be short: 5 tiles in 3 columns give 3 in row 0 and min(3, 5 - 3) =
            // 2 in row 1. The next line halves the width that the cards and gaps leave free.
            var inRow = Math.Min(columns, others.Count - row * columns);
            var left = (Look.Width - inRow * card.X - (inRow - 1) * CardGap) / 2;
            // Tiles are reused, so the scale is reset in case this one was shrunk earlier as the
            // next game.
            others[i].Node.At(left + i % columns * (card.X + CardGap), FirstCard + row * (card.Y + CardGap), card.X, card.Y).Scale =
                Vector2.One;
        }
        // Rounds the number of rows up: 3 tiles in 2 columns give (3 + 1) / 2 = 2 rows. The large
        // tile starts below them.
        var top = FirstCard + (others.Count + columns - 1) / columns * (card.Y + CardGap) + 14;
        // Shrinks the large tile if the height left on the sheet is less than its own, but never
        // enlarges it.
        var scale = MathF.Min(1, (Look.Height - SheetTop - top - 28) / large.Y);
        // Moves the tile up by half the height it loses, which closes the gap that scaling about
        // the centre leaves above it. A height of 400 at scale 0.8 moves up by 40.
        _nextMiniGameGridWidget?.Node.At((Look.Width - large.X) / 2, top - large.Y * (1 - scale) / 2, large.X, large.Y).Scale = new(scale);
        _finale.On = entry.isComplete;
        if (entry.isComplete)
            _finale.ScaleTo(1, 0.4f).From(new(0.3f)).Ease(Ease.OutBack);
    }

    private void OfferNext()
    {
        // Checked here because the offer can come from UpdateDisplay, from the end of the score
        // animation or from the surrender answer.
        if (!_isAsking && ActiveAndEnabled)
            _nextMiniGameGridWidget?.ShowPlayButton(_ => StartNextGame());
    }

    // ---- navigation

    public async void StartNextGame()
    {
        // Needs an unfinished entry with a game key. LeaveEndedRoom is tested last because it
        // acts: when it returns true, it has already closed the panel.
        if (_representedEntry is not { isComplete: false, currentGameConfig.gameKey: { } game } entry || LeaveEndedRoom())
            return;
        await TutorialGate.Read(game, _miniGameManager, _displayManager);
        // The player may have left while reading the rules.
        if (_representedEntry != entry || _displayManager.CurrentPanel != this)
            return;
        _displayManager.SwapGeneric<TournamentGameController>(
            animate: false,
            host =>
            {
                host!.SetPlacement(nameof(PingPongCreateRelationshipPlacement.Tournament));
                host.StartNextRound();
            }
        );
    }

    // The leaderboard shows the balances, which the XP flies to.
    private void ShowStandings(ITournamentEntry entry) =>
        _displayManager
            .SwapGeneric<TournamentLeaderboardPanel>(completion: standings =>
                _signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Xp, entry.xpReceipt.totalXpCredited, standings!.Node, true))
            )
            .Show(entry.responseTournament, enableBack: false);

    private void Surrender()
    {
        if (_representedEntry == null)
        {
            _displayManager.Pop();
            return;
        }
        // Stop the countdown to the next game while the player decides.
        _isAsking = true;
        _nextMiniGameGridWidget?.Rest();
        _signalBus.Fire(
            new QueryAlertSignal(
                "Leave this tournament?\nYour entry ends here, and its cost stays paid.",
                "Leave",
                "Keep playing",
                answer =>
                {
                    _isAsking = false;
                    // Answer 0 is "Leave". Any other answer keeps the entry and brings back the
                    // play button that Rest was called for.
                    if (answer != 0)
                    {
                        OfferNext();
                        return;
                    }
                    _tournamentManager.UseEntry();
                    _displayManager.Pop();
                },
                alert => alert.Warn()
            )
        );
    }

    // The page may have been open for hours, so check the end again before each game.
    private bool LeaveEndedRoom()
    {
        // Checked every second while the panel is shown and again in StartNextGame. A complete
        // entry is exempt, so the player still sees the final score and the standings after the
        // tournament ends.
        if (_representedEntry is not { isComplete: false, tournamentDescriptor.isExpired: true })
            return false;
        _tournamentManager.LeaveEndedRoom();
        Leave("This tournament has ended.");
        return true;
    }

    /// <summary>
    /// Sets the field and not the property, so the tournament display keeps its content until
    /// OnHide clears it. The alert is fired from the completion of Pop rather than before the panel
    /// closes.
    /// </summary>
    private void Leave(string why)
    {
        // Prevents leaving twice.
        _representedEntry = null;
        _displayManager.Pop(completion: () => _signalBus.Fire(new AlertSignal(why).SetTimer(AlertSeconds)));
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("TournamentUpNextPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<TournamentUpNextPanel>();
        var head = page.Put("Head", 0, 0, Look.Width, SheetTop + 60);
        var display = panel._tournamentDisplay = TournamentDisplay.On(head, new BoxStyle(), 375, 290, 744, 480);
        display.AddPicture(25, 18, 100);
        display._nameLabel = display.Word(TextStyle.SmallTitle.At(46), 140, 22, 350, 52).OneLine().Shrink(30);
        display._playerLimit = display.Word(TextStyle.Strong.At(22), 142, 72, 350, 32);
        panel._surrenderButton = head.AddButton("Surrender", ButtonKind.OnBright, 497, 30, 228, 72, MaterialIconKind.Flag);

        panel._totaScoreLabel = display.Word(TextStyle.Name.At(30), 125, 142, 500, 44);
        panel._totaScoreLabel.Across = Align.Middle;
        var board = head.Put("Board", 140, 192, 470, 200);
        board.AddBox(
            new BoxStyle
            {
                Fill = Look.Well,
                Corner = 42,
                Border = 8,
                BorderColor = "#5A2A6E",
                Shadow = Styles.CardShadow,
            }
        );
        panel._totalScore = board.Add<AnimatedCounter>();
        panel._totalScore.ParticleGraphic = "icons/star";
        panel._totalScore.CounterText = board.Text("0", TextStyle.Board.At(168), 20, 10, 430, 176, Align.Middle).Tone(Look.Gold).Shrink(80);
        panel._totalScore.CounterText.Wrap = false;
        board.Put("Landing", 215, 80, 40, 40).Add<CanvasLayer>().Order = 10;

        var sheet = page.PutSheet(SheetTop);
        panel._finale = sheet.Put("Finale", 125, 540, 500, 500);
        panel._finale.Fill("Light", -100).Add<Lamp>().Strength = 0.35f;
        panel._finale.Sprite("icons/trophy", 50, 50, 400, 400);
        // The tiles share one spot until ShowGames places them.
        for (var i = 0; i < MaxGames; i++)
            panel._gameWidgets.Add(MiniGameGridWidget.On(sheet.Put("Game", 0, 0, 342, 212)));
        return page;
    }
}
