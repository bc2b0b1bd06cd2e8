/*
 * Shows one picture of a grid, found by its file name, together with its selection mark. The
 * template methods build the node tree of each style and fill only the fields that the style uses,
 * so SetSelected can tell from a null _fade, _selected or _check which effects to leave out. The
 * widgets are pooled and serve one name after another. Refresh therefore loads the picture for the
 * current Data, and Reset clears the picture, selection, edit state and long press before the next
 * use.
 */
using Material.Icons;

namespace Velmora;

/// <summary>One picture of the player in a list. There is a template for each <see cref="CustomImageList.ItemStyle"/>.</summary>
public sealed class CustomImageListItem : InfiniteListItem<string>
{
    /// <summary>
    /// The template paths are this prefix plus a suffix. The WidgetPool paths below repeat them
    /// without "Injected/Widgets/", so keep the two in step.
    /// </summary>
    private const string Templates = "Injected/Widgets/GameLab/CustomImageListItem";
    private const float Corner = 26,
        CheckSide = 50,
        FadeTime = 0.15f,
        Faded = 0.45f;

    [WidgetPool("GameLab/CustomImageListItem")]
    public sealed class Factory : WidgetFactory<CustomImageListItem>;

    [WidgetPool("GameLab/CustomImageListItem_SelectableBorder", 12)]
    public sealed class SelectableBorderFactory : WidgetFactory<CustomImageListItem>;

    [WidgetPool("GameLab/CustomImageListItem_SelectableBorderEdit", 12)]
    public sealed class SelectableBorderEditFactory : WidgetFactory<CustomImageListItem>;

    [WidgetPool("GameLab/CustomImageListItem_SelectableFade")]
    public sealed class SelectableFadeFactory : WidgetFactory<CustomImageListItem>;

    [WidgetPool("GameLab/CustomImageListItem_SelectableCenterCheck")]
    public sealed class SelectableCenterCheckFactory : WidgetFactory<CustomImageListItem>;

    [WidgetPool("GameLab/CustomImageListItem_RemoveIcon")]
    public sealed class RemoveIconFactory : WidgetFactory<CustomImageListItem>;

    [WidgetPool("GameLab/CustomImageListItem_SelectableCollection")]
    public sealed class SelectableCollectionFactory : WidgetFactory<CustomImageListItem>;

    private static readonly BoxStyle Ground = new()
    {
        Fill = Look.PickerCell,
        Corner = Corner,
        Shadow = Styles.ButtonShadow,
    };
    /// <summary>
    /// The frame reaches 6 units beyond the picture, so its corners need a larger radius: 26 + 5 =
    /// 31.
    /// </summary>
    private static readonly BoxStyle Frame = new()
    {
        Fill = Look.Gold,
        Corner = Corner + 5,
        Glow = Styles.GoldGlow,
    };
    private static readonly BoxStyle Check = new()
    {
        Fill = Look.Gold,
        Corner = CheckSide / 2,
        Border = 5,
        BorderColor = Look.Night9,
    };

    [Inject]
    private readonly TextureManager _mgTextureManager = null!;

    private ModPicture _image = null!;
    private ClickReaction _click = null!;
    private OpacityGroup? _selected,
        _fade;
    private Node? _check;
    private bool _editView = true;
    private Action<CustomImageListItem>? _longPressCallback;

    public Node Image => _image.Node;

    /// <summary>
    /// Subscribes here and not in NotifyOnLongPress, so that setting another callback replaces the
    /// old one instead of adding to it.
    /// </summary>
    protected override void OnCreate() =>
        _click.LongPressed += () =>
        {
            if (_editView)
                _longPressCallback?.Invoke(this);
        };

    /// <summary>Sets the callback for a long press. It is called only while the list can be edited.</summary>
    public void NotifyOnLongPress(Action<CustomImageListItem> callback)
    {
        _longPressCallback = callback;
        _click.LongPressEnabled = true;
    }

    /// <summary>Whether a long press has an effect.</summary>
    public void ToggleEditView(bool status) => _editView = status;

    public override void Refresh() => _ = _image.Show(Data is { } name ? _mgTextureManager.Named(name) : null);

    public override void SetSelected(bool isSelected, bool animate)
    {
        // This style marks selection by opacity alone: 1 when selected, 0.45 otherwise. It does
        // not depend on _editView.
        if (_fade != null)
        {
            Tweens.KillAll(_fade.Node);
            if (animate)
                _fade.FadeTo(isSelected ? 1 : Faded, FadeTime);
            else
                _fade.Alpha = isSelected ? 1 : Faded;
        }
        // Styles without a mark, such as the simple and the fading one, end here.
        if (_selected == null || _check == null)
            return;
        // A stopped tween can leave the opacity or scale halfway, so both are set to their full
        // values below.
        Tweens.KillAll(_selected.Node);
        Tweens.KillAll(_check);
        // Outside the edit view the mark stays hidden even on a selected picture. ToggleEditView
        // only stores the flag, so a change shows at the next SetSelected.
        isSelected &= _editView;
        _selected.Node.On = _check.On = isSelected;
        (_selected.Alpha, _check.Scale) = (1, new(1));
        // The final state is already set, so hiding takes effect at once and only a new mark is
        // animated.
        if (!isSelected || !animate)
            return;
        _selected.FadeTo(1, FadeTime).From(0);
        // OutBack carries the check mark slightly past full size before it settles at 1.
        _check.ScaleTo(1, FadeTime).From(new(0.3f)).Ease(Ease.OutBack);
    }

    public override void Reset()
    {
        _ = _image.Show(null);
        // Also stops running tweens, so they cannot go on in the next use. A fading picture is
        // left at 0.45, its unselected look.
        SetSelected(false, animate: false);
        ToggleEditView(true);
        _longPressCallback = null;
        // Long presses stay off until NotifyOnLongPress is called again.
        _click.LongPressEnabled = false;
        base.Reset();
    }

    // ---- looks

    [Template(Templates)]
    private static Node BuildSimple() => Build(out _);

    [Template(Templates + "_SelectableBorder")]
    private static Node BuildBorder() => Framed();

    /// <summary>
    /// Looks the same as SelectableBorder, but has a template and pool of its own.
    /// </summary>
    [Template(Templates + "_SelectableBorderEdit")]
    private static Node BuildEdit() => Framed();

    [Template(Templates + "_SelectableFade")]
    private static Node BuildFade()
    {
        var node = Build(out var item);
        // The group sits on the picture's node, so the cell's background keeps its full opacity.
        item._fade = item._image.Node.Add<OpacityGroup>();
        return node;
    }

    [Template(Templates + "_SelectableCenterCheck")]
    private static Node BuildCenter()
    {
        var node = Build(out var item);
        item._selected = node.Fill("Selected").Add<OpacityGroup>();
        item._selected.Node.AddBox(new BoxStyle { Fill = Look.Dimmer, Corner = Corner }).Hits = false;
        // The badge is a child of the dimmed layer, so it fades in together with it.
        item._check = Badge(item._selected.Node, MaterialIconKind.CheckBold);
        return node;
    }

    [Template(Templates + "_RemoveIcon")]
    private static Node BuildRemove()
    {
        var node = Build(out _);
        // The badge is not stored in _check, so SetSelected does not touch it and it shows whether
        // or not the picture is selected.
        AtCorner(Badge(node, MaterialIconKind.CloseThick));
        return node;
    }

    [Template(Templates + "_SelectableCollection")]
    private static Node BuildCollection()
    {
        var node = Framed();
        // Draw two more cards behind the picture, so that it looks like a stack.
        foreach (var turn in (float[])[7, -5])
        {
            // Each card moves to index 0, so the second one, turned by -5, ends up at the very
            // back, behind the first card and the gold frame.
            var behind = node.Fill("Behind", 8);
            (behind.Angle, behind.Index) = (turn, 0);
            behind.AddBox(Ground with { Fill = Look.Line }).Hits = false;
        }
        return node;
    }

    /// <summary>Builds a picture that gets a gold frame and a check mark when it is selected.</summary>
    private static Node Framed()
    {
        var node = Build(out var item);
        item._selected = node.Fill("Selected", -6).Add<OpacityGroup>();
        // Puts the frame behind the picture, so that only its outer edge shows.
        item._selected.Node.Index = 0;
        item._selected.Node.AddBox(Frame).Hits = false;
        item._check = Badge(node, MaterialIconKind.CheckBold);
        AtCorner(item._check);
        return node;
    }

    /// <summary>Adds the check mark of a selected picture, fully inside the picture.</summary>
    public static void AddCheck(Node picture) => AtCorner(Badge(picture, MaterialIconKind.CheckBold), CheckSide / 2 + 4);

    /// <summary>
    /// The inset runs from the corner to the centre of the badge, which is 25 from its edges. The
    /// default of 14 lets the badge stick out by 11, while the 29 from AddCheck leaves a gap of 4.
    /// </summary>
    private static void AtCorner(Node badge, float inset = 14)
    {
        badge.Box.Pin(1, 1, pivotToo: false);
        badge.Box.Place = new(-inset, -inset);
    }

    private static Node Badge(Node parent, MaterialIconKind sign)
    {
        var badge = new Node("Badge", parent);
        badge.Box.Size = new(CheckSide);
        badge.AddBox(Check).Hits = false;
        var glyph = badge.Fill("Sign", 10).Add<Glyph>();
        (glyph.Kind, glyph.Color, glyph.Hits) = (sign, Look.Night9, false);
        return badge;
    }

    private static Node Build(out CustomImageListItem item)
    {
        var node = new Node("CustomImage");
        node.Box.Size = new(184);
        item = node.Add<CustomImageListItem>();
        item._click = node.Add<ClickReaction>();
        (item._click.Scaled, item._click.ClickSound) = (node, "bubble");
        node.AddBox(Ground);
        // The picture gets a masked node of its own. A mask on the cell itself would also cut off
        // the frame and the badges that reach beyond it.
        var frame = node.Fill("Picture");
        frame.Add<Mask>().Corner = Corner;
        item._image = ModPicture.On(frame);
        return node;
    }
}
