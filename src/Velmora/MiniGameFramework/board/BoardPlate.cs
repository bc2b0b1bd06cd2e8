namespace Velmora;

/// <summary>A dark plate behind a text on a game board. Its colour follows the background.</summary>
public sealed class BoardPlate : Component
{
    private BoardGround? _ground;
    private Gradient? _shown;
    private Box _plate = null!;

    /// <summary>Adds a plate to the node. The background must be on the same board.</summary>
    public static void On(Node node)
    {
        var plate = node.Add<BoardPlate>();
        plate._plate = node.AddBox(Styles.Capsule);
        plate._plate.Hits = false;
    }

    /// <param name="down">Vertical position on the board, from 0 at the top to 1 at the bottom.</param>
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
