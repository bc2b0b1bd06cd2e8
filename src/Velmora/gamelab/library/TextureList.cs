/*
 * Shows a horizontally scrolling row of pictures and reports which one is selected. On builds the
 * node tree and has to come first, because Setup works with the scroll view that On stores; Setup
 * can then run again for each new set of pictures. Every picture gets an item from the injected
 * factory, and a click on that item comes back to the list through the callback handed over in the
 * item's own Setup. The list decides what is selected, while the items only show or hide their
 * frame when told to.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>A row of pictures in memory, such as screenshots, from which the player selects one. The caller owns the pictures.</summary>
public sealed class TextureList : Component
{
    [Inject]
    private readonly TextureListItem.Factory _itemFactory = null!;

    private readonly List<TextureListItem> _items = [];
    private ScrollView _scrollView = null!;
    private TexturePicture? _currentIcon;
    /// <summary>
    /// Null when nothing is selected. SelectedTexture reads the picture through this item, so no
    /// second copy of the selection has to be kept in step.
    /// </summary>
    private TextureListItem? _selectedItem;
    private Action<SKImage?>? _onTextureSelected;

    public SKImage? SelectedTexture => _selectedItem?.Texture;

    /// <param name="onTextureSelected">Gets the selected picture. Null when the player clears the selection.</param>
    public void Setup(SKImage? currentTexture, IEnumerable<SKImage> textures, Action<SKImage?>? onTextureSelected)
    {
        // Items of the previous set are disposed before new ones are created, so a second call
        // replaces the row and does not lengthen it.
        foreach (var item in _items)
            item.Dispose();
        _items.Clear();
        (_selectedItem, _onTextureSelected) = (null, onTextureSelected);
        _scrollView.Position = new(1, 1);
        if (_currentIcon != null)
            _currentIcon.Image = currentTexture;
        foreach (var texture in textures)
        {
            var item = _itemFactory.Create(_scrollView.Content);
            item.Setup(SelectItem, texture);
            _items.Add(item);
        }
        // SKImage is compared by reference, so only the very same object counts as current; a
        // second image decoded from the same file would leave the row without a selection. When
        // there is a match, the callback already runs during Setup, before the player has touched
        // anything.
        if (currentTexture != null && _items.Find(item => item.Texture == currentTexture) is { } current)
            SelectItem(current);
    }

    private void SelectItem(TextureListItem item)
    {
        // The old item is switched off before the field changes, because afterwards it can no
        // longer be reached. With A selected, a click on B turns A off and B on and reports B's
        // picture. A second click on B turns it off, leaves the field null and reports null.
        _selectedItem?.SetSelected(false);
        _selectedItem = item == _selectedItem ? null : item;
        _selectedItem?.SetSelected(true);
        _onTextureSelected?.Invoke(SelectedTexture);
    }

    /// <summary>Turns the node into a row of pictures with the height of the node.</summary>
    /// <param name="currentIcon">Shows the picture that is current when the list is set up. Null to leave it out.</param>
    public static TextureList On(Node node, TexturePicture? currentIcon = null)
    {
        node.Add<TapArea>();
        node.Add<Mask>();
        // The content is pinned to the left edge and stretched over the full height, so only its
        // width is free. FitContent takes that width from the row, which lets the scroll view move
        // as far as there are pictures.
        var content = new Node("Content", node);
        (content.Box.AnchorMin, content.Box.AnchorMax, content.Box.Pivot) = (new(0, 0), new(0, 1), new(0, 1));
        content.Box.InsetMin = content.Box.InsetMax = default;
        content.Add<Row>().Spacing = TextureListItem.Gap;
        content.Add<FitContent>().Width = true;
        var list = node.Add<TextureList>();
        list._scrollView = node.Add<ScrollView>();
        (list._scrollView.Horizontal, list._scrollView.Vertical, list._scrollView.Content) = (true, false, content);
        list._currentIcon = currentIcon;
        return list;
    }
}

public sealed class TextureListItem : AbstractInjectableWidget
{
    /// <summary>Three pictures fit side by side on a sheet.</summary>
    public const float Side = (Look.Width - 2 * Look.SheetMargin - 2 * Gap) / 3;
    internal const float Gap = 14;
    private const float FadeTime = 0.15f;

    [WidgetPool("GameLab/TextureListItem", 12)]
    public sealed class Factory : WidgetFactory<TextureListItem>;

    private TexturePicture _icon = null!;
    private OpacityGroup _overlay = null!;
    private ClickReaction _click = null!;
    private Action<TextureListItem>? _clickCallback;

    public SKImage? Texture => _icon.Image;

    public void Setup(Action<TextureListItem> clickCallback, SKImage texture) => (_clickCallback, _icon.Image) = (clickCallback, texture);

    /// <summary>Shows the selection frame with a fade, or hides it at once.</summary>
    public void SetSelected(bool isSelected)
    {
        // Stops a fade that is still running, which would otherwise go on changing the opacity
        // after the new state is set.
        Tweens.KillAll(_overlay.Node);
        _overlay.Node.On = isSelected;
        if (isSelected)
            _overlay.FadeTo(1, FadeTime).From(0);
    }

    /// <summary>
    /// The handler is attached once and looks up the callback at the time of the click. A reused
    /// item therefore needs no new subscription, and one that was reset ignores clicks because its
    /// callback is null.
    /// </summary>
    protected override void OnCreate() => _click.Clicked += () => _clickCallback?.Invoke(this);

    public override void Reset()
    {
        (_clickCallback, _icon.Image) = (null, null);
        SetSelected(false);
    }

    [Template("Injected/Widgets/GameLab/TextureListItem")]
    private static Node Build()
    {
        var node = new Node("Texture");
        node.Box.Size = new(Side);
        node.AddBox(new BoxStyle { Fill = Look.PickerCell, Corner = 26 });
        var item = node.Add<TextureListItem>();
        item._click = node.Add<ClickReaction>();
        var frame = node.Fill("Frame");
        frame.Add<Mask>().Corner = 26;
        item._icon = frame.Fill("Icon").Add<TexturePicture>();
        (item._icon.Cover, item._icon.Hits) = (true, false);
        // The selection frame is a separate layer over the picture. It has a transparent fill, so
        // that only the border covers the picture, and it takes no hits.
        item._overlay = node.Fill("Selected").Add<OpacityGroup>();
        item
            ._overlay.Node.AddBox(
                new BoxStyle
                {
                    Fill = default,
                    Corner = 26,
                    Border = 6,
                    BorderColor = Look.Gold,
                }
            )
            .Hits = false;
        // The check is a child of the overlay, so it appears, fades and disappears together with
        // the border.
        CustomImageListItem.AddCheck(item._overlay.Node);
        item._overlay.Node.On = false;
        return node;
    }
}
