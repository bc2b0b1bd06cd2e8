/*
 * Shows a star button with a title, and a row of coloured stars that grow over the title when it
 * opens. While the main badge has the default icon, a tap on it opens or closes the row; with
 * another icon it calls the setter at once. A tap on a coloured star copies its icon to the main
 * badge, closes the row and calls the setter. On fills the fields before it adds the control to
 * the node, because OnCreate works with them.
 */
using Material.Icons;

namespace Velmora;

/// <summary>
/// Saves an object with its settings as a favourite. A tap on the star shows six coloured stars; the chosen colour marks the favourite.
/// </summary>
public sealed class ConfigurableAssetPropertyControl_Favorite : ConfigurableAssetPropertyControl<(GameLabFavoriteIcon icon, string? sprite)>
{
    private const float Step = 80,
        Side = 72,
        FadeTime = 0.25f,
        PopTime = 0.15f,
        OpenStep = 0.05f,
        CloseStep = 0.025f;

    private readonly List<(RaisedButton Button, GameLabFavoriteBadge Badge)> _badges = [];
    private RaisedButton _favoriteButton = null!;
    private GameLabFavoriteBadge _favoriteBadge = null!;
    private OpacityGroup _titleGroup = null!;
    private bool _isOpen;

    protected override void OnCreate()
    {
        _favoriteButton.Clicked += () =>
        {
            if (_favoriteBadge.badgeIcon == GameLabFavoriteIcon.Default)
                ToggleSlideOut();
            else
                _setter?.Invoke((_favoriteBadge.badgeIcon, null));
        };
        foreach (var (button, badge) in _badges)
        {
            button.Clicked += () =>
            {
                // The main star keeps this colour, so its next tap saves again without opening the
                // row, until InitControlValue reads the getter again.
                _favoriteBadge.badgeIcon = badge.badgeIcon;
                ToggleSlideOut();
                _setter?.Invoke((badge.badgeIcon, null));
            };
        }
        Close(animate: false);
    }

    protected override void OnHide() => Close(animate: false);

    /// <summary>
    /// Without a getter the icon is the default one, so the first tap opens the row.
    /// </summary>
    protected override void InitControlValue() => _favoriteBadge.badgeIcon = _getter?.Invoke().icon ?? GameLabFavoriteIcon.Default;

    /// <summary>
    /// Null if no GameLabBasePanel is above this node; the hint is then skipped.
    /// </summary>
    private GameLabToolTips? Hints => Node.FindParent<GameLabBasePanel>()?.Controls.ToolTips;

    public void ToggleSlideOut()
    {
        if (_isOpen)
            Close(animate: true);
        else
            Open(animate: true);
    }

    public void Open(bool animate)
    {
        _isOpen = true;
        Hints?.SetToolTipText("Pick a star: colors tell favorites apart");
        // The stars start one after another from the left. With six of them the last waits 5 *
        // 0.05 = 0.25 s and is done after 0.4 s.
        for (var i = 0; i < _badges.Count; i++)
            Scale(i, 1, animate, i * OpenStep, Ease.OutBack);
        Fade(0, animate);
    }

    public void Close(bool animate)
    {
        // OnCreate and OnHide also call Close while the row is closed, and a hint set by something
        // else must then stay.
        if (_isOpen)
            Hints?.HideToolTip();
        _isOpen = false;
        // The order is reversed and twice as fast: of six stars the last starts at once and the
        // first after 5 * 0.025 = 0.125 s.
        for (var i = 0; i < _badges.Count; i++)
            Scale(i, 0, animate, (_badges.Count - 1 - i) * CloseStep, Ease.InBack);
        Fade(1, animate);
    }

    private void Scale(int i, float scale, bool animate, float delay, Ease ease)
    {
        // Scale the parent, because the button itself is scaled while it is pressed.
        var node = _badges[i].Button.Node.Parent!;
        // Stops a running animation first, so that a quick change between Open and Close does not
        // leave two of them working on the same scale.
        Tweens.Kill(node);
        if (animate)
            node.ScaleTo(scale, PopTime).Ease(ease).Delay(delay);
        else
            node.Scale = new(scale);
    }

    private void Fade(float alpha, bool animate)
    {
        Tweens.Kill(_titleGroup);
        if (animate)
            _titleGroup.FadeTo(alpha, FadeTime);
        else
            _titleGroup.Alpha = alpha;
    }

    /// <summary>Adds this control to the node. It is 554 wide.</summary>
    public static ConfigurableAssetPropertyControl_Favorite On(Node node)
    {
        var control = new ConfigurableAssetPropertyControl_Favorite();
        var title = node.Text("Save as favorite", TextStyle.Strong, Side + 18, 0, 360, Side - 6).Tone(Look.Mist);
        control._titleGroup = title.Node.Add<OpacityGroup>();
        // The title lies where the coloured stars appear and must not take their taps, even when
        // it is faded out.
        control._titleGroup.BlocksHits = false;
        (control._favoriteButton, control._favoriteBadge) = Star(node.Put("Favorite", 0, 0, Side, Side), GameLabFavoriteIcon.Default);
        // The number of the icon sets the place: value 1 starts at 80, which is 8 beyond the main
        // star of 72. The loop needs the star icons to have consecutive values.
        for (var icon = GameLabFavoriteIcon.YellowStar; icon <= GameLabFavoriteIcon.OrangeStar; icon++)
            control._badges.Add(Star(node.Put(icon.ToString(), Step * (int)icon, 0, Side, Side), icon));
        node.Add(control);
        return control;
    }

    private static (RaisedButton Button, GameLabFavoriteBadge Badge) Star(Node place, GameLabFavoriteIcon icon)
    {
        // The button gets a node of its own inside the place, since Scale changes the parent of
        // the button.
        var button = place.Fill("Button").AddButton("", ButtonKind.Secondary, null);
        var badge = GameLabFavoriteBadge.On(button.Face.Put("Star", 15, 12, 42, 42));
        badge.badgeIcon = icon;
        return (button, badge);
    }
}
