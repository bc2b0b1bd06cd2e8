using Material.Icons;

namespace Velmora;

/// <summary>An entry of a picker, shown in a <see cref="PickerCell"/>.</summary>
public abstract class PickerItem<TData> : InfiniteListItem<TData>
    where TData : notnull
{
    private PickerCell _cell = null!;
    private Node? _surprise;

    /// <summary>True shows "Surprise", for the entry that stands for a random choice.</summary>
    protected bool IsSurprise
    {
        set
        {
            if (value && _surprise == null)
                FirstCell.Say(_surprise = _cell.Face.Fill("Surprise", -6), "Surprise", MaterialIconKind.ShuffleVariant, Look.SkyText);
            _surprise?.On = value;
        }
    }

    public override void SetSelected(bool isSelected, bool animate) => _cell.SetSelected(isSelected, animate);

    public override void Reset()
    {
        SetSelected(false, animate: false);
        _cell.IsBare = false;
        base.Reset();
    }

    /// <param name="margin">Margin around the content.</param>
    /// <param name="face">The parent for the content.</param>
    protected static Node InCell<T>(float margin, out T item, out Node face)
        where T : PickerItem<TData>, new()
    {
        var node = new Node(typeof(T).Name);
        item = node.Add<T>();
        item._cell = PickerCell.On(node, margin);
        face = item._cell.Face;
        return node;
    }
}
