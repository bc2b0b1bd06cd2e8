/*
 * Plays a list of pages as a film on a single clock, _time, from which the page, the zoom and the
 * slider position follow. Setup loads the pages and starts or holds playback, OnFrame moves the
 * clock on while playing, and Seek sets it from the slider. All three call Show, which draws the
 * page for the current time. Game sound fades out while the popup is open and back in when it
 * hides.
 */
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>Plays a film made of drawn pages. The player can pause it and move to any position.</summary>
[Screen("Popups")]
public sealed class VideoPlayerPopup : Popup
{
    private const float PageTime = 5,
        FadeTime = 0.25f,
        Nearer = 0.06f;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private RemoteTexture _picture = null!;
    private OpacityGroup _page = null!;
    private Label _title = null!,
        _message = null!;
    private Slider _progress = null!;
    private RaisedButton _playButton = null!;
    private IReadOnlyList<TutorialPageData> _pages = [];
    private float _time;
    /// <summary>
    /// Index of the page on screen; -1 matches no page, so the next Show loads one.
    /// </summary>
    private int _shown = -1;
    private bool _isPlaying;

    private float Length => _pages.Count * PageTime;

    /// <summary>
    /// Pages and time are set before IsPlaying, because its setter compares them to choose the
    /// button's label.
    /// </summary>
    public void Setup(TutorialVideo video, bool autoPlay)
    {
        (_pages, _time, _shown) = (video.pages, 0, -1);
        IsPlaying = autoPlay;
        Show();
    }

    private bool IsPlaying
    {
        get => _isPlaying;
        // Also relabels the button, so _time must be up to date first: paused at the end it offers
        // "Play again", paused earlier "Play".
        set
        {
            _isPlaying = value;
            _playButton.Kind = value ? ButtonKind.Secondary : ButtonKind.Primary;
            var isOver = _time >= Length;
            _playButton.Text =
                value ? "Pause"
                : isOver ? "Play again"
                : "Play";
            _playButton.Sign!.Kind =
                value ? MaterialIconKind.Pause
                : isOver ? MaterialIconKind.Replay
                : MaterialIconKind.Play;
        }
    }

    protected override void OnShow()
    {
        base.OnShow();
        _soundManager?.FadeOut();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _soundManager?.FadeIn(false);
        _pages = [];
        _isPlaying = false;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!_isPlaying)
            return;
        // The time stops exactly at Length, so the check below ends playback on the last page.
        _time = MathF.Min(_time + App.Clock.Delta, Length);
        // An ordinary change would reach Seek, which pauses the film.
        _progress.SetSilently(_time / Length);
        Show();
        if (_time >= Length)
            IsPlaying = false;
    }

    private void Show()
    {
        if (_pages.Count == 0)
            return;
        // With three pages Length is 15. At 12 seconds the index is 2 and the scale 1 + 0.06 * 2 /
        // 5 = 1.024. At 15 the division gives 3, which is held to 2, and the scale reaches 1.06.
        var index = Math.Min((int)(_time / PageTime), _pages.Count - 1);
        // Slowly zoom in on the picture.
        _picture.Node.Scale = new(1 + Nearer * (_time - index * PageTime) / PageTime);
        if (index == _shown)
            return;
        _shown = index;
        var page = _pages[index];
        (_picture.url, _title.Text, _message.Text) = (page.imageUrl, page.title ?? "", page.message ?? "");
        _page.FadeTo(1, FadeTime).From(0);
    }

    private void Press()
    {
        // A finished film starts again from the beginning.
        if (!_isPlaying && _time >= Length)
            _time = 0;
        IsPlaying = !_isPlaying;
    }

    /// <summary>
    /// Takes a share from 0 to 1 and pauses there: 0.5 of 15 seconds is 7.5, on the second page.
    /// </summary>
    private void Seek(float share)
    {
        _time = share * Length;
        IsPlaying = false;
        Show();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<VideoPlayerPopup>(1094, out var card);
        popup._openType = OpenType.Push;
        var page = card.Fill("Page");
        popup._page = page.Add<OpacityGroup>();
        var window = page.Put("Picture", 24, 24, 602, 602);
        window.Add<Mask>().Corner = 32;
        popup._picture = window.Fill("Drawing").Add<RemoteTexture>();
        popup._title = page.Text("", TextStyle.Title.At(52), 32, 646, 586, 62, Align.Middle).Shrink(36).OneLine();
        popup._message = page.Text("", TextStyle.Body, 60, 716, 530, 110, Align.Middle).Tone(Look.Mist).FromTop();
        popup._progress = card.AddSlider(60, 850, 530, 0, 1, 0, share => $"{share * 100:0}%");
        popup._progress.Changed += popup.Seek;
        popup._playButton = card.AddButton("Pause", ButtonKind.Primary, 48, 950, 554, 96, MaterialIconKind.Pause);
        popup._playButton.Clicked += popup.Press;
        popup.AddClose();
        return popup.Node;
    }
}
