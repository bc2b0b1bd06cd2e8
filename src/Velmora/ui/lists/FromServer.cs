using System.Collections;

namespace Velmora;

/// <summary>
/// A place for what comes from the server. It shows that the player waits, that there is nothing, or that it failed and
/// can be tried again; the screen only says what to ask and how the answer looks. The guide beside this file has examples.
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

    /// <summary>After so many seconds without an answer the player may try again. One that comes later still counts.</summary>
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

    /// <summary>What the answer fills: lists, rows, whatever the screen puts here.</summary>
    public Node Content { get; private set; } = null!;

    public Showing Shows { get; private set; }

    /// <summary>For pages whose own gold button may come after the answer.</summary>
    public bool LeavesGold { private get; set; }

    /// <summary>The sentence below "nothing here", where it changes.</summary>
    public string EmptyLine
    {
        set => _emptyLine.Text = value;
    }

    /// <param name="face">The picture for "nothing here", with a head and one sentence.</param>
    /// <param name="lead">Words of a button that leads on from there.</param>
    /// <param name="rowHeight">Of the rows that stand in while the player waits; 0 for content without rows.</param>
    /// <param name="columns">Of cells in place of rows.</param>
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
        // On a page of its own a notice sits a little above the middle.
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

    /// <summary>Asks for something that comes whole. No answer (null) is a failure, an empty collection is "nothing here".</summary>
    /// <param name="about">
    /// What the question is about, where that changes: a game, a tab. About the same thing the old answer stays until the new
    /// one is there.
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

    /// <summary>Asks for a list page by page, the next one when the player comes near the end.</summary>
    /// <param name="question">Gets the entries that are here already.</param>
    /// <param name="show">Takes the first page, and later whatever replaces all that is shown.</param>
    /// <param name="add">Takes each further page; without it the list does.</param>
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
        // Something else is looked at from its beginning.
        if (!Equals(about, _about))
            _scroll?.Offset = default;
        Begin(about, First);

        // Asked again it brings as much as the player has seen, so that the list stays where it is.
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
            // An empty page ends the list, whatever it promises.
            _next = page.More && page.Entries.Count > 0 ? Next : null;
            ShowFoot();
        }
    }

    /// <summary>Asks for something that comes as a signal; the screen tells of it with <see cref="Arrived"/>.</summary>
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
    /// Something is here, or nothing: after a signal, or when the screen itself added the first entry or removed the last.
    /// </summary>
    public void Arrived(bool any)
    {
        Answered();
        Show(any ? Showing.Content : Showing.Empty);
    }

    /// <summary>The signal says that no answer could be had.</summary>
    public void Lost() => Fail();

    /// <summary>Asks the same again; what is shown stays until the answer is there. While one is awaited it does nothing.</summary>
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
            Log.Error("A question to the server failed", e);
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

    // What is shown stays; only a further page says that it is missing.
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

    /// <summary>The page names another next step: what this place offers steps back.</summary>
    private bool HasGoldBeside(RaisedButton button)
    {
        return Node.FindParent<BasePanel>()?.Node.FindChildren<RaisedButton>().Any(IsSeenGold) == true;

        // What is faded out, such as the offers of another tab, is no next step. A page that fades in has both buttons.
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

    // Nobody waits for an answer to a hidden screen. Who comes back does, unless the screen asks anew by itself.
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

    // What failed with the line comes back with it.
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
