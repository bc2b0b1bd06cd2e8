/*
 * Lets the player pick pictures for a collection, or look at a stored one and switch to editing
 * it. Setup stores the request and calls FillList, which fills the list, places everything and
 * restores the selection for the current mode. Each change of the selection then runs
 * UpdateRequiredSizeUI, which swaps the save button with a note on how many pictures are missing.
 * Saving and deleting go through the library manager, and the popup closes without waiting for its
 * answer. OnHide clears the state, so Setup is needed before each opening.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Creates a collection of the player's pictures, or shows and edits an existing one.</summary>
[Screen("Popups")]
public sealed class EditImageCollectionPopup : Popup
{
    // Sent to the server as the name. Players never see names of collections.
    private const string NoName = "N/A";
    private const int Columns = 3;
    private const float MaxHeight = 1380,
        SaveHeight = 88,
        RowHeight = 209,
        Edge = 32;

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    private CustomImageList_AssetLibrary _imageList = null!;
    private FirstCell editButtonElement = null!;
    private Label _title = null!,
        _messageLabel = null!,
        _offLabel = null!;
    private RaisedButton _saveButton = null!,
        _deleteButton = null!;
    private Node _offBackground = null!;
    private PlayerImageCollectionAsset? _collectionAsset;
    /// <summary>
    /// _missing is the count shown last, or -1 when nothing has been shown since Setup.
    /// </summary>
    private int _minSize,
        _missing;
    private bool _editMode;

    /// <param name="minSize">Minimum number of pictures that the game needs.</param>
    /// <param name="collectionAsset">Null to create a new collection.</param>
    public void Setup(int minSize, PlayerImageCollectionAsset? collectionAsset)
    {
        (_minSize, _collectionAsset, _missing) = (minSize, collectionAsset, -1);
        SetEditMode(collectionAsset == null);
        _title.Text = collectionAsset == null ? "New collection" : "Your collection";
        _deleteButton.Node.On = collectionAsset != null;
        _messageLabel.Text =
            minSize <= 0
                ? "Select images for your custom collection"
                : $"Select at least <b>{minSize} images</b> to create your custom collection to play with";
        FillList();
    }

    /// <summary>
    /// Only stores the mode. FillList has to follow before the player sees a difference.
    /// </summary>
    public void SetEditMode(bool status) => _editMode = status;

    protected override void OnStart()
    {
        base.OnStart();
        editButtonElement.Click.Clicked += OnClick_Edit;
        _saveButton.Clicked += OnClick_Save;
        _deleteButton.Clicked += OnClick_Delete;
    }

    private void FillList()
    {
        var chosen = _collectionAsset?.fileNames ?? [];
        var all = _playerAssetLibraryManager.playerImageAssets.Select(image => image.fileName).ToList();
        // Filtering the library, and not the collection, leaves out deleted pictures and gives the
        // library's order.
        var own = all.Where(chosen.Contains);
        _imageList.EditView = _editMode;
        PlaceList(_editMode ? all.Count : own.Count());
        // While editing, the pictures of the collection come first and the rest of the library
        // follows. Otherwise only the collection is listed.
        _imageList.Init(
            _editMode ? own.Concat(all.Except(chosen)) : own,
            null,
            _ =>
            {
                // A new photo may start another row.
                if (_editMode)
                    PlaceList(_imageList.Data!.Count);
                UpdateRequiredSizeUI();
            }
        );
        // Has to come after Init, which turns the picker cell on. The picker and the edit button
        // take turns as the extra first cell, so PlaceList counts one extra cell in both modes.
        _imageList.ShowImagePickerButton(_editMode);
        editButtonElement.Show(_imageList.Layout, !_editMode);
        if (_editMode)
        {
            // Skip pictures that were deleted from the library.
            foreach (var name in chosen.Where(all.Contains))
                _imageList.SelectItem(name, animate: false);
        }
        UpdateRequiredSizeUI();
    }

    // Makes the popup as high as the pictures need, up to the whole page. Without editing, the space of the instructions is free for
    // pictures.
    private void PlaceList(int pictures)
    {
        var top = _editMode ? 176 : 110;
        // Rounds up with one cell added for the button: 2 pictures give 5 / 3 = 1 row, and 3
        // pictures give 6 / 3 = 2 rows.
        var rows = (pictures + Columns) / Columns;
        // While editing, the limit is 1380 - 176 - 152 = 1052, so 4 rows (868) fit and a fifth
        // (1077) is cut off by the limit. Without editing it is 1380 - 110 - 32 = 1238, which
        // holds 5 rows.
        var height = Math.Min(rows * RowHeight + Edge, MaxHeight - top - (_editMode ? SaveHeight + 2 * Edge : Edge));
        _imageList.Node.At(12, top, 626, height);
        var end = top + height;
        if (_editMode)
        {
            _offBackground.At(32, end + 16, 586, SaveHeight);
            _saveButton.Node.At(32, end + 16, 586, SaveHeight);
            end += 16 + SaveHeight;
        }
        _chrome.Node.Box.Size = new(_chrome.Node.Box.Size.X, end + Edge);
    }

    private void UpdateRequiredSizeUI()
    {
        // With a minimum of 8, 7 selected pictures give 1 and the note stays. From 8 on the result
        // is 0 and Save takes its place. A minimum of 0 or less shows Save at once.
        var missing = Math.Max(0, _minSize - _imageList.SelectedData.Count);
        _messageLabel.Node.On = _editMode;
        _saveButton.Node.On = _editMode && missing == 0;
        _offBackground.On = _editMode && missing > 0;
        _offLabel.Text = missing == 1 ? "1 Image Needed" : $"{missing} Images Needed";
        // The note bounces only when the count changes. The -1 from Setup keeps the first update
        // still.
        if (missing != _missing && _missing >= 0)
        {
            // Ends a bounce that is still running, so that quick taps do not start the next one
            // from a half-scaled label.
            Tweens.Complete(_offLabel.Node);
            _offLabel.Node.PunchScale(0.12f, 0.25f, 1);
        }
        _missing = missing;
    }

    public void OnClick_Edit()
    {
        SetEditMode(true);
        FillList();
    }

    public void OnClick_Save()
    {
        string[] images = [.. _imageList.SelectedData];
        // Without a stored collection this creates one. Otherwise it asks the server only if
        // something differs. SequenceEqual also compares the order, and a picture that has been
        // deleted from the library since makes the two differ as well.
        if (_collectionAsset is not { } collection)
            _playerAssetLibraryManager.AddImageCollection(NoName, images);
        else if (collection.displayName != NoName || !images.SequenceEqual(collection.fileNames ?? []))
            _playerAssetLibraryManager.UpdateImageCollection(collection, NoName, images);
        Close();
    }

    private void OnClick_Delete() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "Would you like to delete this collection? Its pictures stay in your library.",
                "",
                "Delete",
                response =>
                {
                    // The collection is read when the answer comes, not when the button is tapped.
                    // OnHide sets it to null, so an answer after that removes nothing.
                    if (response != 1 || _collectionAsset is not { } collection)
                        return;
                    _playerAssetLibraryManager.RemoveAsset(collection);
                    Close();
                },
                popup => popup.SetDismissable()
            )
        );

    protected override void OnHide()
    {
        base.OnHide();
        _imageList.ClearListData();
        (_collectionAsset, _minSize) = (null, 0);
        SetEditMode(false);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<EditImageCollectionPopup>(MaxHeight, out var card);
        popup.AddClose();
        popup._title = card.Text("", TextStyle.Title.At(54), 36, 36, 460, 62).OneLine();
        popup._deleteButton = card.AddIconButton(MaterialIconKind.Delete, ButtonKind.Secondary, 508, 36, 64);
        popup._messageLabel = card.Text("", TextStyle.Body, 36, 100, 580, 72).Tone(Look.Mist).FromTop();
        popup._messageLabel.Rich = true;
        // The list and the save area start with no height or a provisional place. PlaceList sets
        // the real ones each time the list is filled.
        popup._imageList = CustomImageList_AssetLibrary.On(
            card.Put("Images", 0, 0, 626, 0),
            Columns,
            18,
            "Add photo",
            InfiniteListItemSelectionType.Multiple,
            CustomImageList.ItemStyle.SelectableBorderEdit,
            autoselectNewUploads: true
        );
        popup.editButtonElement = FirstCell.In(popup._imageList.Node, "Change", MaterialIconKind.Pencil);
        popup._offBackground = card.Put("Off", 32, 0, 586, SaveHeight);
        popup._offBackground.AddBox(new BoxStyle { Fill = Look.Row, Corner = 24 });
        popup._offLabel = popup._offBackground.Fill("Missing").Write("", TextStyle.BigButton, Align.Middle).Tone(Look.Hint);
        popup._saveButton = card.AddButton("Save", ButtonKind.Primary, 32, 0, 586, SaveHeight, MaterialIconKind.CheckBold);
        return popup.Node;
    }
}
