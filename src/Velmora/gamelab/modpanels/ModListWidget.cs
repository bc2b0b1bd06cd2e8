namespace Velmora;

/// <summary>
/// A picker of the Game Lab. Entries that the player must buy for the game are at the end and show their price. When the player leaves
/// the list with such an entry selected, the last unlocked selection returns. Without a game, nothing is locked.
/// </summary>
public abstract partial class ModListWidget<TData, TListItem> : InfiniteList<TData, TListItem>, IModListWidget
    where TData : class
    where TListItem : InfiniteListItem<TData>
{
    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ModListItem_LockAddon.Factory _lockAddonFactory = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly Dictionary<TListItem, ModListItem_LockAddon> _spawnedLockAddons = [];
    private DynamicDetails? _dynamicGameDetails;
    private Action<List<TData>>? _onSelectionChanged;
    private Action<string?, AbstractInjectableWidget?>? _lockedItemSelectionChanged;
    private Action? _onNoLastUnlockedSelection;
    private TData? _lastUnlockedSelection,
        _present;

    protected string? _minigameKey { get; private set; }

    /// <summary>Key of the selected entry if it is locked, else null.</summary>
    protected string? _selectedLockedItemKey { get; private set; }

    /// <summary>True while the player tries an entry without owning it.</summary>
    public bool IsLockedChosen => _selectedLockedItemKey != null;

    /// <summary>The entry's key in the store; null if it isn't sold.</summary>
    protected abstract string? GetAssetKey(TData datum);

    public virtual void SetMinigameKey(string? minigameKey)
    {
        _minigameKey = minigameKey;
        _dynamicGameDetails = string.IsNullOrEmpty(minigameKey) ? null : _miniGameManager.GetCachedDynamicDetails(minigameKey);
    }

    public virtual void SetLockedItemSelectionCallback(Action<string?, AbstractInjectableWidget?>? callback) =>
        _lockedItemSelectionChanged = callback;

    public virtual void SetNoLastUnlockedSectionCallback(Action? callback) => _onNoLastUnlockedSelection = callback;

    public override void Init(
        IEnumerable<TData> dataSet,
        Action<TData>? onItemClicked = null,
        Action<List<TData>>? onSelectionChanged = null
    )
    {
        _onSelectionChanged = onSelectionChanged;
        base.Init(dataSet.OrderBy(ItemIsLocked), onItemClicked, OnSelectionChanged);
        ShowFirstCell();
    }

    public bool ItemIsLocked(TData? datum) => Price(datum) != null;

    /// <summary>Null for entries that the player owns or that cost no coins or gems.</summary>
    private GameAssetStoreItem? Price(TData? datum)
    {
        if (datum == null || string.IsNullOrEmpty(_minigameKey) || GetAssetKey(datum) is not { } key)
            return null;
        return
            _miniGameManager.GetGameAssetStoreItem(key) is { unlockType: UnlockType.coins or UnlockType.gems, unlockValue: >= 1 } item
            && _dynamicGameDetails?.unlockedAssets.Contains(key) != true
            ? item
            : null;
    }

    /// <summary>Marks the entry that the game uses now, until the player selects another. No callback is called.</summary>
    public virtual void ShowPresent(TData? datum)
    {
        _present = datum;
        MarkPresent();
    }

    private void MarkPresent()
    {
        if (_present != null)
            GetListItemForData(_present)?.SetSelected(LooksChosen(_present), animate: false);
    }

    private bool LooksChosen(TData datum) => SelectedData.Count == 0 ? datum.Equals(_present) : SelectedData.Contains(datum);

    private void OnSelectionChanged(List<TData> selectedData)
    {
        MarkPresent();
        var chosen = selectedData.FirstOrDefault();
        var key = ItemIsLocked(chosen) ? GetAssetKey(chosen!) : null;
        if (chosen != null && key == null)
            _lastUnlockedSelection = chosen;
        _selectedLockedItemKey = key;
        // Only locked entries: the receiver must dispose the copy.
        _lockedItemSelectionChanged?.Invoke(key, key == null ? null : Copy(chosen!));
        _onSelectionChanged?.Invoke(selectedData);
    }

    /// <summary>A copy of the entry's item, to show it elsewhere. The caller must dispose it.</summary>
    protected TListItem? Copy(TData datum)
    {
        var copy = GetItemFactory()?.Create(null);
        copy?.SetData(datum);
        copy?.SetSelected(false, animate: false);
        return copy;
    }

    /// <summary>Clears the selection, because the player has picked something elsewhere that replaces it.</summary>
    public void Forget()
    {
        _lastUnlockedSelection = null;
        if (_present != null)
            GetListItemForData(_present)?.SetSelected(false, animate: false);
        _present = null;
        if (SelectedData.Count > 0)
            ClearSelections(animate: false);
    }

    private void ResetToLastUnlockedSelection()
    {
        if (_lastUnlockedSelection != null)
        {
            SelectItem(_lastUnlockedSelection, animate: false);
            return;
        }
        ClearSelections(animate: false);
        _onNoLastUnlockedSelection?.Invoke();
    }

    protected override void InitListItem(TListItem listItem, TData data)
    {
        if (Price(data) is { } price)
        {
            var addon = _spawnedLockAddons[listItem] = _lockAddonFactory.Create(listItem.Node);
            addon.Node.StretchToParent();
            addon.Price = price;
        }
        MarkExcluded(listItem, IsExcluded(data));
        base.InitListItem(listItem, data);
        if (LooksChosen(data))
            listItem.SetSelected(true, animate: false);
    }

    protected override void DespawnListItem(DataElement dataElement)
    {
        if (dataElement.listItem is { } item)
        {
            MarkExcluded(item, false);
            if (_spawnedLockAddons.Remove(item, out var addon))
                addon.Dispose();
        }
        base.DespawnListItem(dataElement);
    }

    // Subscribe early: the library may change before the list is shown for the first time.
    protected override void OnCreate()
    {
        base.OnCreate();
        _signalBus.Subscribe<GameAssetPurchasedSignal>(OnPurchase).In(UntilDestroyed);
        _signalBus.Subscribe<PlayerAssetAddedSignal>(OnAssetAddedToLibrary).In(UntilDestroyed);
        _signalBus.Subscribe<PlayerAssetRemovedSignal>(OnAssetRemovedFromLibrary).In(UntilDestroyed);
        _signalBus.Subscribe<PlayerAssetUpdatedSignal>(OnAssetUpdatedInLibrary).In(UntilDestroyed);
    }

    private void OnPurchase(GameAssetPurchasedSignal signal)
    {
        if (signal.minigame != _minigameKey)
            return;
        if (_selectedLockedItemKey == signal.assetKey)
            OnSelectionChanged(SelectedData);
        foreach (var (item, addon) in _spawnedLockAddons)
        {
            if (item.Data == null || GetAssetKey(item.Data) != signal.assetKey)
                continue;
            _spawnedLockAddons.Remove(item);
            addon.Dispose();
            break;
        }
    }

    protected override void OnHide()
    {
        if (_selectedLockedItemKey != null)
            ResetToLastUnlockedSelection();
        _selectedLockedItemKey = null;
    }

    public override void Reset()
    {
        _lockedItemSelectionChanged = null;
        _onNoLastUnlockedSelection = null;
        _lastUnlockedSelection = _present = null;
        _minigameKey = null;
        _exclusions = [];
        _isSetup = false;
        base.Reset();
        ClearListData();
        ScrollRect?.Offset = default;
    }
}
