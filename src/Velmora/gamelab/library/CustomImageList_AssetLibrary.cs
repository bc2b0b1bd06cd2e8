/*
 * Shows picture file names as a list of cells and keeps them in step with the player's library. On
 * builds the list with its picker cell, and the owner then fills it through one of the Init
 * methods. Uploads and deletions do not change the cells directly: the list waits for the added or
 * removed signal that the library manager fires after the server has answered. A list that is not
 * active ignores these signals, so its owner has to call Init again to catch up.
 */
using Material.Icons;

namespace Velmora;

/// <summary>
/// All pictures in the player's library. The first cell adds a new one. A long press on a picture asks whether to delete it.
/// </summary>
public sealed class CustomImageList_AssetLibrary : CustomImageList
{
    private const double Pause = 0.15;

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly PlayerPictures _pictures = null!;

    private FirstCell _imagePickerButton = null!;
    private bool _autoselectNewUploads;

    public bool isPickerButtonOn { get; private set; } = true;

    /// <summary>Whether the player can edit the library. False only shows the pictures.</summary>
    public bool EditView { private get; set; } = true;

    /// <summary>Shows all pictures, most recently used first.</summary>
    public void Init(Action<string>? onItemClicked, Action<List<string>>? onSelectionChanged) =>
        Init(
            _playerAssetLibraryManager.playerImageAssets.LastUsedFirst().Select(image => image.fileName),
            onItemClicked,
            onSelectionChanged
        );

    public override void Init(
        IEnumerable<string> dataSet,
        Action<string>? onItemClicked = null,
        Action<List<string>>? onSelectionChanged = null
    )
    {
        base.Init(dataSet, onItemClicked, onSelectionChanged);
        // Each Init turns the picker cell on again. An owner that wants it hidden has to call
        // ShowImagePickerButton(false) afterwards, as EditImageCollectionPopup does for a
        // collection that is only shown.
        ShowImagePickerButton(true);
    }

    public void ShowImagePickerButton(bool show)
    {
        isPickerButtonOn = show;
        _imagePickerButton.Show(Layout, show);
        UpdateItemVisibility();
    }

    protected override void OnStart()
    {
        _signalBus.Subscribe<PlayerAssetAddedSignal>(OnAssetAddedToLibrary).In(UntilDestroyed);
        _signalBus.Subscribe<PlayerAssetRemovedSignal>(OnAssetRemovedFromLibrary).In(UntilDestroyed);
    }

    private void OnAssetAddedToLibrary(PlayerAssetAddedSignal signal)
    {
        if (!ActiveAndEnabled || signal.AddedAsset is not PlayerImageAsset image)
            return;
        // The item goes in before it is selected, so a selection callback already finds the new
        // picture in the list's data.
        AddItem(image.fileName, index: 1);
        if (_autoselectNewUploads)
            SelectItem(image.fileName);
    }

    private void OnAssetRemovedFromLibrary(PlayerAssetRemovedSignal signal)
    {
        if (ActiveAndEnabled && signal.RemovedAsset is PlayerImageAsset image)
            RemoveItem(image.fileName);
    }

    protected override void InitListItem(CustomImageListItem listItem, string data)
    {
        base.InitListItem(listItem, data);
        // EditView is read once per item, here. Set it before Init, because items that are already
        // set up keep the old value.
        listItem.ToggleEditView(EditView);
        listItem.NotifyOnLongPress(OnLongPressItem);
    }

    private void OnLongPressItem(CustomImageListItem item)
    {
        // The item may hold another picture when the timer ends. Comparing with this name keeps
        // the popup from asking about a picture that the player did not press.
        var name = item.Data;
        if (_playerAssetLibraryManager.playerImageAssets.All(image => image.fileName != name))
            return;
        App.Timers.After(
            Pause,
            () =>
            {
                if (item.Data == name)
                    _displayManager.OpenPopup<DeleteUploadedImagePopup>().Init(item);
            }
        );
    }

    /// <param name="autoselectNewUploads">Whether a newly uploaded picture is selected at once.</param>
    public static CustomImageList_AssetLibrary On(
        Node node,
        int columns,
        float gap,
        string add,
        InfiniteListItemSelectionType selection,
        ItemStyle style,
        bool autoselectNewUploads
    )
    {
        var list = On<CustomImageList_AssetLibrary>(node, columns, gap, selection, style);
        list._autoselectNewUploads = autoselectNewUploads;
        list._imagePickerButton = FirstCell.In(node, add);
        // This only hands the path to the upload. The new cell comes later, through
        // PlayerAssetAddedSignal.
        list._imagePickerButton.Node.Add<ImagePickerButton>().ImageSelectedEvent += path => list._pictures.Upload(path, circleMode: false);
        return list;
    }
}
