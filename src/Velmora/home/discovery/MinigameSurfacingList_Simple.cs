/*
 * Base of the rows that show the first games of a list. Build creates the row for a subclass, and
 * Init binds a list, hides the row and starts loading. LoadListData first shows what the manager
 * returns, then asks it to renew the list and loads again only if the games have changed. Each
 * load carries a token from _latest, so the result of an overtaken load is dropped.
 */
using System.Numerics;

namespace Velmora;

/// <summary>The first games of a list, as a row that scrolls horizontally.</summary>
public abstract class MinigameSurfacingList_Simple : MiniGameSurfacingList
{
    private Latest _latest = null!;
    protected Label _titleLabel = null!;

    public List<SurfacingItemInfo> FullData { get; private set; } = [];

    protected virtual int Wanted => ListData!.pageSize;

    protected static Node Build<T>(Vector2 cell, float gap)
        where T : MinigameSurfacingList_Simple, new()
    {
        // Room for parts that are higher than the tiles, such as roofs and shadows.
        const int overhang = 16;
        var node = new Node("Row");
        node.Box.Size = new(Look.Width, 66 + cell.Y);
        var list = node.Add<T>();
        list._latest = new Latest(list);
        list._clearOnDisable = false;
        list._titleLabel = node.Text("", TextStyle.Head, Look.Margin, 0, 480, 50).OneLine().OnSky();
        // The window starts at 50 instead of 66 and is 16 higher than a tile, so its bottom still
        // meets the row's bottom at 66 + cell.Y.
        var window = node.Put("Window", 0, 66 - overhang, Look.Width, cell.Y + overhang);
        var grid = window.AddScrollingRow(cell, gap);
        // Pushes the tiles back down by the 16 that the window was raised, so they start at 66
        // again.
        grid.padding = grid.padding with { Top = overhang };
        (list.ScrollRect, list.Layout) = (window.Get<ScrollView>(), grid);
        (list.CalculateVisibilityHorizontal, list.CalculateVisibilityVertical, list.HorizontalVisibilityBuffer) = (true, false, 100);
        return node;
    }

    /// <summary>Sets the list. The row becomes visible when its first games have loaded.</summary>
    public virtual void Init(
        SurfacingListData listData,
        Action<MinigameDetails, SurfacingListData> onClickCallback,
        Vector2 scrollOffset = default
    )
    {
        // Ends the profile subscription of the previous binding. Without this, each Init would add
        // one more reload per signal.
        UntilRebound.Dispose();
        _titleLabel.Text = listData.displayName;
        ListData = listData;
        ScrollRect!.Offset = scrollOffset;
        Init([], item => onClickCallback(item.minigameDetails!, listData));
        // Must come before the load: OnListDataLoaded turns the node on and plays the entrance
        // only if it was off.
        Node.On = false;
        _ = LoadListData();
        // These two lists are read from the local user, so a profile update can change them.
        if (listData.listType is not (MinigameSurfacingListType.Favorites or MinigameSurfacingListType.Recent))
            return;
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.isLocalPlayer)
                    _ = LoadListData();
            })
            .In(UntilRebound);
    }

    /// <summary>Refreshes the tiles after the row was hidden for a while.</summary>
    public void RefreshItems()
    {
        // Favourites may have been added or removed meanwhile, so the entries are loaded again.
        // Other lists keep their entries and only redraw the tiles.
        if (ListData?.listType == MinigameSurfacingListType.Favorites)
        {
            _ = LoadListData();
        }
        else
        {
            foreach (var item in ListItems ?? [])
                item.Refresh();
        }
    }

    public async Task LoadListData()
    {
        if (ListData is not { } list)
            return;
        var token = _latest.Begin();
        await Load(list, token);
        // The token is checked on both sides of Renew, because another load can begin during
        // either wait. Renew returns false for lists that have no server pool, so those load once.
        if (!token.Stale && await _minigameSurfacingManager.Renew(list) && !token.Stale)
            await Load(list, token);
    }

    private async Task Load(SurfacingListData list, Latest.Token token)
    {
        var (entries, complete) = await _minigameSurfacingManager.GetMinigameSurfacingList(list, Wanted, 0);
        if (token.Stale)
            return;
        if (entries.Count > 0)
            OnListDataLoaded(entries, complete);
        // A failed request leaves the row as it was. A list that is now empty hides it.
        else if (complete)
            Node.On = false;
    }

    protected virtual void OnListDataLoaded(List<SurfacingItemInfo> data, bool complete)
    {
        // Read before the node is turned on, so that a reload of a visible row does not repeat the
        // entrance.
        var isNew = !Node.On;
        FullData = data;
        Node.On = true;
        UpdateData(data);
        if (isNew)
            PlayEntrance();
    }

    public override void Reset()
    {
        base.Reset();
        if (ListData == null)
            return;
        // Also keeps LoadListData from starting until Init binds a list again.
        ListData = null;
        FullData = [];
        ClearListData();
    }
}
