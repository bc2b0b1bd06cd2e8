/*
 * Shows one gift picture at a time over a page, built by On. Open and Send each pass their own
 * flight to Begin, which clears the previous state, starts loading the image and runs the flight
 * once loading ends or times out. End then fades the picture out and calls Stop, which returns it
 * to rest. Picture.On marks a gift in progress from the start of loading until Stop.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Animates gifts above a conversation: a received gift flies up from its bubble and back, a sent gift flies away.</summary>
public sealed class ChatGiftShow : Component
{
    /// <summary>
    /// Seconds, with Stay and Leave counted from the start of the flight. The way out starts at 1
    /// and lasts 0.5, so a 0.1 fade delayed by 1.4 ends with it at 1.5.
    /// </summary>
    private const float FadeInTime = 0.2f,
        GrowTime = 0.5f,
        Stay = 1,
        Leave = 1.4f;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private RemoteTexture _giftImage = null!;
    private OpacityGroup _opacity = null!;
    private Node _sentGiftAnimationtarget = null!;

    private Node Picture => _giftImage.Node;

    /// <returns>False while another gift is flying. The gift stays closed and can be tapped again.</returns>
    public bool Open(GiftChatBubbleWidget bubble)
    {
        // Only Open gives way to a gift in progress; Send replaces it through Stop in Begin.
        if (Picture.On || bubble.Data is not { } message)
            return false;
        _soundManager.PlayOneShot("giftReceived");
        Begin(
            GiftManager.GetGiftURL(message.giftName),
            () =>
            {
                // Worked out after loading, so it uses the bubble's position at take-off. The
                // result is in the coordinates of the picture's parent, where zero is the resting
                // place.
                var place = Picture.Parent!.ToLocal(bubble.Bubble.ToWorld(bubble.Bubble.Box.Area.Center));
                bubble.PlayOpenAnimation();
                Picture.Position = place;
                Picture.MoveTo(Vector2.Zero, 0.3f).Ease(Ease.OutCubic);
                Picture.ScaleTo(1, GrowTime).From(new(0.1f)).Ease(Ease.OutBack);
                Picture.MoveTo(place, 0.5f).Ease(Ease.InCubic).Delay(Stay);
                Picture.ScaleTo(0.2f, 0.5f).Ease(Ease.InCubic).Delay(Stay);
                End(() => bubble.CanvasGroup.Alpha = 1);
            }
        );
        return true;
    }

    public void Send(ChatGift gift) =>
        Begin(
            gift.GetURL(),
            () =>
            {
                Picture.Position = Vector2.Zero;
                Picture.ScaleTo(1, GrowTime).From(new(0.1f)).Ease(Ease.OutBack);
                Picture.ScaleTo(0.2f, 0.5f).Ease(Ease.InCubic).Delay(Stay);
                var target = Picture.Parent!.ToLocal(_sentGiftAnimationtarget.WorldPosition);
                Picture.MoveTo(target, 0.5f).Ease(Ease.InCubic).Delay(Stay);
                End(null);
            }
        );

    private void Begin(string url, Action fly)
    {
        Stop();
        Picture.On = true;
        // Keeps the picture invisible while it loads, although its node is already on.
        _opacity.Alpha = 0;
        _giftImage.TargetSize = Math.Max(_giftImage.width, _giftImage.height);
        _giftImage.url = url;
        Run(WhenLoaded());

        IEnumerator<Wait> WhenLoaded()
        {
            // Continue without the picture if it fails to load.
            var patience = App.Clock.RawTime + 2;
            // After two seconds the flight starts regardless, so that End still runs its callback
            // and frees the show for the next gift.
            yield return Wait.Until(() => _giftImage.isLoaded || App.Clock.RawTime > patience);
            _opacity.FadeTo(1, FadeInTime);
            fly();
        }
    }

    private void End(Action? ended) =>
        _opacity
            .FadeTo(0, 0.1f)
            .Delay(Leave)
            .OnEnd(() =>
            {
                ended?.Invoke();
                Stop();
            });

    private void Stop()
    {
        Tweens.Kill(Picture);
        Tweens.Kill(_opacity);
        Picture.On = false;
        (Picture.Position, Picture.Scale) = (Vector2.Zero, new(1));
    }

    /// <summary>
    /// Without this a gift cut short by hiding could leave Picture.On set, and Open would keep
    /// refusing.
    /// </summary>
    protected override void OnHide() => Stop();

    /// <param name="page">The gift is shown in the middle of this node.</param>
    /// <param name="target">Where a sent gift flies to.</param>
    public static ChatGiftShow On(Node page, Node target)
    {
        var show = page.Fill("GiftShow").Add<ChatGiftShow>();
        // Starts switched off, because Open takes a picture that is on for a gift in progress.
        var picture = new Node("Gift", show.Node) { On = false };
        picture.Box.Size = new(420, 420);
        show._giftImage = picture.Add<RemoteTexture>();
        show._giftImage.Fit = true;
        show._opacity = picture.Add<OpacityGroup>();
        show._opacity.BlocksHits = false;
        show._sentGiftAnimationtarget = target;
        return show;
    }
}
