/*
 * Lists the player's pictures and writes the chosen file into the image asset found below the
 * edited object. Setup leads to InitControlValue, which finds that asset; OnShow then fills the
 * list and marks the file in use. A newly selected picture goes through OnSelectionChanged, a tap
 * on the marked one opens the popup through OnClick, and both ways end in SetPropertyValue.
 * _selectedFileName is what tells the two cases apart.
 */
namespace Velmora;

/// <summary>Selects one of the player's own pictures. A tap on the selected one lets the player crop it again.</summary>
public sealed class ConfigurableAssetPropertyControl_CustomImage : ConfigurableAssetPropertyControl<ConfigurableMinigameAssetInfo>
{
    [WidgetPool("GameLab/PropertyControl_CustomImage", 1)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_CustomImage>;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private CustomImageList_AssetLibrary _imageList = null!;
    private ConfigurableMinigameAssetInfo? _currentInfo;
    private AdvancedPlayerImageMinigameAsset? _imageAsset;
    private string? _selectedFileName;

    protected override void InitControlValue()
    {
        _currentInfo = _getter?.Invoke();
        // Stays null if there is no asset or no such child. The list is then shown without a
        // selection, and choosing a picture changes nothing.
        _imageAsset = _asset?.Node.FindChild<AdvancedPlayerImageMinigameAsset>(inactiveToo: true);
    }

    protected override void OnShow()
    {
        _selectedFileName = null;
        _imageList.Init(OnClick, OnSelectionChanged);
        if (_imageAsset is not { config.fileId: { Length: > 0 } file } || _imageList.Data?.Contains(file) != true)
            return;
        // Stored before SelectItem, so that a report of this selection looks like no change to
        // OnSelectionChanged and does not reach the setter.
        _selectedFileName = file;
        _imageList.SelectItem(file, animate: false);
        _imageList.SnapToItem(file);
    }

    private void OnClick(string file)
    {
        // The field must still hold the old name when the click arrives; otherwise the first tap
        // on a picture would open the popup too.
        if (file != _selectedFileName)
            return;
        _displayManager
            .OpenPopup<GameLabCustomHeroPopup>()
            .Setup(
                _currentInfo,
                null,
                chosen =>
                {
                    _currentInfo = chosen;
                    SetPropertyValue(chosen);
                }
            );
    }

    private void OnSelectionChanged(List<string> selected)
    {
        if (selected is not [var file, ..] || file == _selectedFileName || _imageAsset is not { config: { } config })
            return;
        // The file goes into the config before GetConfigJson is called below, so that the stored
        // settings are taken from the changed config.
        _selectedFileName = config.fileId = file;
        _currentInfo = new() { key = _imageAsset.key, configJson = _imageAsset.GetConfigJson() };
        SetPropertyValue(_currentInfo);
    }

    public override void Reset()
    {
        (_currentInfo, _imageAsset, _selectedFileName) = (null, null, null);
        base.Reset();
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_CustomImage")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Image");
        var control = node.Add<ConfigurableAssetPropertyControl_CustomImage>();
        control._imageList = CustomImageList_AssetLibrary.On(
            node.Put("Images", 12, 0, Look.Width - 24, PropertyRow.Height),
            5,
            15,
            "Photo",
            InfiniteListItemSelectionType.Single,
            CustomImageList.ItemStyle.SelectableBorder,
            autoselectNewUploads: true
        );
        return node;
    }
}
