namespace Velmora;

/// <summary>
/// Keeps a level to what a round can show. A thing that finds no room is refused when it is added, and goes back when it was moved or has
/// grown.
/// </summary>
/// <param name="countMissing">Things of the level that a round leaves out.</param>
/// <param name="tellFull">Tells the player why a thing goes.</param>
public sealed class LevelCapacity(Func<int> countMissing, Action tellFull)
{
    // Things that a round leaves out though the player cannot help it: a level from before there were limits may have some.
    private int _missing;

    // The thing that was added or selected last, and its record from when there was room for it.
    private (GameLabWorkspaceItem? Item, string? Record) _watched;

    /// <summary>Call when all things of an opened level stand.</summary>
    public void Begin() => (_missing, _watched) = (countMissing(), default);

    public bool HasRoomFor(GameLabWorkspaceItem added)
    {
        if (!AllHaveRoom())
            return false;
        Watch(added);
        return true;
    }

    /// <summary>Another thing is being changed from now on.</summary>
    public void Select(GameLabWorkspaceItem item)
    {
        PutBackIfFull();
        Watch(item);
    }

    /// <summary>Call when the player may have changed the selected thing.</summary>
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
        // The picture of an older thing may have loaded late. Then that thing is still missing when the refused one has gone.
        Frames.Next(() => _missing = countMissing());
        return false;
    }
}
