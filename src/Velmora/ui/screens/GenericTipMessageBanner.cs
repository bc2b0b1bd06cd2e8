/*
 * Slides a strip with a message into its node and out again after ShowTime seconds or a tap on the
 * close icon. On builds the parts, ShowMessage starts the countdown, and all three ways of
 * changing visibility end in Show, which ignores a request for the state it is already in.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A strip that slides in and shows a tip for five seconds.</summary>
public sealed class GenericTipMessageBanner : Component
{
    private const float SlideTime = 0.25f,
        ShowTime = 5;

    private Node _contentRect = null!;
    private Label _message = null!;
    private IDisposable? _timer;
    private bool _isShowing;

    public void ShowMessage(string text)
    {
        _message.Text = text;
        Show(true);
        // A new message restarts the countdown: a second one 3 seconds after the first keeps the
        // strip until second 8, not 5.
        _timer?.Dispose();
        _timer = App.Timers.After(ShowTime, () => Show(false)).In(UntilDestroyed);
    }

    private void Hide()
    {
        _timer?.Dispose();
        Show(false);
    }

    private void Show(bool visible)
    {
        if (_isShowing == visible)
            return;
        _isShowing = visible;
        Tweens.Kill(_contentRect);
        // Shown, the anchors run from (0, 0) to (1, 1) and fill the node; hidden, they run from
        // (0, -1) to (1, 0), one full height outside it.
        var away = visible ? Vector2.Zero : -Vector2.UnitY;
        _contentRect.AnchorTo(away, Vector2.One + away, SlideTime);
    }

    /// <summary>Builds a hidden banner that fills the node when it is shown.</summary>
    public static GenericTipMessageBanner On(Node node)
    {
        var banner = node.Add<GenericTipMessageBanner>();
        node.Add<Mask>();
        var strip = banner._contentRect = node.Fill("Strip");
        (strip.Box.AnchorMin, strip.Box.AnchorMax) = (-Vector2.UnitY, Vector2.UnitX);
        strip.AddBox(Styles.Row);
        banner._message = strip.Fill("Message").Write("", TextStyle.Strong, Align.Middle).Shrink(20);
        (banner._message.Node.Box.InsetMin, banner._message.Node.Box.InsetMax) = (new(72, 4), new(-72, -4));
        var close = strip.Put("Close", 0, 0, 48, 48);
        (close.Box.AnchorMin, close.Box.AnchorMax, close.Box.Place) = (new(1, 0.5f), new(1, 0.5f), new(-40, 0));
        close.Sign(Material.Icons.MaterialIconKind.Close, Look.Mist, 8, 8, 32);
        close.Add<TapArea>();
        close.Add<ClickReaction>().Clicked += banner.Hide;
        return banner;
    }
}
