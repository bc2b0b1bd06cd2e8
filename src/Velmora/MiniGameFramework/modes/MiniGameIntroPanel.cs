/*
 * Covers the screen before a round, waits until the game has loaded, counts down from 3 and then
 * hands over to the round. ShowIntro resets the panel and starts the WaitForGame routine, which
 * polls the controller given through SetGameController and then calls PlayIntro. The countdown's
 * last step invokes the callback and fades the panel out, and CloseIntro ends in Reset, so the
 * same panel can serve the next round. IntroBackdrop paints the background in the game's colour.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>The intro before each round. It shows the game, waits until it is loaded and counts down.</summary>
[Screen("Main", Ahead = true)]
public class MiniGameIntroPanel : Popup, IIntroPanel
{
    /// <summary>
    /// Seconds before the loading display appears, and the shortest time it then stays, so that it
    /// does not merely flicker.
    /// </summary>
    private const double PatienceBeforeLoading = 1,
        ShortestLoading = 1;
    private const float Count = 0.45f,
        FadeTime = 0.1f;

    /// <summary>The sounds of the countdown, one for each step.</summary>
    private static readonly string[] beeps = ["countdown1", "countdown2", "countdown3", "countdown4"];

    [Inject(Optional = true)]
    private readonly IMiniGameSoundManager? _soundManager = null;

    private IntroBackdrop _backdrop = null!;
    private MiniGameWidget _minigameWidget = null!;
    private Label _title = null!,
        _count = null!;
    private Node _loadingGroup = null!,
        _countBubble = null!;
    private ParticlesBurst _particles = null!;
    private Action? _callback;
    private IMiniGameController? _mgController;
    private Sequence? _introAnim;
    private int _nextAudioClip;

    /// <summary>
    /// The highest index places the panel behind its siblings in order, and the scale is set again
    /// after the change of parent.
    /// </summary>
    public void SetParent(Node parent)
    {
        Node.SetParent(parent, Keep.Local);
        Node.Index = int.MaxValue;
        Node.Scale = Vector2.One;
    }

    public void SetGameController(IMiniGameController mgController) => _mgController = mgController;

    /// <summary>
    /// Stops an earlier wait first, or two routines could both start a countdown. The controller is
    /// cleared here, so SetGameController must be called after this method; until then the game
    /// does not count as ready.
    /// </summary>
    public virtual void ShowIntro(GameRound gameRound, Action complete)
    {
        StopRoutines();
        Reset();
        _callback = complete;
        _mgController = null;
        if (gameRound.minigameDetails is { } details)
            _minigameWidget.ShowGame(details);
        _title.Text = gameRound.title;
        _backdrop.Tone = gameRound.minigameDetails?.background ?? Look.Violet;
        alpha = 1;
        Node.On = true;
        Run(WaitForGame());
    }

    private bool GameIsReady => _mgController is { MG_waitForPreload: false };

    /// <summary>
    /// A game that is ready after 0.4 s goes straight to the countdown. One that is ready after 1.2
    /// s shows the loading display at 1 s and keeps it until about 2 s. There is no time limit:
    /// only a ready game or StopRoutines ends the wait.
    /// </summary>
    private IEnumerator<Wait> WaitForGame()
    {
        var start = App.Clock.RawTime;
        while (!GameIsReady && App.Clock.RawTime - start < PatienceBeforeLoading)
            yield return Wait.Frame;
        if (!GameIsReady)
        {
            _loadingGroup.On = true;
            var shown = App.Clock.RawTime;
            while (!GameIsReady || App.Clock.RawTime - shown < ShortestLoading)
                yield return Wait.Frame;
            _loadingGroup.On = false;
        }
        PlayIntro();
    }

    /// <summary>
    /// Queues the steps 3, 2, 1 and "Go!". With 0.45 s after each number and 0.7 of that after
    /// "Go!", the round starts about 1.67 s after the countdown begins.
    /// </summary>
    private void PlayIntro()
    {
        _countBubble.On = true;
        _countBubble.Scale = Vector2.Zero;
        _introAnim = new Sequence(Node);
        for (var i = 3; i > 0; i--)
        {
            // The text is fixed here because the step runs later, when the loop variable, which
            // all steps would share, is already 0.
            var text = $"{i}";
            _introAnim.Then(() => PlayCountDownParticles(text));
            _introAnim.Pause(Count);
        }
        _introAnim.Then(PlayZingParticles);
        _introAnim.Pause(Count * 0.7f);
        _introAnim.Then(AnimationComplete);
    }

    private void PlayCountDownParticles(string count)
    {
        ShowCount(count);
        _particles.AnimateParticleFX(_countBubble, 0, 0.3f, 130, true);
    }

    private void PlayZingParticles()
    {
        ShowCount("Go!");
        _particles.AnimateParticleFX(_countBubble, 0, 0.4f, 330, true);
    }

    private void ShowCount(string text)
    {
        _count.Text = text;
        _countBubble.ScaleTo(1, 0.3f).From(new(0.4f)).Ease(Ease.OutBack);
        PlayNextAudioClip();
    }

    /// <summary>
    /// Steps through the clips in order, so 3 plays the first and "Go!" the fourth. The remainder
    /// keeps the index in range, and Reset starts again at the first.
    /// </summary>
    private void PlayNextAudioClip() => _soundManager?.PlaySound(beeps[_nextAudioClip++ % beeps.Length]);

    /// <summary>
    /// The round starts before the fade, so the game is already running as the intro disappears.
    /// Hits are let through at once, so that the fading panel does not take the first touches.
    /// </summary>
    private void AnimationComplete()
    {
        _callback?.Invoke();
        _chrome.BlocksHits = _chrome.Interactable = false;
        _chrome.Fade(0, FadeTime).OnEnd(CloseIntro);
    }

    public void CloseIntro()
    {
        // Without this, a cancelled round's wait could still reach PlayIntro.
        StopRoutines();
        // An open panel resets itself when closing is done. A panel that is not in the tree has
        // nothing to close and resets directly.
        if (_displayManager is not null && Node.OnInTree)
            Close(false, Reset);
        else
            Reset();
    }

    /// <summary>
    /// Kills the countdown and the fade before restoring the state, so that neither changes it
    /// afterwards. The faded alpha is not restored here but in ShowIntro.
    /// </summary>
    protected virtual void Reset()
    {
        _introAnim?.Kill();
        Tweens.KillAll(_chrome.Node);
        _chrome.BlocksHits = _chrome.Interactable = true;
        _loadingGroup.On = _countBubble.On = false;
        _minigameWidget.Reset();
        _mgController = null;
        _nextAudioClip = 0;
        Node.On = false;
    }

    // No animation: the intro must cover the screen at once.
    public override Tween OpenAnimation() => new Sequence(Node);

    /// <summary>
    /// Empty as well, because AnimationComplete has already faded the controls before closing.
    /// </summary>
    public override Tween CloseAnimation() => new Sequence(Node);

    [Template]
    internal static Node Build() => Build<MiniGameIntroPanel>(top: 190, game: 460, count: 380);

    /// <param name="top">Upper edge of the game's picture. The title and the countdown follow below.</param>
    /// <param name="game">Side length of the picture.</param>
    /// <param name="count">Diameter of the countdown.</param>
    protected static Node Build<T>(float top, float game, float count)
        where T : MiniGameIntroPanel, new()
    {
        var root = new Node("Intro");
        root.Box.Stretch();
        var panel = root.Add<T>();
        (panel._openType, panel.OpenSound) = (OpenType.Push, "");
        var chrome = root.Fill("Chrome");
        panel._chrome = chrome.Add<OpacityGroup>();
        panel._backdrop = chrome.Fill("Backdrop").Add<IntroBackdrop>();
        chrome.Fill("Rays").Add<TentRays>();
        chrome.Put("Light", -75, top + game / 2 - 380, 900, 900).Add<Lamp>().Strength = 0.3f;
        panel._minigameWidget = MiniGameWidget.On<MiniGameWidget>(
            chrome.Put("Game", (Look.Width - game) / 2, top, game, game),
            game,
            words: false
        );
        // The rows follow from the picture: with top 190 and game 460, the title starts at 702 and
        // the countdown at 900.
        var title = top + game + 52;
        chrome.Put("TitlePlate", 75, title, 600, 104).AddBox(Styles.Capsule).Hits = false;
        panel._title = chrome.Text("", TextStyle.Title.At(72), 105, title + 2, 540, 96, Align.Middle).Shrink(40);
        var below = title + 198;
        panel._countBubble = chrome.Put("Count", (Look.Width - count) / 2, below, count, count);
        panel
            ._countBubble.AddBox(
                new BoxStyle
                {
                    Fill = Look.Gold,
                    Corner = count / 2,
                    Lip = 14,
                    LipColor = Look.GoldLip,
                    Shadow = Styles.CardShadow,
                }
            )
            .Hits = false;
        panel._count = panel
            ._countBubble.Put("Number", 0, 0, count, count - 18)
            .Write("", TextStyle.Board.At(count * 0.54f), Align.Middle)
            .Tone(Look.Ink)
            .Shrink(60);
        panel._count.Wrap = false;
        // Takes the same place as the countdown. That works because WaitForGame hides it before
        // PlayIntro shows the bubble.
        panel._loadingGroup = chrome.Put("Loading", 75, below, 600, count);
        BulbRun.On(panel._loadingGroup, 5, count / 14);
        panel._loadingGroup.On = panel._countBubble.On = false;
        panel._particles = root.Add<ParticlesBurst>();
        return root;
    }
}

/// <summary>
/// A background that is divided along the diagonal: the game's colour on one side, dark blue on the other, and a light stripe
/// between them.
/// </summary>
public sealed class IntroBackdrop : PaintedGraphic
{
    private Rgba _tone = Velmora.Look.Violet;

    public Rgba Tone
    {
        get => _tone;
        set
        {
            _tone = value;
            Repaint();
        }
    }

    /// <summary>
    /// Includes the tone, so that the value differs for each colour. Inside this class the property
    /// hides the static class of the same name, which is why colours are written with the
    /// namespace.
    /// </summary>
    protected override object Look => (typeof(IntroBackdrop), _tone);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var paint = new SKPaint { IsAntialias = true };
        paint.Shader = new Gradient(_tone, Shapes.Dusk(_tone, 0.6f)).Down(canvas, height);
        canvas.DrawRect(0, 0, width, height, paint);
        // The triangle below the diagonal from the lower left to the upper right corner. Invariant
        // formatting keeps a decimal point in the path; a decimal comma would be read as a
        // separator.
        using var lower = SKPath.ParseSvgPathData(FormattableString.Invariant($"M0 {height}H{width}V0Z"));
        paint.Shader = new Gradient(Velmora.Look.Night6, Velmora.Look.Night8).Down(canvas, height);
        canvas.DrawPath(lower, paint);
        // With a shader set, the stripe would take the gradient instead of the paint's colour.
        paint.Shader = null;
        paint.IsStroke = true;
        // Lines from wide and faint to narrow and strong lie on top of each other, giving the
        // stripe a soft edge and also covering the seam.
        foreach (var (line, strength) in ((float, float)[])[(46, 0.12f), (22, 0.25f), (6, 0.9f)])
        {
            paint.StrokeWidth = line;
            paint.Color = Velmora.Look.Cream.ToSkColor(strength);
            canvas.DrawLine(0, height, width, 0, paint);
        }
    }
}
