namespace Velmora;

/// <summary>Gives the dropdown beside it values of a type in place of row numbers.</summary>
public abstract class DropdownDataWrapper<T> : Component
    where T : struct
{
    private bool _hasInitedDropdown;

    protected DropdownWidget Dropdown { get; private set; } = null!;

    public T SelectedData
    {
        get => GetSelectedData();
        set
        {
            if (!_hasInitedDropdown)
                Dropdown.SetOptions(GenerateOptions());
            _hasInitedDropdown = true;
            SetSelectedData(value);
        }
    }

    protected abstract T GetSelectedData();
    protected abstract void SetSelectedData(T selectedData);
    protected abstract List<string> GenerateOptions();

    /// <summary>Takes the dropdown beside it.</summary>
    protected virtual void Reset() => Dropdown = Node.Get<DropdownWidget>()!;

    protected override void Attached() => Reset();

    // The widget drops its rows when it is hidden.
    protected override void OnHide() => _hasInitedDropdown = false;
}
