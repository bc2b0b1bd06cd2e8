namespace Velmora;

/// <summary>A row of an <see cref="InfiniteList{TData,TListItem}"/>: a pooled widget that shows one entry at a time.</summary>
public abstract class InfiniteListItem<TData> : AbstractInjectableWidget, IPointerClick, IPressable
    where TData : notnull
{
    private Action<TData>? _onItemClicked;

    public TData? Data { get; private set; }

    public void SetClickCallback(Action<TData>? callback) => _onItemClicked = callback;

    public void SetData(TData data)
    {
        Data = data;
        Refresh();
    }

    /// <summary>Changes between the normal and the selected look.</summary>
    public virtual void SetSelected(bool isSelected, bool animate) { }

    /// <summary>Updates the widget from its entry.</summary>
    public abstract void Refresh();

    /// <summary>Whether a click has an effect.</summary>
    protected virtual bool TakesClicks => _onItemClicked != null;

    bool IPressable.Interactable => TakesClicks;

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        var button = Node.Get<ClickReaction>();
        // After a long press, the release is not a click.
        if (button is { WasLongPress: true })
            return;
        if (button == null && TakesClicks)
            App.Host.Sounds.Play("click");
        OnClick();
    }

    protected virtual void OnClick()
    {
        if (Data is { } data)
            _onItemClicked?.Invoke(data);
    }

    public override void Reset()
    {
        _onItemClicked = null;
        Data = default;
    }
}
