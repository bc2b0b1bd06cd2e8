/*
 * Slides the popup's chrome in and out by moving its anchors one full parent height, while the
 * dimmer fades along with it. OpenAnimation first puts the chrome outside at once, whereas
 * CloseAnimation starts from where it stands.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Makes the popup on its node slide in from the upper or lower edge instead of growing.</summary>
public sealed class ToastPopupAnimator : Component, IPopupAnimator
{
    private const float SlideTime = 0.25f;

    /// <summary>The part that slides.</summary>
    public OpacityGroup? _chrome { get; set; }
    public OpacityGroup? _dimmer { get; set; }
    public bool _topToast { get; set; }

    /// <summary>
    /// With _topToast, the anchors start at (0, 1) and (1, 2) and end at (0, 0) and (1, 1), where
    /// the chrome covers its parent.
    /// </summary>
    private Vector2 Away => new(0, _topToast ? 1 : -1);

    public Tween OpenAnimation()
    {
        var sequence = new Sequence(Node);
        if (_chrome == null)
            return sequence;
        (_chrome.Node.Box.AnchorMin, _chrome.Node.Box.AnchorMax) = (Away, Vector2.One + Away);
        sequence.Append(_chrome.Node.AnchorTo(Vector2.Zero, Vector2.One, SlideTime).Ease(Ease.OutQuad));
        if (_dimmer != null)
            sequence.Join(_dimmer.FadeTo(1, SlideTime));
        return sequence;
    }

    public Tween CloseAnimation()
    {
        var sequence = new Sequence(Node);
        if (_chrome == null || _dimmer == null)
            return sequence;
        return sequence.Append(_chrome.Node.AnchorTo(Away, Vector2.One + Away, SlideTime)).Join(_dimmer.FadeTo(0, SlideTime));
    }
}
