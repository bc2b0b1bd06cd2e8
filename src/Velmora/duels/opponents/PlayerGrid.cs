namespace Velmora;

/// <summary>
/// Players under a title, four in a row. A grid without players takes no room. If the first grid of a page is the only one with players,
/// they are larger.
/// </summary>
public sealed class PlayerGrid : Component
{
    private const int AnswerHeight = 430,
        AnswerAlone = 200;
    private const float Top = 58,
        PopTime = 0.4f,
        PopDelay = 0.15f,
        PopStep = 0.02f;

    [Inject]
    private readonly OpponentListItem.Factory _playerWidgetFactory = null!;

    private readonly List<OpponentListItem> _spawnedWidgets = [];
    private Node _players = null!;
    private FromServer? _answer;
    private bool _large;

    /// <summary>Number of players in a row while no other grid has players.</summary>
    public int ColumnsAlone { private get; set; } = 3;

    /// <summary>Loads players and shows them. While loading, and when there are none, the grid shows a message.</summary>
    /// <param name="find">Returns null when the request failed.</param>
    public void Ask(Func<Task<IPlayer[]?>> find, Action<IPlayer> onClick)
    {
        DisposeItems();
        _answer!.Ask(find, players => RefreshPlayerGrid(players, onClick), about: new());
        Resize();
    }

    public void RefreshPlayerGrid(IReadOnlyList<IPlayer> players, Action<IPlayer> onClick)
    {
        DisposeItems();
        for (var i = 0; i < players.Count; i++)
            _spawnedWidgets.Add(_playerWidgetFactory.Create(_players));
        // Resize before the faces load: larger faces need larger photos.
        Resize();
        for (var i = 0; i < players.Count; i++)
        {
            var item = _spawnedWidgets[i];
            item.Setup(players[i], onClick);
            item.Node.Scale = default;
            item.Node.ScaleTo(1, PopTime).Delay(PopDelay + PopStep * i).Ease(Ease.OutBack);
        }
    }

    private void Resize()
    {
        var grids = Node.Parent!.Children.Select(grid => grid.Get<PlayerGrid>()).OfType<PlayerGrid>().ToList();
        grids[0]._large = grids.Skip(1).All(grid => grid._spawnedWidgets.Count == 0);
        grids[0].Arrange();
        if (grids[0] != this)
            Arrange();
    }

    private void Arrange()
    {
        var columns = _large ? ColumnsAlone : 4;
        var (stepX, stepY) = columns switch
        {
            2 => (358, 300),
            3 => (238, 250),
            _ => (179, 182),
        };
        for (var i = 0; i < _spawnedWidgets.Count; i++)
            _spawnedWidgets[i].Place(columns, Look.Margin + i % columns * stepX, i / columns * stepY);
        var rows = (_spawnedWidgets.Count + columns - 1) / columns;
        var height = rows * stepY;
        if (_answer != null)
        {
            // On an empty page the message is in the middle.
            var above = rows == 0 && _large ? AnswerAlone : 0;
            _answer.Node.At(0, Top + above, Look.Width, AnswerHeight);
            if (rows == 0)
                height = above + AnswerHeight;
        }
        Node.Get<LayoutElement>()!.Ignore = height == 0;
        Node.Get<OpacityGroup>()!.Alpha = height == 0 ? 0 : 1;
        Node.Box.Size = new(Look.Width, Top + height);
    }

    public void DisposeItems()
    {
        foreach (var item in _spawnedWidgets)
        {
            Tweens.Kill(item.Node);
            item.Dispose();
        }

        _spawnedWidgets.Clear();
    }

    protected override void OnHide() => DisposeItems();

    /// <param name="asks">Its players are loaded from the server, so it needs room for messages.</param>
    public static PlayerGrid On(Node column, string title, bool asks = false)
    {
        var node = new Node(title + "PlayerGRID", column);
        node.Box.Size = new(Look.Width, Top);
        node.Add<LayoutElement>();
        node.Add<OpacityGroup>();
        var grid = node.Add<PlayerGrid>();
        node.Text(title, TextStyle.Head, Look.Margin, 0, 600, 48).OneLine();
        grid._players = node.Put("Players", 0, Top, Look.Width, AnswerHeight);
        if (!asks)
            return grid;
        grid._answer = FromServer.On(
            grid._players,
            "avatars/robot-1003",
            "Nobody to challenge right now",
            "Look again in a little while.",
            rowHeight: 0
        );
        grid._players = grid._answer.Content;
        return grid;
    }

    /// <summary>Builds a scrolling page for grids.</summary>
    public static Node Page(Node window)
    {
        window.Add<TapArea>();
        window.Add<Mask>();
        var column = new Node("Players", window);
        column.Box.Pin(0, 1);
        column.Box.Size = new(Look.Width, 100);
        var rows = column.Add<Column>();
        (rows.Spacing, rows.Padding) = (24, new(0, 0, 12, 60));
        column.Add<FitContent>();
        window.Add<ScrollView>().Content = column;
        return column;
    }
}
