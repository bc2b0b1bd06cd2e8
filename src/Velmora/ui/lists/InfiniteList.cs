using System.Numerics;

namespace Velmora;

public enum InfiniteListItemSelectionType
{
    None,
    Single,
    Multiple,
    SingleOrNone,
}

/// <summary>
/// A list of any length. Each entry has a layout record, but only visible ones and those within the buffers have a widget, which comes
/// from a pool. Add the list to a node made with <see cref="ListTemplates.AddScrolling{T}"/>.
/// </summary>
public abstract class InfiniteList<TData, TListItem> : AbstractInjectableWidget
    where TData : notnull
    where TListItem : InfiniteListItem<TData>
{
    /// <summary>An entry with its layout record, and its widget while it has one.</summary>
    protected sealed class DataElement(TData data, InfiniteLayoutElement layoutElement)
    {
        public readonly TData data = data;
        public readonly InfiniteLayoutElement layoutElement = layoutElement;
        public TListItem? listItem;
        internal bool Visible;
    }

    [Inject(Optional = true)]
    private readonly WidgetFactory<TListItem>? _pool = null;

    private List<DataElement>? _dataElements;
    private Action<TData>? _onItemClicked,
        _clickedHere;
    private Action<List<TData>>? _onSelectionChanged;
    private WidgetFactory<TListItem>? _itemFactory;
    private (Vector2, Vector2, Vector2, Vector2, Vector2)? _seen;
    private Tween? _snap;

    /// <summary>The scroll view of the list; null creates a widget for every active record.</summary>
    public ScrollView? ScrollRect { get; set; }
    public InfiniteLayoutGroup Layout { get; set; } = null!;

    /// <summary>Shown while the list is empty.</summary>
    public Node? NoItemsGroup { get; set; }

    public bool CalculateVisibilityVertical { get; set; } = true;
    public bool CalculateVisibilityHorizontal { get; set; }

    /// <summary>How far outside the visible area widgets are kept.</summary>
    public float VerticalVisibilityBuffer { get; set; }
    public float HorizontalVisibilityBuffer { get; set; }

    /// <summary>All entries in order; null before the first <see cref="Init"/>.</summary>
    public List<TData>? Data => _dataElements?.ConvertAll(static element => element.data);

    /// <summary>The existing widgets, in the order of their entries.</summary>
    public List<TListItem>? ListItems =>
        _dataElements?.Where(static element => element.listItem != null).Select(static element => element.listItem!).ToList();

    /// <summary>In the order of selection. The selection callback receives this same list.</summary>
    public List<TData> SelectedData { get; } = [];

    protected virtual InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.None;

    /// <summary>The pool of the widgets; null for a list without widgets.</summary>
    protected virtual WidgetFactory<TListItem>? GetItemFactory() =>
        _pool ?? throw new InvalidOperationException($"{typeof(TListItem).Name} has no factory with [WidgetPool]");

    /// <summary>Sets the size of an entry's layout record. The entry has no widget yet.</summary>
    protected virtual void InitLayoutElement(TData data, InfiniteLayoutElement layoutElement) { }

    protected virtual bool ItemMatchesFilter(TData data) => true;

    protected override void Attached() => Reset();

    public override void Reset()
    {
        if (Layout != null || Node.Get<ScrollView>() is not { } scroll)
            return;
        ScrollRect = scroll;
        Layout = scroll.Content?.Get<InfiniteLayoutGroup>()!;
    }

    // ---- data

    public virtual void Init(
        IEnumerable<TData> dataSet,
        Action<TData>? onItemClicked = null,
        Action<List<TData>>? onSelectionChanged = null
    )
    {
        var data = dataSet.ToList();
        ClearListData();
        _dataElements ??= [];
        foreach (var item in data)
        {
            var element = MakeElement(item);
            _dataElements.Add(element);
            Layout.AddChild(element.layoutElement);
        }
        ApplyFilter();
        Layout.ForceLayoutCalculations();
        _itemFactory = GetItemFactory();
        _onItemClicked = onItemClicked;
        _onSelectionChanged = onSelectionChanged;
        UpdateItemVisibility();
        RefreshNoItemsGroup();
    }

    /// <summary>Replaces the entries and keeps the callbacks.</summary>
    public void UpdateData(IEnumerable<TData> dataSet) => Init(dataSet, _onItemClicked, _onSelectionChanged);

    /// <summary>
    /// Replaces the entries, but keeps the widgets of those that stay. For updates while the player may be touching a row.
    /// </summary>
    protected void Rearrange(IEnumerable<TData> dataSet, bool recalculateLayout = true)
    {
        var before = _dataElements!.ToDictionary(element => element.data);
        _dataElements = [.. dataSet.Select(item => before.Remove(item, out var known) ? known : MakeElement(item))];
        foreach (var gone in before.Values)
            SetItemVisibility(gone, false);
        Layout.ClearChildren();
        foreach (var element in _dataElements)
        {
            Layout.AddChild(element.layoutElement);
            // Rows are drawn in order, so that no shadow falls on the next row.
            if (element.listItem is { } row)
                row.Node.Index = int.MaxValue;
        }
        if (recalculateLayout)
            Recalculate();
        RefreshNoItemsGroup();
    }

    /// <param name="index">Position among all layout records, including those that the screen added itself; negative for the end.</param>
    public virtual void AddItem(TData dataItem, bool recalculateLayout = true, int index = -1)
    {
        var element = MakeElement(dataItem);
        if (index >= 0 && _dataElements!.Count > 0)
            _dataElements.Insert(Math.Min(index, _dataElements.Count - 1), element);
        else
            _dataElements!.Add(element);
        Layout.AddChild(element.layoutElement, index);
        if (recalculateLayout)
            Recalculate();
        RefreshNoItemsGroup();
    }

    /// <summary>Adds entries at the end and updates the layout once.</summary>
    public void AddItems(IReadOnlyList<TData> dataSet)
    {
        for (var i = 0; i < dataSet.Count; i++)
            AddItem(dataSet[i], recalculateLayout: i == dataSet.Count - 1);
    }

    public virtual void RemoveItem(TData dataItem, bool recalculateLayout = true)
    {
        if (Find(dataItem) is not { } element)
            return;
        if (SelectedData.Remove(dataItem))
            _onSelectionChanged?.Invoke(SelectedData);
        SetItemVisibility(element, false);
        Layout.RemoveChild(element.layoutElement);
        _dataElements!.Remove(element);
        if (recalculateLayout)
            Recalculate();
        RefreshNoItemsGroup();
    }

    /// <summary>Shows or hides an entry until the filter is applied again.</summary>
    public virtual void SetItemVisible(TData dataItem, bool isVisible, bool recalculateLayout = true)
    {
        if (Find(dataItem) is not { } element)
            return;
        element.layoutElement.isActive = isVisible;
        if (recalculateLayout)
            Recalculate();
    }

    public void RefreshFilter()
    {
        ApplyFilter();
        Recalculate();
    }

    /// <summary>Removes all entries, their widgets, the selection and the layout records.</summary>
    public void ClearListData()
    {
        if (_dataElements != null)
        {
            foreach (var element in _dataElements)
                SetItemVisibility(element, false);
            _dataElements.Clear();
        }
        SelectedData.Clear();
        Layout.ClearChildren();
        RefreshNoItemsGroup();
    }

    public TListItem? GetListItemForData(TData data) => Find(data)?.listItem;

    public InfiniteLayoutElement? GetLayoutElementForData(TData data) => Find(data)?.layoutElement;

    private DataElement MakeElement(TData data)
    {
        var record = new InfiniteLayoutElement();
        InitLayoutElement(data, record);
        return new(data, record);
    }

    private DataElement? Find(TData data)
    {
        if (_dataElements == null)
            return null;
        foreach (var element in _dataElements)
        {
            if (EqualityComparer<TData>.Default.Equals(element.data, data))
                return element;
        }

        return null;
    }

    private void ApplyFilter()
    {
        if (_dataElements == null)
            return;
        foreach (var element in _dataElements)
            element.layoutElement.isActive = ItemMatchesFilter(element.data);
    }

    private void Recalculate()
    {
        Layout.ForceLayoutCalculations();
        UpdateItemVisibility();
    }

    private void RefreshNoItemsGroup()
    {
        if (NoItemsGroup != null)
            NoItemsGroup.On = _dataElements is not { Count: > 0 };
    }

    // ---- widgets

    // Check the visible area again: it may have changed while the list was hidden.
    protected override void OnShow() => _seen = null;

    // Runs after all scrolling and resizing of this frame, and before drawing.
    protected override void OnLaidOut()
    {
        if (Layout == null)
            return;
        var (group, content) = (Layout.Node, ScrollRect?.Content ?? Layout.Node);
        var now = (group.Position, group.Box.Size, content.Position, content.Box.Size, ScrollRect?.Viewport.Box.Size ?? default);
        if (now == _seen)
            return;
        _seen = now;
        UpdateItemVisibility();
    }

    /// <summary>Adds widgets to records that became visible, and removes them from others.</summary>
    protected void UpdateItemVisibility()
    {
        if (_dataElements == null)
            return;
        float top = float.MaxValue,
            bottom = float.MinValue,
            left = float.MinValue,
            right = float.MaxValue;
        if (ScrollRect != null)
        {
            var (view, area) = (ScrollRect.Viewport.Box.Area, Layout.Node.Box.Area);
            // Positions of records are measured from the group's upper left corner.
            var corner = new Vector2(area.X, area.Top);
            var upperLeft = Layout.Node.ToLocal(ScrollRect.Viewport.ToWorld(new(view.X, view.Top))) - corner;
            var lowerRight = Layout.Node.ToLocal(ScrollRect.Viewport.ToWorld(new(view.Right, view.Y))) - corner;
            if (CalculateVisibilityVertical)
                (top, bottom) = (upperLeft.Y + VerticalVisibilityBuffer, lowerRight.Y - VerticalVisibilityBuffer);
            if (CalculateVisibilityHorizontal)
                (left, right) = (upperLeft.X - HorizontalVisibilityBuffer, lowerRight.X + HorizontalVisibilityBuffer);
        }
        for (var i = 0; i < _dataElements.Count; i++)
        {
            var element = _dataElements[i];
            var record = element.layoutElement;
            SetItemVisibility(
                element,
                record.isActive
                    && top >= record.BotEdgeLocalPos
                    && bottom <= record.TopEdgeLocalPos
                    && right >= record.LeftEdgeLocalPos
                    && left <= record.RightEdgeLocalPos
            );
        }
    }

    private void SetItemVisibility(DataElement element, bool isVisible)
    {
        if (element.Visible == isVisible)
            return;
        element.Visible = isVisible;
        if (isVisible)
        {
            SpawnListItem(element);
        }
        else
        {
            DespawnListItem(element);
            element.listItem = null;
        }
    }

    private void SpawnListItem(DataElement element)
    {
        if (InstantiateListItem(Layout.Node, element) is not { } item)
            return;
        element.listItem = item;
        element.layoutElement.Transform = item.Node;
        InitListItem(item, element.data);
    }

    protected virtual TListItem? InstantiateListItem(Node parent, DataElement dataElement)
    {
        if (_itemFactory != null)
            return _itemFactory.Create(parent);
        Log.Error("Can't instantiate list item because there is no Factory assigned!");
        return null;
    }

    protected virtual void InitListItem(TListItem listItem, TData data)
    {
        var takesClicks = _onItemClicked != null || _onSelectionChanged != null || SelectionType != InfiniteListItemSelectionType.None;
        listItem.SetClickCallback(takesClicks ? _clickedHere ??= OnItemClicked : null);
        listItem.SetData(data);
        listItem.SetSelected(SelectedData.Contains(data), animate: false);
    }

    protected virtual void DespawnListItem(DataElement dataElement)
    {
        if (dataElement.listItem == null)
            return;
        dataElement.layoutElement.Transform = null;
        dataElement.listItem.Dispose();
    }

    // ---- selection

    protected virtual void OnItemClicked(TData data)
    {
        if (SelectionType != InfiniteListItemSelectionType.None)
        {
            if (!SelectedData.Contains(data))
                Select(data, animate: true);
            else if (SelectionType != InfiniteListItemSelectionType.Single)
                Deselect(data, animate: true);
        }
        _onItemClicked?.Invoke(data);
        _onSelectionChanged?.Invoke(SelectedData);
    }

    public void SelectItem(TData targetItem, bool animate = true)
    {
        if (SelectionType == InfiniteListItemSelectionType.None || SelectedData.Contains(targetItem))
            return;
        Select(targetItem, animate);
        _onSelectionChanged?.Invoke(SelectedData);
    }

    public void DeselectItem(TData targetItem, bool animate = true)
    {
        if (SelectionType == InfiniteListItemSelectionType.None || !SelectedData.Contains(targetItem))
            return;
        Deselect(targetItem, animate);
        _onSelectionChanged?.Invoke(SelectedData);
    }

    public void ClearSelections(bool animate = true)
    {
        foreach (var data in SelectedData)
            GetListItemForData(data)?.SetSelected(false, animate);
        SelectedData.Clear();
        _onSelectionChanged?.Invoke(SelectedData);
    }

    private void Select(TData data, bool animate)
    {
        if (SelectionType != InfiniteListItemSelectionType.Multiple && SelectedData.Count > 0)
            Deselect(SelectedData[0], animate: true);
        GetListItemForData(data)?.SetSelected(true, animate);
        SelectedData.Add(data);
    }

    private void Deselect(TData data, bool animate)
    {
        GetListItemForData(data)?.SetSelected(false, animate);
        SelectedData.Remove(data);
    }

    // ---- snapping

    /// <summary>Scrolls an entry to the middle, at once or within this many seconds.</summary>
    public void SnapToItem(TData targetItem, float duration = 0)
    {
        _snap?.Kill();
        if (ScrollRect is not { } scroll || Find(targetItem)?.layoutElement is not { } record)
            return;
        scroll.StopGlide();
        var goal = GetSnapToItemPosition(scroll, record);
        if (duration <= 0)
        {
            scroll.Offset = goal;
        }
        else
        {
            _snap = TweenExtensions.Value(
                Node,
                () => scroll.Offset,
                offset =>
                {
                    // Stop when the player drags the list.
                    if (scroll.Dragging)
                        _snap?.Kill();
                    else
                        scroll.Offset = offset;
                },
                goal,
                duration
            );
        }
    }

    private Vector2 GetSnapToItemPosition(ScrollView scroll, InfiniteLayoutElement record)
    {
        var area = Layout.Node.Box.Area;
        var center = scroll.Viewport.ToLocal(Layout.Node.ToWorld(new Vector2(area.X, area.Top) + record.CenterLocalPos));
        var distance = center - scroll.Viewport.Box.Area.Center;
        // Move only in the directions in which the list scrolls. Otherwise a cell at the side of a grid would move the grid sideways.
        return scroll.Offset + new Vector2(scroll.Horizontal ? distance.X : 0, scroll.Vertical ? -distance.Y : 0);
    }
}
