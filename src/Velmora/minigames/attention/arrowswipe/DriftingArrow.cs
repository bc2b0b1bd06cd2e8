namespace Velmora;

/// <summary>An arrow with an echo and streaks of wind behind it. Build one and clone it for the others.</summary>
public sealed class DriftingArrow : Component
{
    // Small enough for a gap between neighbours, also while they grow after an answer.
    private const float Side = 192,
        Rim = 1.08f;
    private static readonly (float Back, float Alpha)[] Echoes = [(54, 0.3f), (27, 0.45f)];

    private readonly List<Node> _echoes = [];
    private Node _wake = null!,
        _shape = null!;
    private ConfigurableMinigameAsset? _asset;

    public static DriftingArrow New(Node parent)
    {
        var node = new Node("Arrow", parent);
        node.Box.Size = new(Side);
        var arrow = node.Add<DriftingArrow>();
        node.Add<OpacityGroup>();
        foreach (var (_, alpha) in Echoes)
        {
            var echo = node.Fill("Echo").Add<SpritePicture>();
            (echo.Key, echo.Color, echo.Hits) = ("arrows/right-face", Rgba.White.WithAlpha(alpha), false);
            arrow._echoes.Add(echo.Node);
        }
        arrow._wake = node.Fill("Wake");
        foreach (var (x, y, width) in (ReadOnlySpan<(float, float, float)>)[(-48, 68, 62), (-66, 101, 74), (-42, 134, 56)])
            arrow._wake.Put("Streak", x, y, width, 15).AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.95f), Corner = 8 }).Hits = false;
        arrow._shape = node.Fill("Shape");
        return arrow;
    }

    /// <summary>Shows a copy of the given arrow.</summary>
    public void Wear(ConfigurableMinigameAsset arrow)
    {
        // The colour tells the rule, and the ground may have the same colour: a rim keeps the arrow visible.
        if (arrow is TintableMinigameAsset)
        {
            var rim = arrow.Node.Clone(_shape);
            rim.StretchToParent();
            rim.Scale = new(Rim);
            SwipeArrows.Tint(rim.Get<ConfigurableMinigameAsset>()!, Look.Cream);
        }
        var copy = arrow.Node.Clone(_shape);
        copy.StretchToParent();
        _asset = copy.Get<ConfigurableMinigameAsset>();
        // The echo has the shape of the stock arrow, so other arrows have none.
        foreach (var echo in _echoes)
            echo.On = arrow.key == SwipeArrows.Stock;
    }

    public void Show(Node cell, SwipeWay points, SwipeWay drifts, Rgba color)
    {
        Tweens.KillAll(Node);
        Tweens.KillAll(_shape);
        Node.SetParent(cell, Keep.Local);
        Node.Box.Place = default;
        Node.On = true;
        SwipeArrows.Tint(_asset!, color);
        _wake.Angle = drifts.Angle();
        foreach (var (echo, (back, _)) in _echoes.Zip(Echoes))
        {
            echo.Box.Place = -back * drifts.Direction();
            echo.Angle = points.Angle();
        }
        // Mirrored when it points left, or it would be upside down.
        _shape.Scale = new(1, points == SwipeWay.Left ? -1 : 1);
        _shape.TurnTo(points.Angle(), 0.2f);
        Node.ScaleTo(1, 0.2f).From(default).Ease(GameBoard.Appearing);
    }
}
