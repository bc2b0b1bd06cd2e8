using System.Collections;

namespace Velmora;

/// <summary>
/// An area for data from the server. It shows that data is loading, that there is none, or an error with a button to retry. The screen
/// only defines the request and how the answer is shown. The README in this folder has examples.
/// </summary>
public sealed class FromServer : Component
{
    public enum Showing
    {
        Content,
        Waiting,
        Empty,
        Failed,
    }

    /// <summary>Timeout in seconds, after which the player can retry. A later answer is still shown.</summary>
    internal const double Patience = 15;
    private const float Ahead = 160,
        NoticeHeight = 480;

    [Inject(Optional = true)]
    private readonly IService? _service = null;

    private readonly Latest _latest;
    private Label _emptyLine = null!;
    private Node _waiting = null!,
        _empty = null!,
        _failed = null!;
    private RaisedButton? _lead;
    private RaisedButton _again = null!;
    private ListFoot _foot = null!;
    private ScrollView? _scroll;
    private object? _about;
    private Action? _question,
        _last,
        _next;
    private IDisposable? _limit;
    private bool _asking,
        _interrupted,
        _pageFailed;

    public FromServer() => _latest = new(this);

    /// <summary>The parent for everything that shows the answer.</summary>
    public Node Content { get; private set; } = null!;

    public Showing Shows { get; private set; }

    /// <summary>True shows the buttons of this area as secondary, for pages that may add a primary button later.</summary>
    public bool LeavesGold { private get; set; }

    /// <summary>The sentence below the title of the empty state, if it changes.</summary>
    public string EmptyLine
    {
        set => _emptyLine.Text = value;
    }

    /// <param name="face">The picture of the empty state, which also has a title and one sentence.</param>
    /// <param name="lead">Text of the button in the empty state; empty for no button.</param>
    /// <param name="rowHeight">Height of the placeholder rows while loading; 0 shows light bulbs instead.</param>
    /// <param name="columns">Number of placeholder cells side by side.</param>
    public static FromServer On(
        Node place,
        string face,
        string head,
        string line,
        string lead = "",
        Action? onLead = null,
        float rowHeight = 80,
        int columns = 1
    )
    {
        var height = place.Box.Size.Y;
        var part = place.Add<FromServer>();
        part.Content = place.Fill("Content");
        part._waiting = WaitingRows.On(place, rowHeight, columns);
        // When the area fills a page, the notice is a little above the middle.
        var (width, middle) = (place.Box.Size.X, Math.Max(Math.Min(height, NoticeHeight), height * 0.84f));
        part._empty = place.Put("Nothing", 0, 0, width, middle);
        part._lead = part._empty.AddEmpty(face, head, line, lead, height: height);
        part._lead?.Clicked += () => onLead?.Invoke();
        part._emptyLine = part._empty.FindChildren<Label>(true)[1];
        part._failed = place.Put("Failed", 0, 0, width, middle);
        part._again = LostNotice.On(part._failed, height);
        part._again.Clicked += part.TryAgain;
        part._foot = ListFoot.On(place, part.TryAgain);
        part.Show(Showing.Waiting);
        return part;
    }

    // ---- asking

    /// <summary>Sends a request whose answer comes as a whole. Null is an error; an empty collection shows the empty state.</summary>
    /// <param name="about">
    /// The subject of the request, if it can change, such as a game or a tab. While it stays the same, the old answer is shown until
    /// the new one arrives.
    /// </param>
    public void Ask<T>(Func<Task<T?>> question, Action<T> show, object? about = null)
        where T : class =>
        Begin(
            about,
            () =>
                Send(
                    question,
                    answer =>
                    {
                        Arrived(answer is not ICollection { Count: 0 });
                        show(answer);
                    }
                )
        );

    /// <summary>Requests a list page by page. The next page is loaded when the player comes near the end.</summary>
    /// <param name="question">Sends a request. Its argument is the entries that are already loaded.</param>
    /// <param name="show">Shows the first page, and later each answer that replaces the whole list.</param>
    /// <param name="add">Adds a further page; null adds its entries to the list.</param>
    public void Ask<TData, TItem>(
        InfiniteList<TData, TItem> list,
        Func<IReadOnlyList<TData>, Task<Page<TData>?>> question,
        Action<Page<TData>> show,
        Action<Page<TData>>? add = null,
        object? about = null
    )
        where TData : notnull
        where TItem : InfiniteListItem<TData>
    {
        add ??= page => list.AddItems(page.Entries);
        _scroll = list.ScrollRect;
        // Scroll to the top for a new subject.
        if (!Equals(about, _about))
            _scroll?.Offset = default;
        Begin(about, First);

        // A refresh loads as many entries as before, so that the scroll position stays the same.
        void First()
        {
            var wanted = Shows == Showing.Content ? Here().Count : 0;
            Send(
                () => AtLeast(wanted, question),
                page =>
                {
                    Arrived(page.Entries.Count > 0);
                    Take(page, show);
                }
            );
        }
        void Next() => Send(() => question(Here()), page => Take(page, add));
        IReadOnlyList<TData> Here() => list.Data ?? [];

        void Take(Page<TData> page, Action<Page<TData>> put)
        {
            put(page);
            // Stop at an empty page, even if it announces more.
            _next = page.More && page.Entries.Count > 0 ? Next : null;
            ShowFoot();
        }
    }

    /// <summary>For an answer that comes as a signal. The screen must report it with <see cref="Arrived"/>.</summary>
    public void Expect(Action question, object? about = null) =>
        Begin(
            about,
            () =>
            {
                Expect();
                question();
            }
        );

    /// <summary>
    /// Shows the content or the empty state. Call it after a signal, or when the screen itself adds the first entry or removes the
    /// last.
    /// </summary>
    public void Arrived(bool any)
    {
        Answered();
        Show(any ? Showing.Content : Showing.Empty);
    }

    /// <summary>Reports that a signal brought an error instead of an answer.</summary>
    public void Lost() => Fail();

    /// <summary>Repeats the request. The old answer is shown until the new one arrives. Does nothing while a request is running.</summary>
    public void Refresh()
    {
        if (!_asking && _question != null)
            Run(_question);
    }

    private void TryAgain()
    {
        if (!_asking && _last != null)
            Run(_last);
    }

    private void Begin(object? about, Action question)
    {
        if (!Equals(about, _about))
        {
            _next = null;
            Show(Showing.Waiting);
        }
        (_about, _question) = (about, question);
        Run(question);
    }

    private void Run(Action question)
    {
        (_last, _pageFailed) = (question, false);
        if (Shows == Showing.Failed)
            Show(Showing.Waiting);
        ShowFoot();
        question();
    }

    private async void Send<T>(Func<Task<T?>> question, Action<T> arrived)
        where T : class
    {
        var token = Expect();
        T? answer = null;
        try
        {
            answer = await question();
        }
        catch (Exception e)
        {
            Log.Error("A request to the server failed", e);
        }
        if (token.Stale)
            return;
        Answered();
        if (answer == null)
            Fail();
        else
            arrived(answer);
    }

    private static async Task<Page<T>?> AtLeast<T>(int wanted, Func<IReadOnlyList<T>, Task<Page<T>?>> question)
    {
        var entries = new List<T>();
        while (true)
        {
            if (await question(entries) is not { } page)
                return null;
            entries.AddRange(page.Entries);
            if (!page.More || page.Entries.Count == 0 || entries.Count >= wanted)
                return page with { Entries = entries };
        }
    }

    private Latest.Token Expect()
    {
        Answered();
        (_asking, _limit) = (true, App.Timers.After(Patience, Fail));
        return _latest.Begin();
    }

    private void Answered()
    {
        _limit?.Dispose();
        _asking = _interrupted = false;
    }

    // Existing content stays visible. An error for a further page is shown at the end of the list.
    private void Fail()
    {
        Answered();
        _pageFailed = _last != _question;
        if (Shows != Showing.Content)
            Show(Showing.Failed);
        ShowFoot();
    }

    // ---- what is seen

    private void Show(Showing what)
    {
        Shows = what;
        Content.On = what == Showing.Content;
        _waiting.On = what == Showing.Waiting;
        _empty.On = what == Showing.Empty;
        _failed.On = what == Showing.Failed;
        var next = _failed.On ? _again : _lead;
        if (next is { Node.OnInTree: true })
            next.Kind = LeavesGold || HasGoldBeside(next) ? ButtonKind.Secondary : ButtonKind.Primary;
    }

    /// <summary>Whether the page already has another primary button. Then the one of this area becomes secondary.</summary>
    private bool HasGoldBeside(RaisedButton button)
    {
        return Node.FindParent<BasePanel>()?.Node.FindChildren<RaisedButton>().Any(IsSeenGold) == true;

        // Ignore buttons in groups that are faded out, such as another tab. While a whole page fades in, both buttons are in the same
        // group and count.
        bool IsSeenGold(RaisedButton slab) =>
            slab != button
            && slab.Kind == ButtonKind.Primary
            && (slab.Node.FindParent<OpacityGroup>() is not { Alpha: 0 } group || button.Node.FindParent<OpacityGroup>() == group);
    }

    private void ShowFoot() => _foot.Show(_scroll, more: _next != null, _pageFailed);

    protected override void OnFrame()
    {
        if (_next == null || _asking || _pageFailed || Shows != Showing.Content)
            return;
        if (_scroll!.Range.Y - _scroll.Offset.Y <= Ahead)
            Run(_next);
    }

    // A request is cancelled when the screen is hidden. It is repeated when the screen is shown again, unless the screen sends a new
    // one.
    protected override void OnShow()
    {
        if (_service != null)
            _service.OnSocketConnect += OnLineBack;
        if (!_interrupted)
            return;
        Frames.NextLate(() =>
        {
            if (_interrupted && ActiveAndEnabled)
                Run(_last!);
        });
    }

    // Retry after a reconnect.
    private void OnLineBack()
    {
        if (Shows == Showing.Failed || _pageFailed)
            TryAgain();
    }

    protected override void OnHide()
    {
        if (_service != null)
            _service.OnSocketConnect -= OnLineBack;
        if (!_asking)
            return;
        Answered();
        _interrupted = true;
    }
}
