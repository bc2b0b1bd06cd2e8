using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>
/// A road through the cells of a grid. It may cross itself on bridges, and it is a loop if its last node is beside the first one. In a
/// race, the car collides only with the tiles around it, so that crossing roads do not stop it.
/// </summary>
public sealed class Racetrack : ConfigurableMinigameAsset<Racetrack.RacetrackConfig>
{
    public sealed class RacetrackConfig : MinigameAssetConfig
    {
        /// <summary>Nodes in driving order.</summary>
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public List<TrackNode> trackNodes = [];

        public string trackType = StockType;

        /// <summary>
        /// Cuts the road at the first node that does not fit. That is a node that is not beside the last one or turns back too sharply,
        /// as no car could drive on. It is also the third node in one cell: dozens of tiles over each other would make every frame take a
        /// second.
        /// </summary>
        public void CutAtGap()
        {
            var gap = trackNodes.Zip(trackNodes.Skip(1), IsStep).TakeWhile(step => step).Count() + 1;
            LevelLimits.Cut(trackNodes, gap);
            for (var i = 2; i < trackNodes.Count; i++)
            {
                var place = trackNodes[i].position;
                if (IsBeside(place, trackNodes[i - 2].position) || trackNodes.Take(i).Count(node => node.position == place) > 1)
                    LevelLimits.Cut(trackNodes, i);
            }
        }

        private static bool IsStep(TrackNode from, TrackNode to) => Array.Exists(Ways, step => from.position + step * Grid == to.position);
    }

    /// <summary>Distance between two nodes, horizontally or vertically.</summary>
    public const float Grid = 1000;

    public const string StockType = "Road";

    private const float SamePlace = 1e-10f,
        BridgeDepth = -10,
        DepthOfABridge = 2,
        OnTheRoad = 0.1f;

    /// <summary>Number of tiles before and behind the current one with which the car collides.</summary>
    private const int Reach = 2;

    private static readonly Vector2[] Ways = [new(0, 1), new(0, -1), new(-1, 0), new(1, 0), new(-1, 1), new(1, 1), new(1, -1), new(-1, -1)];
    private static readonly Vector2[] Near = [new(0, 0), new(0, 1), new(0, -1), new(-1, 0), new(1, 0)];

    /// <summary>Line across the road at the end of a lap.</summary>
    internal FinishLine? _finishLine;

    /// <summary>Barrier behind the start of an open track.</summary>
    internal Node? _startGapBlocker;

    private readonly List<RacetrackTile> _spawnedTiles = [];
    private readonly Dictionary<Vector2, List<RacetrackTile>> _tilesByPosition = [];
    private RacetrackTile?[] _currentTiles = new RacetrackTile?[2 * Reach + 1];
    private List<RacetrackTile> _currentOverpassTiles = [];
    private int _currentTileIndex = -1,
        _furthestVisitedTile = -1,
        _overpassCount,
        _rebuilds;
    private MG_CarRacing? _gameController;

    public IReadOnlyList<RacetrackTile> SpawnedTiles => _spawnedTiles;
    public RacetrackTileSpawner TileSpawner => Node.Get<RacetrackTileSpawner>()!;
    public bool IsLooped { get; private set; }

    /// <summary>Index of the tile with the car, or -1 before it drives.</summary>
    public int CurrentTileIndex => _currentTileIndex;

    /// <summary>Direction of the road at the car, or zero before the start.</summary>
    public Vector2 Way => _currentTileIndex < 0 ? default : PlaceOf(Reach + 1) - PlaceOf(Reach - 1);

    private Vector2 PlaceOf(int current) => (_currentTiles[current] ?? _currentTiles[Reach])!.TrackNode!.position;

    private CarRacingHero? Hero => _gameController?.Hero;
    private List<TrackNode> Nodes => config!.trackNodes;

    /// <summary>Raised when the track was rebuilt, so that items find their tiles again.</summary>
    public event Action? OnTrackRebuild;

    /// <param name="gameController">Null in the editor.</param>
    public Task Setup(RacetrackConfig newConfig, MG_CarRacing? gameController)
    {
        _gameController = gameController;
        return Setup(newConfig);
    }

    // ---- the path

    /// <summary>Nodes that may follow the last one. A node in an occupied cell is a bridge.</summary>
    /// <param name="allowLoopConnection">Includes the first node, if the road can close there.</param>
    public List<TrackNode> CalculateEligibleNodePositions(bool allowLoopConnection)
    {
        var last = Nodes[^1];
        var eligible = new List<TrackNode>();
        foreach (var step in Ways)
        {
            var place = last.position + step * Grid;
            // The road may not turn back, nor turn by more than a right angle.
            if (Nodes.Count > 1 && IsBeside(place, Nodes[^2].position))
                continue;
            var there = Nodes.Where(node => IsAt(node.position, place)).ToList();
            if (there.Count > 1 || there is [{ layer: 1 }])
                continue;
            if (allowLoopConnection && IsAt(place, Nodes[0].position) && !MayClose(last))
                continue;
            eligible.Add(new(place) { layer = there.Count });
        }
        return eligible;
    }

    private bool MayClose(TrackNode last) =>
        !IsBeside(Nodes[1].position, last.position) && (IsBeside(Nodes[0].position, last.position) || Nodes[0].layer == last.layer);

    private static bool IsAt(Vector2 a, Vector2 b) => Vector2.DistanceSquared(a, b) < SamePlace;

    private static bool IsBeside(Vector2 a, Vector2 b) => Vector2.DistanceSquared(a, b) <= Grid * Grid;

    /// <summary>Call it after each change of the path. It checks for a loop and finds the shape of each tile.</summary>
    public void Connect()
    {
        CheckForLoopedTrack();
        ValidateNodeConnections();
    }

    private void CheckForLoopedTrack() =>
        IsLooped =
            Nodes.Count >= 3
            && CalculateEligibleNodePositions(allowLoopConnection: true).Exists(node => IsAt(node.position, Nodes[0].position));

    /// <summary>Positions before and after a node. An open track goes straight on at both ends.</summary>
    private (Vector2 From, Vector2 To) Neighbours(int i)
    {
        var place = Nodes[i].position;
        if (Nodes.Count == 1)
            return (place, place);
        return (
            i > 0 ? Nodes[i - 1].position
            : IsLooped ? Nodes[^1].position
            : 2 * place - Nodes[1].position,
            i < Nodes.Count - 1 ? Nodes[i + 1].position
            : IsLooped ? Nodes[0].position
            : 2 * place - Nodes[^2].position
        );
    }

    private void ValidateNodeConnections()
    {
        for (var i = 0; i < Nodes.Count; i++)
        {
            var (place, (from, to)) = (Nodes[i].position, Neighbours(i));
            Nodes[i].SetConnections([Unit(from - place), Unit(to - place)]);
        }

        static Vector2 Unit(Vector2 offset) => Vector2.Clamp(offset, -Vector2.One, Vector2.One);
    }

    /// <summary>Middle of the road on the first tile. On a corner this is not the position of the node.</summary>
    public Vector2 Start
    {
        get
        {
            var (place, (from, to)) = (Nodes[0].position, Neighbours(0));
            return place + (from + to - 2 * place) / 8;
        }
    }

    /// <summary>Area of all nodes, with a margin.</summary>
    public Area CalculateTrackBounds(float padding)
    {
        var (min, max) = (Nodes[0].position, Nodes[0].position);
        foreach (var node in Nodes)
            (min, max) = (Vector2.Min(min, node.position), Vector2.Max(max, node.position));
        var rim = new Vector2(padding + Grid / 2);
        var size = max - min + 2 * rim;
        return new(min.X - rim.X, min.Y - rim.Y, size.X, size.Y);
    }

    // ---- the tiles

    /// <summary>Loads all shapes of tiles, so that drawing a track does not have to wait.</summary>
    public Task PreloadTrackType() => Preload(Enum.GetValues<RacetrackTile.TileType>());

    private async Task Preload(IEnumerable<RacetrackTile.TileType> types)
    {
        await TileSpawner.CreatePool(RacetrackTile.Key);
        foreach (var type in types)
        {
            await TileSpawner.CreatePool(RacetrackTile.VisualKey(config!.trackType, type));
            await TileSpawner.CreatePool(RacetrackTile.PhysicalKey(type));
        }
    }

    /// <summary>Rebuilds the whole road.</summary>
    public override async Task ProcessConfig()
    {
        var rebuild = ++_rebuilds;
        if (Nodes.Count < (_gameController == null ? 1 : 2))
            config!.trackNodes = [new(default), new(new(0, Grid))];
        Connect();
        await Preload(Nodes.Select(node => node.Rule.TileType).Distinct());
        // A later change has started its own rebuild.
        if (rebuild != _rebuilds || !this.Exists())
            return;

        (_currentTileIndex, _furthestVisitedTile, _overpassCount) = (-1, -1, 0);
        Array.Clear(_currentTiles);
        _currentOverpassTiles.Clear();
        _tilesByPosition.Clear();
        while (_spawnedTiles.Count > Nodes.Count)
        {
            TileSpawner.Release(_spawnedTiles[^1]);
            _spawnedTiles.RemoveAt(_spawnedTiles.Count - 1);
        }
        for (var i = 0; i < Nodes.Count; i++)
        {
            var tile = SpawnTrackPiece(Nodes[i], i);
            if (!_tilesByPosition.TryGetValue(Nodes[i].position, out var there))
                _tilesByPosition[Nodes[i].position] = there = [];
            there.Add(tile);
        }
        PlaceMarkers();
        await base.ProcessConfig();
        OnTrackRebuild?.Invoke();
    }

    private RacetrackTile SpawnTrackPiece(TrackNode node, int index)
    {
        if (index == _spawnedTiles.Count)
            _spawnedTiles.Add(TileSpawner.GetTile(Node));
        var tile = _spawnedTiles[index];
        tile.Setup(node, this);
        // Bridges lie in front of the ground, and later ones in front of earlier ones.
        if (node.layer > 0)
            tile.Node.Z = BridgeDepth - DepthOfABridge * _overpassCount++;
        return tile;
    }

    private void PlaceMarkers()
    {
        if (_startGapBlocker is { } blocker)
        {
            blocker.On = !IsLooped;
            if (!IsLooped)
                Put(blocker, _spawnedTiles[0], Neighbours(0).From);
        }
        if (_finishLine is not { } finish)
            return;
        var (tile, towards) = IsLooped
            ? (_spawnedTiles[0], Nodes[1].position)
            : (_spawnedTiles[^1], Nodes.Count < 2 ? new(0, Grid) : Neighbours(Nodes.Count - 1).To);
        Put(finish.Node, tile, towards);
        finish.SetSortingOrder(tile.Visual!.sortingOrder);
    }

    /// <summary>Puts a marker across the end of the tile that is closest to a position.</summary>
    private void Put(Node marker, RacetrackTile tile, Vector2 towards)
    {
        var end = tile.Physical!.finishLineLocations.Select(location => location.ToAbove(Node))
            .MinBy(location => Vector2.DistanceSquared(location.Translation, towards));
        var direction = Vector2.TransformNormal(Vector2.UnitY, end);
        (marker.Position, marker.Z, marker.Angle) = (end.Translation, tile.Node.Z - OnTheRoad, Heading.Of(direction));
    }

    // ---- following the car

    /// <summary>Call it after each step of the car.</summary>
    public void UpdateCarProgress()
    {
        if (_currentTileIndex < 0)
        {
            foreach (var tile in _spawnedTiles)
                IgnoreCollision(tile, true);
            SetCurrentTile(0);
        }
        var place = Hero!.Rigidbody.Place;
        var here = Distance(_currentTiles[Reach]);
        if (here > Distance(_currentTiles[Reach + 1]))
            SetCurrentTile(_currentTileIndex + 1);
        else if (here > Distance(_currentTiles[Reach - 1]))
            SetCurrentTile(_currentTileIndex - 1);

        float Distance(RacetrackTile? tile) =>
            tile == null ? float.PositiveInfinity : Vector2.DistanceSquared(tile.TrackNode!.position, place);
    }

    private void SetCurrentTile(int index)
    {
        var count = _spawnedTiles.Count;
        // Count tiles only in order. On a loop, the first tile follows the last one.
        if (index == _furthestVisitedTile + 1 && _currentTileIndex < index)
            _gameController?.OnTileStarted(++_furthestVisitedTile);
        _currentTileIndex = IsLooped ? (index + count) % count : index;
        if (_startGapBlocker is { } blocker)
            blocker.On = index == 0 && !IsLooped;

        var before = _currentTiles;
        _currentTiles = [.. Enumerable.Range(_currentTileIndex - Reach, 2 * Reach + 1).Select(TileAt)];
        foreach (var tile in before.Except(_currentTiles))
            IgnoreCollision(tile, true);
        foreach (var tile in _currentTiles.Except(before))
            IgnoreCollision(tile, false);
        LiftCar();
        FadeBridges();
    }

    private RacetrackTile? TileAt(int index)
    {
        var count = _spawnedTiles.Count;
        if (IsLooped)
            index = (index % count + count) % count;
        return index >= 0 && index < count ? _spawnedTiles[index] : null;
    }

    /// <summary>Whether the car collides with this tile. It ignores crossing roads.</summary>
    public bool HoldsCar(RacetrackTile tile) => _currentTileIndex < 0 || _currentTiles.Contains(tile);

    public void IgnoreCollision(RacetrackTile? tile, bool ignore)
    {
        if (tile == null || Hero is not { } car)
            return;
        var physics = WorldRoot.Of(Node).Physics;
        foreach (var boundary in tile.BoundaryColliders)
            physics.Ignore(car.Collider, boundary, ignore);
    }

    /// <summary>Draws the car in front of the highest tile that it may touch.</summary>
    private void LiftCar()
    {
        RacetrackTile? highest = null;
        for (var i = Reach - 1; i <= Reach + 1; i++)
        {
            if (_currentTiles[i] is { } tile && tile.Node.Z <= (highest?.Node.Z ?? 0))
                highest = tile;
        }
        if (Hero is not { } car)
            return;
        car.Node.Z = (highest?.Node.Z ?? 0) - 1;
        if (highest != null)
            car.SetSortingOrder(highest.Layer > 0 ? 2 : 1);
    }

    /// <summary>Fades bridges above the car, so that it stays visible.</summary>
    private void FadeBridges()
    {
        var over = _currentTiles.OfType<RacetrackTile>().SelectMany(BridgesOver).Distinct().ToList();
        foreach (var bridge in _currentOverpassTiles.Except(over))
            bridge.SetFaded(false, animate: true);
        foreach (var bridge in over)
            bridge.SetFaded(true, animate: true);
        _currentOverpassTiles = over;
    }

    private IEnumerable<RacetrackTile> BridgesOver(RacetrackTile tile) =>
        Near.SelectMany(step => _tilesByPosition.GetValueOrDefault(tile.TrackNode!.position + step * Grid, []))
            .Where(other => other.Layer > 0 && other.Node.Z < tile.Node.Z)
            .Where(bridge => !_currentTiles.Contains(bridge) && Overlap(tile.TrackNode!, bridge.TrackNode!));

    internal static bool Overlap(TrackNode a, TrackNode b) =>
        a.position == b.position || a.OverlapPositions.Contains(b.position) || b.OverlapPositions.Contains(a.position);

    // ---- laps

    /// <summary>Whether the car has been on all tiles of the lap, in order.</summary>
    public bool CheckLapCompletion() => _furthestVisitedTile >= Nodes.Count - 1;

    public void StartNewLap()
    {
        _furthestVisitedTile = 0;
        // The car may already be on the second tile when it crosses the line. It will not reach that tile again.
        if (_currentTileIndex == 1)
            _gameController?.OnTileStarted(_furthestVisitedTile = 1);
    }

    public override SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = new SegregatedAssetManifest();
        foreach (var tile in _spawnedTiles)
            manifest.UnionWith(tile.GenerateAssetManifest());
        return manifest;
    }

    protected override void OnHide()
    {
        foreach (var tile in _spawnedTiles)
            tile.Node.Destroy();
        _spawnedTiles.Clear();
    }
}
