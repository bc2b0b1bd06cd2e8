namespace Velmora;

/// <summary>
/// For lists that also offer entries of the player's library. The first cell adds a new one, which is selected at once. Entries that
/// are removed from the library disappear.
/// </summary>
public abstract partial class ModListWidget<TData, TListItem>
{
    private bool _isSetup;

    protected FirstCell? FirstCell { get; set; }

    /// <summary>Whether the list offers entries of the player's library now.</summary>
    protected virtual bool OffersOwn => true;

    /// <summary>The entry for an asset of the player's library; null when the list doesn't offer this kind.</summary>
    protected virtual TData? EntryOf(PlayerAsset asset) => null;

    /// <summary>Number of columns when the list has many entries.</summary>
    protected virtual int Columns => PickerCell.Usual;

    /// <summary>Adapts the size of the cells to their number. Only on the options panel; other screens set it themselves.</summary>
    private void FitCells()
    {
        if (_minigameKey != null && Layout is InfiniteGridLayoutGroup grid)
            PickerCell.Fit(grid, Data!.Count + (FirstCell != null && OffersOwn ? 1 : 0), Columns);
        Layout.ForceLayoutCalculations();
    }

    private void ShowFirstCell()
    {
        FitCells();
        FirstCell?.Show(Layout, OffersOwn);
        UpdateItemVisibility();
        _isSetup = true;
    }

    private TData? Own(PlayerAsset asset) => _isSetup && OffersOwn ? EntryOf(asset) : null;

    private void OnAssetAddedToLibrary(PlayerAssetAddedSignal signal)
    {
        if (Own(signal.AddedAsset) is not { } entry)
            return;
        AddItem(entry, recalculateLayout: false, index: 0);
        var record = GetLayoutElementForData(entry);
        Layout.RemoveChild(record);
        Layout.AddChild(record, FirstCell == null ? 0 : 1);
        FitCells();
        UpdateItemVisibility();
        if (ActiveAndEnabled)
            SelectItem(entry, animate: false);
    }

    private void OnAssetRemovedFromLibrary(PlayerAssetRemovedSignal signal)
    {
        if (Own(signal.RemovedAsset) is not { } entry)
            return;
        if (entry.Equals(_lastUnlockedSelection))
            _lastUnlockedSelection = null;
        RemoveItem(entry);
        FitCells();
    }

    /// <summary>Selects the changed asset again if it was selected, because it may have become invalid.</summary>
    private void OnAssetUpdatedInLibrary(PlayerAssetUpdatedSignal signal)
    {
        if (Own(signal.UpdatedAsset) is not { } entry)
            return;
        GetListItemForData(entry)?.Refresh();
        if (!entry.Equals(SelectedData.FirstOrDefault()))
            return;
        ClearSelections(animate: false);
        OnItemClicked(entry);
    }
}
