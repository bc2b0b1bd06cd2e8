/*
 * Gives a side menu its frame and its slide. On builds the dimmer and the menu strip and fills the
 * fields that the animations use; a subclass then puts its content into the strip. OnShow moves
 * the strip out of view and calls UpdateConditionalButtons, so that a subclass can refresh its
 * content at each opening.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A menu that slides in from the left edge.</summary>
public abstract class SideMenuPopup : Popup
{
    private const float FadeTime = 0.25f,
        SlideTime = 0.5f;

    protected Node _slideTarget = null!;

    /// <summary>
    /// Horizontal place at which the strip lies wholly to the left of its resting place: a width of
    /// 560 gives -560.
    /// </summary>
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

    public override Tween OpenAnimation() =>
        new Sequence(Node)
            .Append(_chrome.FadeTo(1, FadeTime))
            .Join(_slideTarget.PlaceTo(default, SlideTime).Ease(Ease.Out(Ease.Elastic(0.1f, 0.5f))));

    /// <summary>
    /// Starts from the fully open state, so a menu that is closed while it still slides in jumps
    /// there first.
    /// </summary>
    public override Tween CloseAnimation()
    {
        _chrome.Alpha = 1;
        _slideTarget.Box.Place = default;
        return new Sequence(Node)
            .Append(_chrome.FadeTo(0, FadeTime))
            .Join(_slideTarget.PlaceTo(new(Hidden, 0), FadeTime).Ease(Ease.InQuad));
    }

    /// <summary>Builds such a menu on the node. A tap beside the menu closes it.</summary>
    protected static T On<T>(Node root, float width, out Node menu)
        where T : SideMenuPopup, new()
    {
        const float bleed = 60;
        root.Box.Stretch();
        var popup = root.Add<T>();
        var chrome = root.Fill("Chrome");
        popup._chrome = chrome.Add<OpacityGroup>();
        var beside = chrome.Fill("Dimmer");
        beside.AddBox(Styles.Dimmer);
        popup._dismissButton = beside.Add<ClickReaction>();
        popup._dismissButton.PulseOnClick = false;

        menu = popup._slideTarget = new Node("Menu", chrome);
        (menu.Box.AnchorMin, menu.Box.AnchorMax, menu.Box.Pivot) = (new(0, 0), new(0, 1), new(0, 0.5f));
        (menu.Box.Place, menu.Box.Grow) = (default, new(width, 0));
        // The ground continues beyond the screen's edge: the menu overshoots a little when it opens.
        var ground = menu.Fill("Ground");
        // With 60, the ground reaches farther out than its corner of 44, so the rounded left
        // corners lie beyond the menu's edge as well.
        ground.Box.InsetMin = new(-bleed, 0);
        ground.AddBox(
            new BoxStyle
            {
                Fill = Look.Night7,
                FillTo = Look.Night8,
                Corner = 44,
                Shadow = Styles.PopupShadow,
            }
        );
        return popup;
    }
}
