/*
 * Tests a part of a screen that requests data and shows waiting, content, empty or failed. Ask
 * sends a request whose answer stays open as a task in _asked, and Answer completes it later, so a
 * test decides the order in which answers arrive. _here keeps the entry count passed with each
 * request, which shows where a page was asked to begin. Time moves only through the host, so
 * timeouts need no real waiting.
 */
namespace Velmora.Tests;

public sealed class FromServerTests : IDisposable
{
    private const int PageSize = 20;

    private readonly AppHost _host = new();
    private readonly Scope _scope;
    private readonly FromServer _part;
    private readonly Words _list;
    private readonly List<TaskCompletionSource<Page<string>?>> _asked = [];
    private readonly List<int> _here = [];

    public FromServerTests()
    {
        var place = new Node("Place");
        place.Box.Size = new(750, 800);
        _part = FromServer.On(place, "critters/owl", "Nobody here yet", "Say hello first.");
        _part.Content.AddScrolling<InfiniteVerticalLayoutGroup>().childForceExpandHeight = false;
        _list = _part.Content.Add<Words>();
        _scope = _list.FillPool();
    }

    public void Dispose()
    {
        _scope.Dispose();
        _host.Dispose();
    }

    private void Ask(object? about = null) =>
        _part.Ask(
            _list,
            here =>
            {
                _here.Add(here.Count);
                _asked.Add(new());
                return _asked[^1].Task;
            },
            page => _list.Init(page.Entries),
            about: about
        );

    /// <summary>
    /// The question is the index of the request in sending order. A null page means that the
    /// request failed. Each question can be answered only once, since SetResult throws on a
    /// completed task.
    /// </summary>
    private void Answer(int question, Page<string>? page)
    {
        _asked[question].SetResult(page);
        _host.StepFor(0.1);
    }

    private static Page<string> Words20(string name, bool more = true) =>
        new([.. Enumerable.Range(0, PageSize).Select(i => name + i)], more);

    private RaisedButton TryAgain => _part.Node.FindChildren<RaisedButton>().Single(slab => slab.Node.Name == "Try again");

    /// <summary>
    /// Reaching the end makes the list ask for its next page if the last one said there are more.
    /// The short wait gives it time to do so.
    /// </summary>
    private void ScrollToEnd()
    {
        _list.ScrollRect!.Position = default;
        _host.StepFor(0.1);
    }

    [Fact]
    public void A_late_answer_to_an_older_request_is_ignored()
    {
        Ask("cats");
        Ask("dogs");
        Answer(0, new(["cat"]));
        Assert.Equal(FromServer.Showing.Waiting, _part.Shows);
        Answer(1, new(["dog"]));
        Assert.Equal(["dog"], _list.Data!);
        // For the same subject, the old answer stays even if the new request fails.
        Ask("dogs");
        Answer(2, null);
        Assert.Equal((FromServer.Showing.Content, "dog"), (_part.Shows, _list.Data!.Single()));
    }

    [Fact]
    public void Fast_taps_on_try_again_send_one_request()
    {
        Ask();
        Answer(0, null);
        Assert.Equal(FromServer.Showing.Failed, _part.Shows);
        // The node is kept, so the second tap goes to the same button even after the first has
        // changed the view.
        var button = TryAgain.Node;
        _host.Tap(button);
        _host.Tap(button);
        _host.StepFor(0.5);
        Assert.Equal((2, FromServer.Showing.Waiting), (_asked.Count, _part.Shows));
        Answer(1, new([]));
        Assert.Equal(FromServer.Showing.Empty, _part.Shows);
    }

    [Fact]
    public void A_failed_page_keeps_the_list_and_can_be_retried_at_its_end()
    {
        Ask();
        Answer(0, Words20("a"));
        Assert.Single(_asked);
        ScrollToEnd();
        Answer(1, null);
        // Two more seconds show that a failed page is not requested again by itself; that takes a
        // tap on the button at the end of the list.
        _host.StepFor(2);
        Assert.Equal((2, PageSize), (_asked.Count, _list.Data!.Count));
        ScrollToEnd();
        _host.Tap(TryAgain.Node);
        Answer(2, Words20("b", more: false));
        ScrollToEnd();
        // The retry passes 20 again, as the failed page added nothing. The last scroll sends no
        // fourth request, because page b came with more set to false.
        Assert.Equal([0, PageSize, PageSize], _here);
        Assert.Equal(("b19", 2 * PageSize * Words.RowHeight), (_list.Data![^1], _list.ScrollRect!.Content.Box.Height));
        Assert.Empty(_part.Node.FindChildren<RaisedButton>());
    }

    [Fact]
    public void A_refresh_keeps_the_length_and_scroll_position_of_a_long_list()
    {
        Ask();
        Answer(0, Words20("a"));
        ScrollToEnd();
        Answer(1, Words20("b"));
        var place = _list.ScrollRect!.Offset;
        // The list holds two pages, so a refresh needs two requests, numbers 2 and 3. The second
        // Refresh call adds none, which gives 4 in total. The old entries stay until both pages
        // are there: after page c alone, the first entry is still a0.
        _part.Refresh();
        _part.Refresh();
        Answer(2, Words20("c"));
        Assert.Equal("a0", _list.Data![0]);
        Answer(3, Words20("d"));
        Assert.Equal((4, "c0", "d19"), (_asked.Count, _list.Data![0], _list.Data[^1]));
        Assert.Equal(place, _list.ScrollRect.Offset);
    }

    [Fact]
    public void A_request_without_an_answer_fails_after_the_timeout()
    {
        Ask();
        _host.StepFor(FromServer.Patience + 1);
        Assert.Equal(FromServer.Showing.Failed, _part.Shows);
        // An answer after the timeout is still shown.
        Answer(0, new(["a"]));
        Assert.Equal(FromServer.Showing.Content, _part.Shows);
    }

    [Fact]
    public void A_request_is_repeated_when_its_screen_is_shown_again()
    {
        Ask();
        // The answer arrives while the part is hidden. Showing it again sends request 1, and the
        // list ends with that newer answer.
        _part.Node.On = false;
        Answer(0, new(["old"]));
        _host.StepFor(FromServer.Patience + 1);
        _part.Node.On = true;
        _host.StepFor(0.1);
        Answer(1, new(["new"]));
        Assert.Equal(["new"], _list.Data!);
        // If the screen itself sends a request when it is shown, none is repeated.
        Ask();
        _part.Node.On = false;
        _part.Node.On = true;
        Ask();
        _host.StepFor(0.1);
        Assert.Equal(4, _asked.Count);
    }

    [Fact]
    public void A_missing_signal_can_be_retried_and_its_arrival_shows_the_content()
    {
        var asked = 0;
        _part.Expect(() => asked++);
        _host.StepFor(FromServer.Patience + 1);
        _host.Tap(TryAgain.Node);
        _part.Arrived(any: true);
        // After Arrived, the timeout must no longer turn the content into a failure.
        _host.StepFor(FromServer.Patience + 1);
        Assert.Equal((2, FromServer.Showing.Content), (asked, _part.Shows));
    }
}
