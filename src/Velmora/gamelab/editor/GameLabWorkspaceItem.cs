using System.Numerics;

namespace Velmora;

/// <summary>An asset that brings its own kind of item into the editor.</summary>
public interface IHasWorkspaceItem
{
    /// <summary>Adds the item to the asset's node and tells it about the asset.</summary>
    GameLabWorkspaceItem SetupWorkspaceItem();
}

/// <summary>What makes a thing of a level editable: it can be selected, moved, locked and deleted.</summary>
public class GameLabWorkspaceItem : Component, IGameLabAttributesBuilder, IPointerDown, IPointerUp, IPointerClick, IPressable
{
    /// <summary>Between one thing and the next above it.</summary>
    public const float Step = -0.1f;

    private ConfigurableMinigameAsset? _assetInstance;
    private OpacityGroup _canvasGroup = null!;
    private PointerEvent? _eventData;
    private Vector2 _offset;

    protected GameLabWorkspace _workspace { get; private set; } = null!;
    protected bool _isSelected { get; private set; }

    public event Action<bool>? SelectedAction;

    /// <summary>Hears drags while the item is selected.</summary>
    public GameLabWorkspaceItemDragger Dragger { get; private set; } = null!;
    public bool IsLocked => _workspace.ItemIsLocked(this);

    public virtual ConfigurableMinigameAsset? WorkspaceAsset => _assetInstance;
    public ConfigurableMinigameAssetInfo? AssetInfo => WorkspaceAsset?.Info;

    /// <summary>What the frame of the selection lies round.</summary>
    public virtual Node SelectionHighlightTarget => Node;
    public virtual bool IsRemovable => true;
    public virtual bool IsMoveable => true;
    public virtual bool HasAttributes => true;
    public virtual bool IsHighlightable => true;
    public virtual bool IsSelectable => true;

    protected WorldRoot World => WorldRoot.Of(Node);

    protected override void OnCreate()
    {
        _canvasGroup = Node.GetOrAdd<OpacityGroup>();
        _canvasGroup.BlocksHits = IsSelectable;
        if (Node.Get<Graphic>() == null)
            Node.Add<TapArea>();
        Dragger = Node.GetOrAdd<GameLabWorkspaceItemDragger>();
        Dragger.Enabled = false;
    }

    /// <param name="asset">None for what belongs to the editor itself.</param>
    public virtual void Setup(GameLabWorkspace workspace, ConfigurableMinigameAsset? asset) =>
        (_workspace, _assetInstance) = (workspace, asset);

    // ---- moving

    /// <summary>Keeps its distance to the finger while the item is moved.</summary>
    protected virtual Vector2 DragPoint => World.PlaceOf(Node);

    public virtual void OnInitializePotentialDrag(PointerEvent e) => _offset = _workspace.LevelCamera.ToScreen(DragPoint) - e.World;

    /// <summary>How far a finger has gone since its last event, in the units that the item is placed by.</summary>
    protected Vector2 WayOf(PointerEvent e)
    {
        var parent = Node.Parent!;
        return parent.ToLocal(e.World) - parent.ToLocal(e.World - e.Delta);
    }

    public virtual void OnBeginDrag(PointerEvent e)
    {
        if (!IsMoveable || IsLocked)
            return;
        _canvasGroup.BlocksHits = false;
        _eventData = e;
        _workspace.ItemDragStart(e);
    }

    public virtual void OnDrag(PointerEvent e) { }

    protected override void OnFrame() => FollowFinger();

    private void FollowFinger()
    {
        if (_eventData is { } finger)
            PositionItem(_workspace.LevelCamera.FromScreen(finger.World + _offset));
    }

    public virtual void OnEndDrag(PointerEvent e)
    {
        // It may have gone on since the last frame.
        FollowFinger();
        _canvasGroup.BlocksHits = IsSelectable;
        _eventData = null;
        _workspace.ItemDragEnd(e);
    }

    /// <param name="place">In the world of the level.</param>
    public virtual void PositionItem(Vector2 place)
    {
        World.Put(Node, place);
        Node.Z = Node.Index * Step;
    }

    public virtual void ResetZPos() => Node.Z = 0;

    // ---- selecting

    public void OnPointerDown(PointerEvent e) { }

    public void OnPointerUp(PointerEvent e) { }

    public virtual void OnPointerClick(PointerEvent e)
    {
        if (IsSelectable)
            _workspace.SelectItem(this);
    }

    public virtual void SetSelected(bool isSelected)
    {
        _isSelected = isSelected;
        SelectedAction?.Invoke(isSelected);
    }

    /// <summary>What can be changed about the item, one tab for each; none by itself.</summary>
    public virtual List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) => [];

    /// <summary>What can be done with the item while it is selected.</summary>
    public virtual void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        if (IsRemovable)
            selectionWidget.AddDeleteGizmo(() => _workspace.DestroyWorkspaceItem(this));
        if (HasAttributes)
        {
            selectionWidget.AddAttributesGizmo(on =>
            {
                if (on)
                    _workspace.OpenAttributesPanel(this, WorkspaceAsset);
                else
                    _workspace.CloseAttributesPanel();
            });
        }
        if (IsMoveable)
            selectionWidget.AddMoveGizmo(IsLocked, locked => _workspace.LockItem(this, locked));
    }
}

/// <summary>Hands the drags on a thing to its item. Without it they move the view.</summary>
public sealed class GameLabWorkspaceItemDragger : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
{
    private GameLabWorkspaceItem? _workspaceItem;

    protected override void OnShow() => _workspaceItem ??= Node.Get<GameLabWorkspaceItem>();

    public void OnPotentialDrag(PointerEvent e) => _workspaceItem?.OnInitializePotentialDrag(e);

    public void OnBeginDrag(PointerEvent e) => _workspaceItem?.OnBeginDrag(e);

    public void OnDrag(PointerEvent e) => _workspaceItem?.OnDrag(e);

    public void OnEndDrag(PointerEvent e) => _workspaceItem?.OnEndDrag(e);
}
