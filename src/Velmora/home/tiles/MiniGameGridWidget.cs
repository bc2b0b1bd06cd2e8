using Material.Icons;

namespace Velmora;

/// <summary>A game of a tournament: the next one is pressed, or starts by itself; those played show their score.</summary>
public sealed class MiniGameGridWidget : MiniGameWidget
{
    private const float TimeToStart = 10;

    [Inject] private readonly ILocalUser _localUser = null!;

    private Node _scoreDisplay = null!, _bestScoreDisplay = null!, _playButton = null!;
    private Label _scoreLabel = null!;
    private ClickReaction _button = null!;
    private Sector _timer = null!;
    private Action<MiniGameGridWidget>? _callback;

    public static MiniGameGridWidget On(Node node, float side)
    {
        node.Add<TapArea>();
        var tile = On<MiniGameGridWidget>(node, side);
        var disc = side * 0.42f;
        tile._playButton = node.Put("Play", (side - disc) / 2, (side - disc) / 2, disc, disc);
        tile._playButton.Dress(new BoxStyle { Fill = Look.Ink.WithAlpha(0.66f), Corner = disc / 2 });
        tile._timer = tile._playButton.Fill("Timer").Add<Sector>();
        (tile._timer.Color, tile._timer.Ring, tile._timer.Hits) = (Look.Gold, disc * 0.1f, false);
        tile._playButton.Sign(MaterialIconKind.Play, Look.Gold, disc * 0.22f, disc * 0.22f, disc * 0.56f);

        tile._scoreDisplay = node.Put("Score", side * 0.08f, side * 0.66f, side * 0.84f, side * 0.26f);
        tile._scoreDisplay.Dress(Styles.Capsule);
        tile._scoreLabel = tile._scoreDisplay.Fill("Points").Write("", TextStyle.Number, Align.Middle).Shrink(20);
        tile._bestScoreDisplay = node.Put("Best", side * 0.72f, -side * 0.1f, side * 0.36f, side * 0.36f);
        tile._bestScoreDisplay.Sprite("icons/crown", 0, 0, side * 0.36f, side * 0.36f);
        tile._button = node.Add<ClickReaction>();
        tile._button.Clicked += tile.HandleClick;
        tile.Rest();
        return tile;
    }

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        _icon!.Fit = !details.IsPlayerGame;
    }

    /// <summary>The player starts the game with a tap, else it starts by itself.</summary>
    public void ShowPlayButton(Action<MiniGameGridWidget> callback)
    {
        Rest();
        _callback = callback;
        _button.Interactable = _playButton.On = true;
        TweenExtensions.Value(_timer, () => 1, left => _timer.Arc = left, 0, TimeToStart).Ease(Ease.Linear).OnEnd(HandleClick);
    }

    public void HandleClick()
    {
        Tweens.Kill(_timer);
        _button.Interactable = false;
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
        _bestScoreDisplay.On = score >= best;
    }

    // Neither to be played nor played.
    private void Rest()
    {
        Tweens.Kill(_timer);
        _timer.Arc = 1;
        _callback = null;
        _button.Interactable = _playButton.On = _scoreDisplay.On = _bestScoreDisplay.On = false;
    }

    protected override void OnHide()
    {
        Rest();
        base.OnHide();
    }

    public override void Reset()
    {
        Rest();
        base.Reset();
    }
}
