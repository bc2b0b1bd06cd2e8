using System.Numerics;

namespace Velmora;

/// <summary>An item of the slope in the editor. It snaps to the corners of the grid.</summary>
public sealed class DownhillSkiingTrackWorkspaceItem : PlacedWorkspaceItem<DownhillSkiingTrackItem.SkiingItemConfig>
{
    private const float Fastest = 2000;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_Slider.Factory _sliderFactory = null!;

    private DownhillSkiingTrackItem _trackItem = null!;
    private bool _placed;

    protected override DownhillSkiingTrackItem.SkiingItemConfig Record => _trackItem.config!;
    protected override bool CanTurn => false;
    public override Node SelectionHighlightTarget => _trackItem.SelectionTarget;

    private DownhillSkiingGridGuide Guide => Node.FindParent<DownhillSkiingGameLabPanel>()!.Guide;

    /// <summary>Call it before the workspace sets the item up.</summary>
    public DownhillSkiingTrackWorkspaceItem Setup(DownhillSkiingTrackItem trackItem)
    {
        _trackItem = trackItem;
        // Enlarge the touch area, because thin trunks and small stars are hard to hit.
        Node.GetOrAdd<SpriteAlphaRaycastFilter>().Reach = 24;
        return this;
    }

    protected override void Apply() => _ = _trackItem.ProcessConfig();

    // ---- its place

    /// <summary>Snaps a new item to the grid. A dragged item moves freely.</summary>
    public override void PositionItem(Vector2 place) => PositionItem(place, snap: !_placed);

    public void PositionItem(Vector2 place, bool snap)
    {
        base.PositionItem(snap ? Guide.Snap(place) ?? World.PlaceOf(Node) : place);
        _placed = true;
    }

    public override void OnBeginDrag(PointerEvent e)
    {
        _placed = true;
        _home = World.PlaceOf(Node);
        base.OnBeginDrag(e);
    }

    private Vector2 _home;

    /// <summary>Snaps the item to the grid. If it was dropped beside the slope, it returns to its old position.</summary>
    public override void OnEndDrag(PointerEvent e)
    {
        base.OnEndDrag(e);
        if (IsMoveable && !IsLocked)
            base.PositionItem(Guide.Snap(World.PlaceOf(Node)) ?? _home);
    }

    // ---- its settings

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        var controls = base.BuildAttributesPanel(attributesPanel);
        if (_trackItem.ObstacleBehaviours.OfType<OB_LeftRightSlide>().FirstOrDefault() is not { } slide)
            return controls;
        controls.Add(
            _sliderFactory
                .Create(attributesPanel.ControlGroup)
                .Setup(
                    "Speed",
                    _trackItem,
                    () => slide.config!.moveSpd,
                    speed =>
                    {
                        slide.config!.moveSpd = speed;
                        _trackItem.StoreBehaviours();
                    },
                    0,
                    Fastest,
                    wholeNumbers: true
                )
        );
        return controls;
    }
}

/// <summary>The skier in the editor. Only its colours can be changed.</summary>
public sealed class DownhillSkiingHeroWorkspaceItem : HeroWorkspaceItem<DownhillSkiingHeroConfig>
{
    protected override float Closeness => 12;
    public override Node SelectionHighlightTarget => ((DownhillSkiingHero)WorkspaceAsset!)._picture;
}

/// <summary>The finish in the editor. It sets the length of the slope.</summary>
public sealed class DownhillSkiingFinishLineWorkspaceItem : FinishLineWorkspaceItem
{
    private int _prevLength;
    private List<(GameLabWorkspaceItem Item, Vector2 Offset)> _beyond = [];

    internal Node _arch = null!;

    public override Node SelectionHighlightTarget => FinishLine.config is { showVisual: false } ? _autoPlaceMarker : _arch;

    /// <summary>Passes the previous and the new length.</summary>
    public event Action<int, int>? OnLevelSizeUpdated;

    /// <summary>Moves the items behind the finish along with it. On the slope they would become obstacles.</summary>
    public override void OnBeginDrag(PointerEvent e)
    {
        var place = Node.Position;
        _beyond =
        [
            .. _workspace.SpawnedItems.Where(item => item.Node.Position.Y < place.Y).Select(item => (item, item.Node.Position - place)),
        ];
        base.OnBeginDrag(e);
    }

    public override void PositionItem(Vector2 place)
    {
        base.PositionItem(place);
        foreach (var (item, offset) in _beyond)
        {
            if (item is DownhillSkiingTrackWorkspaceItem thing)
                thing.PositionItem(Node.Position + offset, snap: false);
            else
                item.PositionItem(Node.Position + offset);
        }
    }

    public override void OnEndDrag(PointerEvent e)
    {
        base.OnEndDrag(e);
        _beyond = [];
        TryInvokeLevelSizeUpdated();
    }

    public void TryInvokeLevelSizeUpdated()
    {
        var before = _prevLength;
        _prevLength = (int)Length;
        OnLevelSizeUpdated?.Invoke(before, _prevLength);
    }

    /// <summary>Forgets the previous length when another level is opened.</summary>
    public void Forget() => _prevLength = 0;
}
