/*
 * Builds gallery pages that show the ranking board and the two pickers with made-up data. Each
 * page starts from Open, which registers the widget templates and returns a scope that supplies
 * rows, cells and tabs. The page then places its widget with that scope, sets up the layout and
 * filters, and calls Init with the data. InTheMiddle runs TenThousand first and then moves the
 * finished board, so a change to that page shows up in both.
 */
using Engine;
using Material.Icons;

namespace Velmora.Gallery;

internal static class ListExhibits
{
    internal static Scope Open()
    {
        Templates.RegisterAll(typeof(PillTab).Assembly);
        Templates.RegisterAll(typeof(PlayerBoard).Assembly);
        return new Scope(
            null,
            bindings =>
            {
                bindings.Factory<PlayerBoard.PlayerRow.Factory>("Gallery/PlayerRow");
                bindings.Factory<FacePicker.Cell.Factory>("Gallery/FaceCell");
                bindings.Factory<WordPicker.Cell.Factory>("Gallery/WordCell");
                bindings.Factory<PillTab.Factory>("Injected/Widgets/PillTab");
            }
        );
    }

    [Exhibit("lists/10000")]
    private static void TenThousand(Node page)
    {
        var scope = Open();
        page.Ground();
        var board = PlayerBoard.On(page.Put("Board", 0, 200, Look.Width, Look.Height - 200), scope);
        page.AddPageHead("World board", "10,000 players");
        page.AddButton("Find me", ButtonKind.Secondary, 505, 24, 220, 72, MaterialIconKind.Bullseye).Clicked += () =>
            board.SnapToItem(board.Data!.First(entry => entry.You), 0.4f);
        var strip = page.Put("Filter", 0, 120, Look.Width, 64);
        var tabs = PillTabController.On(strip);
        // The controller is already on the strip here, so it can receive what the scope binds
        // before Setup asks for tabs.
        scope.Inject(strip);
        // The position of a filter must match the position of its tab in Setup, because the
        // handler uses the tab number as index. "Top 100" keeps ranks up to and including 100, and
        // "New here" starts at 9001.
        Func<PlayerBoard.Entry, bool>[] filters =
        [
            _ => true,
            entry => !entry.Robot,
            entry => entry.Robot,
            entry => entry.Rank <= 100,
            entry => entry.Rank > 9000,
        ];
        tabs.Setup(
            [Tab("Everyone", "for-you"), Tab("People", "memory"), Tab("Robots", "speed", 3), new("Top 100"), new("New here")],
            i =>
            {
                board.Filter = filters[i];
                board.RefreshFilter();
                // Goes back to the start after the refresh, or a tab with few rows would keep the
                // offset of a much longer list.
                board.ScrollRect!.Offset = default;
            }
        );
        board.NoItemsGroup = page.Put("Nobody", 75, 500, 600, 480);
        board.NoItemsGroup.AddEmpty("avatars/robot-1000", "Nobody here yet", "Be the first on this board.");
        board.Init(PlayerBoard.Players(10000));
    }

    /// <summary>
    /// Derives both sprite names from one icon word: "speed" gives genre-speed-on.png and
    /// genre-speed.png.
    /// </summary>
    private static PillTab.TabData Tab(string title, string icon, int badge = 0) =>
        new(title, $"genre-{icon}-on.png", $"genre-{icon}.png", badge);

    [Exhibit("lists/10000-middle")]
    private static void InTheMiddle(Node page)
    {
        TenThousand(page);
        var board = page.FindChild<PlayerBoard>()!;
        // Index 5004 exists only because TenThousand loads 10,000 players.
        board.SelectItem(board.Data![5004]);
        board.SnapToItem(board.Data[5004]);
    }

    [Exhibit("lists/pickers")]
    private static void Pickers(Node page)
    {
        var scope = Open();
        page.Ground();
        page.AddPageHead("About you", "Shown on your profile");
        page.Text("Your face", TextStyle.Head, 25, 136, 500, 48);
        var well = page.Put("Faces", 25, 200, 700, 790);
        well.AddBox(Styles.Well with { Corner = 32 });
        var window = well.Fill("Window", 4);
        var grid = window.AddScrolling<InfiniteGridLayoutGroup>();
        (grid.constraint, grid.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, 5);
        (grid.cellSize, grid.spacing, grid.padding) = (new(128), new(15), 20);
        // Five columns at the sizes above would take 5 * 128 + 4 * 15 + 2 * 20 = 740, but the
        // window is only 700 - 2 * 4 = 692 wide.
        grid.Node.Add<AdjustInfiniteGridLayoutCellSize>();
        // The well's corner of 32 less the inset of 4, so that both curves run parallel.
        window.Get<Mask>()!.Corner = 28;
        var faces = scope.Add<FacePicker>(window);
        faces.Init(PlayerBoard.Faces.Select(face => "avatars/" + face));
        // The key needs the same "avatars/" prefix that Init was given.
        faces.SelectItem("avatars/kofi");

        page.Text("What you like", TextStyle.Head, 25, 1030, 500, 48);
        var words = page.Put("Words", 0, 1094, 750, 300);
        var flow = words.AddScrolling<InfiniteFlowLayoutGroup>();
        (flow.SpacingX, flow.SpacingY, flow.padding) = (12, 14, new(25, 25, 4, 4));
        var likes = scope.Add<WordPicker>(words);
        likes.Init([
            "Numbers",
            "Quick rounds",
            "Word search",
            "Jigsaws",
            "Racing",
            "Bubbles",
            "Hard riddles",
            "Chess",
            "Making games",
            "Duels with friends",
            "Tournaments",
            "Sheep",
            "Calm music",
        ]);
        foreach (var word in new[] { "Quick rounds", "Jigsaws", "Sheep", "Making games" })
            likes.SelectItem(word);
        page.AddButton("Save", ButtonKind.Primary, 25, Kit.MainTop, 700, 88);
    }
}
