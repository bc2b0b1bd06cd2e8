namespace Velmora;

/// <summary>Gives the dropdown beside it values of a type in place of row numbers.</summary>
public abstract class DropdownDataWrapper<T> : Component where T : struct
{
    private DropdownWidget? _dropdownWidget;
    private bool _hasInitedDropdown;

    protected DropdownWidget Dropdown => _dropdownWidget ??= Node.Get<DropdownWidget>()!;

    public T SelectedData
    {
        get => GetSelectedData();
        set
        {
            if (!_hasInitedDropdown) Dropdown.SetOptions(GenerateOptions());
            _hasInitedDropdown = true;
            SetSelectedData(value);
        }
    }

    protected abstract T GetSelectedData();
    protected abstract void SetSelectedData(T selectedData);
    protected abstract List<string> GenerateOptions();

    // The widget drops its rows when it is hidden.
    protected override void OnHide() => _hasInitedDropdown = false;
}
