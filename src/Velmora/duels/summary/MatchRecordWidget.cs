/*
 * Lays out one row in a duel's list of games and fills it from a PingPongGame. Build creates the
 * nodes and stores them in the fields; Refresh then derives what is shown from the two scores, who
 * picked the game and who surrendered, and hands each player's half to a Side. A Side prints a
 * score or a text and can run the score up from 0 through MatchRecordAnimatedCounter. ShowReward
 * has to follow Refresh, which hides the coins again. A tap on the picture goes to
 * MatchRecordMiniGameWidget, which opens the game's details.
 */
using System.Globalization;
using Material.Icons;

namespace Velmora;

/// <summary>One game of a duel: both scores, and its picture on the side of the player who picked it.</summary>
public sealed class MatchRecordWidget : InfiniteListItem<PingPongGame>
{
    public const float Width = 686,
        Height = 136;
    /// <summary>
    /// Middle is half of Width (686 / 2 = 343). The fixed numbers 314 and 372 in Side lie 29 to
    /// either side of it, so a new width means moving all of them.
    /// </summary>
    private const float FadeTime = 0.5f,
        TileSide = 100,
        StarSide = 44,
        Middle = 343;

    [WidgetPool("PVP/PingPong/MatchRecordWidget")]
    public sealed class Factory : WidgetFactory<MatchRecordWidget>;

    private static readonly BoxStyle Tag = new()
    {
        Fill = "#4350A8",
        Corner = 12,
        BottomOnly = true,
    };
    private static readonly BoxStyle Dash = new() { Fill = Look.Line, Corner = 3 },
        BrightDash = Dash with { Fill = Look.Cream };
    private static readonly BoxStyle Waits = Styles.Selected(Styles.OwnRow);

    private OpacityGroup _canvasGroup = null!;
    private Box _row = null!,
        _tag = null!,
        _dash = null!;
    private MatchRecordMiniGameWidget _game = null!;
    private Node _unknownGame = null!,
        _reward = null!;
    private Label _matchNumber = null!,
        _gameTitle = null!,
        _gameInfoMessage = null!,
        _rewardText = null!;
    private Side _player = null!,
        _opponent = null!;

    public override void Refresh()
    {
        if (Data is not { } game)
            return;
        bool iPicked = game.PlayerSelectedGame,
            noGame = string.IsNullOrEmpty(game.Minigame);
        var gaveUp = game.PlayerSurrendered || game.OpponentSurrendered;
        var (mine, theirs) = (game.PlayerScore, game.OpponentScore);
        // A game picked by the opponent is hidden until the opponent has played it.
        var hidden = noGame || (!iPicked && theirs == null);
        // Also true while the player still has to pick: with iPicked set and no game yet, the
        // picture is hidden but the row waits for the player. For the opponent's pick it needs
        // their score first.
        var myTurn = !gaveUp && mine == null && (iPicked || !hidden);

        _game.Node.On = !hidden;
        _unknownGame.On = hidden;
        (hidden ? _unknownGame : _game.Node).At(iPicked ? 18 : Width - 18 - TileSide, 18, TileSide, TileSide);
        // Without a key, OpenGame returns early, so a hidden game cannot be opened from here.
        _game.MiniGameKey = hidden ? null : game.Minigame;

        _matchNumber.Text = game.MatchNumber?.ToString(CultureInfo.InvariantCulture) ?? "";
        _matchNumber.Color = myTurn ? Look.Ink : Look.Cream;
        _row.Style =
            myTurn ? Waits
            : game.IsActiveGame ? Styles.OwnRow
            : Styles.Row;
        _tag.Style =
            myTurn ? Tag with { Fill = Look.Gold }
            : game.IsActiveGame ? Tag with { Fill = Look.Night7 }
            : Tag;
        _gameTitle.Color = game.IsActiveGame || myTurn ? Look.Cream : Look.Mist;

        // One text for both sides while neither has a score.
        var message = gaveUp
            ? game.PlayerSurrendered
                ? "You Surrendered"
                : "They Surrendered"
            : mine != null || theirs != null
                ? ""
                : myTurn
                    ? "Your turn"
                    : "Their turn";
        _gameInfoMessage.Text = message;
        _gameInfoMessage.Color =
            gaveUp ? Look.Cream
            : myTurn ? Look.Gold
            : Look.VioletText;
        _gameInfoMessage.Node.At(130, hidden ? 40 : 34, Width - 260, 62);
        // An empty message means that nobody gave up and at least one score exists, so the dash
        // stands between two filled halves.
        _dash.Node.On = message.Length == 0;
        _dash.Style = myTurn ? BrightDash : Dash;

        // Stars and dimming wait until both scores are in. Both comparisons below use >=, so at 7
        // to 7 each side gets a star.
        var both = mine != null && theirs != null && !gaveUp;
        _player.Show(message.Length > 0 ? null : mine, "Your turn", Look.Gold, both && mine >= theirs, both, Take(game, mine: true));
        // The opponent's score is held back until the player has one too: with mine null and
        // theirs 9, this half reads "Hidden" instead of 9.
        _opponent.Show(
            message.Length > 0 || mine == null ? null : theirs,
            theirs == null ? "Their turn" : "Hidden",
            theirs == null ? Look.VioletText : Look.Cream,
            both && theirs >= mine,
            both,
            Take(game, mine: false)
        );
        // Show has just written its own texts for the missing scores. The shared message stands in
        // for them, so they are cleared after both calls.
        if (message.Length > 0)
            (_player.Words, _opponent.Words) = ("", "");
        _reward.On = false;
    }

    // True only once, so that a score counts up once.
    private static bool Take(PingPongGame game, bool mine)
    {
        // The flag lives on the game and not on the widget, so the count is not repeated when
        // another row shows the same game object.
        var counts = mine ? game.HasLocalScoreToAnimate : game.HasOpponentScoreToAnimate;
        if (mine)
            game.HasLocalScoreToAnimate = false;
        else
            game.HasOpponentScoreToAnimate = false;
        return counts;
    }

    /// <summary>Shows the coins that the game has earned.</summary>
    public void ShowReward(int coins)
    {
        // N0 groups the digits by the current culture, for example +1,500 in English, while the
        // match number and the scores use the invariant culture.
        _rewardText.Text = $"+{coins:N0}";
        // On the side without the picture.
        _reward.At(Data!.PlayerSelectedGame ? Width - 146 : 8, 38, 138, 60);
        _reward.On = true;
        _reward.ScaleTo(1, 0.4f).From(System.Numerics.Vector2.Zero).Ease(Ease.OutBack);
    }

    public void ToggleVisibility(bool show, bool animated = true)
    {
        // A fade that is still running would go on changing the alpha set below. Hiding is
        // immediate whatever animated says; only showing can fade.
        Tweens.Kill(_canvasGroup);
        _canvasGroup.Alpha = show && !animated ? 1 : 0;
        if (show && animated)
            _canvasGroup.FadeTo(1, FadeTime);
    }

    /// <summary>
    /// Leaves the row at alpha 0, so it stays unseen until ToggleVisibility(true) is called, even
    /// when Refresh has filled it again.
    /// </summary>
    public override void Reset()
    {
        base.Reset();
        _game.MiniGameKey = null;
        ToggleVisibility(false);
    }

    /// <summary>One player's half: a score with its star, or a text.</summary>
    private sealed class Side
    {
        private readonly MatchRecordAnimatedCounter _counter;
        private readonly Label _score,
            _words;
        private readonly Node _winIndicator;
        private readonly bool _left;

        public Side(Node row, bool left)
        {
            _left = left;
            var place = row.Put(left ? "Mine" : "Theirs", left ? 130 : 372, 36, left ? 184 : 184, 56);
            _score = place.Fill("Score").Write("", TextStyle.BigNumber, left ? Align.End : Align.Start);
            _score.Wrap = false;
            _counter = _score.Node.Add<MatchRecordAnimatedCounter>();
            // The counter writes its number to this label, so it must be set before the first
            // Show.
            _counter.CounterText = _score;
            _words = row.Text("", TextStyle.Head.At(left ? 46 : 40), left ? 22 : 372, 36, left ? 290 : 174, 56, Align.Middle);
            _words.Wrap = false;
            _winIndicator = row.Sprite("icons/star", 0, 40, StarSide, StarSide).Node;
        }

        public string Words
        {
            set => _words.Text = value;
        }

        public void Show(int? score, string words, Rgba tone, bool won, bool decided, bool counts)
        {
            _score.Node.On = score != null;
            Words = score == null ? words : "";
            _words.Color = tone;
            _winIndicator.On = won;
            if (score is not { } value)
                return;
            // Only the loser of a decided game is dimmed; a score that still waits for the other
            // one stays bright.
            _score.Color = won || !decided ? Look.Cream : Look.Mist;
            // The final number goes in first because the star is placed by its measured width;
            // measured at 0, the star would overlap a longer score. The call also stops a count
            // that is still running.
            _counter.SetCountTextImmediate(value);
            var width = _score.Measure().X;
            // The left score ends at x = 314 and the right one starts at 372; the star goes on the
            // outer side with a gap of 12. For a width of 60 the left star starts at 314 - 60 - 44
            // - 12 = 198 and the right one at 372 + 60 + 12 = 444.
            _winIndicator.At(_left ? 314 - width - StarSide - 12 : 372 + width + 12, 40, StarSide, StarSide);
            if (!counts)
                return;
            // Animate adds its argument to the counter's end value. From 0, a score of 12 ends at
            // 12; without this line it would run from 12 to 24.
            _counter.SetCountTextImmediate(0);
            _counter.Animate(value);
        }
    }

    [Template("Injected/Widgets/PVP/PingPong/MatchRecordWidget")]
    private static Node Build()
    {
        var node = new Node("MatchRecord");
        node.Box.Size = new(Width, Height);
        var record = node.Add<MatchRecordWidget>();
        record._canvasGroup = node.Add<OpacityGroup>();
        record._row = node.AddBox(Styles.Row);
        record._tag = node.Put("Number", Middle - 30, 0, 60, 32).AddBox(Tag);
        record._matchNumber = record._tag.Node.Fill("Text").Write("", TextStyle.SmallButton.At(20), Align.Middle);
        record._gameTitle = node.Text("", TextStyle.Label, 150, 94, Width - 300, 30, Align.Middle).OneLine();
        record._dash = node.Put("Dash", Middle - 10, 60, 20, 7).AddBox(Dash);
        record._gameInfoMessage = node.Text("", TextStyle.Head.At(46), 130, 34, Width - 260, 62, Align.Middle).Shrink(28);
        record._player = new(node, left: true);
        record._opponent = new(node, left: false);
        record._unknownGame = node.Put("Unknown", 18, 18, TileSide, TileSide);
        record._unknownGame.AddBox(
            new BoxStyle
            {
                Fill = Look.Well,
                Corner = 23,
                Border = 3,
                BorderColor = Look.Line,
            }
        );
        record._unknownGame.Sign(MaterialIconKind.Help, Look.Mist, 20, 20, 60);
        // The tile is given the title label created above, so that label has to exist by now.
        // Refresh itself sets only the label's colour.
        record._game = MatchRecordMiniGameWidget.On(node.Put("Game", 18, 18, TileSide, TileSide), record._gameTitle);
        record._reward = node.Put("Reward", 8, 38, 138, 60);
        record._reward.AddBox(
            new BoxStyle
            {
                Fill = Look.Cream,
                Corner = 20,
                Shadow = Styles.ButtonShadow,
            }
        );
        record._reward.Angle = 5;
        record._reward.Sprite("icons/coin-1", 10, 6, 50, 50);
        record._rewardText = record._reward.Text("", TextStyle.Button.At(32), 58, 0, 74, 58, Align.Middle).Tone(Look.Ink);
        record._reward.On = false;
        return node;
    }
}

/// <summary>The game's tile in a record. A tap opens the game's page.</summary>
public sealed class MatchRecordMiniGameWidget : MiniGameWidget
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    public static MatchRecordMiniGameWidget On(Node node, Label title)
    {
        var tile = On<MatchRecordMiniGameWidget>(node, node.Box.Size.X, words: false);
        tile._gameTitle = title;
        node.Add<ClickReaction>().Clicked += tile.OpenGame;
        return tile;
    }

    private void OpenGame()
    {
        // The key is null while the game is hidden and after Reset; a tap then does nothing and
        // fires no signal.
        if (MiniGameKey is not { } key)
            return;
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "GameSummaryRecord" });
        // A private game is passed to its popup as an object. Any other game, also one whose
        // Details are null, is opened by its key.
        if (Details is { GameType: MinigameGameType.Private } game)
        {
            _displayManager.OpenPopup<PrivateGameLabGamePopup>().Setup(game);
            return;
        }
        _displayManager.PushGeneric<GameDetailsPanel>().Setup(key, MiniGameContext.Discover);
    }
}

/// <summary>Shows scores without separators.</summary>
public sealed class MatchRecordAnimatedCounter : AnimatedCounter
{
    /// <summary>
    /// Runs for each step of a count and for SetCountTextImmediate, so Side.Show measures these
    /// plain digits: 12345 stays 12345.
    /// </summary>
    protected override void UpdateCounter(int value) => CounterText.Text = value.ToString(CultureInfo.InvariantCulture);
}
