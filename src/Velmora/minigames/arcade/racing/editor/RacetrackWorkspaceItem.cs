using System.Numerics;

namespace Velmora;

/// <summary>
/// The track in the editor: who pulls at its end draws it on, step by step, and who pulls back takes it away again. Everywhere
/// else the finger moves the view.
/// </summary>
public sealed class RacetrackWorkspaceItem : GameLabWorkspaceItem<Racetrack.RacetrackConfig>
{
    /// <summary>A touch that close to the last node draws.</summary>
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

    /// <summary>A step was drawn or taken back; whether the end has come back to the start with it.</summary>
    public event Action<bool>? Drawn;

    public Racetrack Track { get; private set; } = null!;

    /// <summary>While a step is laid, no other one is taken.</summary>
    public bool IsRenderingLine { get; private set; }

    public Racetrack.RacetrackConfig Config => Track.config!;
    public List<TrackNode> Nodes => Config.trackNodes;

    public override ConfigurableMinigameAsset WorkspaceAsset => Track;
    public override bool IsRemovable => false;
    public override bool IsMoveable => false;
    public override bool HasAttributes => false;
    public override bool IsHighlightable => false;

    private Vector2 End => Nodes[^1].position;

    /// <summary>Places along the middle of the road, each with the way that is driven there. The start is the car's.</summary>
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
                    var way = Vector2.TransformNormal(spot.Way, onTrack);
                    yield return (Vector2.Transform(spot.Place, onTrack), Vector2.Dot(way, driven) < 0 ? -way : way);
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

    /// <summary>The road took another look.</summary>
    public async Task Refresh()
    {
        await Track.PreloadTrackType();
        await RenderLine(false);
    }

    /// <summary>The car follows the start.</summary>
    public void SetHeroTransform(Node hero)
    {
        _heroTransform = hero;
        PositionHeroOnTrack();
    }

    private void PositionHeroOnTrack()
    {
        if (!_heroTransform.Exists())
            return;
        var (place, way) = Nodes.Count > 1 ? (Track.Start, Nodes[1].position - Nodes[0].position) : (default, Vector2.UnitY);
        (_heroTransform.Position, _heroTransform.Z, _heroTransform.Angle) = (place, -1, Heading.Of(way));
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

    /// <summary>A later piece that crosses or touches an earlier one becomes a bridge.</summary>
    private void ResolveAdjacentOverlaps()
    {
        for (var i = 0; i < Nodes.Count; i++)
        {
            // Where a loop closes aslant, the last piece goes below a bridge.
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

    /// <summary>Whoever has come to the edge of the screen can draw on.</summary>
    private void ShowEnd()
    {
        var camera = _workspace.LevelCamera;
        var way = Vector2.Abs(End - _workspace.FreeMiddle) / camera.Size;
        if (way.X > Edge * camera.Aspect || way.Y > Edge * _workspace.FreeShare)
            _workspace.LookAboveDrawer(End, camera.Size);
    }

    /// <summary>The handle lies over whatever stands at the end of the road: a tap is meant for that.</summary>
    public override void OnPointerClick(PointerEvent e)
    {
        var place = World.PlaceOf(e);
        var below = _workspace.SpawnedItems.FindLast(item => item.Node.Box.Area.Contains(item.Node.ToLocal(place)));
        _workspace.SelectItem(below ?? this);
    }

    /// <param name="pull">From the end of the path to the finger.</param>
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

        var way = target.position - End;
        var drawn = Heading.Unit(way) * (pull.Length() * Math.Clamp(Score(target), 0, 1));
        _sketch.RenderDraftLine(End + drawn, removes ? _deleteColor : _draftColor);
        if (drawn.Length() < StepShare * way.Length())
            return;
        if (removes || Nodes.Count < LevelLimits.RaceTrack)
            _ = Take(removes ? null : target);
        else
            SayFull();

        float Score(TrackNode node) => Vector2.Dot(direction, Heading.Unit(node.position - End));
    }

    /// <summary>More would be lost when the road is stored. Said once for each pull.</summary>
    private void SayFull()
    {
        _isDraggingEndNode = false;
        _sketch.HideDraftLine();
        Node.FindParent<GameLabBasePanel>()!.Controls.ToolTips.SetToolTipText(GameLabBasePanel.Full);
    }

    /// <param name="added">None: the last node goes.</param>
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

    // ---- what is seen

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
            // A road that cannot be laid must not end the drawing.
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

    /// <summary>Makes a track one that can be drawn.</summary>
    internal static RacetrackWorkspaceItem On(Racetrack track)
    {
        // Before everything that could take touches itself.
        track.Node.Add<TrackTouch>();
        var item = track.Node.Add<RacetrackWorkspaceItem>();
        item.Track = track;
        item._sketch = new Node("Sketch", track.Node) { Z = -160 }.Add<TrackSketch>();
        // Nothing that stands beside the road keeps the finger from its end.
        item._sketch.Order = 5;
        return item;
    }
}
