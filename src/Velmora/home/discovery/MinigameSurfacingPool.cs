namespace Velmora;

/// <summary>
/// The game keys of one server list that were loaded so far. More are loaded when a caller asks for entries beyond them.
/// </summary>
public class MinigameSurfacingPool(string listKey, string? subType, IService service, MiniGameManager miniGameManager)
{
    private const double WaitForOther = 0.5;
    private static readonly TimeSpan StaysFresh = TimeSpan.FromMinutes(2);

    private readonly List<string> _minigameKeys = [];
    private readonly Dictionary<string, string?> _minigameMetadata = [];
    private string? _pagingToken = "";
    private bool _updatingList;
    private DateTimeOffset _asked;

    [Service]
    public sealed class Factory : Factory<string, string, MinigameSurfacingPool>;

    /// <summary>The server has no more entries.</summary>
    public bool endOfData { get; private set; }

    /// <summary>Adds a page of keys.</summary>
    public void UpdatePoolMinigames(RLData entry)
    {
        if (_minigameKeys.Count == 0)
            _asked = App.Clock.UtcNow;
        foreach (var key in entry.GetStringList("minigameKeys") ?? [])
        {
            if (!_minigameKeys.Contains(key))
                _minigameKeys.Add(key);
        }

        foreach (var record in entry.GetRLDataList("minigameMetadata") ?? [])
        {
            if (record.GetString("key") is not { } key)
                continue;
            if (_minigameMetadata.ContainsKey(key))
                Log.Warn("Duplicate keys in surfacing metadata " + key);
            _minigameMetadata[key] = record.GetString("metadataJson");
        }
        if (entry.GetBoolean("more") is { } more)
            endOfData = !more;
        _pagingToken = entry.GetString("pagingToken");
    }

    /// <summary>Returns the entries from the offset on. Locked games are left out but count for the offset.</summary>
    public async Task<List<SurfacingItemInfo>> GetMinigameKeys(int entries, int offset)
    {
        var additional = offset + entries - _minigameKeys.Count;
        if (additional >= 1 && !endOfData)
        {
            if (!_updatingList)
            {
                await GetKeysFromServer(additional);
            }
            // Another request is running. Wait for it while there is nothing to return, because an empty page would look like an error.
            else
            {
                do await Task.Delay(TimeSpan.FromSeconds(WaitForOther), App.Timers);
                while (_updatingList && _minigameKeys.Count <= offset);
            }
        }
        return _minigameKeys
            .Skip(offset)
            .Where(key => !miniGameManager.IsLocal(key) || !miniGameManager.IsLocked(key))
            .Select(key => new SurfacingItemInfo { key = key, metadataJson = _minigameMetadata.GetValueOrDefault(key) })
            .ToList();
    }

    public async Task GetKeysFromServer(int additionalEntries)
    {
        if (additionalEntries < 1)
            return;
        _updatingList = true;
        var reply = await service.Ask(BuildRequest(additionalEntries));
        _updatingList = false;
        if (reply is not { HasErrors: false })
        {
            Log.Error("Error requesting keys from server " + listKey);
            return;
        }
        var lists = reply.ScriptData?.GetRLDataList("SurfacingLists");
        if (lists is not { Count: > 0 })
        {
            endOfData = true;
        }
        else
        {
            foreach (var list in lists.Where(list => list.GetString("key") == listKey))
                UpdatePoolMinigames(list);
        }
    }

    /// <summary>
    /// Loads the list again if the last request was over two minutes ago, because games may have been added or removed. After a failure
    /// the old list stays.
    /// </summary>
    /// <returns>True when the list has other games now.</returns>
    public async Task<bool> Renew()
    {
        if (_updatingList || _minigameKeys.Count == 0 || App.Clock.UtcNow - _asked < StaysFresh)
            return false;
        var (token, known) = (_pagingToken, _minigameKeys.ToList());
        _pagingToken = "";
        var request = BuildRequest(known.Count);
        _pagingToken = token;
        _updatingList = true;
        var reply = await service.Ask(request);
        _updatingList = false;
        var list = reply is { HasErrors: false }
            ? reply.ScriptData?.GetRLDataList("SurfacingLists")?.FirstOrDefault(list => list.GetString("key") == listKey)
            : null;
        if (list == null)
            return false;
        Reset();
        _minigameMetadata.Clear();
        UpdatePoolMinigames(list);
        return !_minigameKeys.SequenceEqual(known);
    }

    protected virtual LogEventRequest_ListMinigameRequest BuildRequest(int additionalEntries)
    {
        var request = new LogEventRequest_ListMinigameRequest()
            .Set_type(listKey)
            .Set_entries(additionalEntries)
            .Set_pagingToken(_pagingToken);
        return string.IsNullOrEmpty(subType) ? request : request.Set_subtype(subType);
    }

    public void Reset() => _minigameKeys.Clear();
}

/// <summary>A pool that always requests one genre.</summary>
public sealed class GenreSurfacingPool(string listKey, string genrePath, IService service, MiniGameManager miniGameManager)
    : MinigameSurfacingPool(listKey, "", service, miniGameManager)
{
    [Service]
    public new sealed class Factory : Factory<string, string, GenreSurfacingPool>;

    protected override LogEventRequest_ListMinigameRequest BuildRequest(int additionalEntries) =>
        base.BuildRequest(additionalEntries).Set_subtype(genrePath);
}
