using System.Numerics;

namespace Velmora;

/// <summary>
/// The area where the player builds a level. It makes the items of the level, keeps their order, and knows which one is selected. The
/// settings of each item are stored in the configuration of its asset.
/// </summary>
public sealed partial class GameLabWorkspace : Component
{
    private const float FadeTime = 0.15f;

    /// <summary>Share of the screen height that the header of the page covers.</summary>
    private const float Head = 0.08f;

    [Inject]
    private readonly Scope _container = null!;

    private readonly List<GameLabWorkspaceItem> _spawnedItems = [];
    private readonly HashSet<string> _lockedItems = [];
    private bool _selectionsEnabled = true;
    private int _level;
    private IDisposable? _sorting;

    internal GameLabSelectionWidget _selectionWidget = null!;
    internal ItemAttributesPanel _itemAttributesPanel = null!;

    /// <summary>Fixed items of the editor itself. They are never stored and never deleted.</summary>
    internal List<GameLabWorkspaceItem> _defaultItems { get; } = [];

    /// <summary>Whether a new item from the drawer is selected at once.</summary>
    public bool _autoSelectOnSpawn { get; set; } = true;

    /// <summary>
    /// Whether the level has space for another item of this kind. A callback that returns false also tells the player why.
    /// </summary>
    public Predicate<ConfigurableMinigameAssetInfo>? Takes { get; set; }

    /// <summary>Whether a new item may stay where it was placed. A callback that returns false also tells the player why.</summary>
    public Predicate<GameLabWorkspaceItem>? HasRoomThere { get; set; }

    public event Action<GameLabWorkspaceItem>? OnItemSpawned;
    public event Action<GameLabWorkspaceItem>? OnItemDestroyed;
    public event Action<GameLabWorkspaceItem>? OnItemSelected;

    /// <summary>The game's own spawner. It adds items to the world of the level.</summary>
    public GameLabLevelSpawner LevelSpawner { get; set; } = null!;
    public Camera LevelCamera { get; internal set; } = null!;

    /// <summary>The root of the level. Nodes that the game adds here move with the camera.</summary>
    public Node SceneContent { get; internal set; } = null!;
    public GameLabDrawer Drawer { get; internal set; } = null!;
    public CameraPanZoom CameraPanZoom { get; internal set; } = null!;
    public GameLabWorkspaceItem? SelectedItem { get; private set; }
    public bool ItemIsDragging { get; private set; }
    public bool AttributesPanelIsOpen => _itemAttributesPanel.IsOpen;

    /// <summary>Height of the lower part of the screen that the drawer or the item settings cover.</summary>
    public float CoveredHeight =>
        MathF.Max(Drawer.NormalizedHeight * Renderer.Height, AttributesPanelIsOpen ? _itemAttributesPanel.Node.Parent!.Box.Height : 0);

    /// <summary>The items of the level in the order in which they were added, without the fixed ones.</summary>
    public List<GameLabWorkspaceItem> SpawnedItems => [.. _spawnedItems.Except(_defaultItems)];

    /// <summary>While false, no other item can be selected.</summary>
    public bool SelectionsEnabled
    {
        set => _selectionsEnabled = value;
    }

    // ---- lifecycle

    protected override void OnCreate()
    {
        // A tap on empty ground clears the selection.
        Node.Get<ClickReaction>()!.Clicked += DeselectCurrentItem;
        _itemAttributesPanel.Closed += ReturnToDrawer;
    }

    protected override void OnShow()
    {
        CameraPanZoom.SetTargetCamera(LevelCamera);
        foreach (var panel in ToolPanels)
            panel.InitializeToolPanel(this);
    }

    protected override void OnHide() => ClearWorkspace();

    /// <summary>Removes the items of the level. The fixed items of the editor stay.</summary>
    public void ClearWorkspace()
    {
        DeselectCurrentItem();
        _selectionWidget.Node.On = false;
        CloseAttributesPanel();
        _level++;
        foreach (var item in SpawnedItems)
            item.Node.Destroy();
        _spawnedItems.Clear();
    }

    public void SetupDefaultItems()
    {
        foreach (var item in _defaultItems.Except(_spawnedItems).ToList())
        {
            item.Setup(this, null);
            _spawnedItems.Add(item);
        }
    }

    // ---- making items

    /// <summary>Adds an item made from the preset, at a free position.</summary>
    public async void SpawnWorkspaceItem(ConfigurableMinigameAssetPreset preset)
    {
        if (await SpawnWorkspaceItem(preset.Info, _autoSelectOnSpawn) is not { } item)
            return;
        AddAssetPreset(item, preset);
        item.PositionItem(Landing(item) ?? AnyPlace);
        if (HasRoomThere?.Invoke(item) == false)
            DestroyWorkspaceItem(item);
    }

    /// <param name="excludeFromItemList">True for a fixed piece that the game stores separately, not in the list of items.</param>
    /// <param name="waits">Hides the item until the whole level is built.</param>
    /// <returns>
    /// Null when the level is full, when the item could not be made, or when the editor was closed or opened another level meanwhile.
    /// </returns>
    public async Task<GameLabWorkspaceItem?> SpawnWorkspaceItem(
        ConfigurableMinigameAssetInfo info,
        bool autoSelect = false,
        bool excludeFromItemList = false,
        bool waits = false
    )
    {
        if (!excludeFromItemList && Takes?.Invoke(info) == false)
            return null;
        var level = _level;
        var made = await LevelSpawner.Make(
            info,
            asset =>
            {
                (asset.assetContext, asset.IsChosen) = (AssetContext.Workspace, excludeFromItemList);
                if (waits)
                    OverdrawLimit.Hide(asset);
            }
        );
        if (made is not { } asset)
            return null;
        // The level was closed while the item was loading.
        if (level != _level)
        {
            asset.Node.Destroy();
            return null;
        }
        asset.InstanceId = info.instanceId;
        var item = (asset as IHasWorkspaceItem)?.SetupWorkspaceItem() ?? asset.Node.GetOrAdd<GameLabWorkspaceItem>();
        _container.Inject(item);
        item.Setup(this, asset);
        if (!excludeFromItemList)
            _spawnedItems.Add(item);
        OnItemSpawned?.Invoke(item);
        if (autoSelect)
            SelectItem(item);
        return item;
    }

    /// <param name="farewell">Plays before the node is destroyed. The item is removed from the level at once.</param>
    public void DestroyWorkspaceItem(GameLabWorkspaceItem item, Tween? farewell = null)
    {
        DeselectItem(item);
        _spawnedItems.Remove(item);
        OnItemDestroyed?.Invoke(item);
        if (farewell == null)
            item.Node.Destroy();
        else
            farewell.OnEnd(item.Node.Destroy);
        // Sort once for all items removed in this frame: cleaning up a remix can remove a thousand.
        _sorting?.Dispose();
        _sorting = Frames.Next(ValidateItemSorting);
    }

    /// <summary>Sets the depth of all items. Later siblings are drawn in front.</summary>
    public void ValidateItemSorting()
    {
        foreach (var item in SpawnedItems)
        {
            item.ResetZPos();
            item.Node.Z += item.Node.Index * GameLabWorkspaceItem.Step;
        }
    }

    // ---- selecting and moving

    public void SelectItem(GameLabWorkspaceItem? item)
    {
        if (!_selectionsEnabled || !item.Exists() || item == SelectedItem)
            return;
        DeselectCurrentItem();
        SelectedItem = item;
        _selectionWidget.Node.On = true;
        _selectionWidget.Setup(item);
        item.Dragger.Enabled = true;
        item.SetSelected(true);
        OnItemSelected?.Invoke(item);
    }

    public void DeselectItem(GameLabWorkspaceItem? item)
    {
        if (item == null || item != SelectedItem)
            return;
        _selectionWidget.Node.On = false;
        item.Dragger.Enabled = false;
        SelectedItem = null;
        CloseAttributesPanel();
        item.SetSelected(false);
    }

    public void DeselectCurrentItem() => DeselectItem(SelectedItem);

    public void ItemDragStart(PointerEvent e)
    {
        ItemIsDragging = true;
        _selectionWidget.CanvasGroup.Fade(0, FadeTime);
    }

    public void ItemDragEnd(PointerEvent e)
    {
        ItemIsDragging = false;
        _selectionWidget.CanvasGroup.Fade(1, FadeTime);
    }

    public bool ItemIsLocked(GameLabWorkspaceItem item) => item.WorkspaceAsset is { } asset && _lockedItems.Contains(asset.InstanceId);

    /// <summary>The player cannot move a locked item. Locks are not stored with the game.</summary>
    public void LockItem(GameLabWorkspaceItem item, bool isLocked)
    {
        if (item.WorkspaceAsset is not { } asset)
            return;
        if (isLocked)
            _lockedItems.Add(asset.InstanceId);
        else
            _lockedItems.Remove(asset.InstanceId);
    }

    /// <summary>Moves the camera to an item.</summary>
    /// <param name="viewportOffset">Offset of the item from the middle of the screen, as a share of the view's size.</param>
    /// <param name="zoomScale">Width of the view in widths of the item.</param>
    public void FocusItem(GameLabWorkspaceItem item, Vector2 viewportOffset, float zoomScale)
    {
        var width = item.Node.Box.Width * zoomScale;
        var height = width / LevelCamera.Aspect;
        CameraPanZoom.LookAt(WorldRoot.Of(item.Node).PlaceOf(item.Node) - viewportOffset * new Vector2(width, height), height / 2);
    }

    /// <summary>Share of the screen height that the buttons above the drawer cover.</summary>
    public const float Tools = 0.075f;

    /// <summary>Share of the screen height between the header of the page and the drawer.</summary>
    public float FreeShare => 1 - Drawer.TargetNormalizedHeight - Head;

    /// <summary>The point of the level in the middle of the area between the header and the drawer.</summary>
    public Vector2 FreeMiddle => LevelCamera.FromScreen(new(0, (Drawer.TargetNormalizedHeight - Head) / 2 * Renderer.Height));

    /// <summary>Share of the screen height between the header of the page and the buttons above the drawer.</summary>
    public float ClearShare => FreeShare - Tools;

    /// <summary>Moves the camera so that a point is in the middle between the header and the buttons above the drawer.</summary>
    /// <param name="size">Half the height of the whole view.</param>
    public void LookAboveTools(Vector2 place, float size) => LookAboveDrawer(place - new Vector2(0, Tools * size), size);

    /// <summary>Moves the camera so that a point is in the middle between the header and the drawer.</summary>
    /// <param name="size">Half the height of the whole view.</param>
    public void LookAboveDrawer(Vector2 place, float size, bool animate = true) =>
        CameraPanZoom.LookAt(place - new Vector2(0, (Drawer.TargetNormalizedHeight - Head) * size), size, animate);
}
