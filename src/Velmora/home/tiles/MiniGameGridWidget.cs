/*
 * Shows one tournament game in one of three layouts, which Stand sets from the size, and
 * separately a play button with a countdown, a score, or neither. ShowPlayButton and
 * ShowMiniGameScore both begin with Rest, so the button and the score are not shown together. A
 * tap and the end of the countdown both go through HandleClick, which passes the tile to the
 * callback once. Set the game before its score, because the best score is looked up by
 * MiniGameKey.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>
/// A game of a tournament entry. The next one can be started and starts automatically after a while; played ones show their score.
/// </summary>
public sealed class MiniGameGridWidget : MiniGameWidget
{
    private const float TimeToStart = 10;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    /// <summary>Sizes for a card among others, for the next game, and for the row shown when all games are played.</summary>
    public static readonly Vector2 CardSize = new(342, 212),
        NextSize = new(700, 800),
        PlayedSize = new(224, 320);

    private const float Picture = 390,
        SmallPicture = 140,
        PlayedPicture = 176;
    private static readonly BoxStyle NextGround = Styles.Selected(
        new BoxStyle
        {
            Fill = "#5A62D6",
            FillTo = "#2F2E8E",
            Corner = 40,
        }
    );

    private Node _scoreDisplay = null!,
        _bestScoreDisplay = null!,
        _playButton = null!,
        _light = null!;
    private Label _scoreLabel = null!;
    private Box _ground = null!;
    private Sector _timer = null!;
    /// <summary>
    /// Set only while a start is awaited; when it is null, HandleClick just stops the countdown.
    /// </summary>
    private Action<MiniGameGridWidget>? _callback;

    public static MiniGameGridWidget On(Node node)
    {
        var tile = node.Add<MiniGameGridWidget>();
        tile._ground = node.AddBox(Styles.Row);
        tile._light = node.Fill("Light", 5);
        tile._light.Add<TentRays>().Strength = 0.1f;
        tile._light.Put("Glow", 60, -40, 580, 580).Add<Lamp>().Strength = 0.35f;
        tile._icon = GamePicture.On(node.Put("Icon", 0, 0, Picture, Picture), "");
        tile._gameTitle = node.Text("", TextStyle.Strong.At(23), 0, 0, 310, 34).OneLine();

        tile._scoreDisplay = node.Put("Score", 166, 50, 166, 76);
        tile._scoreLabel = tile._scoreDisplay.Fill("Points").Write("", TextStyle.Hero.At(72), Align.Middle).Tone(Look.Gold).Shrink(30);
        tile._scoreLabel.Wrap = false;
        tile._bestScoreDisplay = node.Put("Best", 220, 4, 58, 58);
        tile._bestScoreDisplay.Sprite("icons/crown", 0, 0, 58, 58);

        var play = node.AddButton("Play", ButtonKind.Primary, 73, 640, 554, 96, MaterialIconKind.Play);
        play.Clicked += tile.HandleClick;
        tile._playButton = play.Node;
        var clock = play.Face.Put("Clock", 466, 16, 56, 56);
        clock.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.2f), Corner = 28 }).Hits = false;
        tile._timer = clock.Fill("Left").Add<Sector>();
        (tile._timer.Color, tile._timer.Hits) = (Look.Ink, false);
        tile.Stand(CardSize);
        tile.Rest();
        return tile;
    }

    /// <param name="size">One of the sizes above, which also sets the layout.</param>
    /// <param name="toCome">The game was not played yet: centre its picture, because it has no score.</param>
    public void Stand(Vector2 size, bool toCome = false)
    {
        var (next, played) = (size == NextSize, size == PlayedSize);
        var inMiddle = next || played || toCome;
        _ground.Style = next ? NextGround : Styles.Row;
        _light.On = next;
        Node.Box.Size = size;
        var side =
            next ? Picture
            : played ? PlayedPicture
            : SmallPicture;
        // The centre of the picture, whose node keeps its size of 390 and is scaled instead. For
        // PlayedSize the side is 176 and the centre is at 112, 108, so the node goes to -83, -87
        // with a scale of about 0.45.
        var (x, y) = (inMiddle ? size.X / 2 : 16 + side / 2, (next ? 52 : 20) + side / 2);
        _icon!.Node.At(x - Picture / 2, y - Picture / 2, Picture, Picture).Scale = new(side / Picture);
        var title = _gameTitle!;
        var style = next ? TextStyle.Hero.At(84) : TextStyle.Strong.At(23);
        (title.Face, title.Size, title.LineHeight) = (style.Face, style.Size, style.LineHeight);
        (title.Across, title.SmallestSize) = (inMiddle ? Align.Middle : Align.Start, next ? 40 : 20);
        // The score and crown are not placed in this layout, so call Stand with another size
        // before showing a score.
        if (next)
        {
            title.Node.At(30, 474, 640, 100);
        }
        else if (played)
        {
            title.Node.At(8, 204, size.X - 16, 34);
            _scoreDisplay.At(8, 240, size.X - 16, 64);
            _bestScoreDisplay.At(size.X - 60, 4, 58, 58);
        }
        else
        {
            title.Node.At(16, 168, 310, 34);
            _scoreDisplay.At(166, 50, 166, 76);
            _bestScoreDisplay.At(220, 4, 58, 58);
        }
    }

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        // Replaces the value that the base method derives from the preview address, so it must
        // come after that call.
        _icon!.Fit = !details.IsPlayerGame;
    }

    /// <summary>Shows the play button. The game starts with a tap, or automatically when the time is up.</summary>
    public void ShowPlayButton(Action<MiniGameGridWidget> callback)
    {
        // Rest clears the callback, so it has to run before the new one is stored.
        Rest();
        _callback = callback;
        _playButton.On = true;
        _playButton.ScaleTo(1, 0.3f).From(new(0.5f)).Ease(Ease.OutBack);
        // Arc is the share of time left: after a quarter of the countdown it is 0.75.
        TweenExtensions.Value(_timer, () => 1, left => _timer.Arc = left, 0, TimeToStart).Ease(Ease.Linear).OnEnd(HandleClick);
    }

    public void HandleClick()
    {
        Tweens.Kill(_timer);
        // Cleared before the call, so a second tap does nothing and the callback can call
        // ShowPlayButton again without losing the new one.
        var callback = _callback;
        _callback = null;
        callback?.Invoke(this);
    }

    public void ShowMiniGameScore(long score)
    {
        Rest();
        var best = _localUser.GetPlayerMinigameInfo(MiniGameKey ?? "")?.bestScore ?? 0;
        Log.Info($"[SCORE] {best} {MiniGameKey}");
        _scoreLabel.Text = VelmoraPrefs.FormatScoreForDisplay(score);
        _scoreDisplay.On = true;
        // A tie counts: with a best of 120, a score of 120 gets the crown and 119 does not. A
        // score of zero does not get it, even when there is no best score.
        _bestScoreDisplay.On = score > 0 && score >= best;
    }

    /// <summary>Removes the play button and the score.</summary>
    public void Rest()
    {
        // Stopped first, or the running countdown would overwrite Arc and still end in
        // HandleClick.
        Tweens.Kill(_timer);
        _timer.Arc = 1;
        _callback = null;
        _playButton.On = _scoreDisplay.On = _bestScoreDisplay.On = false;
    }

    protected override void OnHide()
    {
        // The base method resets only a tile that has a game; this call stops the countdown in
        // either case.
        Rest();
        base.OnHide();
    }

    /// <summary>
    /// Setting MiniGameKey only calls Clear, which leaves the button and the score, so use Reset or
    /// Rest to remove those.
    /// </summary>
    public override void Reset()
    {
        Rest();
        base.Reset();
    }
}
