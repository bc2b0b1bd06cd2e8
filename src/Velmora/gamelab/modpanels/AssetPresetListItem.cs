/*
 * Shows one preset in a cell whose look depends on the template that built it. The six templates
 * share this class and differ in the optional parts they fill in: the picker cell, the fade, the
 * name and the mask. Refresh, SetSelected and OnResize check these fields and skip what a style
 * does not have. Each style has a factory and a pool of its own, so a reused item always has the
 * parts of its style.
 */
namespace Velmora;

/// <summary>A preset in one of several cell styles.</summary>
public sealed class AssetPresetListItem : InfiniteListItem<ConfigurableMinigameAssetPreset>
{
    private const string Templates = "Injected/Widgets/ModPanel/AssetPresetListItem";
    private const float Faded = 0.45f,
        FadeTime = 0.15f,
        TallCard = 400;

    [WidgetPool("ModPanel/AssetPresetListItem")]
    public sealed class Factory : WidgetFactory<AssetPresetListItem>;

    [WidgetPool("ModPanel/AssetPresetListItem_SelectableBorder")]
    public sealed class SelectableBorderFactory : WidgetFactory<AssetPresetListItem>;

    [WidgetPool("ModPanel/AssetPresetListItem_SelectableBorderNoPad")]
    public sealed class SelectableBorderNoPadFactory : WidgetFactory<AssetPresetListItem>;

    [WidgetPool("ModPanel/AssetPresetListItem_SelectableFade")]
    public sealed class SelectableFadeFactory : WidgetFactory<AssetPresetListItem>;

    [WidgetPool("ModPanel/AssetPresetListItem_SelectableText", 12)]
    public sealed class SelectableTextFactory : WidgetFactory<AssetPresetListItem>;

    [WidgetPool("ModPanel/AssetPresetListItem_SelectableBorderWhiteBG")]
    public sealed class SelectableBorderWhiteBGFactory : WidgetFactory<AssetPresetListItem>;

    private MinigameAssetPresetWidget _presetWidget = null!;
    /// <summary>
    /// Set by the styles built with InCell; it draws their selection. Null in the simple and the
    /// fading style.
    /// </summary>
    private PickerCell? _cell;
    /// <summary>
    /// Only the fading style has it. It covers the picture and shows the selection by opacity.
    /// </summary>
    private OpacityGroup? _fade;
    private Label? _presetText;
    /// <summary>
    /// Only the style with a name has it. It also tells OnResize that the picture's insets depend
    /// on the height.
    /// </summary>
    private Mask? _mask;

    public override void Refresh()
    {
        _presetWidget.Setup(Data);
        if (_presetText != null)
            _presetText.Text = Data!.name;
    }

    public override void SetSelected(bool isSelected, bool animate)
    {
        // A style has either a cell or a fade, so just one of the two halves takes effect. The
        // simple style has neither and looks the same when selected.
        _cell?.SetSelected(isSelected, animate);
        if (_fade == null)
            return;
        // A fade still under way would overwrite the new opacity, above all when it is set without
        // animation.
        Tweens.KillAll(_fade.Node);
        var alpha = isSelected ? 1 : Faded;
        if (animate)
            _fade.FadeTo(alpha, FadeTime);
        else
            _fade.Alpha = alpha;
    }

    public override void Reset()
    {
        _presetWidget.Reset();
        // Done without animation, so that a reused cell starts out unselected and is not seen
        // fading from its earlier state.
        SetSelected(false, animate: false);
        base.Reset();
    }

    /// <summary>In larger cells, the picture takes a larger share. In tall ones it fills the cell.</summary>
    protected override void OnResize()
    {
        if (_mask == null)
            return;
        var (height, picture) = (Node.Box.Height, _presetWidget.Node.Box);
        // From a height of 400 the picture covers its area and is cut to rounded corners; below
        // that it is shown whole, with no mask.
        _mask.Enabled = _presetWidget.Cover = height >= TallCard;
        // Example: at 400 or more both margins are 0. A lower cell that is still higher than one
        // and a half usual sides gets 14 at each side and 10 at the top, and a usual one 24 and 8.
        // The 40 at the bottom stays in all three cases, as the name stands there.
        var (side, top) =
            _mask.Enabled ? (0, 0)
            : height > PickerCell.Side * 1.5f ? (14, 10)
            : (24, 8);
        (picture.InsetMin, picture.InsetMax) = (new(side, 40), new(-side, -top));
    }

    [Template(Templates)]
    private static Node BuildSimple() => Bare(out _);

    [Template(Templates + "_SelectableFade")]
    private static Node BuildFade()
    {
        var node = Bare(out var item);
        // Sits on the picture and not on the whole cell, so only the picture is dimmed.
        item._fade = item._presetWidget.Node.Add<OpacityGroup>();
        return node;
    }

    [Template(Templates + "_SelectableBorder")]
    private static Node BuildBorder() => InCell(4, out _);

    /// <summary>For pictures without a border of their own: they fill the cell like a colour.</summary>
    [Template(Templates + "_SelectableBorderNoPad")]
    private static Node BuildNoPad()
    {
        var node = InCell(10, out var item);
        // A covering picture reaches into the corners of the face, so the mask rounds them off.
        item._cell!.Face.Add<Mask>().Corner = PickerCell.FaceCorner;
        item._presetWidget.Cover = true;
        return node;
    }

    [Template(Templates + "_SelectableBorderWhiteBG")]
    private static Node BuildWhite()
    {
        var node = InCell(10, out var item);
        item._cell!.Face.AddBox(new BoxStyle { Fill = Look.Cream, Corner = PickerCell.FaceCorner }).Hits = false;
        return node;
    }

    [Template(Templates + "_SelectableText")]
    private static Node BuildText()
    {
        var node = InCell(8, out var item);
        item._mask = item._presetWidget.Node.Add<Mask>();
        item._mask.Corner = PickerCell.FaceCorner;
        // Resizes before this point returned early because the mask was missing. This call sets
        // the insets for the size the cell has now.
        item.OnResize();
        // Starts without text; Refresh writes the name of the preset.
        item._presetText = item._cell!.Face.PutLow("Name", 34).Write("", TextStyle.Strong.At(22), Align.Middle).OneLine().Shrink(20);
        return node;
    }

    /// <summary>
    /// Base of the styles without a picker cell. It therefore adds its own tap area and click
    /// reaction and sets a fixed size; the margin of 4 leaves the picture 8 smaller than the cell
    /// in both directions.
    /// </summary>
    private static Node Bare(out AssetPresetListItem item)
    {
        var node = new Node("Preset");
        node.Box.Size = new(PickerCell.Side);
        node.Add<TapArea>();
        item = node.Add<AssetPresetListItem>();
        node.Add<ClickReaction>();
        item._presetWidget = MinigameAssetPresetWidget.On(node.Fill("Picture", 4));
        return node;
    }

    private static Node InCell(float margin, out AssetPresetListItem item)
    {
        var node = new Node("Preset");
        item = node.Add<AssetPresetListItem>();
        item._cell = PickerCell.On(node, margin);
        item._presetWidget = MinigameAssetPresetWidget.On(item._cell.Face.Fill("Picture"));
        return node;
    }
}
