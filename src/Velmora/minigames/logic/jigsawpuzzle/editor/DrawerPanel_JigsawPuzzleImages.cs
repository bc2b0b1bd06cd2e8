/*
 * Runs the drawer tab for the puzzle's pictures as two views, of which one is on at a time: the
 * puzzle's own pictures, and the library where pictures are ticked. Build makes both views and
 * OnCreate connects the buttons; activation then opens the puzzle's pictures. The edit and add
 * cells lead to the library, and Apply hands the ticked names to the editor panel and goes back.
 * The list of chosen pictures belongs to the editor panel, so both views read it again each time
 * they open.
 */
using Material.Icons;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora;

/// <summary>Shows the pictures of the puzzle. More are chosen from the player's library on a page that fills the screen.</summary>
[DrawerTab(typeof(JigsawPuzzleGameLabPanel), 1, "Pictures", MaterialIconKind.ImageMultiple)]
public sealed class DrawerPanel_JigsawPuzzleImages : DrawerPanel
{
    private const int Columns = 3,
        _minimumImages = 4;
    /// <summary>
    /// Three cells and the two gaps between them add up to exactly Look.Content.
    /// </summary>
    private const float Gap = 20,
        Wide = (Look.Content - (Columns - 1) * Gap) / Columns,
        High = 262;
    private const float FullHeight = Look.Height - GameLabDrawer.FullHeaderHeight,
        LowBar = Look.Height - Kit.MainTop + 30;

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    [Inject]
    private readonly PlayerPictures _pictures = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    /// <summary>
    /// Each slot node is paired with one layout element, which is made once in Build and added
    /// again whenever the slot is needed.
    /// </summary>
    private readonly List<(Node Slot, InfiniteLayoutElement Place)> _fillerSlots = [];
    private Node _puzzleImagesGroup = null!,
        _inventoryGroup = null!;
    private CustomImageList _selectedImageList = null!;
    private CustomImageList_AssetLibrary _imageInventoryList = null!;
    private FirstCell _editButton = null!,
        _addButton = null!,
        _pickerCell = null!;
    private ImagePickerButton _imagePickerButton = null!;
    private RaisedButton _applyButton = null!;
    /// <summary>
    /// The last drawer mode other than Full. OpenInventoryGroup stores it and OpenPuzzleImagesGroup
    /// restores it.
    /// </summary>
    private DrawerMode _previousDrawerMode;

    private JigsawPuzzleGameLabPanel _gameLabPanel => Node.FindParent<JigsawPuzzleGameLabPanel>()!;

    protected override void OnCreate()
    {
        _previousDrawerMode = DefaultDrawerMode;
        _editButton.Click.Clicked += OpenInventoryGroup;
        _addButton.Click.Clicked += OpenInventoryGroup;
        _applyButton.Clicked += Apply;
        // A picture from the device goes to the upload first and then to the library view, so the
        // player still has to confirm it with Apply.
        _imagePickerButton.ImageSelectedEvent += path =>
        {
            _pictures.Upload(path, circleMode: false);
            OpenInventoryGroup();
        };
    }

    protected override void OnActivate() => OpenPuzzleImagesGroup();

    /// <summary>Updates the list if the panel is open.</summary>
    public void Refresh()
    {
        if (ActiveAndEnabled)
            OpenPuzzleImagesGroup();
    }

    /// <summary>Adds pictures from the library, or from the device if the library is empty.</summary>
    public void AddImages()
    {
        // The picker cell is the head cell only if the last OpenPuzzleImagesGroup found no
        // pictures in the puzzle and none in the library. The library view would then have nothing
        // to offer, so the device picker opens directly.
        if (_pickerCell.Node.On)
            _imagePickerButton.OnClick();
        else
            OpenInventoryGroup();
    }

    /// <summary>The library always uses the full screen, the pictures of the puzzle never do.</summary>
    public override bool AllowsDrawerMode(DrawerMode mode) => _inventoryGroup.On ? mode == DrawerMode.Full : base.AllowsDrawerMode(mode);

    public override void OnCloseClicked()
    {
        base.OnCloseClicked();
        OpenPuzzleImagesGroup();
    }

    // ---- the puzzle's pictures

    private void OpenPuzzleImagesGroup()
    {
        (_inventoryGroup.On, _puzzleImagesGroup.On) = (false, true);
        // The tap handler below looks names up in this same list. After the puzzle's pictures
        // change, this method must run again, or the handler would search the old list.
        var images = _gameLabPanel.CurrentPuzzleImages;
        _selectedImageList.Init(
            images.Select(image => image.fileName),
            name =>
            {
                _soundManager.PlayOneShot("flipCard");
                _gameLabPanel.UpdateCurrentPuzzleImage(images.First(image => image.fileName == name));
            }
        );
        ShowHint(JigsawPuzzleGameLabPanel.FewestImages - images.Count);
        if (_gameLabPanel.CurrentPuzzleImage is { } shown)
            _selectedImageList.SelectItem(shown.fileName, animate: false);

        // Only one of the three cells leads the list. Pictures in the puzzle give the edit cell;
        // an empty puzzle gives the add cell if the library has pictures, and otherwise the device
        // picker.
        var head =
            images.Count > 0 ? _editButton
            : _playerAssetLibraryManager.playerImageAssets.Any() ? _addButton
            : _pickerCell;
        foreach (var button in new[] { _editButton, _addButton, _pickerCell })
            button.Show(_selectedImageList.Layout, button == head);
        foreach (var (i, (slot, place)) in _fillerSlots.Index())
        {
            // Fills up to four places, not counting the head cell. With one picture, i = 0, 1 and
            // 2 pass (1 + 2 < 4) and three slots show; with four or more pictures none do.
            slot.On = images.Count + i < _minimumImages;
            if (slot.On)
                _selectedImageList.Layout.AddChild(place);
        }
        _selectedImageList.Layout.ForceLayoutCalculations();
        // Only a full drawer is changed back, so a refresh in another mode leaves the player's
        // choice alone.
        if (_workspace.Drawer.GetDrawerMode() == DrawerMode.Full)
            _workspace.Drawer.SetDrawerMode(_previousDrawerMode);
    }

    /// <param name="missing">Number of pictures that are missing before the puzzle can be published.</param>
    private void ShowHint(int missing)
    {
        // With a minimum of 3, one picture leaves 2 missing and two leave 1, and both show the
        // hint. An empty puzzle has 3 missing and shows none, like a puzzle that has enough.
        if (missing is > 0 and < JigsawPuzzleGameLabPanel.FewestImages)
            ShowToolTip(missing == 1 ? "One more picture, and you can publish" : $"{missing} more pictures, and you can publish");
        else
            HideToolTip();
    }

    // ---- the library

    private void OpenInventoryGroup()
    {
        var drawer = _workspace.Drawer;
        // The library can be opened again while the drawer is already full, for example after an
        // upload. Storing Full then would lose the mode to return to.
        if (drawer.GetDrawerMode() != DrawerMode.Full)
            _previousDrawerMode = drawer.GetDrawerMode();
        var chosen = _gameLabPanel.CurrentPuzzleImages.Select(image => image.fileName).ToList();
        // True sorts before false in descending order, so the chosen pictures come first. The sort
        // is stable, which keeps the last-used order within both groups.
        var library = _playerAssetLibraryManager
            .playerImageAssets.LastUsedFirst()
            .Select(image => image.fileName)
            .OrderByDescending(chosen.Contains);
        (_inventoryGroup.On, _puzzleImagesGroup.On) = (true, false);
        // Pictures from outside the library are added in front, since they could not be ticked
        // otherwise. Distinct leaves one cell for a name that is in both sources.
        var pictures = _gameLabPanel.NonLibraryImages.Select(image => image.fileName).Concat(library).Distinct().ToList();
        // Larger cells for a few pictures.
        _imageInventoryList.Arrange(pictures.Count < 6 ? 2 : Columns);
        _imageInventoryList.Init(pictures, null, _ => ShowNumber());
        foreach (var name in chosen)
            _imageInventoryList.SelectItem(name, animate: false);
        // Sets the button text for the opening state, such as "Use none" for a puzzle without
        // pictures.
        ShowNumber();
        drawer.SetBackButtonActive(false);
        drawer.SetHeaderText("Your pictures");
        drawer.SetDrawerMode(DrawerMode.Full);
    }

    private void ShowNumber() =>
        _applyButton.Text = _imageInventoryList.SelectedData.Count switch
        {
            0 => "Use none",
            1 => "Use this one",
            var count => $"Use these {count}",
        };

    /// <summary>
    /// Turns the ticked names back into pictures. An empty selection is allowed: the editor then
    /// clears the puzzle and shows its prompt.
    /// </summary>
    private void Apply()
    {
        // Keep the entries that the puzzle already has: they may not be from the player's library.
        var known = _gameLabPanel.CurrentPuzzleImages.Concat(_gameLabPanel.NonLibraryImages).ToList();
        // The editor must get the new list before the view below opens, because that view reads it
        // from there. A name that is not known yet comes from the library and gets a new custom
        // entry.
        _gameLabPanel.UpdatePuzzleImagePreview([
            .. _imageInventoryList.SelectedData.Select(name =>
                known.Find(image => image.fileName == name) ?? new ModImage { fileName = name, isCustom = true }
            ),
        ]);
        OpenPuzzleImagesGroup();
    }

    // ---- layout

    protected internal override void Build()
    {
        _supportedDrawerModes.Remove(DrawerMode.Small);
        _puzzleImagesGroup = Node.Fill("PuzzleImages");
        var own = _puzzleImagesGroup.Put("Images", 0, 0, Look.Width, 632);
        _selectedImageList = CustomImageList.On<CustomImageList>(
            own,
            Columns,
            Gap,
            InfiniteListItemSelectionType.Single,
            CustomImageList.ItemStyle.SelectableBorder
        );
        own.Add<DrawerPull>();
        var grid = (InfiniteGridLayoutGroup)_selectedImageList.Layout;
        (grid.cellSize, grid.padding) = (new(Wide, High), new((int)Look.Margin, (int)Look.Margin, 20, 24));
        _editButton = FirstCell.In(own, "Edit", MaterialIconKind.Pencil);
        _editButton.Node.Get<Box>()!.Style = new()
        {
            Fill = Look.PickerCell,
            Corner = 32,
            Lip = 6,
            LipColor = Look.Night7,
        };
        _addButton = FirstCell.In(own, "Add pictures");
        _pickerCell = FirstCell.In(own, "Add photo");
        // The picker sits on the cell's own node, while the edit and add cells open the library
        // through their click handlers.
        _imagePickerButton = _pickerCell.Node.Add<ImagePickerButton>();
        for (var i = 0; i < _minimumImages; i++)
        {
            var slot = new Node("Empty", own.Get<ScrollView>()!.Content);
            slot.AddBox(FirstCell.Frame);
            // A tap on an empty slot adds a picture.
            slot.Add<ClickReaction>().Clicked += AddImages;
            _fillerSlots.Add((slot, new() { Transform = slot }));
        }

        _inventoryGroup = Node.Fill("Inventory");
        // Starts switched off, so AllowsDrawerMode follows the base rules until the library is
        // opened.
        _inventoryGroup.On = false;
        _imageInventoryList = CustomImageList_AssetLibrary.On(
            _inventoryGroup.Put("Library", 0, 0, Look.Width, FullHeight - LowBar),
            Columns,
            Gap,
            "Add photo",
            InfiniteListItemSelectionType.Multiple,
            CustomImageList.ItemStyle.SelectableBorderEdit,
            autoselectNewUploads: true
        );
        var bar = _inventoryGroup.Put("Bar", 0, FullHeight - LowBar, Look.Width, LowBar);
        bar.AddBox(new BoxStyle { Fill = Look.Night7, FillTo = Look.Night8 });
        // This text is only a start value; ShowNumber replaces it whenever the library opens or
        // the selection changes.
        _applyButton = bar.AddButton("Use these", ButtonKind.Primary, Look.Margin, 30, Look.Content, 88, MaterialIconKind.CheckBold);
    }
}
