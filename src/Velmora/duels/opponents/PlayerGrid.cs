namespace Velmora;

/// <summary>Players under a title, four in a row. They pop in one after another; without players the grid takes no room.</summary>
public sealed class PlayerGrid : Component
{
    private const int Columns = 4;
    private const float Top = 58,
        AnswerHeight = 430,
        StepX = 179,
        StepY = 182,
        PopTime = 0.4f,
        PopDelay = 0.15f,
        PopStep = 0.02f;

    [Inject]
    private readonly OpponentListItem.Factory _playerWidgetFactory = null!;

    private readonly List<OpponentListItem> _spawnedWidgets = [];
    private Node _players = null!;
    private FromServer? _answer;

    /// <summary>Shows whom the server finds. Where the grid asks, it says what became of it, also when there is nobody.</summary>
    /// <param name="find">None when the server could not be asked.</param>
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
        {
            var item = _playerWidgetFactory.Create(_players);
            item.Node.At(Look.Margin + i % Columns * StepX, i / Columns * StepY, OpponentListItem.Width, OpponentListItem.Height);
            item.Setup(players[i], onClick);
            item.Node.Scale = default;
            item.Node.ScaleTo(1, PopTime).Delay(PopDelay + PopStep * i).Ease(Ease.OutBack);
            _spawnedWidgets.Add(item);
        }
        Resize();
    }

    private void Resize()
    {
        var rows = (_spawnedWidgets.Count + Columns - 1) / Columns;
        var height = rows == 0 && _answer != null ? AnswerHeight : rows * StepY;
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

    /// <param name="asks">Its players come from the server.</param>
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

    /// <summary>A scrolling page of grids.</summary>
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
