using System.Numerics;

namespace Velmora;

/// <summary>
/// A board of any length, as a window of sixty rows that moves with the player in both directions. Whoever is not among the
/// rows in sight stands at the foot, so that everybody finds their own place.
/// </summary>
public abstract class BoardList<TEntry, TRow> : InfiniteList<TEntry, TRow>
    where TEntry : LeaderboardDataResponse._LeaderboardData
    where TRow : AbstractLeaderboadCell<TEntry>
{
    private const int PAGE_SIZE = 20,
        Window = 3 * PAGE_SIZE;
    private const float EDGE_OF_LIST_COOLDOWN = 0.5f,
        Gap = 12;

    /// <summary>The next rows are asked for before the player comes to the end.</summary>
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

    /// <summary>Nothing is shown because the board did not come.</summary>
    protected bool HasFailed => _answer.Shows == FromServer.Showing.Failed;

    /// <summary>The rows from this place on; none (null) when the server did not say.</summary>
    protected abstract Task<BoardPage<TEntry>?> Load(int count, int offset);

    /// <summary>The player's own entry, or nothing; null when the server did not say.</summary>
    protected abstract Task<IReadOnlyList<TEntry>?> LoadOwn();

    /// <summary>New rows stand: the place for what belongs between them.</summary>
    protected virtual void OnRows(BoardPage<TEntry> page) { }

    protected virtual void OnTap(TRow row)
    {
        if (row is { isLocalPlayer: false, Player: { } player })
            _displayManager.ShowProfileCard(player);
    }

    /// <param name="place">Reaches down to the screen's lower edge.</param>
    /// <param name="rowHeight">Of a row alone; rows stand 12 apart.</param>
    /// <param name="covered">So much of its lower end lies under the page's footer.</param>
    /// <param name="closing">Below the last of a few rows.</param>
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

    // ---- the window

    /// <summary>Shows a board from its top. The old rows stay until the new ones are here, unless it is another board.</summary>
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

    /// <summary>No faster than new rows can come: a harder fling would run into the last one and stand still there.</summary>
    private void LimitGlide(ScrollView scroll)
    {
        var most = PAGE_SIZE * (_rowHeight + Gap) / EDGE_OF_LIST_COOLDOWN;
        var (up, down) = (_pageOffset > 0 ? most : float.MaxValue, _leaderboardFullyLoaded ? float.MaxValue : most);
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
        // A line that is down is not asked twice a second.
        _nextRefreshTime = App.Clock.RawTime + (answer == null ? 5 : 1) * EDGE_OF_LIST_COOLDOWN;
        if (answer == null)
            return;
        if (answer.Entries.Count == 0)
        {
            _leaderboardFullyLoaded = true;
            return;
        }
        // The first row that both windows have stays where it is.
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

    // ---- the own row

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

    /// <summary>Under a footer only the last bit of a row would show: there the whole row has to stand above it.</summary>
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
