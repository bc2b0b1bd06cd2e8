using System.Numerics;

namespace Velmora;

/// <summary>
/// A leaderboard of any length. It holds sixty rows at a time and loads others while the player scrolls up or down. When the player's own
/// row is out of sight, it is pinned at the bottom.
/// </summary>
public abstract class BoardList<TEntry, TRow> : InfiniteList<TEntry, TRow>
    where TEntry : LeaderboardDataResponse._LeaderboardData
    where TRow : AbstractLeaderboadCell<TEntry>
{
    private const int PAGE_SIZE = 20,
        Window = 3 * PAGE_SIZE;
    private const float EDGE_OF_LIST_COOLDOWN = 0.5f,
        Gap = 12;

    /// <summary>Distance to the end, in pixels, at which more rows are loaded.</summary>
    private const float Ahead = 800;

    [Inject]
    protected readonly ILocalUser _localUser = null!;

    [Inject]
    protected readonly DisplayManager _displayManager = null!;

    private readonly Latest _latest;
    private FromServer _answer = null!;
    private Node _foot = null!;
    private float _rowHeight,
        _covered;
    private TRow? _pinned;
    private TEntry? _own,
        _ownRow;
    private bool _leaderboardFullyLoaded,
        _loading;
    private double _nextRefreshTime = double.PositiveInfinity;
    private int _pageOffset;

    protected BoardList() => _latest = new(this);

    /// <summary>The board failed to load, so nothing is shown.</summary>
    protected bool HasFailed => _answer.Shows == FromServer.Showing.Failed;

    /// <summary>The rows from this offset on; null when the request failed.</summary>
    protected abstract Task<BoardPage<TEntry>?> Load(int count, int offset);

    /// <summary>The player's own entry; empty when the player is not on the board, null when the request failed.</summary>
    protected abstract Task<IReadOnlyList<TEntry>?> LoadOwn();

    /// <summary>Called after new rows were laid out. Override it to add lines between them.</summary>
    protected virtual void OnRows(BoardPage<TEntry> page) { }

    protected virtual void OnTap(TRow row)
    {
        if (row is { isLocalPlayer: false, Player: { } player })
            _displayManager.ShowProfileCard(player);
    }

    /// <param name="place">A node that ends at the screen's lower edge.</param>
    /// <param name="rowHeight">Height of a row without the gap of 12.</param>
    /// <param name="covered">Height of the lower part that the page's footer covers.</param>
    /// <param name="closing">Text below the last row of a short board.</param>
    protected static TList Put<TList>(
        Node place,
        float rowHeight,
        string head,
        string line,
        float covered = 0,
        string closing = "Every week the board begins anew."
    )
        where TList : BoardList<TEntry, TRow>, new()
    {
        var answer = FromServer.On(place, "icons/trophy", head, line, rowHeight: rowHeight);
        answer.Content.AddScrollingColumn(padding: new(0, 0, 20, (int)(rowHeight + 2 * Gap + covered)));
        ListClosing.On(answer.Content, "icons/trophy", "There is room for more", closing);
        var list = answer.Content.Add<TList>();
        (list._answer, list._rowHeight, list._covered) = (answer, rowHeight, covered);
        list._foot = answer.Content.PutLow("Own", rowHeight + 2 * Gap + covered);
        list._foot.AddBox(Kit.Floor);
        list._foot.AddFade(-Kit.ListEnd);
        list._foot.On = false;
        return list;
    }

    protected override void InitLayoutElement(TEntry data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = _rowHeight + Gap;

    private bool IsOwn(TEntry entry) => entry.UserId == _localUser.velmoraID;

    // ---- loading while scrolling

    /// <summary>Shows a board from the top. If it is the same board, the old rows stay until the new ones have loaded.</summary>
    protected void Open(object board)
    {
        _latest.Dispose();
        _loading = false;
        _own = null;
        _answer.Ask(
            () => Load(Window, 0),
            page =>
            {
                _answer.Arrived(page.Entries.Count > 0);
                Show(page, 0);
                ScrollRect!.Position = Vector2.One;
                _nextRefreshTime = App.Clock.RawTime + EDGE_OF_LIST_COOLDOWN;
                if (_own == null)
                    FindOwn();
            },
            board
        );
    }

    private async void FindOwn()
    {
        var token = _latest.Begin();
        var own = await LoadOwn();
        if (!token.Stale && own is [var entry, ..])
            _own = entry;
    }

    protected override void OnFrame()
    {
        if (_answer.Shows != FromServer.Showing.Content)
            return;
        LimitGlide(ScrollRect!);
        if (_loading || App.Clock.RawTime < _nextRefreshTime)
            return;
        var (offset, range) = (ScrollRect!.Offset.Y, ScrollRect.Range.Y);
        if (!_leaderboardFullyLoaded && range - offset <= Ahead)
            MoveTo(_pageOffset + 1);
        else if (_pageOffset > 0 && offset <= Ahead)
            MoveTo(_pageOffset - 1);
    }

    /// <summary>Limits the scroll speed to the speed at which rows can load. Otherwise the list would stop at its last row.</summary>
    private void LimitGlide(ScrollView scroll)
    {
        var maxSpeed = PAGE_SIZE * (_rowHeight + Gap) / EDGE_OF_LIST_COOLDOWN;
        var (up, down) = (_pageOffset > 0 ? maxSpeed : float.MaxValue, _leaderboardFullyLoaded ? float.MaxValue : maxSpeed);
        scroll.Velocity = new(0, Math.Clamp(scroll.Velocity.Y, -up, down));
    }

    private async void MoveTo(int page)
    {
        _loading = true;
        var token = _latest.Begin();
        var answer = await Load(Window, page * PAGE_SIZE);
        if (token.Stale)
            return;
        _loading = false;
        // Wait longer after a failure.
        _nextRefreshTime = App.Clock.RawTime + (answer == null ? 5 : 1) * EDGE_OF_LIST_COOLDOWN;
        if (answer == null)
            return;
        if (answer.Entries.Count == 0)
        {
            _leaderboardFullyLoaded = true;
            return;
        }
        // Scroll so that the first row of both pages keeps its position.
        var kept = Math.Max(page, _pageOffset) * PAGE_SIZE;
        var before = TopOf(kept);
        Show(answer, page);
        ScrollRect!.Shift(new(0, before - TopOf(kept)));
    }

    private float TopOf(int place) =>
        Data is { } rows && place - _pageOffset * PAGE_SIZE is var index && index < rows.Count
            ? GetLayoutElementForData(rows[index])!.TopEdgeLocalPos
            : 0;

    private void Show(BoardPage<TEntry> page, int number)
    {
        _pageOffset = number;
        _leaderboardFullyLoaded = page.Entries.Count < Window || page.Entries[^1].Rank == page.Total;
        _own = page.Entries.FirstOrDefault(IsOwn) ?? _own;
        Init(page.Entries);
        OnRows(page);
    }

    protected override void OnHide()
    {
        base.OnHide();
        _loading = false;
    }

    // ---- the player's own row

    protected override void InitListItem(TRow listItem, TEntry data)
    {
        base.InitListItem(listItem, data);
        listItem.SetClickCallback(_ => OnTap(listItem));
        if (IsOwn(data))
            _ownRow = data;
    }

    protected override void DespawnListItem(DataElement dataElement)
    {
        base.DespawnListItem(dataElement);
        if (IsOwn(dataElement.data))
            _ownRow = null;
    }

    /// <summary>Whether the row is completely above the page's footer.</summary>
    private bool InSight(TEntry row)
    {
        if (_covered <= 0)
            return true;
        var (view, area) = (ScrollRect!.Viewport, Layout.Node.Box.Area);
        var end = area.Top + GetLayoutElementForData(row)!.BotEdgeLocalPos + Gap;
        return view.ToLocal(Layout.Node.ToWorld(new(area.X, end))).Y >= view.Box.Area.Y + _covered;
    }

    protected override void OnLaidOut()
    {
        base.OnLaidOut();
        var pinned = _own != null && (_ownRow == null || !InSight(_ownRow));
        if (pinned && _pinned?.Data != _own)
            Pin(_own!);
        if (_foot.On != pinned)
            _foot.On = pinned;
    }

    private void Pin(TEntry own)
    {
        if (_pinned == null)
        {
            _pinned = GetItemFactory()!.Create(_foot);
            _pinned.Node.At(0, Gap, Look.Width, _rowHeight);
            _pinned.SetClickCallback(_ => OnTap(_pinned));
        }
        _pinned.SetData(own);
    }
}
