/*
 * Lists picture collections and checks each click before it becomes a selection. Stock collections
 * pass at once; the player's own must still be in the library and have at least _minSize pictures.
 * Subclasses tell the two kinds apart with IsStock and supply the lookup and the viewer through
 * Own and View. The edit button appears with the first accepted click and then opens the editor
 * for an own collection or the viewer for a stock one.
 */
using Material.Icons;

namespace Velmora;

/// <summary>
/// The common part of the pickers for collections. Players can create and edit their own, view those of the game, and cannot pick one
/// with too few pictures.
/// </summary>
public abstract class CollectionPicker<TData, TItem> : ModListWidget<TData, TItem>
    where TData : class
    where TItem : InfiniteListItem<TData>
{
    [Inject]
    protected readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signals = null!;

    private RaisedButton? _editCollectionButton;

    /// <summary>
    /// Smallest size of an own collection that can be picked. It is also handed to the editor. With
    /// 4, a collection of 3 is refused and one of 4 is accepted; the initial 0 refuses none.
    /// </summary>
    protected int _minSize { get; set; }

    protected bool CanEdit
    {
        set
        {
            if (_editCollectionButton != null)
                _editCollectionButton.Node.On = value;
        }
    }

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    protected IEnumerable<PlayerImageCollectionAsset> OwnCollections =>
        _playerAssetLibraryManager.PlayerImageCollectionAssets.LastUsedFirst();

    protected abstract bool IsStock(TData datum);

    /// <summary>The player's collection for an entry; null when it is no longer in the library.</summary>
    protected abstract PlayerImageCollectionAsset? Own(TData datum);

    /// <summary>Shows the content of a stock collection.</summary>
    protected abstract void View(TData datum);

    /// <summary>
    /// Both early returns come before the base call, so a refused click doesn't reach the normal
    /// selection, and the edit button keeps its state.
    /// </summary>
    protected override void OnItemClicked(TData data)
    {
        if (!IsStock(data))
        {
            if (Own(data) is not { } own)
                return;
            if (own.size < _minSize)
            {
                _signals.Fire(
                    new QueryAlertSignal(
                        "This collection does not contain enough items.",
                        "Edit Collection",
                        "",
                        response =>
                        {
                            // Only response 0 opens the editor, for the collection that was
                            // refused.
                            if (response == 0)
                                EditCollection(own);
                        },
                        popup => popup.SetDismissable()
                    )
                );
                return;
            }
        }
        CanEdit = true;
        base.OnItemClicked(data);
    }

    public void OnClick_AddCollection() => EditCollection(null);

    public void OnClick_EditCollection()
    {
        // Does nothing without a selection, or when the selected own collection has left the
        // library since it was picked.
        if (SelectedData.FirstOrDefault() is not { } chosen)
            return;
        if (IsStock(chosen))
            View(chosen);
        else if (Own(chosen) is { } own)
            EditCollection(own);
    }

    /// <param name="collection">Null creates a new collection.</param>
    public void EditCollection(PlayerImageCollectionAsset? collection) =>
        _displayManager.OpenPopup<EditImageCollectionPopup>().Setup(_minSize, collection);

    /// <summary>Shows the content of a collection. For a selected locked one, it also shows the price.</summary>
    protected void ViewCollection(TData datum, string? assetKey, Action<ViewImageCollectionPopup> setup)
    {
        var popup = _displayManager.OpenPopup<ViewImageCollectionPopup>();
        setup(popup);
        // The check for an empty key is needed because two nulls are equal: without it, a
        // collection without a key would get a price while no locked item is selected.
        if (!string.IsNullOrEmpty(_selectedLockedItemKey) && _selectedLockedItemKey == assetKey)
            popup.SetupCheckoutWidget(assetKey, _minigameKey!, Copy(datum)!);
    }

    /// <summary>
    /// Hides the edit button again, so that it doesn't show before a click is accepted in the next
    /// use.
    /// </summary>
    public override void Reset()
    {
        base.Reset();
        CanEdit = false;
    }

    protected static Node Build<T>()
        where T : CollectionPicker<TData, TItem>, new()
    {
        var node = new Node(typeof(T).Name);
        PickerCell.Grid(node);
        var list = node.Add<T>();
        list.FirstCell = FirstCell.In(node, "New set");
        list.FirstCell.Click.Clicked += list.OnClick_AddCollection;
        // The button is a child of the list's node and not of the scrolled content, so it stays in
        // the lower right corner while the entries move. The offset shifts it inwards by the
        // margin on both axes.
        var edit = new Node("Edit", node) { On = false };
        edit.Box.Pin(1, 0).Size = new(84);
        edit.Box.Place = new(-Look.Margin, Look.Margin);
        list._editCollectionButton = RaisedButton.On(edit, ButtonKind.Light, "", TextStyle.Button, MaterialIconKind.Pencil, corner: 30);
        list._editCollectionButton.Clicked += list.OnClick_EditCollection;
        return node;
    }
}
