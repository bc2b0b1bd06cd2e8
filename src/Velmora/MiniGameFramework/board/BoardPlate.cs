namespace Velmora;

/// <summary>A plate for words on a game board: the board's own colour, in the dark.</summary>
public sealed class BoardPlate : Component
{
    private BoardGround? _ground;
    private Gradient? _shown;
    private Box _plate = null!;

    /// <summary>Gives the node such a plate; the ground lies on the same board.</summary>
    public static void On(Node node)
    {
        var plate = node.Add<BoardPlate>();
        plate._plate = node.AddBox(Styles.Capsule);
        plate._plate.Hits = false;
    }

    /// <param name="down">The place on the board, from 0 to 1.</param>
    public static Rgba Tone(Gradient board, float down) => Shapes.Dusk(board.At(down), 1).WithAlpha(0.78f);

    protected override void OnLate()
    {
        _ground ??= Node.Parent?.FindChild<BoardGround>(true);
        if (_ground == null || ReferenceEquals(_ground.Gradient, _shown))
            return;
        _shown = _ground.Gradient;
        _plate.Style = _plate.Style with { Fill = Tone(_shown, -Node.Box.Place.Y / Look.Height) };
    }
}
