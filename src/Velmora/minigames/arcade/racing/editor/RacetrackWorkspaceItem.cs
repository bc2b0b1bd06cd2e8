using System.Numerics;

namespace Velmora;

/// <summary>
/// The track in the editor. Dragging its end draws the road step by step, and dragging back removes steps. Elsewhere a drag moves the
/// view.
/// </summary>
public sealed class RacetrackWorkspaceItem : GameLabWorkspaceItem<Racetrack.RacetrackConfig>
{
    /// <summary>Distance from the last node within which a touch draws.</summary>
    public const float EndReach = 500;

    private const float StepShare = 0.9f,
        Edge = 0.8f,
        GrowTime = 0.25f,
        SlideTime = 0.4f;

    private static readonly Rgba _draftColor = Rgba.White,
        _deleteColor = Look.Coral;

    [Inject]
    private readonly IMiniGameSoundManager _soundManager = null!;

    private Node? _heroTransform;
    private TrackSketch _sketch = null!;
    private List<TrackNode> _elligibleNodes = [];
    private bool _isDraggingEndNode,
        _dragStartedOnEndNode,
        _showOverpass = true;

    /// <summary>Raised when a step was added or removed. True if the road has just become a loop.</summary>
    public event Action<bool>? Drawn;

    public Racetrack Track { get; private set; } = null!;

    /// <summary>Whether a step is being built. Other steps are ignored until then.</summary>
    public bool IsRenderingLine { get; private set; }

    public Racetrack.RacetrackConfig Config => Track.config!;
    public List<TrackNode> Nodes => Config.trackNodes;

    public override ConfigurableMinigameAsset WorkspaceAsset => Track;
    public override bool IsRemovable => false;
    public override bool IsMoveable => false;
    public override bool HasAttributes => false;
    public override bool IsHighlightable => false;

    private Vector2 End => Nodes[^1].position;

    /// <summary>
    /// Positions along the middle of the road, with the driving direction at each. The first tile is left out for the car.
    /// </summary>
    public IEnumerable<(Vector2 Place, Vector2 Way)> Spots
    {
        get
        {
            for (var i = 1; i < Track.SpawnedTiles.Count; i++)
            {
                var tile = Track.SpawnedTiles[i];
                var (onTrack, driven) = (tile.Node.ToAbove(Track.Node), Nodes[i].position - Nodes[i - 1].position);
                foreach (var spot in RoadShape.Spots(tile.TrackNode!.Rule.TileType))
                {
                    var direction = Vector2.TransformNormal(spot.Way, onTrack);
                    yield return (Vector2.Transform(spot.Place, onTrack), Vector2.Dot(direction, driven) < 0 ? -direction : direction);
                }
            }
        }
    }

    public async Task SetupConfig(Racetrack.RacetrackConfig config)
    {
        Track.config = config;
        _sketch.HideDraftLine();
        await Track.PreloadTrackType();
        await RenderLine(false);
    }

    /// <summary>Rebuilds the road after a change of its look.</summary>
    public async Task Refresh()
    {
        await Track.PreloadTrackType();
        await RenderLine(false);
    }

    /// <summary>Sets the node of the car, which follows the start.</summary>
    public void SetHeroTransform(Node hero)
    {
        _heroTransform = hero;
        PositionHeroOnTrack();
    }

    private void PositionHeroOnTrack()
    {
        if (!_heroTransform.Exists())
            return;
        var (place, direction) = Nodes.Count > 1 ? (Track.Start, Nodes[1].position - Nodes[0].position) : (default, Vector2.UnitY);
        (_heroTransform.Position, _heroTransform.Z, _heroTransform.Angle) = (place, -1, Heading.Of(direction));
    }

    // ---- bridges

    public void ShowOverpass(bool show)
    {
        if (show == _showOverpass)
            return;
        _showOverpass = show;
        FadeOverpass(!show, animate: true);
    }

    private void FadeOverpass(bool isFaded, bool animate)
    {
        foreach (var tile in Track.SpawnedTiles)
        {
            if (tile.Layer > 0)
                tile.SetFaded(isFaded, animate);
        }
    }

    /// <summary>Turns a later tile that crosses or touches an earlier one into a bridge.</summary>
    private void ResolveAdjacentOverlaps()
    {
        for (var i = 0; i < Nodes.Count; i++)
        {
            // If a loop closes diagonally, the last tile passes below a bridge.
            var closes =
                Track.IsLooped
                && i == Nodes.Count - 1
                && Vector2.DistanceSquared(Nodes[0].position, Nodes[i].position) > Racetrack.Grid * Racetrack.Grid;
            Nodes[i].layer = 0;
            foreach (var earlier in Nodes.Take(i).Where(earlier => Racetrack.Overlap(earlier, Nodes[i])))
            {
                if (closes && earlier.layer == 1)
                    continue;
                Nodes[i].layer = 1;
                break;
            }
        }
    }

    // ---- drawing

    public override void OnInitializePotentialDrag(PointerEvent e)
    {
        _dragStartedOnEndNode = Vector2.Distance(World.PlaceOf(e), End) < EndReach;
        if (!_dragStartedOnEndNode)
            _workspace.CameraPanZoom.OnPotentialDrag(e);
    }

    public override void OnBeginDrag(PointerEvent e)
    {
        if (!_dragStartedOnEndNode)
        {
            _workspace.CameraPanZoom.OnBeginDrag(e);
            return;
        }
        _isDraggingEndNode = true;
        _elligibleNodes = Track.CalculateEligibleNodePositions(false);
    }

    public override void OnDrag(PointerEvent e)
    {
        if (!_dragStartedOnEndNode)
            _workspace.CameraPanZoom.OnDrag(e);
        else if (_isDraggingEndNode && !IsRenderingLine)
            Draw(World.PlaceOf(e) - End);
    }

    public override void OnEndDrag(PointerEvent e)
    {
        if (!_dragStartedOnEndNode)
            _workspace.CameraPanZoom.OnEndDrag(e);
        else if (_isDraggingEndNode)
            ShowEnd();
        _isDraggingEndNode = false;
        _sketch.HideDraftLine();
    }

    /// <summary>Moves the view when the end of the road is near the edge of the screen.</summary>
    private void ShowEnd()
    {
        var camera = _workspace.LevelCamera;
        var offset = Vector2.Abs(End - _workspace.FreeMiddle) / camera.Size;
        if (offset.X > Edge * camera.Aspect || offset.Y > Edge * _workspace.FreeShare)
            _workspace.LookAboveDrawer(End, camera.Size);
    }

    /// <summary>Selects the item at the end of the road, because the handle covers it.</summary>
    public override void OnPointerClick(PointerEvent e)
    {
        var place = World.PlaceOf(e);
        var below = _workspace.SpawnedItems.FindLast(item => item.Node.Box.Area.Contains(item.Node.ToLocal(place)));
        _workspace.SelectItem(below ?? this);
    }

    /// <param name="pull">Offset from the end of the road to the finger.</param>
    private void Draw(Vector2 pull)
    {
        var direction = Heading.Unit(pull);
        var target = _elligibleNodes.MaxBy(Score);
        var before = Nodes.Count > 1 ? Nodes[^2] : null;
        var removes = before != null && (target == null || Score(before) > Score(target));
        if (removes)
            target = before;
        if (target == null)
            return;

        var offset = target.position - End;
        var drawn = Heading.Unit(offset) * (pull.Length() * Math.Clamp(Score(target), 0, 1));
        _sketch.RenderDraftLine(End + drawn, removes ? _deleteColor : _draftColor);
        if (drawn.Length() < StepShare * offset.Length())
            return;
        if (removes || Nodes.Count < LevelLimits.RaceTrack)
            _ = Take(removes ? null : target);
        else
            SayFull();

        float Score(TrackNode node) => Vector2.Dot(direction, Heading.Unit(node.position - End));
    }

    /// <summary>Reports that the road is full, once for each drag. Longer roads would be cut when they are stored.</summary>
    private void SayFull()
    {
        _isDraggingEndNode = false;
        _sketch.HideDraftLine();
        Node.FindParent<GameLabBasePanel>()!.Controls.ToolTips.SetToolTipText(GameLabBasePanel.Full);
    }

    /// <param name="added">Null removes the last node.</param>
    private async Task Take(TrackNode? added)
    {
        var wasLooped = Track.IsLooped;
        if (added == null)
            Nodes.RemoveAt(Nodes.Count - 1);
        else
            Nodes.Add(added);
        Track.Connect();
        _soundManager.PlaySound("tileSlide", added == null ? 0.8f : 1);
        var closed = Track.IsLooped && !wasLooped;
        if (closed)
            _soundManager.PlaySound("checkpoint");
        Drawn?.Invoke(closed);
        ResolveAdjacentOverlaps();
        _sketch.HideDraftLine();
        await RenderLine(fadeInLastNode: added != null);
        _elligibleNodes = Track.CalculateEligibleNodePositions(false);
    }

    // ---- display

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.Node.On = false;
    }

    public override void SetSelected(bool isSelected)
    {
        base.SetSelected(isSelected);
        ShowPath();
    }

    private void ShowPath() => _sketch.Show(_isSelected ? Nodes : []);

    private async Task RenderLine(bool fadeInLastNode)
    {
        if (IsRenderingLine)
            return;
        IsRenderingLine = true;
        try
        {
            await Track.ProcessConfig();
            if (fadeInLastNode)
                SlideInLastTile();
            if (!_showOverpass)
                FadeOverpass(true, animate: false);
            ShowPath();
            PositionHeroOnTrack();
        }
        finally
        {
            // Reset it even if the road could not be built, so that the player can continue to draw.
            IsRenderingLine = false;
        }
    }

    private void SlideInLastTile()
    {
        var (tile, finish) = (Track.SpawnedTiles[^1].Node, Track._finishLine!.Node);
        var (place, scale) = (tile.Position, tile.Scale);
        finish.On = false;
        tile.ScaleTo(scale, GrowTime).From(scale / 2);
        tile.MoveTo(place, SlideTime).From(place + (place - Nodes[^2].position) / 2).Ease(Ease.InBack).OnEnd(() => finish.On = true);
    }

    protected override void OnHide()
    {
        _sketch.Show([]);
        _workspace?.DeselectItem(this);
    }

    /// <summary>Makes a track editable.</summary>
    internal static RacetrackWorkspaceItem On(Racetrack track)
    {
        // Add this first. Otherwise the item would add an area of its own that takes all touches.
        track.Node.Add<TrackTouch>();
        var item = track.Node.Add<RacetrackWorkspaceItem>();
        item.Track = track;
        item._sketch = new Node("Sketch", track.Node) { Z = -160 }.Add<TrackSketch>();
        // In front of all decorations, so that they do not cover the end of the road.
        item._sketch.Order = 5;
        return item;
    }
}
