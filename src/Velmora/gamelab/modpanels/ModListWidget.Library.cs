namespace Velmora;

/// <summary>
/// Lists that also offer what the player owns. A cell before all others adds something new, which comes in at once, chosen; what is
/// removed from the library leaves.
/// </summary>
public abstract partial class ModListWidget<TData, TListItem>
{
    private bool _isSetup;

    protected FirstCell? FirstCell { get; set; }

    /// <summary>Whether the list offers what the player owns just now.</summary>
    protected virtual bool OffersOwn => true;

    /// <summary>The entry that stands for something in the player's library; none for what the list does not offer.</summary>
    protected virtual TData? EntryOf(PlayerAsset asset) => null;

    /// <summary>When it is long.</summary>
    protected virtual int Columns => PickerCell.Usual;

    /// <summary>Where a game is changed there is room for larger cells; other places size their lists themselves.</summary>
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

    /// <summary>What was chosen is judged and reported anew.</summary>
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
