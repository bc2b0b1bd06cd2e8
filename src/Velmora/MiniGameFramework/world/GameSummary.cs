namespace Velmora;

/// <summary>
/// The summary at the end of a game with a world. Its rows appear one after another while the total counts up, then a button
/// appears. Each game has a subclass with its own rows.
/// </summary>
public abstract class GameSummary : Component
{
    private const float Apart = 0.5f,
        RowTime = 1,
        Drop = 50,
        Fade = 0.25f;

    /// <summary>Sizes for the layout: the block with the rows is centred between the score above and the hero below.</summary>
    private const float ButtonHeight = 112,
        BlockTop = 170,
        ScoreEnd = 96,
        MinFree = 90,
        MaxHero = 400,
        Chin = 0.88f;

    private readonly List<OpacityGroup> _rows = [];
    private OpacityGroup _canvasGroup = null!;
    private Label _totalPointsLabel = null!;
    private RaisedButton _continueButton = null!;
    private float _left,
        _width,
        _pitch;
    private Action? _continueCallback;
    private Node? _hero;

    /// <summary>Parent node of the total, the rows and the button.</summary>
    protected Node Block { get; private set; } = null!;

    /// <summary>Upper edge of the first row.</summary>
    protected float RowsAt { get; set; }

    private float ButtonAt => RowsAt + _rows.Count * _pitch + 24;

    /// <summary>Builds the summary over the whole screen. It is hidden at first.</summary>
    /// <param name="totalAt">Vertical middle of the total.</param>
    /// <param name="rowsAt">Upper edge of the first row. The button follows the last one.</param>
    /// <param name="width">Width of the rows and the button.</param>
    /// <param name="pitch">Distance from one row to the next.</param>
    /// <param name="totalWidth">Maximum width of the total.</param>
    protected static T New<T>(Node page, float totalAt, float rowsAt, float width = 600, float pitch = 122, float totalWidth = 530)
        where T : GameSummary, new()
    {
        var node = page.Fill("Summary");
        node.On = false;
        var summary = node.Add<T>();
        summary._canvasGroup = node.Add<OpacityGroup>();
        (summary.RowsAt, summary._width, summary._pitch) = (rowsAt, width, pitch);
        summary._left = (Look.Width - width) / 2;
        var block = summary.Block = node.Fill("Block");
        summary._totalPointsLabel = block
            .Text("0", TextStyle.Board.At(200), (Look.Width - totalWidth) / 2, totalAt - 130, totalWidth, 260, Align.Middle)
            .Tone(Look.Gold)
            .Shrink(90);
        summary._totalPointsLabel.Wrap = false;
        summary._continueButton = block.AddButton("Continue", ButtonKind.Primary, summary._left, rowsAt, width, ButtonHeight);
        summary._continueButton.Clicked += () => summary._continueCallback?.Invoke();
        return summary;
    }

    /// <summary>Adds a standard row.</summary>
    protected void Add(string title, int points, bool special = false)
    {
        var row = BonusPointsWidget.New(Block, title);
        row.Setup(title, VelmoraPrefs.FormatScoreForDisplay(points), special);
        Add(row.CanvasGroup);
    }

    /// <summary>Adds any other row below the last one.</summary>
    protected void Add(OpacityGroup row)
    {
        row.Node.At(_left, RowsAt + _rows.Count * _pitch, _width, row.Node.Box.Height);
        _rows.Add(row);
    }

    /// <summary>Adds the hero at the lower edge, as large as possible. Add all rows first.</summary>
    /// <param name="animal">An animal that also has a "joy" and a "sorry" face.</param>
    protected void AddHero(string animal, bool isGlad)
    {
        var room = Look.Height - ScoreEnd - (ButtonAt + ButtonHeight - BlockTop);
        var seen = MathF.Min(Chin * MaxHero, room - MinFree);
        Block.Box.InsetMin = Block.Box.InsetMax = new(0, BlockTop - ScoreEnd - (room - seen) / 2);
        var side = seen / Chin;
        var face = $"critters/{animal}-{(isGlad ? "joy" : "sorry")}";
        _hero = Node.Sprite(face, (Look.Width - side) / 2, Look.Height - seen, side, side).Node;
        var place = _hero.Position;
        _hero.Position -= new System.Numerics.Vector2(0, seen);
        _hero.MoveTo(place, RowTime).Ease(Ease.OutBack).Delay(Fade);
        _hero.Breathe(true);
    }

    /// <summary>Shows the summary. Add all rows first. From now on the score counts, even if the player leaves.</summary>
    /// <param name="continueCallback">Called each time the button is pressed.</param>
    protected void Play(int totalPoints, Action continueCallback)
    {
        _continueCallback = continueCallback;
        Node.FindParent<IMiniGameController>()?.PlayedOut();
        var button = _continueButton.Node;
        button.At(_left, ButtonAt, _width, ButtonHeight);
        button.Scale = System.Numerics.Vector2.Zero;
        _totalPointsLabel.Text = "0";
        Node.On = true;
        _canvasGroup.FadeIn(Fade);
        Node.FindParent<GameControllerView>()?.HideScore(Fade);
        var coming = new Sequence(Node);
        for (var i = 0; i < _rows.Count; i++)
        {
            var row = _rows[i];
            row.Alpha = 0;
            var place = row.Node.Position;
            row.Node.Position += new System.Numerics.Vector2(0, Drop);
            coming.Insert(i * Apart, row.Node.MoveTo(place, RowTime));
            coming.Insert(i * Apart, row.Fade(1, RowTime));
        }
        if (coming.Duration > 0)
            _totalPointsLabel.CountTo(0, totalPoints, coming.Duration).Delay(Fade);
        else
            _totalPointsLabel.Text = VelmoraPrefs.FormatScoreForDisplay(totalPoints);
        coming.Delay(Fade).OnEnd(() => button.ScaleTo(1, Fade).Ease(Ease.OutBack));
    }

    /// <summary>Removes the rows, so that the next summary starts empty.</summary>
    protected override void OnHide()
    {
        foreach (var row in _rows)
            row.Node.Destroy();
        _rows.Clear();
        _hero?.Destroy();
        _hero = null;
    }
}
