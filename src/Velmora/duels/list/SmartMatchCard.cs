/*
 * Suggests a duel by turning a reel of games while a game and an opponent are searched. OnShow
 * waits for the games to be ready and calls Spin, which runs the reel beside Find, stops it at the
 * result and reveals the opponent and the buttons. The selected game and opponent are shared
 * state: Spin sets them and Play_OnClick starts the duel with them. The refresh button calls Spin
 * again, and a token from _latest ends a run that has been overtaken.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Suggests a duel to a player who has none: a reel of games stops at one, then the opponent appears.</summary>
public sealed class SmartMatchCard : Component
{
    /// <summary>
    /// With 0.25 seconds for each flip, the reel turns for at least one second. The header shows
    /// for players with up to 9 games and is gone from the 10th on.
    /// </summary>
    private const int MinFlips = 4,
        BeginnersDuels = 10;
    private const float FlipTime = 0.25f,
        RevealTime = 0.4f,
        GrowTime = 0.2333f,
        RefreshDelay = 0.2f;

    [Inject]
    private readonly QuickDuel _quickDuel = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly ISoundManager _sounds = null!;

    /// <summary>
    /// Spin takes a token here and checks it after each await, so that an older run does not write
    /// its result over that of a newer one.
    /// </summary>
    private readonly Latest _latest;
    private Avatar _localPlayer = null!,
        _opponent = null!;
    private Node _unknown = null!;
    private Label _opponentName = null!,
        _gameTitle = null!;
    private Node headerLBL = null!;
    private RaisedButton _play = null!,
        _refresh = null!;
    private GameReel _flippingIcon = null!;
    /// <summary>
    /// Null from the start of a spin until a result is found, which keeps Play_OnClick from
    /// starting an outdated suggestion.
    /// </summary>
    private IPlayer? _selectedMatch;
    /// <summary>
    /// Not cleared by a new spin, because Find passes its key on to get a different game this time.
    /// </summary>
    private MinigameDetails? _selectedMiniGameConfig;

    public SmartMatchCard() => _latest = new(this);

    protected override void OnShow()
    {
        _localPlayer.Show(_localUser);
        _localPlayer.Level = _localUser.iq;
        headerLBL.On = _localUser.gamesCount < BeginnersDuels;
        // The card may be hidden again before the games are ready and the next frame comes, hence
        // the check before spinning.
        _miniGameManager.NotifyOnInitComplete(_ =>
            Frames.Next(() =>
            {
                if (ActiveAndEnabled)
                    Spin();
            })
        );
    }

    /// <summary>Finds a game and an opponent while the reel turns.</summary>
    public async void Spin()
    {
        var token = _latest.Begin();
        _selectedMatch = null;
        _unknown.On = true;
        _opponent.Node.On = false;
        _opponentName.Text = _gameTitle.Text = "";
        // Running tweens are stopped before the scale is set to zero; otherwise a Grow from the
        // last spin would bring the button back during the search.
        foreach (var button in new[] { _play, _refresh })
        {
            Tweens.Kill(button.Node);
            button.Node.Scale = default;
        }
        // Started here but awaited only after the loop, so that the search and the reel run at the
        // same time.
        var search = Find();
        var games = _quickDuel.Games();
        // Ends when both the minimum of flips and the search are done. If the search takes 1.1
        // seconds, a fifth flip starts at 1.0 and the loop ends at about 1.25. Without any games
        // it is skipped. Below a popup flip does not grow, so the missing flips are made up once
        // the popup is gone.
        for (var flip = 0; games.Count > 0 && (flip < MinFlips || !search.IsCompleted); )
        {
            // Do not turn the reel below a popup.
            if (!Node.IsCovered())
            {
                _sounds.PlayOneShot("matchFlip");
                // The remainder starts the list again: with 3 games, the fourth flip shows the
                // first one.
                _flippingIcon.Next(games[flip++ % games.Count], FlipTime);
            }
            await Task.Delay(TimeSpan.FromSeconds(FlipTime), App.Timers);
            if (token.Stale)
                return;
        }
        var (game, opponent) = await search;
        if (token.Stale)
            return;
        // Play stays at scale zero and only the refresh button appears, since there is nothing to
        // start.
        if (game == null || opponent == null)
        {
            _gameTitle.Text = "Nobody is free right now";
            Grow(_refresh, 0);
            return;
        }
        (_selectedMiniGameConfig, _selectedMatch) = (game, opponent);
        _sounds.PlayOneShot("matchFound");
        // The last flip goes to the game that was found, whichever one the loop stopped at. Its
        // title and the opponent wait until this flip is over.
        _flippingIcon.Next(game.key, RevealTime, last: true);
        await Task.Delay(TimeSpan.FromSeconds(RevealTime), App.Timers);
        if (token.Stale)
            return;
        _gameTitle.Text = game.ShownTitle;
        ShowOpponent(opponent);
        Grow(_play, 0);
        Grow(_refresh, RefreshDelay);
    }

    /// <summary>
    /// Prefers the practice robot while it is free and asks the server only otherwise. Without a
    /// game there is no search for an opponent, and both values are null.
    /// </summary>
    private async Task<(MinigameDetails?, IPlayer?)> Find()
    {
        var game = await _quickDuel.DrawGame(_selectedMiniGameConfig?.key);
        return (game, game == null ? null : _quickDuel.FreeRobot ?? await _quickDuel.FindOpponent(game.key));
    }

    private void ShowOpponent(IPlayer opponent)
    {
        _sounds.PlayOneShot("reveal");
        _unknown.On = false;
        _opponent.Node.On = true;
        _opponent.Introduce(opponent);
        _opponentName.Text = opponent.shortenedName;
        // Begins at zero and grows past full size before it settles, which is how OutBack eases.
        _opponent.Node.Scale = default;
        _opponent.Node.ScaleTo(1, RevealTime).Ease(Ease.OutBack);
    }

    private static void Grow(RaisedButton button, float delay) => button.Node.ScaleTo(1, GrowTime).Delay(delay).Ease(Ease.OutBack);

    private async void Play_OnClick()
    {
        // Ignores clicks while no suggestion is ready or while an earlier click is still starting
        // its duel.
        if (_selectedMatch is not { } opponent || _selectedMiniGameConfig is not { } game || _play.Busy)
            return;
        _signalBus.Fire(new ftueStepSignal { name = "ftueClickedOnSmartMatchPlay", step = 32 });
        _signalBus.Fire<LocalPlayerClickedPvpRandomPlaySignal>();
        _play.Busy = true;
        Error? why = null;
        var started = await _quickDuel.Play(
            opponent,
            game,
            PingPongCreateRelationshipPlacement.SmartMatch,
            Node.FindParent<AppPanel>()!,
            reason => why = reason
        );
        _play.Busy = false;
        if (!started)
            _signalBus.TellWhyNot(why);
    }

    /// <summary>Fills a node of 700 by 840 pixels.</summary>
    public static SmartMatchCard On(Node node)
    {
        var card = node.Add<SmartMatchCard>();
        node.AddBox(
            new BoxStyle
            {
                Fill = "#F8F31D",
                FillTo = "#E8B312",
                Corner = 40,
                Lip = 12,
                LipColor = "#C77A0C",
                Shadow = Styles.CardShadow,
            }
        );
        var inside = node.Fill("Inside");
        inside.Add<Mask>().Corner = 40;
        inside.Fill("Rays").Add<TentRays>().Strength = 0.2f;
        var header = card.headerLBL = node.Put("Header", 210, 0, 280, 52);
        header.AddBox(
            new BoxStyle
            {
                Fill = "#E69912",
                Corner = 22,
                BottomOnly = true,
            }
        );
        header.Put("Words", 0, 0, 280, 48).Write("Suggested Duel", TextStyle.SmallButton, Align.Middle).Tone(Look.Ink);

        card._localPlayer = Avatar.On(node.Put("You", 77, 56, 176, 176), "avatars/default-player");
        // The unknown face and the opponent share one place and size. Spin and ShowOpponent switch
        // one on and the other off.
        card._unknown = node.AddUnknownFace(447, 56, 176);
        card._opponent = Avatar.On(node.Put("Opponent", 447, 56, 176, 176), "avatars/default-player");
        card._opponent.Node.Add<ProfileTap>();
        node.Text("You", TextStyle.Title.At(40), 30, 240, 270, 50, Align.Middle).Tone(Look.Ink);
        card._opponentName = node.Text("", TextStyle.Title.At(40), 400, 240, 270, 50, Align.Middle).Tone(Look.Ink).Shrink(26).OneLine();

        var reel = node.Put("Reel", 30, 314, 640, 352);
        reel.AddBox(
            new BoxStyle
            {
                Fill = Look.Well,
                Corner = 44,
                Border = 12,
                BorderColor = "#E69912",
                Lip = 10,
                LipColor = "#A8690A",
                Shadow = Styles.ButtonShadow,
            }
        );
        // The size follows from the reel: 640 less two borders of 12 is 616, and 352 less both
        // borders and the lip of 10 is 318.
        var window = reel.Put("Window", 12, 12, 616, 318);
        window.Add<Mask>().Corner = 34;
        window.Fill("Rays").Add<TentRays>();
        window.Put("Light", 58, -120, 500, 500).Add<Lamp>().Strength = 0.5f;
        card._flippingIcon = GameReel.On(window.Put("Games", 0, 24, 616, 214));
        card._gameTitle = window.Text("", TextStyle.Title.At(48), 20, 246, 576, 62, Align.Middle).Shrink(30).OneLine();
        var pointer = reel.Sprite("shapes/triangle", 290, -18, 60, 50);
        (pointer.Color, pointer.Node.Angle) = (Look.Night7, 180);

        // Both buttons fill the width between margins of 30: 536 for play, a gap of 16 and 88 for
        // refresh.
        card._play = node.AddButton("Play", ButtonKind.OnBright, 30, 704, 536, 88, MaterialIconKind.Play);
        card._play.Clicked += card.Play_OnClick;
        card._refresh = node.AddIconButton(MaterialIconKind.Refresh, ButtonKind.Light, 582, 704, 88);
        card._refresh.Clicked += card.Spin;
        return card;
    }
}
