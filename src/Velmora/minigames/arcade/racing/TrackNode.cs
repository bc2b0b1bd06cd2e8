using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

public enum NodeType
{
    Unknown,
    Vertical,
    Horizontal,
    DiagonalUp,
    DiagonalDown,
    CornerA,
    CornerB,
    CornerC,
    CornerD,
    CornerE,
    CornerF,
    CornerG,
    CornerH,
    CornerWideA,
    CornerWideB,
    CornerWideC,
    CornerWideD,
    CornerWideE,
    CornerWideF,
    CornerWideG,
    CornerWideH,
}

/// <summary>Shape and angle of the tile that connects two neighbours.</summary>
/// <param name="_connections">Unit steps to the neighbours, in any order.</param>
/// <param name="OverlapDirections">Steps to other cells that the tile overlaps.</param>
/// <param name="Angle">Degrees counter-clockwise, after mirroring.</param>
/// <param name="Mirrored">Whether the tile is flipped vertically.</param>
public sealed record NodeRule(
    NodeType NodeType,
    Vector2[] _connections,
    Vector2[] OverlapDirections,
    RacetrackTile.TileType TileType,
    float Angle,
    bool Mirrored = false
)
{
    public bool HasConnections(Vector2[] connectionsToCheck) =>
        connectionsToCheck.Length == _connections.Length && connectionsToCheck.All(_connections.Contains);
}

/// <summary>A node of a track: a cell of the grid that the road passes.</summary>
public sealed class TrackNode
{
    private static readonly Vector2 Up = Vector2.UnitY,
        Down = -Up,
        Right = Vector2.UnitX,
        Left = -Right;
    private static readonly NodeRule NoRule = new(NodeType.Unknown, [], [], RacetrackTile.TileType.Straight, 0);

    public Vector2 position;

    /// <summary>0 on the ground, 1 on a bridge.</summary>
    public int layer;

    private Vector2[]? _connections;

    public TrackNode(Vector2 position, Vector2[]? connections = null)
    {
        this.position = position;
        SetConnections(connections);
    }

    /// <summary>Written for readers of the file. It is never read, because it follows from the neighbours.</summary>
    public NodeType NodeType => Rule.NodeType;

    [JsonIgnore]
    public NodeRule Rule { get; private set; } = NoRule;

    /// <summary>Cells beside this one that its tile overlaps.</summary>
    [JsonIgnore]
    public List<Vector2> OverlapPositions { get; } = [];

    /// <param name="connections">Unit steps to the previous and the next node.</param>
    public void SetConnections(Vector2[]? connections)
    {
        _connections = connections;
        Rule = DetermineNodeRule();
        OverlapPositions.Clear();
        OverlapPositions.AddRange(Rule.OverlapDirections.Select(step => position + step * Racetrack.Grid));
    }

    private NodeRule DetermineNodeRule() =>
        _connections is { Length: > 0 } ways && Array.Find(NodeRules, rule => rule.HasConnections(ways)) is { } found ? found : NoRule;

    /// <summary>All shapes that lead a road through a cell without turning back.</summary>
    public static NodeRule[] NodeRules { get; } =
    [
        new(NodeType.Vertical, [Up, Down], [], RacetrackTile.TileType.Straight, 0),
        new(NodeType.Horizontal, [Left, Right], [], RacetrackTile.TileType.Straight, 90),
        new(NodeType.DiagonalUp, [Down + Left, Up + Right], [Up, Down, Left, Right], RacetrackTile.TileType.StraightDiagonal, 315),
        new(NodeType.DiagonalDown, [Up + Left, Down + Right], [Up, Down, Left, Right], RacetrackTile.TileType.StraightDiagonal, 45),
        new(NodeType.CornerA, [Down, Right], [], RacetrackTile.TileType.Turn, 0),
        new(NodeType.CornerB, [Down + Left, Down + Right], [Down, Left, Right], RacetrackTile.TileType.TurnRotated, 315),
        new(NodeType.CornerC, [Left, Down], [], RacetrackTile.TileType.Turn, 270),
        new(NodeType.CornerD, [Up + Left, Down + Left], [Left, Up, Down], RacetrackTile.TileType.TurnRotated, 225),
        new(NodeType.CornerE, [Up, Left], [], RacetrackTile.TileType.Turn, 180),
        new(NodeType.CornerF, [Up + Right, Up + Left], [Up, Left, Right], RacetrackTile.TileType.TurnRotated, 135),
        new(NodeType.CornerG, [Up, Right], [], RacetrackTile.TileType.Turn, 90),
        new(NodeType.CornerH, [Down + Right, Up + Right], [Right, Up, Down], RacetrackTile.TileType.TurnRotated, 45),
        new(NodeType.CornerWideA, [Down, Up + Right], [Up, Right], RacetrackTile.TileType.TurnWide, 0),
        new(NodeType.CornerWideB, [Down + Left, Right], [Left, Down], RacetrackTile.TileType.TurnWide, 270, true),
        new(NodeType.CornerWideC, [Left, Down + Right], [Down, Right], RacetrackTile.TileType.TurnWide, 270),
        new(NodeType.CornerWideD, [Up + Left, Down], [Up, Left], RacetrackTile.TileType.TurnWide, 180, true),
        new(NodeType.CornerWideE, [Up, Down + Left], [Left, Down], RacetrackTile.TileType.TurnWide, 180),
        new(NodeType.CornerWideF, [Up + Right, Left], [Up, Right], RacetrackTile.TileType.TurnWide, 90, true),
        new(NodeType.CornerWideG, [Right, Up + Left], [Left, Up], RacetrackTile.TileType.TurnWide, 90),
        new(NodeType.CornerWideH, [Down + Right, Up], [Right, Down], RacetrackTile.TileType.TurnWide, 0, true),
    ];
}
