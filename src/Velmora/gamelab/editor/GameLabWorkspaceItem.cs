using System.Numerics;

namespace Velmora;

/// <summary>An asset that has its own type of item in the editor.</summary>
public interface IHasWorkspaceItem
{
    /// <summary>Adds the item to the node of the asset and connects them.</summary>
    GameLabWorkspaceItem SetupWorkspaceItem();
}

/// <summary>Makes an asset editable in the workspace: the player can select, move, lock and delete it.</summary>
public class GameLabWorkspaceItem : Component, IGameLabAttributesBuilder, IPointerDown, IPointerUp, IPointerClick, IPressable
{
    /// <summary>Distance in depth between one item and the next one in front of it.</summary>
    public const float Step = -0.1f;

    private ConfigurableMinigameAsset? _assetInstance;
    private OpacityGroup _canvasGroup = null!;
    private PointerEvent? _eventData;
    private Vector2 _offset;

    protected GameLabWorkspace _workspace { get; private set; } = null!;
    protected bool _isSelected { get; private set; }

    public event Action<bool>? SelectedAction;

    /// <summary>Receives drags while the item is selected.</summary>
    public GameLabWorkspaceItemDragger Dragger { get; private set; } = null!;
    public bool IsLocked => _workspace.ItemIsLocked(this);

    public virtual ConfigurableMinigameAsset? WorkspaceAsset => _assetInstance;
    public ConfigurableMinigameAssetInfo? AssetInfo => WorkspaceAsset?.Info;

    /// <summary>The node that the selection frame surrounds.</summary>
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

    /// <param name="asset">Null for a fixed item of the editor itself.</param>
    public virtual void Setup(GameLabWorkspace workspace, ConfigurableMinigameAsset? asset) =>
        (_workspace, _assetInstance) = (workspace, asset);

    // ---- moving

    /// <summary>The point of the item that keeps its distance to the finger during a drag.</summary>
    protected virtual Vector2 DragPoint => World.PlaceOf(Node);

    public virtual void OnInitializePotentialDrag(PointerEvent e) => _offset = _workspace.LevelCamera.ToScreen(DragPoint) - e.World;

    /// <summary>Movement of the finger since its last event, in the coordinates of the item's parent.</summary>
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
        // The finger may have moved since the last frame.
        FollowFinger();
        _canvasGroup.BlocksHits = IsSelectable;
        _eventData = null;
        _workspace.ItemDragEnd(e);
    }

    /// <param name="place">Position in the world of the level.</param>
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

    /// <summary>Builds the settings of the item, one tab for each. Empty when it has none.</summary>
    public virtual List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) => [];

    /// <summary>Adds the buttons and handles that the selected item offers.</summary>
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

/// <summary>Passes drags on an item to the item. While this is disabled, they move the view.</summary>
public sealed class GameLabWorkspaceItemDragger : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
{
    private GameLabWorkspaceItem? _workspaceItem;

    protected override void OnShow() => _workspaceItem ??= Node.Get<GameLabWorkspaceItem>();

    public void OnPotentialDrag(PointerEvent e) => _workspaceItem?.OnInitializePotentialDrag(e);

    public void OnBeginDrag(PointerEvent e) => _workspaceItem?.OnBeginDrag(e);

    public void OnDrag(PointerEvent e) => _workspaceItem?.OnDrag(e);

    public void OnEndDrag(PointerEvent e) => _workspaceItem?.OnEndDrag(e);
}
