/*
 * Keeps the set of taken entries and overlays a marker on list items that show them. Exclude
 * replaces the set and updates the items that exist now; InitListItem and DespawnListItem add and
 * remove markers as items come and go. A click tests the set itself, not the marker.
 */
namespace Velmora;

/// <summary>
/// For groups of lists that must have different selections: entries that are selected in another list are marked and cannot be picked.
/// </summary>
public abstract partial class ModListWidget<TData, TListItem>
{
    [Inject]
    private readonly ListItemAddon_Excluded.Factory _excludedFactory = null!;

    private readonly Dictionary<TListItem, ListItemAddon_Excluded> _exclusionAddonLookup = [];
    private IReadOnlyCollection<TData> _exclusions = [];

    protected void Exclude(IReadOnlyCollection<TData> taken)
    {
        var before = _exclusions;
        _exclusions = taken;
        // Visits old and new entries after the swap: going from {A, B} to {B, C} with none
        // selected here, A loses its marker, B keeps its single one and C gains one.
        foreach (var datum in before.Concat(taken))
            MarkExcluded(GetListItemForData(datum), IsExcluded(datum));
    }

    /// <summary>
    /// An entry selected in this list stays clickable even if the set contains it.
    /// </summary>
    private bool IsExcluded(TData datum) => _exclusions.Contains(datum) && !SelectedData.Contains(datum);

    private void MarkExcluded(TListItem? item, bool isExcluded)
    {
        if (item == null)
            return;
        if (isExcluded && !_exclusionAddonLookup.ContainsKey(item))
            (_exclusionAddonLookup[item] = _excludedFactory.Create(item.Node)).Node.StretchToParent();
        else if (!isExcluded && _exclusionAddonLookup.Remove(item, out var addon))
            addon.Dispose();
    }

    protected override void OnItemClicked(TData data)
    {
        if (!IsExcluded(data))
        {
            base.OnItemClicked(data);
            return;
        }
        _signalBus.Fire(
            new AlertSignal(
                "This item is already assigned,\r\n please choose another",
                referenceCallback: popup => popup.SetDismissable()
            ).SetTimer(2)
        );
    }
}
