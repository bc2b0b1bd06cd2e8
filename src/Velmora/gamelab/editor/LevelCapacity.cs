namespace Velmora;

/// <summary>
/// Keeps a level within the limits of a round. A new item that does not fit is refused. An item that no longer fits after the player
/// moved or enlarged it returns to its last good state.
/// </summary>
/// <param name="countMissing">Counts the items of the level that a round would leave out.</param>
/// <param name="tellFull">Tells the player that the level is full.</param>
public sealed class LevelCapacity(Func<int> countMissing, Action tellFull)
{
    // Items that a round leaves out already, such as those of a level from before there were limits. They are not the player's fault.
    private int _missing;

    // The item that was added or selected last, with its configuration from when it still fitted.
    private (GameLabWorkspaceItem? Item, string? Record) _watched;

    /// <summary>Call when all items of an opened level were made.</summary>
    public void Begin() => (_missing, _watched) = (countMissing(), default);

    public bool HasRoomFor(GameLabWorkspaceItem added)
    {
        if (!AllHaveRoom())
            return false;
        Watch(added);
        return true;
    }

    /// <summary>Call when the player selects an item. Checks the one selected before.</summary>
    public void Select(GameLabWorkspaceItem item)
    {
        PutBackIfFull();
        Watch(item);
    }

    /// <summary>Call when the player may have changed the selected item.</summary>
    public void PutBackIfFull()
    {
        if (!_watched.Item.Exists() || _watched.Item.WorkspaceAsset is not { } thing)
            return;
        var record = thing.GetConfigJson();
        if (record == _watched.Record)
            return;
        if (AllHaveRoom())
            _watched.Record = record;
        else
            _ = thing.Setup(_watched.Record);
    }

    private void Watch(GameLabWorkspaceItem item) => _watched = (item, item.AssetInfo?.configJson);

    private bool AllHaveRoom()
    {
        var missing = countMissing();
        if (missing <= _missing)
        {
            _missing = missing;
            return true;
        }
        tellFull();
        // Count again after the refused item was removed: the picture of another item may have loaded late and pushed the level over the
        // limit.
        Frames.Next(() => _missing = countMissing());
        return false;
    }
}
