namespace Velmora;

/// <summary>
/// The end of a game with a world: the rows come in one after another while the total counts up, then the way on appears.
/// A game derives its own from it and adds what it counts.
/// </summary>
public abstract class GameSummary : Component
{
    private const float Apart = 0.5f,
        RowTime = 1,
        Drop = 50,
        Fade = 0.25f;

    private readonly List<OpacityGroup> _rows = [];
    private OpacityGroup _canvasGroup = null!;
    private Label _totalPointsLabel = null!;
    private Slab _continueButton = null!;
    private float _left,
        _width,
        _pitch;
    private Action? _continueCallback;

    /// <summary>Where the first row begins.</summary>
    protected float RowsAt { get; set; }

    /// <summary>Builds it, switched off, over the whole screen.</summary>
    /// <param name="totalAt">Middle of the large number.</param>
    /// <param name="rowsAt">Where the first row begins; the button follows the last one.</param>
    /// <param name="width">Of the rows and the button.</param>
    /// <param name="pitch">From one row to the next.</param>
    /// <param name="totalWidth">Room for the large number.</param>
    protected static T New<T>(Node page, float totalAt, float rowsAt, float width = 600, float pitch = 122, float totalWidth = 530)
        where T : GameSummary, new()
    {
        var node = page.Fill("Summary");
        node.On = false;
        var summary = node.Add<T>();
        summary._canvasGroup = node.Add<OpacityGroup>();
        (summary.RowsAt, summary._width, summary._pitch) = (rowsAt, width, pitch);
        summary._left = (Look.Width - width) / 2;
        summary._totalPointsLabel = node.Text(
                "0",
                TextStyle.Board.At(200),
                (Look.Width - totalWidth) / 2,
                totalAt - 130,
                totalWidth,
                260,
                Align.Middle
            )
            .Tone(Look.Gold)
            .Shrink(90);
        summary._totalPointsLabel.Wrap = false;
        summary._continueButton = node.AddSlab("Continue", SlabKind.Primary, summary._left, rowsAt, width, 112);
        summary._continueButton.Clicked += () => summary._continueCallback?.Invoke();
        return summary;
    }

    /// <summary>A row of the usual kind.</summary>
    protected void Add(string title, int points, bool special = false)
    {
        var row = BonusPointsWidget.New(Node, title);
        row.Setup(title, VelmoraPrefs.FormatScoreForDisplay(points), special);
        Add(row.CanvasGroup);
    }

    /// <summary>Any other row; it is placed below the last one.</summary>
    protected void Add(OpacityGroup row)
    {
        row.Node.At(_left, RowsAt + _rows.Count * _pitch, _width, row.Node.Box.Height);
        _rows.Add(row);
    }

    /// <summary>Shows it; the rows must be there.</summary>
    /// <param name="continueCallback">Called for each press of the button.</param>
    protected void Play(int totalPoints, Action continueCallback)
    {
        _continueCallback = continueCallback;
        var button = _continueButton.Node;
        button.At(_left, RowsAt + _rows.Count * _pitch + 24, _width, 112);
        button.Scale = System.Numerics.Vector2.Zero;
        _totalPointsLabel.Text = "0";
        Node.On = true;
        _canvasGroup.FadeIn(Fade);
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

    /// <summary>The next time begins without rows.</summary>
    protected override void OnHide()
    {
        foreach (var row in _rows)
            row.Node.Destroy();
        _rows.Clear();
    }
}
