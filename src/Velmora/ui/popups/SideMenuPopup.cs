using Material.Icons;

namespace Velmora;

/// <summary>A menu that slides in from the left edge.</summary>
public abstract class SideMenuPopup : Popup
{
    private const float FadeTime = 0.25f, SlideTime = 0.5f;

    protected Node _slideTarget = null!;

    private float Hidden => -_slideTarget.Box.Size.X;

    protected override void OnShow()
    {
        ResetVisuals();
        UpdateConditionalButtons();
    }

    public virtual void UpdateConditionalButtons() { }

    protected override void ResetVisuals()
    {
        _chrome.Alpha = 0;
        _slideTarget.Box.Place = new(Hidden, 0);
    }

    public override Tween OpenAnimation() => new Sequence(Node)
        .Append(_chrome.FadeTo(1, FadeTime))
        .Join(_slideTarget.PlaceTo(default, SlideTime).Ease(Ease.Out(Ease.Elastic(0.1f, 0.5f))));

    public override Tween CloseAnimation()
    {
        _chrome.Alpha = 1;
        _slideTarget.Box.Place = default;
        return new Sequence(Node)
            .Append(_chrome.FadeTo(0, FadeTime))
            .Join(_slideTarget.PlaceTo(new(Hidden, 0), FadeTime).Ease(Ease.InQuad));
    }
}
