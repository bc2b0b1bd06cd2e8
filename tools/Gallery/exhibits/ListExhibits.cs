using Engine;
using Material.Icons;

namespace Velmora.Gallery;

internal static class ListExhibits
{
    private static Scope Open()
    {
        Templates.RegisterAll(typeof(PillTab).Assembly);
        Templates.RegisterAll(typeof(PlayerBoard).Assembly);
        return new Scope(null, bindings =>
        {
            bindings.Factory<PlayerBoard.PlayerRow.Factory>("Gallery/PlayerRow");
            bindings.Factory<PillTab.Factory>("Injected/Widgets/PillTab");
        });
    }

    [Exhibit("lists/10000")]
    private static void TenThousand(Node page)
    {
        var scope = Open();
        page.Ground();
        var board = PlayerBoard.On(page.Put("Board", 0, 200, Look.Width, Look.Height - 200), scope);
        page.AddPageHead("World board", "10,000 players");
        page.AddSlab("Find me", SlabKind.Secondary, 505, 24, 220, 72, MaterialIconKind.Bullseye).Clicked += () =>
            board.SnapToItem(board.Data!.First(entry => entry.You), 0.4f);
        var strip = page.Put("Filter", 0, 120, Look.Width, 64);
        var tabs = PillTabController.On(strip);
        scope.Inject(strip);
        Func<PlayerBoard.Entry, bool>[] filters = [_ => true, entry => !entry.Robot, entry => entry.Robot, entry => entry.Rank <= 100, entry => entry.Rank > 9000];
        tabs.Setup([Tab("Everyone", "for-you"), Tab("People", "memory"), Tab("Robots", "speed", 3), new("Top 100"), new("New here")], i =>
        {
            board.Filter = filters[i];
            board.RefreshFilter();
            board.ScrollRect!.Offset = default;
        });
        board.NoItemsGroup = page.Put("Nobody", 75, 500, 600, 480);
        board.NoItemsGroup.AddEmpty("avatars/robot-1000", "Nobody here yet", "Be the first on this board.");
        board.Init(PlayerBoard.Players(10000));
    }

    private static PillTab.TabData Tab(string title, string icon, int badge = 0) => new(title, $"genre-{icon}-on.png", $"genre-{icon}.png", badge);

    [Exhibit("lists/10000-middle")]
    private static void InTheMiddle(Node page)
    {
        TenThousand(page);
        var board = page.Below<PlayerBoard>()!;
        board.SelectItem(board.Data![5004]);
        board.SnapToItem(board.Data[5004]);
    }
}
