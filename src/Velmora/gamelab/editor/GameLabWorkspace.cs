using System.Numerics;

namespace Velmora;

/// <summary>
/// Where a level is built: it makes the things of the level, keeps their order, and knows which one is selected. What is changed
/// about them is found in their configurations.
/// </summary>
public sealed partial class GameLabWorkspace : Component
{
    private const float FadeTime = 0.15f;

    /// <summary>Share of the screen that the head of the page takes.</summary>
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

    /// <summary>Belong to the editor itself: they are never stored and never deleted.</summary>
    internal List<GameLabWorkspaceItem> _defaultItems { get; } = [];

    /// <summary>A thing taken from the drawer is selected at once.</summary>
    public bool _autoSelectOnSpawn { get; set; } = true;

    /// <summary>Whether the level takes one more of these. Whoever refuses it tells the player why.</summary>
    public Predicate<ConfigurableMinigameAssetInfo>? Takes { get; set; }

    /// <summary>Whether a new thing may stay where it has landed. Whoever refuses it tells the player why.</summary>
    public Predicate<GameLabWorkspaceItem>? HasRoomThere { get; set; }

    public event Action<GameLabWorkspaceItem>? OnItemSpawned;
    public event Action<GameLabWorkspaceItem>? OnItemDestroyed;
    public event Action<GameLabWorkspaceItem>? OnItemSelected;

    /// <summary>The game's; it stands in the world of the level.</summary>
    public GameLabLevelSpawner LevelSpawner { get; set; } = null!;
    public Camera LevelCamera { get; internal set; } = null!;

    /// <summary>The level's whole area. What the game puts under it moves with the camera.</summary>
    public Node SceneContent { get; internal set; } = null!;
    public GameLabDrawer Drawer { get; internal set; } = null!;
    public CameraPanZoom CameraPanZoom { get; internal set; } = null!;
    public GameLabWorkspaceItem? SelectedItem { get; private set; }
    public bool ItemIsDragging { get; private set; }
    public bool AttributesPanelIsOpen => _itemAttributesPanel.IsOpen;

    /// <summary>How much of the screen the drawer or the attributes take at the bottom.</summary>
    public float CoveredHeight =>
        MathF.Max(Drawer.NormalizedHeight * Renderer.Height, AttributesPanelIsOpen ? _itemAttributesPanel.Node.Parent!.Box.Height : 0);

    /// <summary>The things of the level, in the order in which they came.</summary>
    public List<GameLabWorkspaceItem> SpawnedItems => [.. _spawnedItems.Except(_defaultItems)];

    /// <summary>Switched off, nothing new is selected.</summary>
    public bool SelectionsEnabled
    {
        set => _selectionsEnabled = value;
    }

    // ---- life

    protected override void OnCreate()
    {
        // An empty place takes the selection away.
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

    /// <summary>Things of the level go, those of the editor stay.</summary>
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

    // ---- making things

    /// <summary>Puts one of these into the level, where it is free.</summary>
    public async void SpawnWorkspaceItem(ConfigurableMinigameAssetPreset preset)
    {
        if (await SpawnWorkspaceItem(preset.Info, _autoSelectOnSpawn) is not { } item)
            return;
        AddAssetPreset(item, preset);
        item.PositionItem(Landing(item) ?? AnyPlace);
        if (HasRoomThere?.Invoke(item) == false)
            DestroyWorkspaceItem(item);
    }

    /// <param name="excludeFromItemList">It is stored by itself and not as a thing of the level.</param>
    /// <param name="waits">It is not drawn before the whole level stands.</param>
    /// <returns>None when there is no room for it, when it could not be made, or when the editor was left meanwhile.</returns>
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
        // Another level stands here now.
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

    /// <param name="farewell">How it goes. It belongs to the level no more, whatever is still seen of it.</param>
    public void DestroyWorkspaceItem(GameLabWorkspaceItem item, Tween? farewell = null)
    {
        DeselectItem(item);
        _spawnedItems.Remove(item);
        OnItemDestroyed?.Invoke(item);
        if (farewell == null)
            item.Node.Destroy();
        else
            farewell.OnEnd(item.Node.Destroy);
        // Once for all that go together: of a stranger's level it may be a thousand.
        _sorting?.Dispose();
        _sorting = Frames.Next(ValidateItemSorting);
    }

    /// <summary>Later siblings lie nearer.</summary>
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

    /// <summary>A locked item stays where it is until it is unlocked or the game is opened again.</summary>
    public void LockItem(GameLabWorkspaceItem item, bool isLocked)
    {
        if (item.WorkspaceAsset is not { } asset)
            return;
        if (isLocked)
            _lockedItems.Add(asset.InstanceId);
        else
            _lockedItems.Remove(asset.InstanceId);
    }

    /// <summary>Brings the camera to an item.</summary>
    /// <param name="viewportOffset">How far from the middle it shall stand, in shares of the view.</param>
    /// <param name="zoomScale">The view is so many times as wide as the item.</param>
    public void FocusItem(GameLabWorkspaceItem item, Vector2 viewportOffset, float zoomScale)
    {
        var width = item.Node.Box.Width * zoomScale;
        var height = width / LevelCamera.Aspect;
        CameraPanZoom.LookAt(WorldRoot.Of(item.Node).PlaceOf(item.Node) - viewportOffset * new Vector2(width, height), height / 2);
    }

    /// <summary>Share of the screen that the buttons above the drawer take.</summary>
    public const float Tools = 0.075f;

    /// <summary>Share of the screen between the head of the page and the drawer.</summary>
    public float FreeShare => 1 - Drawer.TargetNormalizedHeight - Head;

    /// <summary>What is seen in the middle of that.</summary>
    public Vector2 FreeMiddle => LevelCamera.FromScreen(new(0, (Drawer.TargetNormalizedHeight - Head) / 2 * Renderer.Height));

    /// <summary>Share of the screen between the head of the page and the buttons above the drawer.</summary>
    public float ClearShare => FreeShare - Tools;

    /// <summary>Brings a place into the middle of what nothing covers at all.</summary>
    /// <param name="size">Half the height of the whole view.</param>
    public void LookAboveTools(Vector2 place, float size) => LookAboveDrawer(place - new Vector2(0, Tools * size), size);

    /// <summary>Brings a place into the middle of what is free there.</summary>
    /// <param name="size">Half the height of the whole view.</param>
    public void LookAboveDrawer(Vector2 place, float size, bool animate = true) =>
        CameraPanZoom.LookAt(place - new Vector2(0, (Drawer.TargetNormalizedHeight - Head) * size), size, animate);
}
