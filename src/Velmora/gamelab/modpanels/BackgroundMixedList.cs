namespace Velmora;

/// <summary>A background that can also be a preset, or a picture that the player has cut out.</summary>
public sealed class BackgroundMixedInfo : BackgroundInfo
{
    public ConfigurableMinigameAssetPreset? assetPreset;

    /// <summary>Only set in the result of a new picture, never in entries of the list.</summary>
    public ConfigurableMinigameAssetInfo? customImage;
}

/// <summary>A picker for backgrounds: first the player's pictures, then the stock gradients, then the game's presets.</summary>
public sealed class BackgroundMixedList : BackgroundPicker<BackgroundMixedInfo, BackgroundMixedListItem>
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private Action<BackgroundMixedInfo?>? _selectionCallback;
    private ModWidgetAssetPresetList.CustomPresetParams? _customPresetParams;

    protected override int Columns => PickerCell.Scenes;

    /// <param name="selectionCallback">Receives each picked background; null when nothing is selected any more.</param>
    /// <param name="customPresetParams">The list disposes it.</param>
    /// <param name="own">The game's original gradient.</param>
    public void Init(
        IEnumerable<ConfigurableMinigameAssetPreset> presets,
        Action<BackgroundMixedInfo?> selectionCallback,
        ModWidgetAssetPresetList.CustomPresetParams customPresetParams,
        Gradient? own = null
    )
    {
        _customPresetParams?.Dispose();
        (_customPresetParams, _selectionCallback) = (customPresetParams, selectionCallback);
        Init(presets.Select(preset => new BackgroundMixedInfo { assetPreset = preset }), selectionCallback, own);
    }

    private void OnClick_UploadCustomImage() =>
        _customPresetParams?.Ask(_displayManager, Forget, picture => _selectionCallback?.Invoke(new() { customImage = picture }));

    public override void Reset()
    {
        _customPresetParams?.Dispose();
        _customPresetParams = null;
        base.Reset();
    }

    [Template(ModWidgetKeys.MOD_MIXEDBACKGROUND_LIST)]
    private static Node Build()
    {
        var node = new Node("BackgroundMixedList");
        PickerCell.Grid(node);
        var list = node.Add<BackgroundMixedList>();
        list.FirstCell = FirstCell.In(node, "Photo");
        list.FirstCell.Click.Clicked += list.OnClick_UploadCustomImage;
        return node;
    }
}

public sealed class BackgroundMixedListItem : BackgroundItem<BackgroundMixedInfo>
{
    [WidgetPool("ModPanel/BackgroundMixedListItem")]
    public sealed class Factory : WidgetFactory<BackgroundMixedListItem>;

    private MinigameAssetPresetWidget _presetWidget = null!;

    public override void Refresh()
    {
        base.Refresh();
        _presetWidget.Node.On = Data?.assetPreset != null;
        _presetWidget.Setup(Data?.assetPreset);
    }

    public override void Reset()
    {
        _presetWidget.Reset();
        base.Reset();
    }

    [Template("Injected/Widgets/ModPanel/BackgroundMixedListItem")]
    private static Node Build()
    {
        var node = Build<BackgroundMixedListItem>(out var face);
        var picture = face.Fill("Preset");
        picture.Add<Mask>().Corner = PickerCell.FaceCorner;
        var preset = node.Get<BackgroundMixedListItem>()!._presetWidget = MinigameAssetPresetWidget.On(picture);
        preset.Cover = true;
        return node;
    }
}
