/*
 * Shows a list from the server in its different states by answering its request with a prepared
 * task. Open builds the page, links a player board to a FromServer part and passes the number of
 * entries on the board to the answer function. A task that never ends keeps the list waiting, null
 * means failure, and a page means success even when it is empty. PartFailed does without Open and
 * a board, because its list sits in a card.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>A list from the server while it loads, after a failure, and with its data.</summary>
internal static class FromServerExhibits
{
    /// <summary>
    /// More is true so that the list expects a second page, which RestFailed needs.
    /// </summary>
    private static readonly Page<PlayerBoard.Entry> FirstPage = new([.. PlayerBoard.Players(20)], More: true);

    private static FromServer Open(Node page, Func<int, Task<Page<PlayerBoard.Entry>?>> answer)
    {
        var scope = ListExhibits.Open();
        page.Ground();
        page.AddPageHead("Followers", "Whoever comes from the server");
        var part = FromServer.On(
            page.Put("Players", 0, 130, Look.Width, Look.Height - 130),
            "critters/owl",
            "Nobody follows you yet",
            "Play a duel and make yourself a name.",
            "Find players",
            rowHeight: 96
        );
        var board = PlayerBoard.On(part.Content, scope);
        part.Ask(board, here => answer(here.Count), found => board.Init(found.Entries));
        return part;
    }

    /// <summary>
    /// Nothing completes this task source, so the answer stays open for as long as the exhibit is
    /// shown.
    /// </summary>
    [Exhibit("server/waiting", After = 1)]
    private static void Waiting(Node page) => Open(page, _ => new TaskCompletionSource<Page<PlayerBoard.Entry>?>().Task);

    [Exhibit("server/empty")]
    private static void Empty(Node page) => Open(page, _ => Task.FromResult<Page<PlayerBoard.Entry>?>(new([])));

    [Exhibit("server/failed")]
    private static void Failed(Node page) => Open(page, _ => Task.FromResult<Page<PlayerBoard.Entry>?>(null));

    [Exhibit("server/filled")]
    private static void Filled(Node page) => Open(page, _ => Task.FromResult<Page<PlayerBoard.Entry>?>(FirstPage));

    /// <summary>The first page has loaded and the second one has failed.</summary>
    [Exhibit("server/rest-failed", After = 1)]
    private static void RestFailed(Node page)
    {
        // The first request comes with 0 entries and gets the 20 of FirstPage. The next one comes
        // with a count above 0 and gets null, so only the rest fails.
        var part = Open(page, here => Task.FromResult(here == 0 ? FirstPage : null));
        // The scroll view is looked up at the end of the next frame, not while the page is being
        // built, and is set back to its zero position.
        Frames.EndOfNext(() => part.Node.FindChild<ScrollView>()!.Position = default);
    }

    /// <summary>A list that fills only a part of the page.</summary>
    [Exhibit("server/part-failed")]
    private static void PartFailed(Node page)
    {
        page.Ground();
        var card = page.AddCard("Board", 25, 130, 700, 460);
        card.Text("Top scores", TextStyle.Head, 24, 24, 400, 50);
        FromServer
            .On(card.Put("Scores", 7, 84, 686, 368), "icons/trophy", "The board is empty", "Play a round to get on the board.")
            .Ask(() => Task.FromResult<string[]?>(null), _ => { });
    }
}
